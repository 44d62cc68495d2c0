#pragma once
#include <algorithm>
#include <cstring>
#include <memory>
#include <string_view>

namespace pelmora {

// A growable buffer that writers fill through a bare pointer: Reserve makes room for what comes, Commit ends it.
class WriteBuffer {
public:
    explicit WriteBuffer(size_t capacity = 512)
        : _data(new char[capacity]), _next(_data.get()), _last(_next + capacity) {}
    char* Reserve(size_t room) {
        if (size_t(_last - _next) < room) Grow(room);
        return _next;
    }
    void Commit(char* end) { _next = end; }
    void Write(std::string_view bytes) {
        std::memcpy(Reserve(bytes.size()), bytes.data(), bytes.size());
        _next += bytes.size();
    }
    void Write(char byte) {
        *Reserve(1) = byte;
        ++_next;
    }
    std::string_view Full() const { return {_data.get(), size_t(_next - _data.get())}; }

private:
    [[gnu::noinline]] void Grow(size_t room) {
        const auto full = Full();
        const size_t capacity = std::max(2 * size_t(_last - _data.get()), full.size() + room);
        std::unique_ptr<char[]> data(new char[capacity]);
        std::memcpy(data.get(), full.data(), full.size());
        _next = data.get() + full.size();
        _last = data.get() + capacity;
        _data = std::move(data);
    }
    std::unique_ptr<char[]> _data;
    char *_next, *_last;
};

}  // namespace pelmora
