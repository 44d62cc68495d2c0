#include "dungeon/actors/acts/act_scene.h"

#include "dungeon/actors/acts/act_updater.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/help_and_dramas.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/movements.h"
#include "storage/musics.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {
constexpr float kSpeed = 290;                                                 // units a second
constexpr Loc kTreasureLocs[] = {{9, 10}, {9, 11}, {9, 9}, {9, 12}, {9, 8}};  // from the middle outwards

Routine Appear(CharacterBase& companion, Vec3 position) {
    static constexpr Vec2 aside{Config::ActualMapChipSize / 2, Config::ActualMapChipSize / 2};
    companion.PlayWalk(Dir::W);
    co_await CAction::Lerp(aside.Length() / kSpeed, 0.f, 1.f, [&companion, position](float t) {
        companion.SetPosition(position + aside * (1 - t));
        companion.View().SetAlpha(t);
    });
}
}  // namespace

ActPlayerExpedition::ActPlayerExpedition(pelmora::Player& player, std::vector<ExpeditionReward> rewards)
    : ActPlayerBase(player), _rewards(std::move(rewards)) {
    EndResult = ActUpdateResultType::ExpeditionItemGot;
    for (std::size_t i = 0; i < std::min(_rewards.size(), std::size(kTreasureLocs)); i++)
        _treasureBoxes.push_back(
            std::make_unique<TreasureBoxSprite>(0, kTreasureLocs[i].ToPosition(), *player.Sys.Global.KinetraView));
}

// The player is invisible here and moves along only for the camera to follow.
Routine ActPlayerExpedition::Move(CharacterBase& companion, Loc from, Loc to) {
    const Vec3 src = from.ToPosition(), dst = to.ToPosition();
    const float distance = std::max(std::abs(dst.x - src.x), std::abs(dst.y - src.y));
    companion.PlayWalk(from.Toward(to));
    co_await CAction::Lerp(distance / kSpeed, src, dst, [&, depth = Player.Position().z](Vec3 position) {
        Player.SetPosition(Vec3(Vec2(position), depth));
        companion.SetPosition(Player.Position());
        Player.SyncCameraPosition();
    });
}

Routine ActPlayerExpedition::Run(MainSystem& sys) {
    const Loc start = Player.Loc(), chests = start + Loc{-10, 0};
    Player.SetVisible(false);
    co_await Seconds(0.3f);
    const auto companion = std::make_unique<Npc>(sys, 1, "", Loc::Zero, sys.MasterGetter().Masters.Enemies()[0]);
    sys.Play(SoundEffects::SystemFloorTransition);
    co_await Appear(*companion, Player.Position());
    co_await Seconds(0.5f);
    co_await Move(*companion, start, chests);
    co_await Seconds(0.5f);

    sys.Play(SoundEffects::EffectOpenTreasureBox);
    for (const auto& box : _treasureBoxes) box->OneShotOpen();
    co_await Seconds(1.2f);
    companion->PlayWalk(Dir::S);
    sys.FieldItems.clear();
    co_await Seconds(1);
    co_await ShowExpeditionResultDialogIterator(_rewards, sys);
    co_await Seconds(0.3f);

    co_await Move(*companion, chests, chests + Loc{-3, 0});
    co_await Seconds(0.3f);
    sys.Play(SoundEffects::EffectWarp);
    co_await CAction::Warp(*companion);
    sys.Play(SoundEffects::ExpeditionFinish);
    co_await Seconds(1);
    companion->Dispose();
    _treasureBoxes.clear();
}

ActPlayerOpening::ActPlayerOpening(pelmora::Player& player)
    : ActPlayerBase(player), _mask(player.Position(), player.Sys, 1, "Front Base") {
    EndResult = ActUpdateResultType::OpeningFinished;
}
Routine ActPlayerOpening::Run(MainSystem& sys) {
    if (sys.Audio) pelmora::Play(sys, GetPlayList(Musics::BgmTitle));
    co_await PlayOpeningDrama(10, sys);
}

}  // namespace pelmora
