// Sounds as the game sees them. They follow the program's clock, never a sound card's: a run is the same whether a Speaker
// (speaker.h) makes it heard or nobody listens, and then its sounds cost nothing.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "base/date_time.h"

namespace pelmora::engine {

class AudioClip {
public:
    AudioClip(std::string name, std::string ogg);
    const std::string& Name() const { return _name; }
    const std::string& File() const { return _ogg; }
    int Channels() const { return _channels; }
    int Rate() const { return _rate; }           // samples a second, of each channel
    int64_t Samples() const { return _samples; }  // of each channel
    TimeSpan Length() const { return TimeSpan::FromSeconds(double(_samples) / _rate); }

private:
    std::string _name, _ogg;
    int _channels = 0, _rate = 0;
    int64_t _samples = 0;
};

// One playing of a clip, from the source's Play to its Stop.
struct Sound {
    std::shared_ptr<const AudioClip> clip;
    int64_t first = 0;  // the sample that it began with
    int times = 1;  // how often it is heard; 0: until it is stopped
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
    float Volume() const { return _volume; }

    void Play() { PlayFrom(0); }
    void Stop();
    bool IsPlaying() const;
    float Time() const;  // its place in the clip, in seconds; 0 when silent
    void SetTime(float seconds);  // nothing when silent

private:
    void PlayFrom(int64_t sample);
    int64_t Position() const;
    std::shared_ptr<Sound> _sound;
    int64_t _start = 0;  // the tick in which it began
    float _volume = 1;
};

}  // namespace pelmora::engine
