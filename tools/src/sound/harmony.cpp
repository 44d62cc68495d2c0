#include "harmony.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <map>
#include <optional>
#include <set>
#include <utility>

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
        const auto fault = [&](size_t slot, const std::string& what) {
            faults.push_back(score.Where(int(slot)) + ": the " + voice.part->name + " " + what);
        };
        // Two that move the same way from one octave to the next, or one fifth, are heard as one.
        const auto isParallel = [&](size_t last, size_t slot, int interval) {
            if (bass == voices.end()) return false;
            for (const auto* each : {&voice.sounding, &std::as_const(bass->sounding)})
                if ((*each)[last].empty() || (*each)[slot].empty()) return false;
            const int from = voice.sounding[last].back(), to = voice.sounding[slot].back(),
                      low = bass->sounding[last].back(), high = bass->sounding[slot].back();
            return (to - from) * (high - low) > 0 && (to - high) % 12 == interval && (from - low) % 12 == interval;
        };
        std::optional<size_t> last;
        for (size_t slot = 0; slot < chords.size(); ++slot) {
            const bool opensBar = slot % size_t(score.slots) == 0;
            if (opensBar && slot > 0 && isParallel(slot - size_t(score.slots), slot, 0))
                fault(slot, "opens bar after bar in octaves with the bass");
            if (voice.top[slot] < 0) continue;
            if (last && slot - *last <= size_t(score.slots)) {  // after a longer rest nobody compares
                const int from = voice.top[*last], to = voice.top[slot];
                if (std::abs(to - from) > 12) fault(slot, "leaps from " + NoteName(from) + " to " + NoteName(to));
                if (slot % size_t(score.perBeat) == 0)
                    for (const auto& [interval, name] : {std::pair(0, "octaves"), std::pair(7, "fifths")})
                        if (isParallel(*last, slot, interval))
                            fault(slot, std::string("runs in ") + name + " with the bass");
                if (*last % size_t(score.slots) == 0 && !chords[*last].Has(from) && std::abs(to - from) > 2)
                    fault(*last, "opens a bar outside the chord and leaps on");
            }
            last = slot;
        }
        const std::vector<Written> notes = score.Notes(*voice.part);
        std::map<long, int> lengths;
        for (const Written& note : notes) ++lengths[std::lround(note.length / score.SlotSeconds() * 4)];
        for (const auto& [length, count] : lengths)
            if (notes.size() > 20 && count * 10 > int(notes.size()) * 7)
                faults.push_back("the " + voice.part->name + " clatters: " +
                                 std::to_string(count * 100 / int(notes.size())) + " % of its notes are equally long");
    }
    std::set<int> pitches;
    for (const Voice& voice : voices)
        for (const int key : voice.top)
            if (key >= 0) pitches.insert(key % 12);
    if (score.Seconds() > 120 && pitches.size() < 8) faults.push_back("never leaves its key, and that for hours");
    std::sort(faults.begin(), faults.end());
    faults.erase(std::unique(faults.begin(), faults.end()), faults.end());
    return faults;
}

}  // namespace pelmora::sound
