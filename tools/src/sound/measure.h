// Ears for a machine: how loud, how sharp, how smooth a sound is, and whether it is heard above another.
#pragma once
#include <array>

#include "wave.h"

namespace pelmora::sound {

double Loudness(const Wave& wave);  // LUFS over the whole, pauses left out
// LUFS of the loudest tenth of a second, of what lies above so many hertz.
double LoudestMoment(const Wave& wave, double above = 0);

std::vector<double> Seconds(const Wave& loop);  // LUFS of the second that begins at each tenth of a second

constexpr int BandCount = 11;  // half octaves from 250 Hz to 8 kHz

struct Figures {
    double seconds = 0;
    double loudness = 0;  // LUFS: music over the whole, effects their loudest tenth of a second
    double peak = 0;      // dB, between the samples too
    double quiet = 0;     // LUFS of the quietest second of music
    double phone = 0;     // LU lost on a phone, which plays nothing below 400 Hz
    double seam = 0;      // dB by which the treble round the loop's seam tops its surroundings: above 6 it clicks
    double accent = 0;    // the frame (1/60 s) of the main stroke
    double tone = 0;      // percent of the sound that is one bare tone: above 60 it beeps
    std::array<double, BandCount> bands{};  // dB: music at its loud moments, effects at their loudest

    std::vector<double*> All() {
        std::vector<double*> all{&seconds, &loudness, &peak, &quiet, &phone, &seam, &accent, &tone};
        for (double& band : bands) all.push_back(&band);
        return all;
    }
};

enum class Kind { Music, Effect };

Figures Measure(const Wave& wave, Kind kind);

}  // namespace pelmora::sound
