#include "performance.h"

#include <stdexcept>

#include "measure.h"
#include "synth.h"

namespace pelmora::sound {

namespace {

// The file begins so many seconds before its first note: slow instruments start early, and the seam is quiet.
constexpr double Lead = 0.05;

// As people play: each note up to 12 ms early or late, mostly less, and up to 8 louder or softer. The dice are seeded
// by the part's name, so that every build is the same.
void Loosen(std::vector<Written>& notes, const std::string& part) {
    Dice dice(unsigned(Hash(part)));
    for (Written& note : notes) {
        note.start += 0.012 * (dice() + dice() - 1);
        note.velocity += int(std::lround(8 * (2 * dice() - 1)));
    }
}

// Raises quiet seconds, which a phone's loudspeaker would lose, and eases in and out of them.
void Lift(Wave& mix, double least) {
    constexpr int before = 15, ease = 5;  // tenths of a second: a quiet second is raised as a whole, and eased into
    const std::vector<double> seconds = Seconds(mix);
    const int count = int(seconds.size());
    const auto around = [&](const std::vector<double>& values, int at) { return values[size_t((at + count) % count)]; };
    std::vector<double> wanted(seconds.size()), gains(seconds.size());
    for (int i = 0; i < count; ++i)
        for (int j = i - before; j <= i + ease; ++j)
            wanted[size_t(i)] = std::max(wanted[size_t(i)], least - around(seconds, j));
    for (int i = 0; i < count; ++i)
        for (int j = i - ease; j <= i + ease; ++j) gains[size_t(i)] += around(wanted, j) / (2 * ease + 1);
    for (int i = 0; i < mix.Size(); ++i) {
        const double tenth = 10.0 * i / Rate - 0.5;
        const int from = int(std::floor(tenth));
        const float gain = float(Gain(std::lerp(around(gains, from), around(gains, from + 1), tenth - from)));
        mix.left[size_t(i)] *= gain;
        mix.right[size_t(i)] *= gain;
    }
}

Wave Drum(const std::vector<Written>& notes, const std::map<char, Wave>& drums, double before) {
    Wave wave;
    for (const Written& note : notes)
        for (const char letter : note.letters) {
            const auto drum = drums.find(letter);
            if (drum == drums.end()) throw std::runtime_error(std::string("no drum ") + letter);
            wave.Add(drum->second, Samples(note.start + before), note.velocity / 100.0);
        }
    return wave;
}

Wave Play(const Part& part, const std::vector<Written>& written, double before, Band& band) {
    std::vector<Note> notes;
    const double early = Band::Lateness(part.instrument);
    for (const Written& note : written)
        for (size_t i = 0; i < note.keys.size(); ++i)
            notes.push_back({.start = std::max(0.0, note.start + before - early + double(i) * part.spread),
                             .length = std::max(0.03, note.length * part.gate),
                             .key = note.keys[i],
                             .velocity = note.velocity,
                             .swell = part.swell});
    return band.Play(part.instrument, notes, 4);
}

}  // namespace

// Every part is measured alone and put at its level; then come the room, the loudness and the peaks.
Wave Perform(const Score& score, const std::vector<Effect>& effects, Band& band) {
    std::map<char, Wave> drums;
    for (const Effect& effect : effects) drums[effect.name[0]] = effect.Make(band);
    const int size = Samples(score.Seconds());
    // The last slots of the piece come first, so that the file opens with the upbeat.
    const double before = Lead + score.pickup * score.SlotSeconds();
    Wave mix(size), sent(size);
    for (const Part& part : score.parts) {
        std::vector<Written> notes = score.Notes(part);
        if (notes.empty()) continue;
        Loosen(notes, part.name);
        Wave stem = part.instrument == "kitchen" ? Drum(notes, drums, before) : Play(part, notes, before, band);
        if (part.soft > 0) stem.Soften(part.soft);
        stem.Wrap(size);
        const double gain = Gain(part.level - 20 - Loudness(stem));
        mix.Add(stem, 0, gain, part.pan);
        sent.Add(stem, 0, gain * part.wet, part.pan);
    }
    mix.Add(Room(sent, score.room, true), 0, 1);
    mix.Scale(Gain(score.loudness - Loudness(mix)));
    Lift(mix, QuietestSecond + 1.3);  // a second between two steps may be quieter than both
    mix.Limit(Gain(-3.5));
    mix.Scale(Gain(std::min(score.loudness - Loudness(mix), -1.7 - Decibels(mix.Peak()))));
    return mix;
}

}  // namespace pelmora::sound
