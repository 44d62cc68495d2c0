#pragma once
#include <optional>

#include "drama/view_models.h"
#include "engine/scene.h"
#include "storage/sounds.h"

namespace pelmora {

class MasterRepository;
struct GameSettingMasterDrama;
class SceneView;
struct DramaLibretto;
enum class DramaCategory : int32_t;

// Plays the game's dramas.
class DramaManager {
public:
    virtual ~DramaManager() = default;
    bool IsOn = true;  // false in unattended play: a drama then ends as soon as it begins
    void SkipPlaying() { _skipped.OnNext(); }
    // Ends with the drama, also when the player skips it; cancelled when the token is. Fails with std::invalid_argument
    // when it has no libretto for this character.
    virtual Task<> Play(DramaCategory category, int32_t id, std::optional<int32_t> characterMasterId,
                        CancellationToken token) = 0;

protected:
    Subject<> _skipped;
};

// As DramaManager::Play, and afterwards the previous music resumes.
Task<> PlayDrama(const IAudioConsumer& consumer, DramaManager& dramas, DramaCategory category, int32_t id,
                 std::optional<int32_t> characterMasterId, CancellationToken token);

// Shows dramas above whatever is on the screen.
class DramaLauncher final : public DramaManager {
public:
    DramaLauncher(std::function<const MasterRepository*()> masters, AudioPlayer& audio, engine::SceneObject& parent)
        : _masters(std::move(masters)), _audio(audio), _parent(parent) {}
    ~DramaLauncher() override { _life.Cancel(); }
    bool IsPlaying() const { return _playing > 0; }
    Task<> Play(DramaCategory category, int32_t id, std::optional<int32_t> characterMasterId,
                CancellationToken token) override;
    // The libretto and the settings are read before the first wait, and need not outlive the call.
    Task<> Show(const DramaLibretto& libretto, std::string title, const GameSettingMasterDrama& settings,
                bool isSkippable, CancellationToken token);

private:
    Task<drama::MessageRef> Wait(SceneView& view, std::vector<drama::MessageRef> choices, CancellationToken token);
    const std::function<const MasterRepository*()> _masters;  // of the current language
    AudioPlayer& _audio;
    engine::SceneObject& _parent;
    int _playing = 0;
    CancellationTokenSource _life;  // cancels a drama that still plays when the game is closed
};

}  // namespace pelmora
