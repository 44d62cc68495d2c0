#include "drama/drama_manager.h"

#include "base/format.h"
#include "drama/drama_player.h"
#include "drama/instruction_generator.h"
#include "drama/views.h"
#include "masterdata/master_repository.h"
#include "storage/sound_effects.h"
#include "tasks/combinators.h"

namespace pelmora {

Task<> PlayDrama(const IAudioConsumer& consumer, DramaManager& dramas, DramaCategory category, int32_t id,
                 std::optional<int32_t> characterMasterId, CancellationToken token) {
    const auto music = GetCurrentBgm(consumer);
    auto* player = consumer.AudioPlayer();  // the drama may outlast the consumer's page
    co_await dramas.Play(category, id, characterMasterId, std::move(token));
    if (music) player->Play(music, EnsembleMode::IgnoreOrReplaceInCategory);
}

namespace {

const Drama* FindDrama(const MasterRepository& masters, DramaCategory category, int32_t id) {
    const auto* scenes = masters.GetDrama(int32_t(category));
    if (!scenes) return nullptr;
    const auto scene = std::ranges::find(scenes->Dramas, id, &Drama::Id);
    return scene == scenes->Dramas.end() ? nullptr : &*scene;
}

// The one for this character, else the one for everybody.
const DramaLibretto* FindLibretto(const Drama& scene, std::optional<int32_t> character) {
    for (const auto wanted : {character, std::optional<int32_t>()})
        for (const auto& libretto : scene.Librettos)
            if (libretto.CharacterMasterId == wanted) return &libretto;
    return nullptr;
}

}  // namespace

Task<> DramaLauncher::Play(DramaCategory category, int32_t id, std::optional<int32_t> characterMasterId,
                           CancellationToken token) {
    const auto* scene = FindDrama(*_masters(), category, id);
    const auto* libretto = scene ? FindLibretto(*scene, characterMasterId) : nullptr;
    if (!libretto)
        throw std::invalid_argument(
            Format("Specified drama could not be found: category:{0} id:{1} characterMasterId:{2}", int32_t(category),
                   id, characterMasterId ? std::to_string(*characterMasterId) : ""));
    if (!IsOn) return CompletedTask();
    using enum DramaCategory;
    return Show(*libretto, scene->Title, *_masters()->DramaSettingMaster(),
                category != Opening && category != Ending && category != Trophy, std::move(token));
}

Task<> DramaLauncher::Show(const DramaLibretto& libretto, std::string title, const GameSettingMasterDrama& settings,
                           bool isSkippable, CancellationToken token) {
    const engine::Vec2 size = _parent.Rect()->Size();
    auto compiled = drama::ToGeneralDrama(libretto, std::move(title), int32_t(size.x), int32_t(size.y), settings);
    ++_playing;
    const engine::Handle<SceneView> view = CreateView("Prefabs/UI/DramaView", _parent).GetComponent<SceneView>();
    view->Object().SetAsFirstSibling();
    const auto scene = std::make_shared<drama::Scene>();
    scene->Size = size;

    const auto life = _life.Token();
    CancellationTokenSource cut(token, life);
    drama::DramaPlayer player(scene, _audio);
    const auto waiting =
        player.Waiting().SetHandler([&](std::vector<drama::MessageRef> choices, CancellationToken wait) {
            return Wait(*view, std::move(choices), std::move(wait));
        });
    view->SetDataContext(scene);
    Scope skip;
    skip += _skipped.Subscribe([&] { cut.Cancel(); });
    if (isSkippable) {
        view->AllowSkip();
        skip += view->Skipped().Subscribe([&](CommonView&) { cut.Cancel(); });
    }
    // A failing drama is reported, but does not stop the game.
    const auto play = player.PlayAsync(std::move(compiled), cut.Token(), token);
    play.FireAndForget();
    co_await play.NoThrow();
    if (view) {
        if (cut.IsCancellationRequested())
            view->Object().Destroy();  // no press for another line is on its way
        else
            view->Leave();
    }
    --_playing;
    token.ThrowIfCancellationRequested();
    life.ThrowIfCancellationRequested();
}

Task<drama::MessageRef> DramaLauncher::Wait(SceneView& view, std::vector<drama::MessageRef> choices,
                                            CancellationToken token) {
    const TaskSource<drama::MessageRef> answer;
    Scope listening;
    listening += Register(token, answer);
    for (const auto& choice : choices)
        listening += choice->Click.Subscribe([answer, choice] { answer.TrySetResult(choice); });
    if (choices.empty())
        listening += view.Tapped().Subscribe([this, answer] {
            _audio.Play(GetPlayList(SoundEffects::DramaPageSend), EnsembleMode::Rewind);
            answer.TrySetResult(nullptr);
        });
    co_return co_await answer.Task();
}

}  // namespace pelmora
