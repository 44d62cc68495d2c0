#include "harmony.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <optional>

namespace pelmora::sound {

namespace {

struct Voice {
    const Part* part;
    std::vector<std::vector<int>> sounding;  // keys, by slot
    std::vector<int> top;                    // highest key struck in a slot, -1: none
};

Voice Hear(const Score& score, const Part& part) {
    const auto slots = size_t(score.Slots());
    Voice voice{&part, std::vector<std::vector<int>>(slots), std::vector<int>(slots, -1)};
    for (const Written& note : score.Notes(part))
        for (const int key : note.keys) {
            const int length =
                std::max(1, int(std::lround(note.length * std::min(1.0, part.gate) / score.SlotSeconds())));
            const size_t from = size_t(note.slot);
            for (size_t slot = from; slot < std::min(slots, from + size_t(length)); ++slot)
                voice.sounding[slot].push_back(key);
            voice.top[from] = std::max(voice.top[from], key);
        }
    return voice;
}

bool Rub(int a, int b) {
    return std::abs(a - b) == 1 || std::abs(a - b) == 11 || std::abs(a - b) == 13;
}

}  // namespace

std::vector<std::string> HarmonyFaults(const Score& score) {
    std::vector<std::string> faults;
    const std::vector<Chord> chords = score.Chords();
    std::vector<Voice> voices;
    for (const Part& part : score.parts) voices.push_back(Hear(score, part));

    for (size_t slot = 0; slot < chords.size(); slot += size_t(score.perBeat))
        for (size_t one = 0; one < voices.size(); ++one)
            for (size_t two = one + 1; two < voices.size(); ++two)
                for (const int a : voices[one].sounding[slot])
                    for (const int b : voices[two].sounding[slot])
                        if (Rub(a, b) && !(chords[slot].Has(a) && chords[slot].Has(b)))
                            faults.push_back(score.Where(int(slot)) + ": " + voices[one].part->name + " " +
                                             NoteName(a) + " rubs against " + voices[two].part->name + " " +
                                             NoteName(b) + " over " + chords[slot].name);

    const auto bass =
        std::find_if(voices.begin(), voices.end(), [](const Voice& voice) { return voice.part->name == "bass"; });
    for (const Voice& voice : voices) {
        if (voice.part->name != "lead" && voice.part->name != "second") continue;
        std::optional<size_t> last;
        for (size_t slot = 0; slot < chords.size(); ++slot) {
            if (voice.top[slot] < 0) continue;
            if (last && slot - *last <= size_t(score.slots)) {  // after a longer rest nobody compares
                const int from = voice.top[*last], to = voice.top[slot];
                if (std::abs(to - from) > 12)
                    faults.push_back(score.Where(int(slot)) + ": the " + voice.part->name + " leaps from " +
                                     NoteName(from) + " to " + NoteName(to));
                if (bass != voices.end() && slot % size_t(score.perBeat) == 0 && !bass->sounding[slot].empty() &&
                    !bass->sounding[*last].empty()) {
                    const int low = bass->sounding[*last].back(), high = bass->sounding[slot].back(),
                              gap = (to - high) % 12;
                    if ((to - from) * (high - low) > 0 && gap == (from - low) % 12 && (gap == 0 || gap == 7))
                        faults.push_back(score.Where(int(slot)) + ": the " + voice.part->name + " runs in " +
                                         (gap ? "fifths" : "octaves") + " with the bass");
                }
            }
            last = slot;
        }
    }
    std::sort(faults.begin(), faults.end());
    faults.erase(std::unique(faults.begin(), faults.end()), faults.end());
    return faults;
}

}  // namespace pelmora::sound
