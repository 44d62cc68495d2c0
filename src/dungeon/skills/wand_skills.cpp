#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/room_changes.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_sprite.h"
#include "masterdata/ability_type.h"
#include "masterdata/skill_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

Routine Warp(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    if (sender.Guard(AbilityType::NoEffectWarp, sys.Random())) return Proc::EffectPopupResist(sender, sys);
    return Warp(sender, sys);
}

// ── exchanges between the player and whom he hits

// Light before and behind somebody.
class LightAround {
public:
    LightAround(Effect effect, CharacterBase& who)
        : Front(effect, who.ActualPosition(), who.Sys), _back(effect, who.ActualPosition(), who.Sys), _who(who) {
        Follow();
        Front.Play("1");
        _back.Play("0");
    }
    void Follow() {
        Front.SetPosition(Vec3(Vec2(_who.ActualPosition()), Depth::CalcZ(_who.Loc())));
        _back.SetPosition(Vec3(Vec2(_who.ActualPosition()), Depth::CalcZ(_who.Loc().Forward(Dir::N))));
    }
    EffectSpriteObject Front;

private:
    EffectSpriteObject _back;
    CharacterBase& _who;
};

Routine Swap(Player& player, CharacterBase& target, MainSystem& sys) {
    LightAround here(Effect::Replacement, player), there(Effect::Replacement, target);
    sys.Play(SoundEffects::EffectReplacement);
    co_await here.Front.WaitAnimation(30);
    const Loc from = player.Loc();
    player.UpdateLoc(target.Loc());
    target.UpdateLoc(from);
    OnPlayerCarried(sys.Floor().FindRoom(from), sys);
    co_await here.Front.WaitAnimation();
}

// Both go past each other as far as they stood apart. A large body needs its four cells free.
Routine SwapQuad(Player& player, Enemy& enemy, MainSystem& sys) {
    const auto& floor = sys.Floor();
    if (!floor.IsSameRoom(player.Loc(), enemy.Loc())) co_return;
    int32_t rows = INT32_MAX, cols = INT32_MAX;
    for (const Loc own : enemy.Loc().Quad()) {
        rows = std::min(rows, std::abs(own.Row - player.Loc().Row));
        cols = std::min(cols, std::abs(own.Col - player.Loc().Col));
    }
    const Dir way = enemy.Toward(player);
    const Loc side = (enemy.Loc() - player.Loc()).Sign();
    const Loc beside = enemy.Loc() - Loc{side.Row * std::max(0, rows - 1), side.Col * std::max(0, cols - 1)};
    const Loc enemyLoc = beside.Forward(way, 2);
    const Loc playerLoc = player.Loc().Forward(Opposite(way), std::max(rows, cols));
    for (const Loc loc : enemyLoc.Quad()) {
        const auto* other = FindEnemy(loc, sys);
        if ((other && other != &enemy) || floor.IsWallCell(loc)) co_return;
    }

    {
        LightAround here(Effect::Replacement, player), there(Effect::Replacement, enemy);
        co_await here.Front.WaitAnimation(30);
        player.UpdateLoc(playerLoc);
        enemy.UpdateLoc(enemyLoc);
        here.Follow();
        there.Follow();
        co_await here.Front.WaitAnimation();
    }
    const bool isWet = std::ranges::any_of(enemyLoc.Quad(), [&](Loc loc) { return floor.IsWaterCell(loc); });
    if (isWet && !enemy.CanMoveWater()) co_await Warp(enemy, sys);
}

Routine SwapLoc(const SkillBase&, CharacterBase& sender, CharacterBase& target, MainSystem& sys) {
    if (&sender == &target) return sys.MessageWithWait(RunTexts::NothingHappened);
    if (target.Guard(AbilityType::NoEffectSwapLoc, sys.Random())) return Proc::EffectPopupResist(target, sys);
    auto* player = sender.AsPlayer();
    if (!player) return {};
    return target.IsQuad() ? SwapQuad(*player, *target.AsEnemy(), sys) : Swap(*player, target, sys);
}

Routine SwapHp(const SkillBase&, CharacterBase& sender, CharacterBase& target, MainSystem& sys) {
    if (&sender == &target) co_return co_await sys.MessageWithWait(RunTexts::NothingHappened);
    if (target.Guard(AbilityType::NoEffectSwapHp, sys.Random()))
        co_return co_await Proc::EffectPopupResist(target, sys);
    {
        LightAround here(Effect::Exchange, sender), there(Effect::Exchange, target);
        sys.Play(SoundEffects::EffectExchange);
        co_await here.Front.WaitAnimation();
    }
    sys.Msg().SwapHp(sender, target);
    const int32_t own = sender.Hp();
    sender.SwapHp(target.Hp());
    target.SwapHp(own);
    co_await Seconds(0.6f);
}

// ── other enemies

// Values: 0 for the kinds of this floor, else those of the whole dungeon.
Routine EnemyTransformation(const SkillBase& skill, CharacterBase&, CharacterBase& target, MainSystem& sys) {
    return Proc::TryTransformEnemy(target, {}, skill.GetValue(0) == 0, sys);
}
// Values: pairs of an enemy's id and its weight.
Routine RouletteEnemyTransformation(const SkillBase& skill, CharacterBase&, CharacterBase& target, MainSystem& sys) {
    const auto* enemy = target.AsEnemy();
    if (!enemy) return {};
    std::vector<int32_t> others;
    for (std::size_t i = 0; i + 1 < skill.Values().size(); i += 2)
        if (skill.Values()[i] != enemy->Id()) others.insert(others.end(), {skill.Values()[i], skill.Values()[i + 1]});
    const auto id = Utils::ChooseWithCandidates(others, sys.Random());
    return id && sys.MasterGetter().FindEnemyMaster(*id) ? Proc::TryTransformEnemy(target, id, false, sys) : Routine();
}

Routine EnemyDivision(const SkillBase&, CharacterBase&, CharacterBase& target, MainSystem& sys) {
    if (target.Guard(AbilityType::NoEffectEnemyDivision, sys.Random())) return Proc::EffectPopupResist(target, sys);
    auto* enemy = target.AsEnemy();
    const bool canDivide = GetPlaceableEnemyRemainCount(sys) > 0 && enemy && !enemy->IsBoss() && !enemy->IsQuad();
    const auto cell = canDivide ? ChooseFreeNeighbor(enemy->Loc(), sys) : std::nullopt;
    return cell ? DivideEnemy(*enemy, enemy->Id(), *cell, true, sys) : Routine();
}

constexpr SkillKind kWandSkillKinds[] = {
    {.Id = SkillType::Warp, .Use = Warp, .HitsLikeUse = true},
    {.Id = SkillType::SwapLoc, .Hit = SwapLoc},
    {.Id = SkillType::SwapHp, .Hit = SwapHp},
    {.Id = SkillType::EnemyTransformation, .Hit = EnemyTransformation},
    {.Id = SkillType::RouletteEnemyTransformation, .Hit = RouletteEnemyTransformation},
    {.Id = SkillType::EnemyDivision, .Hit = EnemyDivision},
};

}  // namespace

const std::span<const SkillKind> kWandSkills = kWandSkillKinds;

}  // namespace pelmora
