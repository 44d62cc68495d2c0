#include "engine/audio.h"

#include "engine/engine.h"

namespace pelmora::engine {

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
    return _sound->first + (Engine::Current().Frame() - _start) * _sound->clip->rate / kTicksPerSecond;
}

bool AudioSource::IsPlaying() const {
    return _sound && (_sound->times == 0 || Position() < _sound->clip->samples * _sound->times);
}

float AudioSource::Time() const {
    return IsPlaying() ? float(double(Position() % _sound->clip->samples) / _sound->clip->rate) : 0;
}

void AudioSource::SetTime(float seconds) {
    if (IsPlaying()) PlayFrom(int64_t(double(seconds) * _sound->clip->rate));
}

}  // namespace pelmora::engine
