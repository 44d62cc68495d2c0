#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/geometry.h"
#include "dungeon/core/run/drops.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/run_texts.h"
#include "dungeon/skills/damage_steps.h"
#include "dungeon/skills/skill_base.h"
#include "dungeon/view/effect_anim.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/motion.h"
#include "dungeon/view/movements.h"
#include "masterdata/ability_type.h"
#include "masterdata/game_setting.h"
#include "masterdata/skill_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

Routine Alert(const SkillBase&, CharacterBase&, MainSystem& sys) {
    for (auto* enemy : sys.GetEnemies()) enemy->RemoveStatusSleepFamily();
    return {};
}
Routine DecayBread(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    return sender.IsPlayer() && sys.Player().DecayBread() ? sys.EffectMessage(RunTexts::SkillDecayBread) : Routine();
}
// Values: satiety.
Routine DecreaseSatiety(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    sys.Play(SoundEffects::PlayerHungry);
    sender.DecreaseSatiety(skill.GetValue(0));
    sys.Message(RunTexts::SkillDecreaseSatiety);
    return {};
}

Routine RemoveEquipment(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    EffectSpriteObject remover(Effect::Remover, sender.ActualPosition() + Vec3(0, Config::Dot2Size(-2)), sys);
    remover.Play("play");
    sys.Play(SoundEffects::EffectBadness);
    co_await remover.WaitAnimation(16);
    co_await sender.ActionDamage();
    if (sender.IsPlayer() && sender.AsPlayer()->RemoveEquipmentForce()) sys.Message(RunTexts::SkillRemoveEquipment);
    co_await remover.WaitAnimation();
}

// The floor changes when the trap's act has ended.
Routine MoveNextFloor(const SkillBase&, CharacterBase& sender, MainSystem&) {
    co_await sender.ActionDamage();
    sender.SetVisible(false);
    co_await Seconds(1);
}

Routine TrapCurse(const SkillBase&, CharacterBase& sender, MainSystem& sys) {
    if (!sender.IsPlayer()) return {};
    return WorkUnder(Effect::Curse, SoundEffects::EffectBadness, 60, sender,
                     Proc::CurseEquipment(*sender.AsPlayer(), sys), sys);
}

// ── an arrow from the wall on the right. It strikes the first in its way.
// Values: the least and the greatest damage, the arrow that is left after a miss, 1 for those that never miss

Routine TrapArrow(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    const Dir toWall = Right(sender.Dir);
    const Loc origin = FindFrontWall(sender.Loc(), toWall, sys);
    auto* target = FindFrontCharacter(origin, Opposite(toWall), INT32_MAX, sys).Target;
    if (!target) co_return;

    sys.Play(SoundEffects::EnemyShotArrow);
    const Vec3 stand(0, Config::StandOffsetY);
    const Vec3 end = target->Loc().ToPosition() + stand;
    const Vec3 start = ClampInScreen(end, origin.ToPosition() + stand);
    co_await CAction::Fly(kArrowFlight, start, end, Opposite(toWall), 1, sys);
    if (skill.GetValue(3) == 1 || sys.IsFire(sys.DungeonSettingMaster().TrapArrowHitProbability)) {
        sys.PlaySeDamage(*target, false);
        co_await skill.DamageInternal(*target, skill.DrawDamage(sys), sender, sys);
    } else {
        DropItemToFloor(skill.GetValue(2), 1, target->Loc(), sys);
        co_await EffectAnim::PopupMiss(*target);
    }
}

// ── enemies all around. Values: 1 for every kind that there is, else those of the floor

Routine SummonEnemyAround(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    sys.Play(SoundEffects::EffectSummon);
    const auto around = sender.Loc().Neighbors();
    std::vector<Loc> cells(around.begin(), around.end());
    Shuffle(cells, sys.Random());
    constexpr int32_t kPercents[] = {30, 55, 10, 5};
    const int32_t count = Utils::ChooseWithPercent(kPercents, sys.Random()).value_or(0) + 1;
    std::erase_if(cells, [&](Loc loc) { return !CanPlaceCharacter(loc, true, sys); });
    cells.resize(std::min({cells.size(), std::size_t(count), std::size_t(GetPlaceableEnemyRemainCount(sys))}));

    const auto ids = PickUpSummonEnemyIds(int32_t(cells.size()), skill.GetValue(0) == 1, sys);
    std::vector<Routine> smokes;
    for (std::size_t i = 0; i < std::min(cells.size(), ids.size()); i++) {
        PlaceEnemy(ids[i], cells[i], cells[i].Toward(sender.Loc()), false, sys);
        smokes.push_back(EffectSprite::Play(Effect::Smoke, cells[i], sys));
    }
    co_await Parallel(std::move(smokes));
}

