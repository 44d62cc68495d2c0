#pragma once

namespace pelmora {

// So much of so much: items of a bag's room, files of those to load.
template <class T>
struct Fraction {
    T Top{}, Bottom{};
    bool operator==(const Fraction&) const = default;
    double ToProgress() const { return double(Top) / double(Bottom); }
};

}  // namespace pelmora
