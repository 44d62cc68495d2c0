#include "effect.h"

#include <map>
#include <stdexcept>

#include "measure.h"
#include "text.h"

namespace pelmora::sound {

namespace {

std::vector<int> Keys(const Line& line, size_t atLeast) {
    std::vector<int> keys;
    for (size_t i = 2; i < std::max(line.words.size(), 2 + atLeast); ++i) keys.push_back(Key(line.Word(i)));
    return keys;
}

auto ReadStrike(Line& line) {
    return [material = FindMaterial(line.Word(1)), keys = Keys(line, 1), step = line.Take("step", 0),
            blow = Blow{0, line.Take("len", 0), line.Take("to", 0), line.Take("bright", 0.72)}](Band&, Dice& dice) {
        Wave wave;
        for (size_t i = 0; i < keys.size(); ++i)
            wave.Add(Strike(material, {double(keys[i]), blow.length, blow.to, blow.bright}, dice),
                     Samples(double(i) * step), 1);
        return wave;
    };
}

// Many small blows between two notes, ever fewer and softer.
auto ReadCrumbs(Line& line) {
    return [material = FindMaterial(line.Word(1)), keys = Keys(line, 2), count = int(line.Take("count", 12)),
            length = line.Take("len", 0.1), thin = line.Take("thin", 1.4), ring = line.Take("ring", 0.05),
            bright = line.Take("bright", 0.72)](Band&, Dice& dice) {
        Wave wave;
        for (int i = 0; i < count; ++i) {
            const double part = std::pow((i + dice() * 0.8) / count, thin);
            const double key = keys[0] + dice() * (keys[1] - keys[0]);
            const double gain = (0.35 + 0.65 * dice()) * (1 - 0.6 * part);
            wave.Add(Strike(material, {key, ring, 0, bright}, dice), Samples(part * length), gain);
        }
        return wave;
    };
}

auto ReadAir(Line& line) {
    const Breath breath{.from = Number(line.Word(1)),
                        .to = Number(line.Word(2)),
                        .length = line.Take("len", 0.2),
                        .attack = line.Take("attack", 0.01),
                        .q = line.Take("q", 1.2),
                        .flutter = line.Take("flutter", 0)};
    return [breath](Band&, Dice& dice) { return Air(breath, dice); };
}

auto ReadPlay(Line& line) {
    const std::string instrument = line.Word(1);
    Band::Lateness(instrument);
    const double step = line.Take("step", 0), length = line.Take("len", 0.3);
    const double bend = line.Take("to", 0), swell = line.Take("swell", 0);
    const int velocity = int(line.Take("vel", 100));
    std::vector<Note> notes;
    for (const int key : Keys(line, 1))
        notes.push_back({double(notes.size()) * step, length, key, velocity, bend, swell});
    return [instrument, notes, soft = line.Take("soft", 0), open = line.Take("open", 0),
            seconds = double(notes.size()) * step + length](Band& band, Dice&) {
        Wave wave = band.Play(instrument, notes, 1.5);
        if (soft > 0) wave.Soften(soft);
        if (open > 0) Speak(wave, open, seconds);
        wave.Scale(1 / std::max(wave.Peak(), 0.01));
        return wave;
    };
}

Layer ReadLayer(Line& line) {
    Layer layer{line.Take("at", 0), Gain(line.Take("gain", 0)), {}};
    const std::string& kind = line.words[0];
    if (kind == "strike")
        layer.sound = ReadStrike(line);
    else if (kind == "crumbs")
        layer.sound = ReadCrumbs(line);
    else if (kind == "air")
        layer.sound = ReadAir(line);
    else if (kind == "play")
        layer.sound = ReadPlay(line);
    else
        throw std::runtime_error("what is " + kind);
    return layer;
}

// Ends where it falls 45 dB below its peak, and softly.
void End(Wave& wave, double longest) {
    const double silence = wave.Peak() * Gain(-45);
    int end = std::min(wave.Size(), Samples(longest));
    while (end > 1 && std::max(std::abs(wave.left[end - 1]), std::abs(wave.right[end - 1])) < silence) --end;
    wave.Resize(end);
    const int fade = end / 3;
    for (int i = 0; i < fade; ++i) {
        const float level = float(0.5 - 0.5 * std::cos(Pi * i / fade));
        wave.left[end - 1 - i] *= level;
        wave.right[end - 1 - i] *= level;
    }
}

}  // namespace

Wave Effect::Make(Band& band) const {
    Dice dice(unsigned(Hash(name)));
    Wave dry;
    for (const Layer& layer : layers) dry.Add(layer.sound(band, dice), Samples(layer.at), layer.gain);
    Wave wave = dry;
    if (family.wet > 0) wave.Add(Room(dry, family.room, false), 0, family.wet);
    if (loop > 0)
        wave.Wrap(Samples(loop));
    else
        End(wave, family.length);
    for (int i = 0; i < 3; ++i) {  // what the limit takes away comes back below it
        wave.Scale(Gain(family.loudness - LoudestMoment(wave)));
        wave.Limit(Gain(-7));
    }
    return wave;
}

std::vector<Effect> ReadEffects(const std::filesystem::path& file) {
    std::map<std::string, Family> families;
    std::vector<Effect> effects;
    ReadLines(file, [&](Line& line) {
        if (line.words[0] == "family") {
            families[line.Word(1)] = {.loudness = line.Take("loudness", -16),
                                      .room = line.Take("room", 0.4),
                                      .wet = line.Take("wet", 0.15),
                                      .length = line.Take("length", 1),
                                      .above = line.Take("above", 5),
                                      .text = line.text};
        } else if (line.words[0] == "effect") {
            const auto family = families.find(line.Word(2));
            if (family == families.end()) throw std::runtime_error("no family " + line.Word(2));
            Effect effect{.name = line.Word(1),
                          .family = family->second,
                          .loop = line.Take("loop", 0),
                          .accent = line.Take("accent", -1),
                          .text = family->second.text + line.text,
                          .layers = {}};
            effect.family.length = line.Take("length", effect.family.length);
            effects.push_back(std::move(effect));
        } else {
            if (effects.empty()) throw std::runtime_error("an effect must come first");
            effects.back().layers.push_back(ReadLayer(line));
            effects.back().text += line.text;
        }
    });
    return effects;
}

}  // namespace pelmora::sound
