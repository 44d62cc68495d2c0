#pragma once
#include <bit>
#include <functional>
#include <utility>
#include <vector>

namespace pelmora {

// A table that is filled once and read often: one flat array, at least half of it empty, no removal. When a key is
// added twice, the first one counts.
template <class Key, class Value, class Hash = std::hash<Key>>
class CompactDictionary {
public:
    CompactDictionary() = default;  // "not built yet"
    explicit CompactDictionary(size_t capacity) : _buckets(std::bit_ceil(capacity * 2)) {}

    bool IsNull() const { return _buckets.empty(); }
    void Add(Key key, Value value) {  // no more than the capacity
        size_t i = First(key);
        while (_buckets[i].used) i = Next(i);
        _buckets[i] = {true, std::move(key), std::move(value)};
    }
    template <class Sought>  // whatever hashes and compares like a key
    const Value* TryGet(const Sought& key) const {
        if (IsNull()) return nullptr;
        for (size_t i = First(key); _buckets[i].used; i = Next(i))
            if (_buckets[i].key == key) return &_buckets[i].value;
        return nullptr;
    }
    template <class Visit>
    void ForEach(Visit visit) const {  // in no particular order
        for (const Bucket& b : _buckets)
            if (b.used) visit(b.key, b.value);
    }

private:
    struct Bucket {
        bool used = false;
        Key key{};
        Value value{};
    };
    template <class Sought>
    size_t First(const Sought& key) const {
        return Hash()(key) & (_buckets.size() - 1);
    }
    size_t Next(size_t i) const {
        return (i + 655883) & (_buckets.size() - 1);
    }  // odd, so that probing visits every bucket
    std::vector<Bucket> _buckets;
};

}  // namespace pelmora
