#include "sounds.h"

#include <sndfile.h>

#include <fstream>
#include <stdexcept>

#include "engine/audio.h"
#include "engine/packed.h"

// Everything that the game asks for, and how long each is, so that a game that nobody hears need not open the files.
void PackSounds(const std::filesystem::path& catalogue, const std::filesystem::path& rendered, Bundle& bundle) {
    std::vector<pelmora::engine::AudioClip> clips;
    std::ifstream list(catalogue);
    for (std::string line; std::getline(list, line);) {
        const auto name = line.substr(0, line.find(' '));
        if (name.empty() || name == "//") continue;
        const auto file = rendered / (name + ".ogg");
        SF_INFO about{};
        SNDFILE* sound = sf_open(file.c_str(), SFM_READ, &about);
        if (!sound) throw std::runtime_error(file.string() + ": " + sf_strerror(nullptr));
        sf_close(sound);
        clips.push_back({"Sounds/" + name, about.samplerate, about.frames});
        std::ifstream ogg(file, std::ios::binary);
        bundle.Add("Sounds/" + name + ".ogg", {std::istreambuf_iterator<char>(ogg), {}});
    }
    pelmora::engine::PackWriter index;
    index(clips);
    bundle.Add("Sounds/Index.bytes", std::move(index.Out));
}
