#include "performance.h"

#include <stdexcept>

#include "measure.h"

namespace pelmora::sound {

namespace {

// The file begins so many seconds before its first note: slow instruments start early, and the seam is quiet.
constexpr double Lead = 0.05;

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
    unsigned dice = 12345;  // nobody is exact
    for (const Written& note : written)
        for (size_t i = 0; i < note.keys.size(); ++i) {
            dice = dice * 1664525u + 1013904223u;
            const double late = (dice >> 8) % 1000 / 1000.0 * 0.007 + double(i) * part.spread;
            const int louder = int((dice >> 20) % 9) - 4;
            notes.push_back({.start = note.start + before - std::min(Lead, Band::Lateness(part.instrument)) + late,
                             .length = std::max(0.03, note.length * part.gate),
                             .key = note.keys[i],
                             .velocity = note.velocity + louder,
                             .swell = part.swell});
        }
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
        const std::vector<Written> notes = score.Notes(part);
        if (notes.empty()) continue;
        Wave stem = part.instrument == "kitchen" ? Drum(notes, drums, before) : Play(part, notes, before, band);
        if (part.soft > 0) stem.Soften(part.soft);
        stem.Wrap(size);
        const double gain = Gain(part.level - 20 - Loudness(stem));
        mix.Add(stem, 0, gain, part.pan);
        sent.Add(stem, 0, gain * part.wet, part.pan);
    }
    mix.Add(Room(sent, score.room, true), 0, 1);
    mix.Scale(Gain(MusicLoudness - Loudness(mix)));
    mix.Limit(Gain(-2));
    mix.Scale(Gain(std::min(MusicLoudness - Loudness(mix), -1.7 - Decibels(mix.Peak()))));
    return mix;
}

}  // namespace pelmora::sound
