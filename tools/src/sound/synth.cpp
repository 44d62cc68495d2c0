#include "synth.h"

#include <map>
#include <stdexcept>

namespace pelmora::sound {

const Material& FindMaterial(const std::string& name) {
    static const std::map<std::string, Material> materials = {
        {"wood", {{1, 2.76, 5.40, 8.93}, 0.10, 1.1, 0.5}},                   // rolling pin, spoon, shutter
        {"tin", {{1, 1.52, 2.41, 2.96, 3.71, 4.80, 6.30}, 0.55, 0.5, 0.3}},  // pot lid, tray, fork
        {"iron", {{1, 1.47, 2.09, 2.56, 3.39, 4.08}, 0.9, 0.7, 0.4}},        // cauldron, oven door
        {"glass", {{1, 2.32, 4.25, 6.63}, 0.45, 0.6, 0.15}},                 // bottle, ice, crystal
        {"clay", {{1, 1.59, 2.14, 2.30, 2.65}, 0.16, 0.9, 0.35}},            // crock, drum, belly
        {"dough", {{1, 1.35, 1.9}, 0.09, 1.4, 0.12}},                        // slimes, loaves, thuds
    };
    const auto found = materials.find(name);
    if (found == materials.end()) throw std::runtime_error("the kitchen has no " + name);
    return found->second;
}

Wave Strike(const Material& material, const Blow& blow, Dice& dice) {
    const double base = 440 * std::pow(2, (blow.key - 69) / 12), ring = blow.length > 0 ? blow.length : material.ring;
    Wave wave(Samples(std::max(blow.length, material.ring) * 2 + 0.05));
    double level = 1;
    for (const double partial : material.partials) {
        const double hertz = base * partial, decay = 6.9 / (ring / std::pow(partial, material.damping));
        const double loud = level * (0.9 + 0.2 * dice());
        level *= blow.bright;
        if (hertz > 16000) break;
        double phase = 0;
        for (int t = 0; t < wave.Size(); ++t) {
            const double seconds = double(t) / Rate;
            phase +=
                2 * Pi * hertz / Rate * (blow.to == 0 ? 1 : std::pow(2, blow.to / 12 * std::min(1.0, seconds / ring)));
            wave.left[t] +=
                float(loud * std::sin(phase) * std::exp(-decay * seconds) * std::min(1.0, seconds / 0.0012));
        }
    }
    Filter soft = Filter::Band(std::min(base * 3, 7000.0), 0.8);
    for (int t = 0; t < Samples(0.02); ++t)
        wave.left[t] += float(material.knock * 3 * soft(dice() * 2 - 1) * std::exp(-t / (0.003 * Rate)));
    wave.right = wave.left;
    return wave;
}

Wave Air(const Breath& breath, Dice& dice) {
    Wave wave(Samples(breath.length * 1.3));
    Filter filter = Filter::Band(breath.from, breath.q);
    double flame = 1;
    for (int t = 0; t < wave.Size(); ++t) {
        const double seconds = double(t) / Rate;
        if (t % 32 == 0) {
            filter.Retune(Filter::Band(
                breath.from * std::pow(breath.to / breath.from, std::min(1.0, seconds / breath.length)), breath.q));
            flame += 0.04 * ((1 - breath.flutter * dice()) - flame);
        }
        const double rise = std::min(1.0, seconds / breath.attack);
        const double fall =
            std::exp(-5 * std::max(0.0, seconds - breath.attack) / std::max(0.01, breath.length - breath.attack));
        wave.left[t] =
            float(3 * breath.q * filter(dice() * 2 - 1) * rise * rise * fall * (breath.flutter > 0 ? flame : 1));
    }
    wave.right = wave.left;
    return wave;
}

void Speak(Wave& wave, double open, double seconds) {
    constexpr double closed = 450, q = 2.5;
    Filter filter = Filter::Band(closed, q);
    for (int t = 0; t < wave.Size(); ++t) {
        if (t % 32 == 0) {
            const double part = std::min(1.0, t / (seconds * Rate));
            filter.Retune(Filter::Band(closed + (open - closed) * std::sin(Pi * std::pow(part, 0.7)), q));
        }
        wave.left[t] = wave.right[t] = float(0.15 * wave.left[t] + filter(wave.left[t]));
    }
}

}  // namespace pelmora::sound
