#pragma once
#include <iosfwd>
#include <string>
#include <utility>
#include <vector>

namespace pelmora {

// Finds objects that outlive their use: a class with a member `ObjectCounter _counter{"Page"};` is counted, and what is
// left at the end of the program can be listed.
class ObjectCounter {
public:
    explicit ObjectCounter(std::string type) : _type(std::move(type)) { Add(1); }
    ObjectCounter(const ObjectCounter& other) : ObjectCounter(other._type) {}
    ObjectCounter& operator=(const ObjectCounter&) { return *this; }
    ~ObjectCounter() { Add(-1); }
    int Count() const;                                             // of its type, itself included
    static std::vector<std::pair<std::string, int>> GetObjects();  // types with any, by name

private:
    void Add(int count) const;
    std::string _type;
};

// When it is destroyed, it lists the counted objects that are still alive, if there are any.
class OnExitBehaviour {
public:
    explicit OnExitBehaviour(std::ostream& log) : _log(log) {}
    ~OnExitBehaviour();

private:
    std::ostream& _log;
};

}  // namespace pelmora
