// Plays a scene: its sections one after another, what stands in a section all at once. It changes the view models, and
// whenever it needs the player, it asks through Waiting.
#pragma once
#include <array>

#include "drama/view_models.h"
#include "masterdata/drama.h"
#include "storage/audio.h"
#include "tasks/channel.h"

namespace pelmora::drama {

class DramaPlayer {
public:
    // The scene has its size already. What is given by reference must outlive the play.
    DramaPlayer(std::shared_ptr<Scene> scene, AudioPlayer& audio, const GameSettingMasterDrama& settings,
                const DramaLibretto& libretto, CancellationToken token);

    // What can be chosen, and the answer is one of it; nothing to choose: the player goes on.
    Channel<std::vector<MessageRef>, MessageRef> Waiting;

    Task<> PlayAsync() { return PlayFrom(0); }

private:
    struct Portrait {
        std::shared_ptr<Image> Figure = std::make_shared<Image>();
        Vec2 Home, Beside;  // where it slides in from
    };
    void SetUpWindow(Vec2 size, float top);
    void SetUpPortraits(float windowTop);

    Task<> PlayFrom(size_t section);
    Task<> PlayFrom(std::string identifier);
    Task<> PlaySection(const DramaSection& section);
    Task<> Talk(const DramaTalk& talk);
    void Focus(PortraitAlignment alignment);
    Task<> Type(std::string text, TimeSpan wait);
    Task<> WaitReaction();

    // One for every kind of action.
    Task<> Play(const DramaActionShowActor& action);
    Task<> Play(const DramaActionHideActor& action);
    Task<> Play(const DramaActionEffectActor& action);
    Task<> Play(const DramaActionEffectDisplay& action);
    Task<> Play(const DramaActionMessageWindow& action);
    Task<> Play(const DramaActionEffectMessageWindow& action);
    Task<> Play(const DramaActionBackgroundColor& action);
    Task<> Play(const DramaActionBackgroundImage& action);
    Task<> Play(const DramaActionPlayMusic& action);
    Task<> Play(const DramaActionStopMusic& action);
    Task<> Play(const DramaActionPlaySoundEffect& action);
    Task<> Play(const DramaActionStopSoundEffect& action);
    Task<> Play(const DramaActionStopAllSoundEffects& action);
    Task<> Play(const DramaActionExit& action);
    Task<> Play(const DramaActionLoadSection& action);
    Task<> Play(const DramaActionBranchSection& action);
    Task<> Play(const DramaActionShowNarration& action);

    void Display(Portrait& portrait, const DramaActorDisplay& actor);
    Task<> Appear(Portrait& portrait, bool isThere, std::optional<ActorAnimation> animation, int32_t duration);
    template <class Target>
    Task<> PlayEffect(const DramaEffect& effect, std::shared_ptr<Target> shaken, ElementRef faded, int32_t duration);
    std::shared_ptr<AudioSequencer> PlaySound(const std::string& path, const AudioCategory& category,
                                              std::optional<int32_t> times, std::optional<double> volume,
                                              TimeSpan fade);
    int32_t Milliseconds(const DramaAction& action) const;
    float FontSize(std::optional<FontSizeType> size = {}) const;

    const std::shared_ptr<Scene> _scene;
    AudioPlayer& _audio;
    const GameSettingMasterDrama& _settings;
    const DramaLibretto& _libretto;
    const CancellationToken _token;

    std::array<Portrait, 3> _portraits;  // by PortraitAlignment
    std::shared_ptr<Panel> _root = std::make_shared<Panel>(), _window = std::make_shared<Panel>();
    MessageRef _words = std::make_shared<Message>(), _caption = std::make_shared<Message>(),
               _narration = std::make_shared<Message>();
    bool _isExitRequested = false;
    Scope _sounds;  // stop when the play is cut short
};

}  // namespace pelmora::drama
