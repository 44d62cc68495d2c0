// A sound card that can be plugged in and pulled out.
#include <AL/alc.h>
#include <AL/alext.h>
#include <dlfcn.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <thread>

#include "engine/speaker.h"
#include "storage/musics.h"
#include "storage/sounds.h"

namespace {

std::atomic<bool> isPlugged;
std::atomic<ALCdevice*> opened, playing;  // the card; the second when it may be listened to

template <class F>
F Real(const char* name) {
    return reinterpret_cast<F>(dlsym(RTLD_NEXT, name));
}

}  // namespace

// In place of the library's functions, which would look for a real one.
extern "C" {
ALCdevice* alcOpenDevice(const ALCchar*) {
    return isPlugged ? opened = Real<LPALCLOOPBACKOPENDEVICESOFT>("alcLoopbackOpenDeviceSOFT")(nullptr) : nullptr;
}
ALCcontext* alcCreateContext(ALCdevice* device, const ALCint* wishes) {
    const ALCint format[] = {
        ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT, ALC_FREQUENCY, 44100, 0};
    const bool isCard = device == opened;
    auto* context = Real<LPALCCREATECONTEXT>("alcCreateContext")(device, isCard ? format : wishes);
    if (isCard) playing = device;
    return context;
}
void alcGetIntegerv(ALCdevice* device, ALCenum what, ALCsizei size, ALCint* values) {
    Real<LPALCGETINTEGERV>("alcGetIntegerv")(device, what, size, values);
    if (device == opened && what == ALC_CONNECTED && !isPlugged) *values = ALC_FALSE;
}
const ALCchar* alcGetString(ALCdevice*, ALCenum) {
    return isPlugged ? "default\0headphones\0" : "default\0";
}
}

namespace pelmora {
namespace {

TEST(SoundCard, ThatComesLateOrGoesAwayIsTakenUpAgain) {
    struct : IAudioConsumer {
        pelmora::AudioPlayer* AudioPlayer() const override { return &player; }
        engine::Engine engine{{.assetFolder = BINARY_DIR "/assets"}};
        engine::Speaker speaker{engine};
        AssetManager assets;
        mutable pelmora::AudioPlayer player{assets.Sounds()};
    } game;
    const auto isHeard = [&](int ticks) {
        while (ticks-- > 0) {
            game.engine.Tick();
            game.speaker.Update();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));  // a device is opened beside the ticks
            if (!playing) continue;
            float samples[2 * engine::Speaker::kSamplesPerTick];
            Real<LPALCRENDERSAMPLESSOFT>("alcRenderSamplesSOFT")(playing, samples, engine::Speaker::kSamplesPerTick);
            if (std::ranges::any_of(samples, [](float sample) { return std::abs(sample) > .05f; })) return true;
        }
        return false;
    };
    Play(game, GetPlayList(Musics::BgmHome));
    for (int times = 0; times < 2; times++) {
        EXPECT_FALSE(isHeard(130));
        isPlugged = true;
        EXPECT_TRUE(isHeard(5000)) << "the music goes on";
        isPlugged = false;
        playing = nullptr;
    }
    opened = nullptr;
}

}  // namespace
}  // namespace pelmora
