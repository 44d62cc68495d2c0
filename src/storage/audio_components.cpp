#include "storage/audio_components.h"

#include "engine/templates.h"

namespace pelmora {

void AudioController::Start() {
    _audioEngine = std::make_unique<pelmora::AudioEngine>(std::make_shared<AssetBundleResourceProvider>(ContentRoot));
}

PlayListRef PlayListComponent::ToPlayList() const {
    PlayList list{Object().Name(), *Category};
    for (const auto* track : Object().GetComponentsInChildren<TrackComponent>(true))
        list.Tracks.push_back(track->Track);
    return std::make_shared<PlayList>(std::move(list));
}

void AddAudioElementKinds(engine::Templates& templates) {
    templates.Add("audio-controller",
                  [](engine::Element& e) { e.Object.AddComponent<AudioController>().ContentRoot = e.Get("root"); });
    templates.Add("play-list", [](engine::Element& e) {
        using namespace AudioCategories;
        e.Object.AddComponent<PlayListComponent>().Category =
            e.OneOf<const AudioCategory*>("category", {{"bgm", &Bgm}, {"se", &SoundEffect}}, &Default);
    });
    templates.Add("track", [](engine::Element& e) {
        const int loops = int(e.Number("loops", 1));
        if (loops < 1) e.Fail("loops must be 1 or more");
        e.Object.AddComponent<TrackComponent>().Track = {
            .Name = e.Get("clip"),
            .Volume = e.Number("volume", 1),
            .Interval = TimeSpan::FromSeconds(e.Number("interval", 0)),
            .LoopCount = LoopCount(loops),
            .StorageType = e.Flag("streaming", false) ? StorageType::Streaming : StorageType::InMemory,
            .Priority = int32_t(e.Number("priority", 0))};
    });
}

}  // namespace pelmora
