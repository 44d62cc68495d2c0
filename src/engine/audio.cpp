#include "engine/audio.h"

#include <cstring>
#include <stdexcept>
#include <utility>

#include "engine/engine.h"

namespace pelmora::engine {

// The file's own header and its last page tell the length; nothing is decoded for it.
AudioClip::AudioClip(std::string name, std::string ogg) : _name(std::move(name)), _ogg(std::move(ogg)) {
    const auto header = _ogg.find("\1vorbis"), last = _ogg.rfind("OggS");
    if (header == _ogg.npos || header + 16 > _ogg.size() || last + 14 > _ogg.size())
        throw std::runtime_error("Sound " + _name + " is damaged");
    _channels = _ogg[header + 11];
    std::memcpy(&_rate, &_ogg[header + 12], sizeof _rate);
    std::memcpy(&_samples, &_ogg[last + 6], sizeof _samples);
    if (_channels <= 0 || _rate <= 0 || _samples <= 0) throw std::runtime_error("Sound " + _name + " is damaged");
}

void AudioSource::PlayFrom(int64_t sample) {
    Stop();
    _sound = std::make_shared<Sound>(Sound{Clip, sample, Times, _volume});
    _start = Engine::Current().Frame();
    Engine::Current().SoundBegan.OnNext(_sound);
}

void AudioSource::Stop() {
    if (IsPlaying()) _sound->stopped = true;  // one that has ended may still ring
    _sound.reset();
}

void AudioSource::SetVolume(float volume) {
    _volume = volume;
    if (_sound) _sound->volume = volume;
}

int64_t AudioSource::Position() const {
    return _sound->first + (Engine::Current().Frame() - _start) * _sound->clip->Rate() / kTicksPerSecond;
}

bool AudioSource::IsPlaying() const { return _sound && (_sound->times == 0 || Position() < _sound->clip->Samples() * _sound->times); }

float AudioSource::Time() const {
    return IsPlaying() ? float(double(Position() % _sound->clip->Samples()) / _sound->clip->Rate()) : 0;
}

void AudioSource::SetTime(float seconds) {
    if (IsPlaying()) PlayFrom(int64_t(double(seconds) * _sound->clip->Rate()));
}

}  // namespace pelmora::engine
