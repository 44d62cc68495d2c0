// The game's music and sound effects by name, and how views play them.
//     Play(*this, GetPlayList(SoundEffects::SystemOk));
#pragma once
#include "storage/audio.h"

namespace pelmora {

enum class DungeonBgmType : int32_t;
enum class Musics : uint8_t;        // musics.h
enum class SoundEffects : uint8_t;  // sound_effects.h

PlayListRef GetPlayList(Musics music);
PlayListRef GetPlayList(DungeonBgmType floor);
PlayListRef GetPlayList(SoundEffects effect);  // null, which is silent, for those without a sound

// Whatever plays sounds. Without a player it is silent.
class IAudioConsumer {
public:
    virtual ~IAudioConsumer() = default;
    virtual pelmora::AudioPlayer* AudioPlayer() const = 0;
};

// Music goes on when it plays already, and replaces other music; an effect starts over.
std::shared_ptr<AudioSequencer> Play(const IAudioConsumer& consumer, PlayListRef list);
// First stops its category.
std::shared_ptr<AudioSequencer> PlayExclusive(const IAudioConsumer& consumer, PlayListRef list);
Task<> FadeOut(const IAudioConsumer& consumer, const AudioCategory& category,
               TimeSpan duration = TimeSpan::FromMilliseconds(800));
void Stop(const IAudioConsumer& consumer, const AudioCategory& category);
void StopAll(const IAudioConsumer& consumer);
PlayListRef GetCurrentBgm(const IAudioConsumer& consumer);  // null when there is none

// The providers of the game's sounds and of the dramas' pictures and sounds.
class AssetManager {
public:
    std::shared_ptr<IResourceProvider> Sounds() const { return _sounds; }
    std::shared_ptr<IResourceProvider> Dramas() const { return _dramas; }

private:
    std::shared_ptr<IResourceProvider> _sounds = std::make_shared<AssetBundleResourceProvider>("Sounds");
    std::shared_ptr<IResourceProvider> _dramas =
        std::make_shared<ResourceProviderGroup>(std::vector<std::shared_ptr<IResourceProvider>>{
            std::make_shared<AssetBundleResourceProvider>("Drama"), _sounds});
};

}  // namespace pelmora