// ── a fall that spills the bag. Values: how far things fly

// The cells of a cone, the near ones first. Walls do not stop it.
std::vector<Loc> CollectScatterLocs(Loc from, Dir front, int32_t range, const MainSystem& sys) {
    std::vector<Loc> visited;
    std::deque<std::pair<int32_t, Loc>> queue = {{1, from.Forward(front)}};
    for (; !queue.empty(); queue.pop_front()) {
        const auto [step, loc] = queue.front();
        if (step > range || std::ranges::find(visited, loc) != visited.end()) continue;
        visited.push_back(loc);
        for (const Dir dir : {front, DiagonallyLeft(front), DiagonallyRight(front)})
            queue.emplace_back(step + 1, loc.Forward(dir));
    }
    std::erase_if(visited, [&](Loc loc) { return !CanPlaceItem(loc, sys); });
    return visited;
}

// Flies in an arc that rises in every direction but away from the viewer.
Routine Scatter(FieldItemRef item, Vec3 start, Vec3 end, Dir dir) {
    item->FlightPosition = start;
    item->IsInFront = true;
    const auto fly = [&](Vec3 to) { item->FlightPosition = to; };
    constexpr float kDuration = 0.25f;
    if (const Vec2 way = Vec2(end) - Vec2(start); way.x == 0) {
        co_await CAction::Ease(EaseType::InSine, kDuration, start, end, fly);
    } else {
        const float up = (start.x < end.x) == (dir != Dir::N) ? 1 : -1;
        const float height = up * 0.7f * Config::ActualMapChipSize / way.Length();
        const Vec3 middle = start + Vec3(way.x / 3 - way.y * height, way.y / 3 + way.x * height);
        co_await CAction::Run(kDuration, [&](float elapsed) {
            const float t = elapsed / kDuration;
            fly(Lerp(Lerp(start, middle, t, start.z), Lerp(middle, end, t, start.z), t, start.z));
        });
    }
    item->IsInFront = false;
}

Routine Trip(const SkillBase& skill, CharacterBase& sender, MainSystem& sys) {
    if (sender.Guard(AbilityType::NoEffectTrip, sys.Random()))
        co_return co_await sys.MessageWithWait(RunTexts::NotTripFormat, sender.Name());
    const auto cells = CollectScatterLocs(sender.Loc(), sender.Dir, skill.GetValue(0), sys);
    auto* player = sender.AsPlayer();
    const auto items = player ? player->Trip(int32_t(cells.size()), sys.Random()) : std::vector<ItemRef>();
    sys.Play(SoundEffects::PlayerTrip);
    if (items.empty()) co_return co_await sender.Action(Motion::Trip);

    sender.Play(Motion::Trip);
    co_await sender.WaitAnimation(11);
    std::vector<Routine> all;
    for (std::size_t i = 0; i < items.size(); i++) {
        const auto item = FieldItemContentModel::CreateWithDiscovered(items[i], cells[i], sender.IsBlindness());
        sys.FieldItems.push_back(item);
        all.push_back(Scatter(item, sender.Loc().ToPosition(), cells[i].ToPosition(), sender.Dir));
    }
    all.push_back(sender.RestoreWalkAnimation());
    co_await Parallel(std::move(all));
}

constexpr SkillKind kTrapSkillKinds[] = {
    {.Id = SkillType::Alert, .Use = Alert},
    {.Id = SkillType::DecayBread, .Use = DecayBread},
    {.Id = SkillType::DecreaseSatiety, .Use = DecreaseSatiety},
    {.Id = SkillType::RemoveEquipment, .Use = RemoveEquipment},
    {.Id = SkillType::MoveNextFloor, .Use = MoveNextFloor, .IsMoveNextFloorRequested = true},
    {.Id = SkillType::TrapCurse, .Use = TrapCurse},
    {.Id = SkillType::TrapArrow, .Use = TrapArrow},
    {.Id = SkillType::SummonEnemyAround, .Use = SummonEnemyAround},
    {.Id = SkillType::Trip, .Use = Trip},
};

}  // namespace

const std::span<const SkillKind> kTrapSkills = kTrapSkillKinds;

}  // namespace pelmora
