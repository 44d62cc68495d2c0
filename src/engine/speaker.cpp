#include "engine/speaker.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <dlfcn.h>
#include <sndfile.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <list>

#include "engine/assets.h"
#include "engine/audio.h"
#include "engine/device.h"

namespace pelmora::engine {

namespace {

// Reads a clip as often as it is to be heard.
class Decoder {
public:
    Decoder(std::string ogg, int times, int64_t place)
        : _ogg(std::move(ogg)), _times(times), _easesIn(times != 1 || place > 0) {
        static SF_VIRTUAL_IO memory{
            [](void* self) { return sf_count_t(static_cast<Decoder*>(self)->_ogg.size()); },
            [](sf_count_t offset, int from, void* self) { return static_cast<Decoder*>(self)->Seek(offset, from); },
            [](void* out, sf_count_t count, void* self) { return static_cast<Decoder*>(self)->Bytes(out, count); },
            nullptr,
            [](void* self) { return static_cast<Decoder*>(self)->_at; },
        };
        _file = sf_open_virtual(&memory, SFM_READ, &_info, this);  // a damaged one is silent
        if (place > 0) sf_seek(_file, place, SEEK_SET);
    }
    ~Decoder() { sf_close(_file); }
    Decoder(const Decoder&) = delete;

    int Rate() const { return _info.samplerate; }
    int64_t Place() const { return sf_seek(_file, 0, SEEK_CUR); }

    // In stereo. Empty at the end.
    std::vector<short> Read(int samples) {
        std::vector<short> out(size_t(samples) * 2);
        const int channels = _info.channels;
        int got = 0;
        while (got < samples) {
            const auto more = int(sf_readf_short(_file, &out[size_t(got * channels)], samples - got));
            got += more;
            if (more > 0) continue;
            if (_times == 1 || sf_seek(_file, 0, SEEK_SET) != 0) break;
            if (_times > 0) _times--;
        }
        if (channels == 1)
            for (int i = got - 1; i >= 0; i--) out[size_t(2 * i)] = out[size_t(2 * i + 1)] = out[size_t(i)];
        out.resize(size_t(got) * 2);
        // What begins in the midst of its notes would click, and so does a loop, which opens with what rings on.
        const int ease = std::exchange(_easesIn, false) ? std::min(got, _info.samplerate / 100) : 0;
        for (int i = 0; i < 2 * ease; i++) out[size_t(i)] = short(out[size_t(i)] * (i / 2) / ease);
        return out;
    }

private:
    sf_count_t Seek(sf_count_t offset, int from) {
        const auto size = sf_count_t(_ogg.size());
        return _at = std::clamp(offset + (from == SEEK_CUR ? _at : from == SEEK_END ? size : 0), sf_count_t(0), size);
    }
    sf_count_t Bytes(void* out, sf_count_t count) {
        count = std::min(count, sf_count_t(_ogg.size()) - _at);
        std::memcpy(out, _ogg.data() + _at, size_t(count));
        _at += count;
        return count;
    }
    std::string _ogg;
    int _times;
    bool _easesIn;
    sf_count_t _at = 0;
    SF_INFO _info{};
    SNDFILE* _file = nullptr;
};

// Decodes a little ahead of what is heard, so that music starts at once and a slow picture does not interrupt it.
class Voice {
public:
    Voice(std::string ogg, std::shared_ptr<const Sound> sound, int64_t place, VisualRandom& variety)
        : _sound(std::move(sound)), _decoder(std::move(ogg), _sound->times, place) {
        alGenSources(1, &_source);
        alGenBuffers(kBuffers, _buffers);
        _idle.assign(std::begin(_buffers), std::end(_buffers));
        // A blow or a knock never sounds twice the same. Longer sounds have tunes, which must fit the music.
        if (_sound->times != 1 || _sound->clip->samples > _sound->clip->rate * kLongestVaried) return;
        alSourcef(_source, AL_PITCH, variety.Range(.95f, 1.05f));
    }
    ~Voice() {
        alDeleteSources(1, &_source);
        alDeleteBuffers(kBuffers, _buffers);
    }
    Voice(const Voice&) = delete;

