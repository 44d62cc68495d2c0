// The kitchen: things to strike, and moving air.
#pragma once
#include <random>
#include <string>
#include <vector>

#include "wave.h"

namespace pelmora::sound {

class Dice {
public:
    explicit Dice(unsigned seed) : _random(seed) {}
    double operator()() { return double(_random()) * 0x1p-32; }  // 0 to 1

private:
    std::mt19937 _random;
};

// Where the overtones of a thing lie, and how long the lowest one rings.
struct Material {
    std::vector<double> partials;
    double ring;     // seconds
    double damping;  // how much sooner the higher ones die
    double knock;    // how much of the blow itself is heard
};

const Material& FindMaterial(const std::string& name);

struct Blow {
    double key;         // 60 is c4
    double length = 0;  // seconds; 0: as long as the thing rings
    double to = 0;      // semitones that the pitch glides
    double bright = 0.72;
};

Wave Strike(const Material& material, const Blow& blow, Dice& dice);

struct Breath {
    double from, to;       // hertz
    double length = 0.2;   // seconds
    double attack = 0.01;  // seconds until it is loudest
    double q = 1.2;        // narrow or wide
    double flutter = 0;    // like flames: 0 to 1
};

Wave Air(const Breath& breath, Dice& dice);

// A mouth that opens up to so many hertz and closes again: instruments begin to speak.
void Speak(Wave& wave, double open, double seconds);

}  // namespace pelmora::sound
