#include "dungeon/core/run/enemy_changes.h"

#include <unordered_set>

#include "dungeon/actors/acts/act_enemy.h"
#include "dungeon/actors/acts/act_player.h"
#include "dungeon/actors/acts/act_updater.h"
#include "dungeon/core/chance.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/lists.h"
#include "dungeon/core/locatable_object_finder.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/core/run/sight.h"
#include "dungeon/run_texts.h"
#include "dungeon/view/effect_sprite.h"
#include "dungeon/view/motion.h"
#include "dungeon/view/movements.h"
#include "masterdata/game_setting.h"
#include "masterdata/skill_type.h"
#include "masterdata/status_type.h"
#include "masterdata/strategy_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {
bool IsLarge(const EnemyMaster& master) {
    return master.IsBoss || master.IsQuad;
}
// Of this floor's lottery.
std::optional<int32_t> ChoicePopupEnemyId(const MainSystem& sys) {
    const int32_t floorId = sys.Dungeon().FloorId();
    const auto* row = Utils::ChooseRow(sys.MasterGetter().CollectFloorEnemyMasters({&floorId, 1}), sys.Random());
    return row ? std::optional(row->EnemyId) : std::nullopt;
}
}  // namespace

// ── kinds

std::vector<int32_t> PickUpSummonEnemyIds(int32_t count, bool isFromEverywhere, MainSystem& sys) {
    std::vector<int32_t> candidates, ids;
    if (isFromEverywhere)
        for (const auto& master : sys.MasterGetter().Masters.Enemies())
            if (!IsLarge(master)) candidates.push_back(master.Id);
    for (; count > 0; count--) {
        if (!candidates.empty())
            ids.push_back(ChooseOne(candidates, sys.Random()));
        else if (const auto id = isFromEverywhere ? std::nullopt : ChoicePopupEnemyId(sys))
            ids.push_back(*id);
    }
    return ids;
}
std::optional<int32_t> PickUpEnemyTransformationId(const std::function<bool(const EnemyMaster&)>& exclude,
                                                   bool onlyFloorPopup, MainSystem& sys) {
    std::vector<const EnemyMaster*> candidates;
    if (!onlyFloorPopup) {
        for (int32_t floor = 1; floor <= sys.Dungeon().Master.FloorCount; floor++) {
            const int32_t floorId = sys.Dungeon().CalcFloorId(floor);
            for (const auto* row : sys.MasterGetter().CollectFloorEnemyMasters({&floorId, 1}))
                candidates.push_back(row->EnemyMaster());
        }
        for (const auto* master : sys.DungeonSettingMaster().ExtraEnemyMaster()) candidates.push_back(master);
        candidates = Distinct(candidates);
        if (candidates.empty()) return {};
    }
    for (int tries = 0; tries < 20; tries++) {
        const auto id = onlyFloorPopup ? ChoicePopupEnemyId(sys) : std::nullopt;
        const auto* master = !onlyFloorPopup ? ChooseOne(candidates, sys.Random())
                             : id            ? sys.MasterGetter().FindEnemyMaster(*id)
                                             : nullptr;
        if (master && !exclude(*master)) return master->Id;
    }
    return {};
}

// ── somebody new

int32_t GetPlaceableEnemyRemainCount(const MainSystem& sys) {
    return std::max(0, sys.DungeonSettingMaster().EnemyFloorMaxCount - int32_t(sys.GetEnemies().size()));
}

namespace {
Enemy& CreateEnemy(const EnemyMaster& master, Loc loc, Dir dir, bool isActImmediately, MainSystem& sys) {
    auto& enemy = sys.AddEnemy(EnemyFactory::Create(sys, master, loc));
    if (isActImmediately) enemy.OnTurnStart();
    enemy.PlayWalk(dir);
    if (enemy.IsGhostFamily() && sys.Player().IsVisibleGhost()) enemy.View().SetAlpha(1);
    return enemy;
}

// The nearest one of the room, without a draw.
Loc FindDryPlace(Loc water, const MainSystem& sys) {
    const auto* room = sys.Floor().FindRoom(water);
    auto cells = room ? room->RoomCellLocs : std::vector<Loc>();
    std::erase_if(cells, [&](Loc cell) { return !CanPlaceCharacter(cell, true, sys); });
    return cells.empty() ? water : water.NearestLoc(cells);
}
}  // namespace

