#include "make.h"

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

#include "effect.h"
#include "harmony.h"
#include "measure.h"
#include "ogg.h"
#include "performance.h"

namespace pelmora::sound {

namespace fs = std::filesystem;

namespace {

struct Range {
    double low, high;
};

struct Sound {
    std::string name;  // as the game asks for it: "Musics/title"
    Kind kind;
    uint64_t source;  // changes with everything that the sound is made from
    std::function<Wave(Band&)> make;

    double loudness;  // what is asked of the finished file, see Judge
    Range seconds;
    bool loops;
    double accent = -1;
    double above = 0;

    std::optional<Figures> figures;  // of the finished file
};

using Faults = std::vector<std::string>;

fs::path File(const fs::path& out, const Sound& sound) {
    return out / (sound.name + ".ogg");
}

std::vector<Sound> ReadSources(const fs::path& content, Faults& faults) {
    const uint64_t tool = Hash(TOOL_SOURCES);  // another tool makes other sounds
    std::vector<Sound> sounds;

    const fs::path kitchen = content / "music/kitchen.fx";
    const auto drums = std::make_shared<const std::vector<Effect>>(ReadEffects(kitchen));
    const uint64_t kit = Hash(ReadFile(kitchen), tool);
    for (const fs::path& file : std::set<fs::path>(fs::directory_iterator(content / "music"), {})) {
        if (file.extension() != ".score") continue;
        const auto score = std::make_shared<const Score>(file);
        const bool dungeon = file.stem().string().starts_with("dungeon_");  // heard for hours, so it must be long
        for (const std::string& fault : HarmonyFaults(*score)) faults.push_back(file.string() + ": " + fault);
        sounds.push_back({.name = "Musics/" + file.stem().string(),
                          .kind = Kind::Music,
                          .source = Hash(ReadFile(file), kit),
                          .make = [score, drums](Band& band) { return Perform(*score, *drums, band); },
                          .loudness = score->loudness,
                          .seconds = dungeon ? Range{150, 180} : Range{60, 90},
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

// What is no longer made must not stay among the finished files.
void RemoveOthers(const fs::path& out, const std::vector<Sound>& sounds) {
    std::set<fs::path> made;
    for (const Sound& sound : sounds) made.insert(File(out, sound));
    for (const char* folder : {"Musics", "SoundEffects"}) {
        fs::create_directories(out / folder);
        for (const fs::path& file : std::set<fs::path>(fs::directory_iterator(out / folder), {}))
            if (file.extension() == ".ogg" && !made.contains(file)) fs::remove(file);
    }
}

// The table of measurements is also the memory of what was made from which source.
void ReadMeasurements(const fs::path& table, std::vector<Sound>& sounds) {
    std::map<std::string, Sound*> wanted;
    for (Sound& sound : sounds) wanted[sound.name + " " + std::to_string(sound.source)] = &sound;
    for (Sound& sound : sounds) sound.figures.reset();
    if (!fs::exists(table)) return;
    ReadLines(table, [&](Line& line) {
        const auto found = wanted.find(line.words.front() + " " + line.words.back());
        if (found == wanted.end()) return;  // made from another source, or by another tool
        Figures figures;
        size_t column = 1;
        for (double* figure : figures.All()) *figure = Number(line.Word(column++));
        found->second->figures = figures;
    });
}

void WriteMeasurements(const fs::path& table, std::vector<Sound>& sounds) {
    std::ofstream out(table);
    out << std::fixed << std::setprecision(1) << std::left << std::setw(42) << "// sound" << std::right;
    for (const char* title : {"seconds", "LUFS", "peak", "quiet", "phone", "seam", "accent", "tone"})
        out << std::setw(8) << title;
    out << "  dB in the half octaves from 250 Hz, source\n";
    for (Sound& sound : sounds) {
        if (!sound.figures) continue;
        out << std::left << std::setw(42) << sound.name << std::right;
        for (const double* figure : sound.figures->All()) out << std::setw(8) << *figure;
        out << "  " << sound.source << "\n";
    }
    if (!out.flush()) throw std::runtime_error(table.string() + ": cannot be written");
}

// Several bands at once; each takes the next sound that nobody plays yet.
void Make(const std::vector<Sound*>& late, const fs::path& out, Faults& faults) {
    std::atomic<size_t> next = 0;
    std::mutex mutex;
    const auto play = [&] {
        std::optional<Band> band;
        for (size_t i; (i = next++) < late.size();) {
            Sound& sound = *late[i];
            try {
                if (!band) band.emplace();
                const bool music = sound.kind == Kind::Music;
                const fs::path file = File(out, sound);
                Save(sound.make(*band), file, music ? 2 : 1, music ? 0.3 : 0.4);
                sound.figures = Measure(Load(file), sound.kind);
            } catch (const std::exception& error) {
                const std::lock_guard lock(mutex);
                faults.push_back(sound.name + ": " + error.what());
            }
        }
    };
    std::vector<std::jthread> bands;
    for (size_t i = 0; i < std::min<size_t>(late.size(), std::thread::hardware_concurrency()); ++i)
        bands.emplace_back(play);
}

// By how many dB an effect tops a piece's loud moments in its best half octave, at the volumes that the game sets.
double Above(const Figures& effect, const Figures& music) {
    double best = -99;
    for (size_t band = 0; band < BandCount; ++band) best = std::max(best, effect.bands[band] - music.bands[band]);
    return best + Decibels(0.8 / 0.4);
}

void Judge(const Sound& sound, const std::vector<Sound>& sounds, Faults& faults) {
    const auto check = [&](const std::string& what, double value, Range range) {
        if (value >= range.low && value <= range.high) return;
        std::ostringstream text;
        text << std::setprecision(3) << sound.name << ": " << what << " " << value << ", must be " << range.low
             << " to " << range.high;
        faults.push_back(text.str());
    };
    const Figures& f = *sound.figures;
    const bool music = sound.kind == Kind::Music;
    check("seconds", f.seconds, sound.seconds);
    check("loudness (LUFS)", f.loudness, {sound.loudness - 1, sound.loudness + 1});
    if (music) check("quietest second (LUFS)", f.quiet, {QuietestSecond, 0});
    check("peak (dB)", f.peak, {-30, music ? -1.0 : -6.0});
    check("loss on a phone (LU)", f.phone, {-1, 3});
    if (sound.loops) check("click at the loop's seam (dB)", f.seam, {-99, 6});
    if (sound.accent >= 0) check("frame of the main stroke", f.accent, {sound.accent - 2, sound.accent + 2});
    if (music) return;
    check("bare tone (%)", f.tone, {0, 60});
    for (const Sound& other : sounds)
        if (other.kind == Kind::Music && other.figures)
            check("dB above " + other.name, Above(f, *other.figures), {sound.above, 99});
}

}  // namespace

std::vector<std::string> MakeSounds(const fs::path& content, const fs::path& out) {
    Faults faults;
    std::vector<Sound> sounds = ReadSources(content, faults);
    CompareNames(sounds, content / "catalogue.txt", faults);
    RemoveOthers(out, sounds);
    const fs::path table = out / "measurements.txt";
    ReadMeasurements(table, sounds);
    std::vector<Sound*> late;
    for (Sound& sound : sounds)
        if (!sound.figures || !fs::exists(File(out, sound))) late.push_back(&sound);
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