    bool Update() {  // false: it is over
        // The mixer glides from one volume to the next; whatever is cut off instead clicks.
        alSourcef(_source, AL_GAIN, _sound->stopped ? 0 : _sound->volume);
        if (_sound->stopped) return ++_ticksSinceStop < kTicksToLeave;
        ALint state = 0, done = 0;
        alGetSourcei(_source, AL_SOURCE_STATE, &state);
        alGetSourcei(_source, AL_BUFFERS_PROCESSED, &done);
        for (; done > 0; done--) alSourceUnqueueBuffers(_source, 1, &_idle.emplace_back());
        for (int i = 0; i < kBuffersPerTick && !_idle.empty(); i++) {
            const auto samples = _decoder.Read(_decoder.Rate() / 10);
            if (samples.empty()) break;
            alBufferData(_idle.back(), AL_FORMAT_STEREO16, samples.data(), ALsizei(samples.size() * sizeof(short)),
                         _decoder.Rate());
            alSourceQueueBuffers(_source, 1, &_idle.back());
            _idle.pop_back();
        }
        if (state == AL_PLAYING) return true;
        alSourcePlay(_source);
        return _idle.size() < kBuffers;
    }
    const std::shared_ptr<const Sound>& Playing() const { return _sound; }
    int64_t Place() const { return _decoder.Place(); }

private:
    static constexpr int kBuffers = 15, kBuffersPerTick = 2, kTicksToLeave = 6;
    static constexpr float kLongestVaried = .45f;  // seconds
    std::shared_ptr<const Sound> _sound;
    Decoder _decoder;
    ALuint _source = 0, _buffers[kBuffers]{};
    std::vector<ALuint> _idle;
    int _ticksSinceStop = 0;
};

// Makes the whole as loud as other programs on a phone; the sounds leave that much room below the limiter.
constexpr float kGain = 2.f;

template <class F>
F Function(const char* name) {
    return reinterpret_cast<F>(alcGetProcAddress(nullptr, name));
}

// Without a sound card, OpenAL and the ALSA library below it write nine lines of errors each time they look for one.
// Whoever sets OpenAL's own ALSOFT_LOGLEVEL sees them.
void IgnoreError(const char* /*file*/, int /*line*/, const char* /*function*/, int /*code*/, const char* /*text*/,
                 ...) {}
void KeepQuiet() {
    if (std::getenv("ALSOFT_LOGLEVEL")) return;
    setenv("ALSOFT_LOGLEVEL", "0", 0);
    void* const alsa = dlopen("libasound.so.2", RTLD_LAZY);
    if (void* const setHandler = alsa ? dlsym(alsa, "snd_lib_error_set_handler") : nullptr)
        reinterpret_cast<int (*)(decltype(&IgnoreError))>(setHandler)(IgnoreError);
}

}  // namespace

struct Speaker::Device {
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    std::string known;  // when this one was looked for
    const std::chrono::steady_clock::time_point since = std::chrono::steady_clock::now();
    std::list<Voice> voices;
    std::vector<float> heard;

    explicit Device(Output output) {
        // Loud moments are rounded off instead of cut, and headphones hear what was mixed.
        std::vector<ALCint> wishes{ALC_OUTPUT_LIMITER_SOFT, ALC_TRUE, ALC_HRTF_SOFT, ALC_FALSE};
        if (output == Output::Memory) {
            device = Function<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT")(nullptr);
            wishes.insert(wishes.end(), {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT,
                                         ALC_FLOAT_SOFT, ALC_FREQUENCY, kRate});
            heard.resize(2 * kSamplesPerTick);
        } else {
            known = Known();
            device = alcOpenDevice(nullptr);
        }
        wishes.push_back(0);
        if (device) context = alcCreateContext(device, wishes.data());
        alcMakeContextCurrent(context);
        alListenerf(AL_GAIN, kGain);
    }
    ~Device() {
        voices.clear();
        alcMakeContextCurrent(nullptr);
        if (context) alcDestroyContext(context);
        if (device) alcCloseDevice(device);
    }
    static std::string Known() {  // the names of all sound cards
        std::string names;
        const char* name = alcGetString(nullptr, ALC_ALL_DEVICES_SPECIFIER);
        for (; name && *name; name += std::strlen(name) + 1) names.append(name) += '\n';
        return names;
    }
    bool IsConnected() const {
        ALCint connected = ALC_FALSE;
        if (context) alcGetIntegerv(device, ALC_CONNECTED, 1, &connected);
        return connected;
    }
    // In short pieces, since the mixer's glides take a whole one.
    void Render() {
        static const auto render = Function<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT");
        constexpr int piece = kSamplesPerTick / 3;
        for (int i = 0; i < kSamplesPerTick; i += piece) render(device, &heard[size_t(2 * i)], piece);
    }
};

Speaker::Speaker(Engine& engine, Output output) : _engine(engine) {
    _scope += engine.SoundBegan.Subscribe([this](const auto& sound) {
        // What plays once is missed in the background.
        if (sound->times == 0 || !_engine.Device().IsPaused()) _waiting.push_back({sound, sound->first});
    });
    if (output == Output::Memory) {
        _device = std::make_unique<Device>(output);
        return;
    }
    KeepQuiet();
    _opening = std::async(std::launch::async, [output] { return std::make_unique<Device>(output); });
    _scope += engine.Device().Paused().Subscribe([this](bool paused) {
        if (_device && _device->context)
            Function<LPALCDEVICEPAUSESOFT>(paused ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT")(_device->device);
    });
}
Speaker::~Speaker() = default;

void Speaker::Update() {
    if (_opening.valid() && _opening.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
        _device = _opening.get();
    if (!_device || !_device->IsConnected()) {
        if (_device && _engine.Frame() % kTicksPerSecond == 0) Reopen();
        // Music waits for a device; what plays once is missed.
        std::erase_if(_waiting, [](const Waiting& one) { return one.sound->stopped || one.sound->times != 0; });
        return;
    }
    for (const auto& [sound, place] : std::exchange(_waiting, {}))
        if (auto ogg = _engine.Assets().Bytes(sound->clip->name))
            _device->voices.emplace_back(*std::move(ogg), sound, place, _variety);
    _device->voices.remove_if([](Voice& voice) { return !voice.Update(); });
    if (!_device->heard.empty()) _device->Render();
}

// Opens a device after the last one has gone away, or when there was none.
void Speaker::Reopen() {
    for (const auto& voice : _device->voices) _waiting.push_back({voice.Playing(), voice.Place()});
    _opening = std::async(std::launch::async, [old = std::move(_device)]() mutable {
        // OpenAL logs each failure, so it tries again only when the sound cards have changed, or after a minute, since
        // another program may have released the card.
        const bool isRecent = std::chrono::steady_clock::now() - old->since < std::chrono::minutes(1);
        if (!old->context && isRecent && old->known == Device::Known()) return std::move(old);
        old.reset();
        return std::make_unique<Device>(Output::SoundCard);
    });
}

const std::vector<float>& Speaker::Heard() const {
    return _device->heard;
}

}  // namespace pelmora::engine