Enemy* PlaceEnemy(int32_t enemyMasterId, Loc loc, Dir dir, bool isActImmediately, MainSystem& sys) {
    const auto* master = sys.MasterGetter().FindEnemyMaster(enemyMasterId);
    if (!master) return nullptr;
    // A hovering ghost may have become somebody who cannot stay there.
    if (sys.Floor().IsWaterCell(loc) && !master->CanMoveWater) loc = FindDryPlace(loc, sys);
    auto& enemy = CreateEnemy(*master, loc, dir, isActImmediately, sys);
    UpdateEnemyVisible(sys);
    return &enemy;
}

const GuardianEvent* FindLastGuardianEvent(const MainSystem& sys) {
    if (sys.Dungeon().IsTutorial()) return nullptr;
    const auto& events = sys.DungeonSettingMaster().GuardianEvents;
    const int32_t turn = sys.Dungeon().FloorTurnCount;
    // Of several on one turn, the first row counts on that turn and the last one afterwards.
    const auto now = std::ranges::find(events, turn, &GuardianEvent::OccurrenceTurn);
    if (now != events.end()) return &*now;
    const GuardianEvent* last = nullptr;
    for (const auto& event : events)
        if (event.OccurrenceTurn < turn && (!last || event.OccurrenceTurn >= last->OccurrenceTurn)) last = &event;
    return last;
}
namespace {
const EnemyMaster* FindPopupEnemy(const MainSystem& sys) {
    if (const auto* event = FindLastGuardianEvent(sys); event && event->GuardianEnemyMasterId)
        if (const auto* guardian = sys.MasterGetter().FindEnemyMaster(*event->GuardianEnemyMasterId)) return guardian;
    const auto id = ChoicePopupEnemyId(sys);
    const auto* master = id ? sys.MasterGetter().FindEnemyMaster(*id) : nullptr;
    return master && !IsLarge(*master) ? master : nullptr;
}

// False when there is no place for a disguise.
bool PopupEnemy(const EnemyMaster& master, Loc loc, MainSystem& sys) {
    if (master.SkillId() == SkillType::Mimic) {  // appears disguised as an item
        if (!CanPlaceItem(loc, sys)) return false;
        const auto* disguise = sys.MasterGetter().RandomChooseItemMasterForMimic(sys.Random());
        if (!disguise) return false;
        auto item = sys.ItemFactory.Create(*disguise, sys.Dungeon().Master, sys.Dungeon().FloorNumber, sys.Random());
        item->MimicEnemyId = master.Id;
        sys.FieldItems.push_back(std::make_shared<FieldItemContentModel>(std::move(item), loc));
        UpdateFieldItemVisible(sys);
        return true;
    }
    auto& enemy = CreateEnemy(master, loc, Dir::S, false, sys);
    if (enemy.StrategyType == StrategyType::Sleep)
        enemy.ForceApplyStatus(StatusType::Sleep, Status::MaximumEffectiveTurns);
    else if (sys.IsFire(master.PopupLightSleepProbability))
        enemy.ApplyStatus(StatusType::LightSleep);
    enemy.OnInitialFloorPlaced();
    UpdateEnemyVisible(sys);
    return true;
}
}  // namespace

