#include "wave.h"

#include <array>

namespace pelmora::sound {

void Wave::Resize(int size) {
    left.resize(size_t(size));
    right.resize(size_t(size));
}

void Wave::Add(const Wave& other, int at, double gain, double pan) {
    if (Size() < at + other.Size()) Resize(at + other.Size());
    const float l = float(gain * std::min(1.0, 1 - pan)), r = float(gain * std::min(1.0, 1 + pan));
    for (int i = 0; i < other.Size(); ++i) {
        left[at + i] += l * other.left[i];
        right[at + i] += r * other.right[i];
    }
}

void Wave::Scale(double gain) {
    for (auto* side : {&left, &right})
        for (float& sample : *side) sample *= float(gain);
}

void Wave::Soften(double hertz) {
    for (auto* side : {&left, &right}) {
        Filter filter = Filter::LowPass(hertz);
        for (float& sample : *side) sample = float(filter(sample));
    }
}

void Wave::Wrap(int size) {
    for (int i = size; i < Size(); ++i) {
        left[i % size] += left[i];
        right[i % size] += right[i];
    }
    Resize(size);
}

void Wave::Limit(double ceiling) {
    const int size = Size(), reach = std::min(Rate / 200, size / 2);
    std::vector<float> wanted(size_t(size), 1.f);
    for (int i = 0; i < size; ++i) {
        const float peak = std::max(std::abs(left[i]), std::abs(right[i]));
        if (peak <= ceiling) continue;
        for (int j = -reach; j <= reach; ++j) {
            float& w = wanted[(i + j + size) % size];
            w = std::min(w, float(ceiling / peak));
        }
    }
    double sum = 0;
    for (int j = -reach; j <= reach; ++j) sum += wanted[(j + size) % size];
    for (int i = 0; i < size; ++i) {  // the mean over the reach, so that the bend itself is round
        left[i] *= float(sum / (2 * reach + 1));
        right[i] *= float(sum / (2 * reach + 1));
        sum += wanted[(i + reach + 1) % size] - wanted[(i - reach + size) % size];
    }
}

double Wave::Peak() const {
    float peak = 0;
    for (const auto* side : {&left, &right})
        for (const float sample : *side) peak = std::max(peak, std::abs(sample));
    return peak;
}

Filter Filter::LowPass(double hertz, double q) {
    const double k = std::tan(Pi * hertz / Rate), a = 1 + k / q + k * k;
    return {k * k / a, 2 * k * k / a, k * k / a, 2 * (k * k - 1) / a, (1 - k / q + k * k) / a};
}

Filter Filter::HighPass(double hertz, double q) {
    const double k = std::tan(Pi * hertz / Rate), a = 1 + k / q + k * k;
    return {1 / a, -2 / a, 1 / a, 2 * (k * k - 1) / a, (1 - k / q + k * k) / a};
}

Filter Filter::Band(double hertz, double q) {
    const double w = 2 * Pi * std::min(hertz, 18000.0) / Rate, a = std::sin(w) / (2 * q);
    return {a / (1 + a), 0, -a / (1 + a), -2 * std::cos(w) / (1 + a), (1 - a) / (1 + a)};
}

Filter Filter::Head() {
    const double k = std::tan(Pi * 1681.97 / Rate), q = 0.70718, h = Gain(4), m = std::pow(h, 0.49967),
                 a = 1 + k / q + k * k;
    return {(h + m * k / q + k * k) / a, 2 * (k * k - h) / a, (h - m * k / q + k * k) / a, 2 * (k * k - 1) / a,
            (1 - k / q + k * k) / a};
}

// Eight delays that feed each other.
Wave Room(const Wave& dry, double seconds, bool loop) {
    struct Delay {
        std::vector<float> line;
        size_t at = 0;
        float feedback = 0, soft = 0;
    };
    constexpr std::array lengths{601, 743, 883, 1019, 1151, 1307, 1453, 1583};
    std::array<Delay, 8> delays;
    for (size_t i = 0; i < delays.size(); ++i) {
        delays[i].line.resize(size_t(lengths[i] * (0.7 + 0.4 * seconds)));
        delays[i].feedback = float(std::pow(10.0, -3.0 * double(delays[i].line.size()) / (seconds * Rate)));
    }
    const int count = dry.Size();
    Wave wet(loop ? count : count + Samples(seconds));
    for (int t = loop ? -count : 0; t < wet.Size(); ++t) {  // a loop runs twice, and its second turn is kept
        const int at = t < 0 ? t + count : t;
        const float in[2] = {at < count ? dry.left[at] : 0, at < count ? dry.right[at] : 0};
        std::array<float, 8> out;
        float sum = 0;
        for (size_t i = 0; i < delays.size(); ++i) {
            Delay& delay = delays[i];
            out[i] = delay.line[delay.at];
            delay.soft += 0.55f * (out[i] - delay.soft);
            sum += delay.soft * 0.25f;
        }
        for (size_t i = 0; i < delays.size(); ++i) {
            Delay& delay = delays[i];
            delay.line[delay.at] = in[i % 2] + delay.feedback * (delay.soft - sum);
            if (++delay.at == delay.line.size()) delay.at = 0;
        }
        if (t < 0) continue;
        wet.left[t] = (out[0] + out[2] - out[4] + out[7]) * 0.35f;
        wet.right[t] = (out[1] + out[3] - out[5] + out[6]) * 0.35f;
    }
    return wet;
}

}  // namespace pelmora::sound
