#include "ogg.h"

#include <sndfile.h>

#include <array>
#include <cstdint>
#include <fstream>
#include <memory>
#include <stdexcept>
#include <string>

#include "text.h"

namespace pelmora::sound {

namespace {

using SoundFile = std::unique_ptr<SNDFILE, decltype(&sf_close)>;

void Write32(std::string& bytes, size_t at, uint32_t value) {
    for (int i = 0; i < 4; ++i) bytes[at + i] = char(value >> 8 * i);
}

// The encoder gives every stream a random number. Ours all get the same, so that equal sources make equal files.
void FixStreamNumber(std::string& ogg) {
    static const auto table = [] {
        std::array<uint32_t, 256> rows;
        for (uint32_t i = 0; i < 256; ++i) {
            uint32_t row = i << 24;
            for (int bit = 0; bit < 8; ++bit) row = row << 1 ^ (row >> 31 ? 0x04c11db7u : 0);
            rows[i] = row;
        }
        return rows;
    }();
    const auto byte = [&](size_t at) { return static_cast<unsigned char>(ogg.at(at)); };
    for (size_t page = 0, size; page < ogg.size(); page += size) {
        size = 27 + size_t(byte(page + 26));
        for (size_t i = 0; i < byte(page + 26); ++i) size += byte(page + 27 + i);
        Write32(ogg, page + 14, 1);
        Write32(ogg, page + 22, 0);
        uint32_t checksum = 0;
        for (size_t i = page; i < page + size; ++i) checksum = checksum << 8 ^ table[checksum >> 24 ^ byte(i)];
        Write32(ogg, page + 22, checksum);
    }
}

}  // namespace

void Save(const Wave& wave, const std::filesystem::path& file, int channels, double quality) {
    const std::filesystem::path unfinished = file.string() + ".part";
    SF_INFO info{};
    info.samplerate = Rate, info.channels = channels, info.format = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
    SoundFile out(sf_open(unfinished.c_str(), SFM_WRITE, &info), sf_close);
    if (!out) throw std::runtime_error(file.string() + ": " + sf_strerror(nullptr));
    sf_command(out.get(), SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
    std::vector<float> samples(size_t(wave.Size() * channels));
    for (size_t i = 0; i < samples.size(); ++i) {
        const size_t at = i / size_t(channels);
        samples[i] = channels == 1 ? (wave.left[at] + wave.right[at]) / 2 : (i % 2 ? wave.right : wave.left)[at];
    }
    constexpr size_t chunk = 4096;  // larger ones overflow the encoder's stack
    for (size_t at = 0; at < samples.size(); at += chunk * channels)
        sf_writef_float(out.get(), &samples[at], sf_count_t(std::min(chunk, (samples.size() - at) / channels)));
    out.reset();

    std::string bytes = ReadFile(unfinished);
    FixStreamNumber(bytes);
    if (!(std::ofstream(unfinished, std::ios::binary) << bytes).flush())
        throw std::runtime_error(file.string() + ": cannot be written");
    std::filesystem::rename(unfinished, file);
}

Wave Load(const std::filesystem::path& file) {
    SF_INFO info{};
    const SoundFile in(sf_open(file.c_str(), SFM_READ, &info), sf_close);
    if (!in) throw std::runtime_error(file.string() + ": " + sf_strerror(nullptr));
    std::vector<float> samples(size_t(info.frames * info.channels));
    Wave wave(int(sf_readf_float(in.get(), samples.data(), info.frames)));
    for (int i = 0; i < wave.Size(); ++i) {
        wave.left[i] = samples[size_t(i * info.channels)];
        wave.right[i] = samples[size_t((i + 1) * info.channels - 1)];
    }
    return wave;
}

}  // namespace pelmora::sound
