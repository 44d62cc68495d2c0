#include "workshop.h"

#include <atomic>
#include <fstream>
#include <functional>
#include <iomanip>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <sstream>
#include <stdexcept>
#include <thread>

#include "ear.h"
#include "effect.h"
#include "harmony.h"
#include "ogg.h"
#include "performance.h"

namespace pelmora::sound {

namespace fs = std::filesystem;

namespace {

struct Range {
    double low, high;
};

struct Sound {
    std::string name;      // as the game asks for it: "Musics/title"
    Kind kind;
    std::uint64_t source;  // changes with everything that the sound is made from
    std::function<Wave(Band&)> make;

    double loudness;  // what is asked of the finished file, see Judge
    Range seconds;
    bool loops;
    double accent = -1;
    double above = 0;

    std::optional<Figures> figures;  // of the finished file
};

using Faults = std::vector<std::string>;

std::vector<Sound> ReadSources(const fs::path& content, Faults& faults) {
    const std::uint64_t tool = Hash(ReadFile("/proc/self/exe"));  // another tool makes other sounds
    std::vector<Sound> sounds;

    const fs::path kitchen = content / "music/kitchen.fx";
    const auto drums = std::make_shared<const std::vector<Effect>>(ReadEffects(kitchen));
    const std::uint64_t kit = Hash(ReadFile(kitchen), tool);
    for (const fs::path& file : std::set<fs::path>(fs::directory_iterator(content / "music"), {})) {
        if (file.extension() != ".score") continue;
        const auto score = std::make_shared<const Score>(file);
        for (const std::string& fault : HarmonyFaults(*score)) faults.push_back(file.string() + ": " + fault);
        sounds.push_back({.name = "Musics/" + file.stem().string(),
                          .kind = Kind::Music,
                          .source = Hash(ReadFile(file), kit),
                          .make = [score, drums](Band& band) { return Perform(*score, *drums, band); },
                          .loudness = MusicLoudness,
                          .seconds = {60, 90},
                          .loops = true});
    }
    for (const Effect& effect : ReadEffects(content / "effects/effects.fx"))
        sounds.push_back({.name = "SoundEffects/" + effect.name,
                          .kind = Kind::Effect,
                          .source = Hash(effect.text, tool),
                          .make = [effect](Band& band) { return effect.Make(band); },
                          .loudness = effect.family.loudness,
                          .seconds = {0.1, effect.family.length},
                          .loops = effect.loop > 0,
                          .accent = effect.accent,
                          .above = effect.family.above});
    return sounds;
}

// The sources and the list of what the game asks for must name the same files.
void CompareNames(const std::vector<Sound>& sounds, const fs::path& list, Faults& faults) {
    std::set<std::string> asked, made;
    ReadLines(list, [&](Line& line) { asked.insert(line.words[0]); });
    for (const Sound& sound : sounds) {
        if (!made.insert(sound.name).second) faults.push_back(sound.name + ": has two sources");
        if (!asked.contains(sound.name)) faults.push_back(sound.name + ": the game never asks for it");
    }
    for (const std::string& name : asked)
        if (!made.contains(name)) faults.push_back(name + ": has no source");
}

// The table of measurements is also the memory of what was made from which source.
void ReadMeasurements(const fs::path& table, std::vector<Sound>& sounds) {
    std::map<std::string, std::pair<std::string, Figures>> known;
    if (fs::exists(table))
        ReadLines(table, [&](Line& line) {
            std::size_t at = 1;
            Figures f;
            for (double* figure : {&f.seconds, &f.loudness, &f.peak, &f.phone, &f.seam, &f.accent, &f.tone}) *figure = Number(line.Word(at++));
            for (double& band : f.bands) band = Number(line.Word(at++));
            known[line.words[0]] = {line.Word(at), f};
        });
    for (Sound& sound : sounds) {
        const auto found = known.find(sound.name);
        if (found != known.end() && found->second.first == std::to_string(sound.source)) sound.figures = found->second.second;
        else sound.figures.reset();
    }
}

void WriteMeasurements(const fs::path& table, const std::vector<Sound>& sounds) {
    std::ofstream out(table);
    out << std::fixed << std::setprecision(1) << std::left << std::setw(42) << "// sound" << std::right;
    for (const char* figure : {"seconds", "LUFS", "peak", "phone", "seam", "accent", "tone"}) out << std::setw(8) << figure;
    out << "  dB in the half octaves from 250 Hz, source\n";
    for (const Sound& sound : sounds) {
        if (!sound.figures) continue;
        const Figures& f = *sound.figures;
        out << std::left << std::setw(42) << sound.name << std::right;
        for (const double figure : {f.seconds, f.loudness, f.peak, f.phone, f.seam, f.accent, f.tone}) out << std::setw(8) << figure;
        for (const double band : f.bands) out << std::setw(6) << band;
        out << "  " << sound.source << "\n";
    }
    if (!out.flush()) throw std::runtime_error(table.string() + ": cannot be written");
}

// Several bands at once; each takes the next sound that nobody plays yet.
void Make(const std::vector<Sound*>& late, const fs::path& out, Faults& faults) {
    std::atomic<std::size_t> next = 0;
    std::mutex mutex;
    const auto play = [&] {
        std::optional<Band> band;
        for (std::size_t i; (i = next++) < late.size();) {
            Sound& sound = *late[i];
            try {
                if (!band) band.emplace();
                const bool music = sound.kind == Kind::Music;
                const fs::path file = out / (sound.name + ".ogg");
                Save(sound.make(*band), file, music ? 2 : 1, music ? 0.3 : 0.4);
                sound.figures = Measure(Load(file), sound.kind);
            } catch (const std::exception& error) {
                const std::lock_guard lock(mutex);
                faults.push_back(sound.name + ": " + error.what());
            }
        }
    };
    std::vector<std::jthread> bands;
    for (std::size_t i = 0; i < std::min<std::size_t>(late.size(), std::thread::hardware_concurrency()); ++i) bands.emplace_back(play);
}

// By how many dB an effect tops a piece's loud moments in its best half octave, at the volumes that the game sets.
double Above(const Figures& effect, const Figures& music) {
    double best = -99;
    for (std::size_t band = 0; band < BandCount; ++band) best = std::max(best, effect.bands[band] - music.bands[band]);
    return best + Decibels(0.8 / 0.4);
}

void Judge(const Sound& sound, const std::vector<Sound>& sounds, Faults& faults) {
    const auto check = [&](const std::string& what, double value, Range range) {
        if (value >= range.low && value <= range.high) return;
        std::ostringstream text;
        text << sound.name << ": " << what << " " << value << ", must be " << range.low << " to " << range.high;
        faults.push_back(text.str());
    };
    const Figures& f = *sound.figures;
    const bool music = sound.kind == Kind::Music;
    check("seconds", f.seconds, sound.seconds);
    check("loudness (LUFS)", f.loudness, {sound.loudness - 1, sound.loudness + 1});
    check("peak (dB)", f.peak, {-30, music ? -1.0 : -2.0});
    check("loss on a phone (LU)", f.phone, {-1, 3});
    if (sound.loops) check("click at the loop's seam (dB)", f.seam, {-99, 6});
    if (sound.accent >= 0) check("frame of the main stroke", f.accent, {sound.accent - 2, sound.accent + 2});
    if (music) return;
    check("bare tone (%)", f.tone, {0, 60});
    for (const Sound& other : sounds)
        if (other.kind == Kind::Music && other.figures) check("dB above " + other.name, Above(f, *other.figures), {sound.above, 99});
}

}  // namespace

std::vector<std::string> MakeSounds(const fs::path& content, const fs::path& out) {
    Faults faults;
    std::vector<Sound> sounds = ReadSources(content, faults);
    CompareNames(sounds, content / "catalogue.txt", faults);
    const fs::path table = out / "measurements.txt";
    ReadMeasurements(table, sounds);
    std::vector<Sound*> late;
    for (Sound& sound : sounds)
        if (!sound.figures || !fs::exists(out / (sound.name + ".ogg"))) late.push_back(&sound);
    if (!late.empty()) {
        Make(late, out, faults);
        WriteMeasurements(table, sounds);
        ReadMeasurements(table, sounds);  // rounded, so that the next run judges the same
    }
    for (const Sound& sound : sounds)
        if (sound.figures) Judge(sound, sounds, faults);
    return faults;
}

}  // namespace pelmora::sound
