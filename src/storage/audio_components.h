// Sounds that a template sets up itself, with an audio engine of their own:
//     <group with="audio-controller" root="Sounds">
//       <group name="knock" with="play-list" category="se">
//         <group with="track" clip="SoundEffects/door" volume="0.5" interval="0.2" loops="2"/>
//       </group>
//     </group>
//     controller.AudioEngine()->Play(knock.ToPlayList());
#pragma once
#include "engine/scene.h"
#include "storage/audio.h"

namespace pelmora {

namespace engine {
class Templates;
}

class AudioController final : public engine::Component {
public:
    std::string ContentRoot;  // the folder of its clips among the assets
    pelmora::AudioEngine* AudioEngine() const { return _audioEngine.get(); }  // null until the component has started

protected:
    void Start() override;
    void Destroyed() override { _audioEngine.reset(); }

private:
    std::unique_ptr<pelmora::AudioEngine> _audioEngine;
};

struct TrackComponent final : engine::Component {
    pelmora::Track Track;
};

struct PlayListComponent final : engine::Component {
    const AudioCategory* Category = &AudioCategories::Default;
    PlayListRef ToPlayList() const;  // named like its object, with the tracks below it in their order
};

void AddAudioElementKinds(engine::Templates& templates);

}  // namespace pelmora
