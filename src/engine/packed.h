// How the packer and the game hand each other lists and records: one Fields function a record, for both directions.
#pragma once
#include <cstdint>
#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace pelmora::engine {

class PackWriter {
public:
    std::string Out;

    template <class... T>
    void operator()(const T&... values) {
        (Put(values), ...);
    }

private:
    template <class T>
    void Put(const T& v) {
        if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
            Out.append(reinterpret_cast<const char*>(&v), sizeof v);
        } else if constexpr (requires {
                                 v.size();
                                 v.data();
                             }) {
            Put(uint32_t(v.size()));
            if constexpr (std::is_arithmetic_v<std::remove_cvref_t<decltype(*v.data())>>)
                Out.append(reinterpret_cast<const char*>(v.data()), v.size() * sizeof(*v.data()));
            else
                for (const auto& item : v) Put(item);
        } else if constexpr (requires {
                                 v.first;
                                 v.second;
                             }) {
            Put(v.first), Put(v.second);
        } else {
            Fields(*this, const_cast<T&>(v));
        }
    }
};

class PackReader {
public:
    explicit PackReader(std::string_view in) : _in(in) {}

    template <class... T>
    void operator()(T&... values) {
        (Get(values), ...);
    }

private:
    template <class T>
    void Get(T& v) {
        if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
            if (_in.size() < sizeof v) throw std::runtime_error("An asset ends early");
            std::memcpy(&v, _in.data(), sizeof v);
            _in.remove_prefix(sizeof v);
        } else if constexpr (requires { v.resize(1); }) {
            uint32_t count = 0;
            Get(count);
            constexpr bool plain = std::is_arithmetic_v<std::remove_cvref_t<decltype(*v.data())>>;
            const std::size_t bytes = count * (plain ? sizeof(*v.data()) : 1);
            if (bytes > _in.size()) throw std::runtime_error("An asset tells a wrong length");
            if constexpr (plain) {
                v.resize(count);
                if (count > 0) std::memcpy(v.data(), _in.data(), bytes);
                _in.remove_prefix(bytes);
            } else {  // one by one, since a damaged count may claim much more than there is
                v.clear();
                while (v.size() < count) Get(v.emplace_back());
            }
        } else if constexpr (requires {
                                 v.first;
                                 v.second;
                             }) {
            Get(v.first), Get(v.second);
        } else {
            Fields(*this, v);
        }
    }
    std::string_view _in;
};

}  // namespace pelmora::engine
