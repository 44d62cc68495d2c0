#pragma once

namespace pelmora {

// A count out of a total: baggage items of the capacity, files loaded of all.
template <class T>
struct Fraction {
    T Top{}, Bottom{};
    bool operator==(const Fraction&) const = default;
    double ToProgress() const { return double(Top) / double(Bottom); }
};

}  // namespace pelmora
