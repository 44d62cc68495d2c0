// Sounds as the game sees them. They follow the program's clock, never a sound card's: a run is the same whether a
// Speaker (speaker.h) makes it heard or nobody listens, and then its sounds cost next to nothing.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

namespace pelmora::engine {

struct AudioClip {
    std::string name;  // of the OGG file among the assets
    int32_t rate = 0;  // samples a second
    int64_t samples = 0;
};
template <class Pack>
void Fields(Pack& pack, AudioClip& clip) {
    pack(clip.name, clip.rate, clip.samples);
}

// One playing of a clip, from the source's Play to its Stop.
struct Sound {
    std::shared_ptr<const AudioClip> clip;
    int64_t first = 0;  // the sample that it began with
    int times = 1;      // how often it is heard; 0: until it is stopped
    float volume = 1;
    bool stopped = false;  // before its end
};

class AudioSource {
public:
    AudioSource() = default;
    AudioSource(const AudioSource&) = delete;
    ~AudioSource() { Stop(); }

    std::shared_ptr<const AudioClip> Clip;
    int Times = 1;  // how often it is heard; 0: until it is stopped
    void SetVolume(float volume);

    void Play() { PlayFrom(0); }
    void Stop();
    bool IsPlaying() const;
    float Time() const;           // its place in the clip, in seconds; 0 when silent
    void SetTime(float seconds);  // nothing when silent

private:
    void PlayFrom(int64_t sample);
    int64_t Position() const;
    std::shared_ptr<Sound> _sound;
    int64_t _start = 0;  // the tick in which it began
    float _volume = 1;
};

}  // namespace pelmora::engine
