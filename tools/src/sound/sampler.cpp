#include "sampler.h"

#include <map>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <utility>

namespace pelmora::sound {

namespace {

struct Instrument {
    int program;
    double late = 0;  // measured
};

const std::map<std::string, Instrument> instruments = {
    {"piano", {0}},
    {"celesta", {8}},
    {"glockenspiel", {9}},
    {"music-box", {10}},
    {"vibraphone", {11}},
    {"marimba", {12}},
    {"xylophone", {13}},
    {"bells", {14}},
    {"dulcimer", {15}},
    {"accordion", {21, .03}},
    {"harmonica", {22, .03}},
    {"bandoneon", {23, .03}},
    {"guitar", {24}},
    {"bass", {32, .008}},
    {"violin", {40, .09}},
    {"tremolo", {44, .05}},
    {"pizzicato", {45, .01}},
    {"harp", {46}},
    {"timpani", {47}},
    {"strings", {49, .15}},
    {"choir", {52, .19}},
    {"trumpet", {56, .01}},
    {"trombone", {57, .02}},
    {"tuba", {58, .02}},
    {"muted-trumpet", {59, .02}},
    {"horn", {60, .04}},
    {"oboe", {68, .05}},
    {"bassoon", {70, .016}},
    {"clarinet", {71, .028}},
    {"piccolo", {72, .033}},
    {"flute", {73, .038}},
    {"recorder", {74, .035}},
    {"bottle", {76, .05}},
    {"whistle", {78, .1}},
    {"ocarina", {79, .012}},
    {"kalimba", {108}},
    {"fiddle", {110, .09}},
    {"steel-drum", {114}},
    {"woodblock", {115}},
};

const Instrument& Find(const std::string& name) {
    const auto found = instruments.find(name);
    if (found == instruments.end()) throw std::runtime_error("nobody plays the " + name);
    return found->second;
}

constexpr int Volume = 11, Vibrato = 1;  // controllers
constexpr int BendRange = 12;

enum class Event { Off, Control, Bend, On };  // what falls on one sample happens in this order

}  // namespace

Band::Band() : _settings(new_fluid_settings()) {
    fluid_set_log_function(FLUID_WARN, nullptr, nullptr);
    fluid_settings_setnum(_settings, "synth.sample-rate", Rate);
    fluid_settings_setnum(_settings, "synth.gain", 0.5);
    fluid_settings_setint(_settings, "synth.reverb.active", 0);
    fluid_settings_setint(_settings, "synth.chorus.active", 0);
    fluid_settings_setint(_settings, "synth.lock-memory", 0);
    static std::mutex door;  // the first band reads the samples, the others share them
    const std::lock_guard lock(door);
    _librarian = new_fluid_synth(_settings);
    _samples = fluid_synth_get_sfont_by_id(_librarian, fluid_synth_sfload(_librarian, SOUND_FONT, 0));
    if (!_samples) throw std::runtime_error("the band's samples are missing: " SOUND_FONT);
}

Band::~Band() {
    delete_fluid_synth(_librarian);
    delete_fluid_settings(_settings);
}

double Band::Lateness(const std::string& instrument) {
    return Find(instrument).late;
}

Wave Band::Play(const std::string& instrument, const std::vector<Note>& notes, double tail) {
    std::multimap<std::pair<int, Event>, std::pair<int, int>> events;  // sample and kind: two values
    double end = 0;
    for (const Note& note : notes) {
        const int on = Samples(note.start), off = Samples(note.start + note.length);
        end = std::max(end, note.start + note.length);
        events.insert({{on, Event::On}, {note.key, std::clamp(note.velocity, 1, 127)}});
        events.insert({{off, Event::Off}, {note.key, 0}});
        if (note.swell <= 0 && note.bend == 0) continue;
        for (int i = 0; i < 12; ++i) {
            const double part = i / 11.0;
            const int at = int(on + part * (off - on) * 0.95);
            if (note.swell > 0)
                events.insert({{at, Event::Control},
                               {Volume, int(127 - note.swell * 45 * (1 - std::sin(Pi * (0.15 + 0.7 * part))))}});
            if (note.swell > 0 && note.length > 0.5) events.insert({{at, Event::Control}, {Vibrato, int(22 * part)}});
            if (note.bend != 0)
                events.insert(
                    {{at, Event::Bend}, {int(8192 + 8191 * std::clamp(note.bend * part / BendRange, -1.0, 1.0)), 0}});
        }
    }
    // A synthesizer remembers what it played before; a new one plays the same notes always alike.
    const std::unique_ptr<fluid_synth_t, decltype(&delete_fluid_synth)> player(new_fluid_synth(_settings),
                                                                               delete_fluid_synth);
    fluid_synth_t* const synth = player.get();
    const int font = fluid_synth_add_sfont(synth, _samples);
    fluid_synth_program_select(synth, 0, font, 0, Find(instrument).program);
    fluid_synth_pitch_wheel_sens(synth, 0, BendRange);
    Wave wave(Samples(end + tail));
    int now = 0;
    const auto run = [&](int until) {
        if (until > now) fluid_synth_write_float(synth, until - now, &wave.left[now], 0, 1, &wave.right[now], 0, 1);
        now = std::max(now, until);
    };
    std::map<int, int> held;  // a key that is struck again before its end goes on until the later end
    for (const auto& [when, values] : events) {
        const auto [at, event] = when;
        run(std::min(at, wave.Size()));
        switch (event) {
            case Event::Off:
                if (--held[values.first] == 0) fluid_synth_noteoff(synth, 0, values.first);
                break;
            case Event::Control:
                fluid_synth_cc(synth, 0, values.first, values.second);
                break;
            case Event::Bend:
                fluid_synth_pitch_bend(synth, 0, values.first);
                break;
            case Event::On:
                ++held[values.first];
                fluid_synth_noteon(synth, 0, values.first, values.second);
                break;
        }
    }
    run(wave.Size());
    fluid_synth_remove_sfont(synth, _samples);
    return wave;
}

}  // namespace pelmora::sound
