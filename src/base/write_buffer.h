#pragma once
#include <algorithm>
#include <cstring>
#include <memory>
#include <string_view>

namespace pelmora {

// A growable buffer that writers fill through a bare pointer, which stays in a register: they ask for room, write, and
// commit at the end.
class WriteBuffer {
public:
    explicit WriteBuffer(size_t capacity = 512)
        : _data(new char[capacity]), _next(_data.get()), _last(_next + capacity) {}

    char* Begin(size_t room) { return Room(_next, room); }
    // The same place when there is room behind it, or where it has moved to.
    char* Room(char* next, size_t room) { return size_t(_last - next) >= room ? next : Grow(next, room); }
    void Commit(char* next) { _next = next; }
    std::string_view Full() const { return {_data.get(), size_t(_next - _data.get())}; }

private:
    [[gnu::noinline]] char* Grow(char* next, size_t room) {
        const auto size = size_t(next - _data.get());
        const size_t capacity = std::max(2 * size_t(_last - _data.get()), size + room);
        std::unique_ptr<char[]> data(new char[capacity]);
        std::memcpy(data.get(), _data.get(), size);
        _data = std::move(data);
        _last = _data.get() + capacity;
        return _next = _data.get() + size;
    }
    std::unique_ptr<char[]> _data;
    char *_next, *_last;
};

inline char* Put(char* out, std::string_view bytes) {
    std::memcpy(out, bytes.data(), bytes.size());
    return out + bytes.size();
}

}  // namespace pelmora