bool IsSuppressPopupEnemy(const MainSystem& sys) {
    return (sys.Dungeon().IsTutorial() && sys.Dungeon().FloorNumber == 1) || sys.Dungeon().IsPuzzle() ||
           (sys.Dungeon().IsFixedFloor(sys.MasterGetter()) && sys.Floor().IsStairsVisible());
}
bool PopupEnemyIfNeeded(MainSystem& sys) {
    const auto& setting = sys.DungeonSettingMaster();
    const auto& floorSetting = sys.MasterGetter().GetFloorSettingMasterOrDefault(sys.Dungeon().FloorId());
    const int32_t interval = std::max(1, floorSetting.EnemyPopupTurns.value_or(setting.EnemyPopupTurns));
    const int32_t turn = sys.Dungeon().FloorTurnCount;
    if (turn < 1 || turn % interval != 0 || !sys.IsElapseTurn() || IsSuppressPopupEnemy(sys) ||
        int32_t(sys.GetEnemies().size()) >= setting.EnemyPopupCountThreshold || GetPlaceableEnemyRemainCount(sys) == 0)
        return false;

    const auto* master = FindPopupEnemy(sys);
    auto& rooms = sys.Floor().Rooms();
    if (!master || rooms.empty()) return false;
    const Loc player = sys.Player().Loc();
    for (int roomsLeft = 6; roomsLeft > 0; roomsLeft--) {
        const Room& room = ChooseOne(rooms, sys.Random());
        const bool isUntouchedHouse = room.IsEnemyHouse && !room.IsEntered;
        if ((rooms.size() > 1 && room.IsInside(player)) || isUntouchedHouse || room.RoomCellLocs.empty()) continue;
        for (int cellsLeft = 6; cellsLeft > 0; cellsLeft--) {
            const Loc loc = room.RandomRoomCellLoc(sys.Random());
            const bool isFar = std::abs(loc.Row - player.Row) >= 6 && std::abs(loc.Col - player.Col) >= 5;
            if (isFar && !room.IsInnerEntrance(loc) && CanPlaceCharacter(loc, true, sys) &&
                PopupEnemy(*master, loc, sys))
                return true;
        }
    }
    return false;
}

// ── out of one make two

namespace {
Routine DivideEnemyInternal(Enemy& enemy, const EnemyMaster& cloneMaster, Loc loc, bool isActImmediately,
                            MainSystem& sys) {
    auto& clone = CreateEnemy(cloneMaster, loc, enemy.Dir, isActImmediately, sys);
    clone.SetVisible(IsVisibleFromPlayer(loc, sys.Player().Loc(), sys));
    const float depth = enemy.Loc().Row == loc.Row ? Depth::CalcZ(enemy.Loc()) + Depth::ThresholdZ
                                                   : Depth::GetMovingPositionZ(enemy.Loc(), loc);
    clone.View().StopAnimation();
    clone.SetPosition(enemy.IsQuad() ? enemy.ActualPosition() : enemy.Position());
    co_await CAction::Move(clone, 0.25f, Vec3(Vec2(loc.ToPosition()), depth));
    clone.UpdateLoc(loc);
    clone.PlayWalk();
}
}  // namespace

Routine DivideEnemy(Enemy& enemy, int32_t cloneMasterId, Loc loc, bool isActImmediately, MainSystem& sys) {
    const auto* master = sys.MasterGetter().FindEnemyMaster(cloneMasterId);
    if (!master) co_return;
    sys.Message(RunTexts::DivideEnemyMessageFormat, enemy.Name());
    sys.Play(SoundEffects::EnemyDivide);
    co_await Parallel(EffectSprite::Play(Effect::Smoke, enemy.ActualPosition(), sys),
                      DivideEnemyInternal(enemy, *master, loc, isActImmediately, sys));
}

// ── fire turns into ice, and back

Routine AttributeChangerTransformation(Enemy& origin, bool isActImmediately, MainSystem& sys) {
    const auto* master = sys.MasterGetter().FindEnemyMaster(origin.Master().StrategyValue1);
    if (!master) co_return;
    auto other = EnemyFactory::Create(sys, *master, origin.Loc(), origin.Hp());
    other->AssignStatus(origin);
    other->RemoveStatus(StatusType::PowerCharged);
    if (isActImmediately) other->OnTurnStart();
    other->SetVisible(false);
    other->Dir = origin.Dir;
    other->PlayIdle();
    origin.View().HpGaugeVisible = false;
    origin.View().SetAuraVisible(false);
    origin.Play(Motion::ChangeAttribute);
    co_await origin.WaitAnimation(4);
    co_await EffectSprite::Play(origin.IsFireChanger() ? Effect::ModeChangeToIce : Effect::ModeChangeToFire,
                                origin.ActualPosition(), sys);
    other->SetVisible(true);
    sys.RemoveEnemy(origin, DeathCauseType::System);
    other->RemoveStatus(StatusType::EnemyAttributeChangeCountdown);
    other->ApplyStatus(StatusType::EnemyAttributeChangeCountdown, {origin.Master().StrategyValue2});
    sys.AddEnemy(std::move(other));
}

