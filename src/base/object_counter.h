#pragma once
#include <string>
#include <utility>
#include <vector>

namespace pelmora {

// Finds objects that outlive their use: a class with a member `ObjectCounter _counter{"Page"};` is counted, and what is
// left at the end of the program can be listed.
class ObjectCounter {
public:
    explicit ObjectCounter(const char* type) : _type(type) { Add(1); }
    ObjectCounter(const ObjectCounter& other) : ObjectCounter(other._type) {}
    ObjectCounter& operator=(const ObjectCounter&) { return *this; }
    ~ObjectCounter() { Add(-1); }
    static std::vector<std::pair<std::string, int>> GetObjects();  // types with any, by name

private:
    void Add(int count) const;
    const char* _type;
};

}  // namespace pelmora
