#include "measure.h"

#include <numeric>

namespace pelmora::sound {

namespace {

double Lufs(double power) {
    return -0.691 + 10 * std::log10(std::max(power, 1e-12));
}

// Power as an ear weighs it, in steps of a tenth of a second.
std::vector<double> Steps(const Wave& wave, double above) {
    constexpr int step = Rate / 10;
    std::vector<double> steps(size_t(wave.Size() / step + 1));
    for (const auto* side : {&wave.left, &wave.right}) {
        Filter head = Filter::Head(), low = Filter::HighPass(38.135, 0.5), cut = Filter::HighPass(std::max(above, 1.0));
        for (int i = 0; i < wave.Size(); ++i) {
            double sample = low(head((*side)[i]));
            if (above > 0) sample = cut(sample);
            steps[i / step] += sample * sample / step;
        }
    }
    return steps;
}

// The highest point of the curve through the samples, which a player's loudspeaker sees and the samples may miss.
double TruePeak(const Wave& wave) {
    constexpr int reach = 8;
    const double loud = wave.Peak() * 0.7;
    double peak = wave.Peak();
    for (const auto* side : {&wave.left, &wave.right})
        for (int i = reach; i + reach < wave.Size(); ++i) {
            if (std::abs((*side)[i]) < loud) continue;
            for (const double part : {-0.5, -0.25, 0.25, 0.5}) {
                double sum = 0;
                for (int j = -reach; j <= reach; ++j) {
                    const double x = Pi * (j - part), window = 0.5 + 0.5 * std::cos(x / (reach + 1));
                    sum += (*side)[i + j] * std::sin(x) / x * window;
                }
                peak = std::max(peak, std::abs(sum));
            }
        }
    return peak;
}

// A click is a burst of treble: the 5 ms round the seam against the second round it.
double Seam(const Wave& wave) {
    const int reach = std::min(Rate / 2, wave.Size() / 2), grain = Rate / 200;
    Filter cut = Filter::HighPass(5000);
    std::vector<double> treble;
    for (int i = -reach; i < reach; ++i) {
        if ((i + reach) % grain == 0) treble.push_back(1e-9);
        const double sample = cut(wave.left[(i + wave.Size()) % wave.Size()]);
        treble.back() += sample * sample;
    }
    const double seam = std::max(treble[reach / grain - 1], treble[reach / grain]);
    std::sort(treble.begin() + 4, treble.end());
    return 10 * std::log10(seam / treble[treble.size() * 9 / 10]);
}

// When the sound first comes within 1 dB of its loudest hundredth of a second.
double Accent(const Wave& wave) {
    constexpr int hop = Rate / 400, window = 4;
    Filter head = Filter::Head(), low = Filter::HighPass(150);
    std::vector<double> steps(size_t(wave.Size() / hop + window));
    for (int i = 0; i < wave.Size(); ++i) steps[i / hop] += std::pow(low(head(wave.left[i])), 2);
    std::vector<double> levels;
    for (size_t i = 0; i + window <= steps.size(); ++i)
        levels.push_back(std::accumulate(&steps[i], &steps[i] + window, 0.0));
    const double loud = *std::max_element(levels.begin(), levels.end()) * 0.8;
    const auto first = std::find_if(levels.begin(), levels.end(), [&](double level) { return level >= loud; });
    return 60.0 * hop * double(first - levels.begin()) / Rate;
}

// How much of the first second lies in one narrow line.
double Tone(const Wave& wave) {
    constexpr int size = 2048, bins = size / 4;  // up to 11 kHz
    std::vector<double> power(bins), turn(size), window(size);
    for (int i = 0; i < size; ++i) turn[i] = std::cos(2 * Pi * i / size), window[i] = 1 - turn[i];
    for (int from = 0; from < std::min(wave.Size(), Rate); from += size)
        for (int bin = 2; bin < bins; ++bin) {
            double re = 0, im = 0;
            for (int i = 0; i < size && from + i < wave.Size(); ++i) {
                const double sample = wave.left[from + i] * window[i];
                re += sample * turn[bin * i % size];
                im += sample * turn[(bin * i + size / 4) % size];
            }
            power[bin] += re * re + im * im;
        }
    double best = 0;
    for (int bin = 3; bin < bins - 1; ++bin) best = std::max(best, power[bin - 1] + power[bin] + power[bin + 1]);
    return 100 * best / (1e-12 + std::accumulate(power.begin(), power.end(), 0.0));
}

// Levels of the half octaves every 50 ms; `loud` picks one of them: 1 the loudest, 0.9 what a tenth of them exceeds.
std::array<double, BandCount> Bands(const Wave& wave, double loud) {
    constexpr int step = Rate / 20;
    std::array<double, BandCount> bands;
    for (int band = 0; band < BandCount; ++band) {
        Filter once = Filter::Band(250 * std::pow(2, band / 2.0), 3), twice = once;
        std::vector<double> levels(size_t(wave.Size() / step + 1), 1e-10);
        for (int i = 0; i < wave.Size(); ++i)
            levels[i / step] += std::pow(twice(once((wave.left[i] + wave.right[i]) / 2)), 2) / step;
        std::sort(levels.begin(), levels.end());
        bands[band] = 10 * std::log10(levels[size_t(double(levels.size() - 1) * loud)]);
    }
    return bands;
}

}  // namespace

double Loudness(const Wave& wave) {
    const std::vector<double> steps = Steps(wave, 0);
    std::vector<double> blocks;
    for (size_t i = 0; i + 4 <= steps.size(); ++i) blocks.push_back(std::accumulate(&steps[i], &steps[i] + 4, 0.0) / 4);
    const auto mean = [&](double gate) {
        double sum = 0;
        int count = 0;
        for (const double block : blocks)
            if (Lufs(block) > gate) sum += block, ++count;
        return count ? Lufs(sum / count) : -120;
    };
    return mean(mean(-70) - 10);
}

std::vector<double> Seconds(const Wave& loop) {
    const std::vector<double> steps = Steps(loop, 0);
    const size_t count = size_t(loop.Size()) * 10 / Rate;
    std::vector<double> seconds(count);
    for (size_t i = 0; i < count; ++i) {
        double sum = 0;
        for (size_t j = i; j < i + 10; ++j) sum += steps[j % count];
        seconds[i] = Lufs(sum / 10);
    }
    return seconds;
}

double LoudestMoment(const Wave& wave, double above) {
    const std::vector<double> steps = Steps(wave, above);
    return Lufs(*std::max_element(steps.begin(), steps.end()));
}

Figures Measure(const Wave& wave, Kind kind) {
    const bool music = kind == Kind::Music;
    Figures figures;
    figures.seconds = double(wave.Size()) / Rate;
    figures.loudness = music ? Loudness(wave) : LoudestMoment(wave);
    figures.peak = Decibels(TruePeak(wave));
    figures.quiet = music ? std::ranges::min(Seconds(wave)) : 0;
    figures.phone = LoudestMoment(wave) - LoudestMoment(wave, 400);
    figures.seam = Seam(wave);
    figures.accent = music ? 0 : Accent(wave);
    figures.tone = music ? 0 : Tone(wave);
    figures.bands = Bands(wave, music ? 0.9 : 1);
    return figures;
}

}  // namespace pelmora::sound