// ── what a blow has provoked

namespace {
// Explosions chain. Each enemy is caught only by the first that reaches it.
void ReserveBlastEnemy(const EnemyList& primary, bool isBomberSelfDestruction, MainSystem& sys) {
    const auto& first = *primary.front();
    const int32_t kind =
        isBomberSelfDestruction ? first.GetStrategyRestValue(0) : first.Statuses().GetValue(StatusType::TimeBomb, 2, 0);
    const auto playerDamage = Proc::ConvertBlastDamageType(kind);
    const auto enemies = CreateEnemyFinder(sys);
    std::unordered_set<Loc> caught, exploded;
    std::deque<Enemy*> bombs(primary.begin(), primary.end());
    for (; !bombs.empty(); bombs.pop_front()) {
        auto& bomb = *bombs.front();
        if (!exploded.insert(bomb.Loc()).second) continue;
        ForEachLoc(bomb, [&](Loc own) { caught.insert(own); });
        EnemyList involved, secondary;
        for (const Loc loc : bomb.Loc().Neighbors()) {
            auto* enemy = enemies.Find(loc);
            if (!enemy || caught.contains(loc)) continue;
            ForEachLoc(*enemy, [&](Loc own) { caught.insert(own); });
            (enemy->IsLiveBomb() ? secondary : involved).push_back(enemy);
            if (enemy->IsLiveBomb()) bombs.push_back(enemy);
        }
        sys.AddAct(std::make_unique<ActEnemySelfDestruction>(bomb, involved, secondary, playerDamage),
                   ActPriority::Highest);
    }
}
}  // namespace

void PassiveEnemyActionIf(MainSystem& sys) {
    EnemyList blasting, dividing, warping;
    Enemy* changing = nullptr;  // the last one
    for (auto* enemy : sys.GetEnemies()) {
        const auto act = std::exchange(enemy->PassiveAct, EnemyPassiveAct::None);
        if (enemy->Hp() < 1) continue;
        if (act == EnemyPassiveAct::Blast) blasting.push_back(enemy);
        if (act == EnemyPassiveAct::Division && GetPlaceableEnemyRemainCount(sys) > int32_t(dividing.size()))
            dividing.push_back(enemy);
        if (act == EnemyPassiveAct::Warp) warping.push_back(enemy);
        if (act == EnemyPassiveAct::ChangeAttribute) changing = enemy;
    }
    if (!blasting.empty()) ReserveBlastEnemy(blasting, true, sys);
    std::vector<Loc> taken;
    for (auto* enemy : dividing) {
        auto cells = enemy->Neighbors();
        Shuffle(cells, sys.Random());
        const auto free = std::ranges::find_if(
            cells, [&](Loc loc) { return !std::ranges::count(taken, loc) && CanPlaceCharacter(loc, true, sys); });
        if (free == cells.end()) continue;
        taken.push_back(*free);
        sys.AddAct(std::make_unique<ActEnemyPassiveDivision>(*enemy, *free), ActPriority::Highest);
    }
    for (auto* enemy : warping) sys.AddAct(std::make_unique<ActEnemyPassiveWarp>(*enemy));
    if (changing) sys.AddAct(std::make_unique<ActEnemyPassiveAttributeChange>(*changing, true), ActPriority::Highest);
}

bool PutCountdownEventIf(MainSystem& sys) {
    const auto isDue = [](const CharacterBase& character) {
        const auto* bomb = character.Statuses().TryGetStatusOne(StatusType::TimeBomb);
        return bomb && bomb->RemainingTurns() == 1;
    };
    EnemyList due;
    std::ranges::copy_if(sys.GetEnemies(), std::back_inserter(due), [&](const Enemy* enemy) { return isDue(*enemy); });
    const bool isPlayerDue = isDue(sys.Player());
    if (isPlayerDue) sys.AddAct(std::make_unique<ActPlayerSimple>(sys.Player(), SimpleAct::SelfDestruction));
    if (!due.empty()) ReserveBlastEnemy(due, false, sys);
    return isPlayerDue || !due.empty();
}

}  // namespace pelmora
