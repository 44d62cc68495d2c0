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
#include "dungeon/run_texts.h"
#include "dungeon/view/effect_sprite.h"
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

std::vector<int32_t> MainSystem::PickUpSummonEnemyIds(int32_t count, bool isFromEverywhere) {
    std::vector<int32_t> candidates, ids;
    if (isFromEverywhere)
        for (const auto& master : _masterGetter->Masters.Enemies())
            if (!IsLarge(master)) candidates.push_back(master.Id);
    for (; count > 0; count--) {
        if (!candidates.empty())
            ids.push_back(ChooseOne(candidates, Random()));
        else if (const auto id = isFromEverywhere ? std::nullopt : ChoicePopupEnemyId(*this))
            ids.push_back(*id);
    }
    return ids;
}
std::optional<int32_t> MainSystem::PickUpEnemyTransformationId(const std::function<bool(const EnemyMaster&)>& exclude,
                                                               bool onlyFloorPopup) {
    std::vector<const EnemyMaster*> candidates;
    if (!onlyFloorPopup) {
        for (int32_t floor = 1; floor <= _dungeon->Master.FloorCount; floor++) {
            const int32_t floorId = _dungeon->CalcFloorId(floor);
            for (const auto* row : _masterGetter->CollectFloorEnemyMasters({&floorId, 1}))
                candidates.push_back(row->EnemyMaster());
        }
        for (const auto* master : DungeonSettingMaster().ExtraEnemyMaster()) candidates.push_back(master);
        candidates = Distinct(candidates);
        if (candidates.empty()) return {};
    }
    for (int tries = 0; tries < 20; tries++) {
        const auto id = onlyFloorPopup ? ChoicePopupEnemyId(*this) : std::nullopt;
        const auto* master = !onlyFloorPopup ? ChooseOne(candidates, Random())
                             : id            ? _masterGetter->FindEnemyMaster(*id)
                                             : nullptr;
        if (master && !exclude(*master)) return master->Id;
    }
    return {};
}

// ── somebody new

int32_t MainSystem::GetPlaceableEnemyRemainCount() const {
    return std::max(0, DungeonSettingMaster().EnemyFloorMaxCount - int32_t(_enemies.size()));
}

namespace {
Enemy& CreateEnemy(const EnemyMaster& master, Loc loc, Dir dir, bool isActImmediately, MainSystem& sys) {
    auto& enemy = sys.AddEnemy(EnemyFactory::Create(sys, master, loc));
    if (isActImmediately) enemy.OnTurnStart();
    enemy.PlayWalk(dir);
    if (enemy.IsGhostFamily() && sys.Player().IsVisibleGhost()) enemy.View().SetAlpha(1);
    return enemy;
}
}  // namespace

Enemy* MainSystem::PlaceEnemy(int32_t enemyMasterId, Loc loc, Dir dir, bool isActImmediately) {
    const auto* master = _masterGetter->FindEnemyMaster(enemyMasterId);
    if (!master) return nullptr;
    auto& enemy = CreateEnemy(*master, loc, dir, isActImmediately, *this);
    UpdateEnemyVisible();
    return &enemy;
}

const GuardianEvent* MainSystem::FindLastGuardianEvent() const {
    if (_dungeon->IsTutorial()) return nullptr;
    const GuardianEvent* last = nullptr;
    for (const auto& event : DungeonSettingMaster().GuardianEvents)
        if (event.OccurrenceTurn <= _dungeon->FloorTurnCount && (!last || event.OccurrenceTurn > last->OccurrenceTurn))
            last = &event;
    return last;
}
namespace {
const EnemyMaster* FindPopupEnemy(const MainSystem& sys) {
    if (const auto* event = sys.FindLastGuardianEvent(); event && event->GuardianEnemyMasterId)
        if (const auto* guardian = sys.MasterGetter().FindEnemyMaster(*event->GuardianEnemyMasterId)) return guardian;
    const auto id = ChoicePopupEnemyId(sys);
    const auto* master = id ? sys.MasterGetter().FindEnemyMaster(*id) : nullptr;
    return master && !IsLarge(*master) ? master : nullptr;
}

// False when there is no place for a disguise.
bool PopupEnemy(const EnemyMaster& master, Loc loc, MainSystem& sys) {
    if (master.SkillId() == SkillType::Mimic) {  // appears disguised as an item
        if (!sys.CanPlaceItem(loc)) return false;
        const auto* disguise = sys.MasterGetter().RandomChooseItemMasterForMimic(sys.Random());
        if (!disguise) return false;
        auto item = sys.ItemFactory.Create(*disguise, sys.Dungeon().Master, sys.Dungeon().FloorNumber, sys.Random());
        item->MimicEnemyId = master.Id;
        sys.FieldItems.push_back(std::make_shared<FieldItemContentModel>(std::move(item), loc));
        sys.UpdateFieldItemVisible();
        return true;
    }
    auto& enemy = CreateEnemy(master, loc, Dir::S, false, sys);
    if (enemy.StrategyType == StrategyType::Sleep)
        enemy.ForceApplyStatus(StatusType::Sleep, Status::MaximumEffectiveTurns);
    else if (sys.IsFire(master.PopupLightSleepProbability))
        enemy.ApplyStatus(StatusType::LightSleep);
    enemy.OnInitialFloorPlaced();
    sys.UpdateEnemyVisible();
    return true;
}
}  // namespace

// A new enemy appears at intervals, out of the player's sight.
bool MainSystem::PopupEnemyIfNeeded() {
    const auto& setting = DungeonSettingMaster();
    const auto& floorSetting = _masterGetter->GetFloorSettingMasterOrDefault(_dungeon->FloorId());
    const int32_t interval = std::max(1, floorSetting.EnemyPopupTurns.value_or(setting.EnemyPopupTurns));
    const int32_t turn = _dungeon->FloorTurnCount;
    if (turn < 1 || turn % interval != 0 || !IsElapseTurn() || IsSuppressPopupEnemy() ||
        int32_t(_enemies.size()) >= setting.EnemyPopupCountThreshold || GetPlaceableEnemyRemainCount() == 0)
        return false;

    const auto* master = FindPopupEnemy(*this);
    auto& rooms = _floor->Rooms();
    if (!master || rooms.empty()) return false;
    const Loc player = _player->Loc();
    for (int roomsLeft = 6; roomsLeft > 0; roomsLeft--) {
        const Room& room = ChooseOne(rooms, Random());
        const bool isSurprise =
            room.IsEnemyHouse && !room.IsEntered;  // no enemy appears in an enemy house that was not entered yet
        if ((rooms.size() > 1 && room.IsInside(player)) || isSurprise || room.RoomCellLocs.empty()) continue;
        for (int cellsLeft = 6; cellsLeft > 0; cellsLeft--) {
            const Loc loc = room.RandomRoomCellLoc(Random());
            const bool isFar = std::abs(loc.Row - player.Row) >= 6 && std::abs(loc.Col - player.Col) >= 5;
            if (isFar && !room.IsInnerEntrance(loc) && CanPlaceCharacter(loc, true) && PopupEnemy(*master, loc, *this))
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
    clone.SetVisible(sys.IsVisibleFromPlayer(loc, sys.Player().Loc()));
    const float depth = enemy.Loc().Row == loc.Row ? Depth::CalcZ(enemy.Loc()) + Depth::ThresholdZ
                                                   : Depth::GetMovingPositionZ(enemy.Loc(), loc);
    clone.View().StopAnimation();
    clone.SetPosition(enemy.IsQuad() ? enemy.ActualPosition() : enemy.Position());
    co_await CAction::Move(clone, 0.25f, Vec3(Vec2(loc.ToPosition()), depth));
    clone.UpdateLoc(loc);
    clone.PlayWalk();
}
}  // namespace

Routine MainSystem::DivideEnemy(Enemy& enemy, int32_t cloneMasterId, Loc loc, bool isActImmediately) {
    const auto* master = _masterGetter->FindEnemyMaster(cloneMasterId);
    if (!master) co_return;
    Message(RunTexts::DivideEnemyMessageFormat, enemy.Name());
    Play(SoundEffects::EnemyDivide);
    co_await Parallel(EffectSprite::Play(Effect::Smoke, enemy.ActualPosition(), *this),
                      DivideEnemyInternal(enemy, *master, loc, isActImmediately, *this));
}
// ── what a blow has provoked

namespace {
// Explosions chain. Each enemy is caught only by the first that reaches it.
void ReserveBlastEnemy(const EnemyList& primary, bool isBomberSelfDestruction, MainSystem& sys) {
    const auto& first = *primary.front();
    const int32_t kind =
        isBomberSelfDestruction ? first.GetStrategyRestValue(0) : first.Statuses().GetValue(StatusType::TimeBomb, 2, 0);
    const auto playerDamage = Proc::ConvertBlastDamageType(kind);
    const auto enemies = sys.CreateEnemyFinder();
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

void MainSystem::PassiveEnemyActionIf() {
    EnemyList blasting, dividing, warping;
    Enemy* changing = nullptr;  // the last one
    for (auto* enemy : _enemies) {
        const auto act = std::exchange(enemy->PassiveAct, EnemyPassiveAct::None);
        if (enemy->Hp() < 1) continue;
        if (act == EnemyPassiveAct::Blast) blasting.push_back(enemy);
        if (act == EnemyPassiveAct::Division && GetPlaceableEnemyRemainCount() > int32_t(dividing.size()))
            dividing.push_back(enemy);
        if (act == EnemyPassiveAct::Warp) warping.push_back(enemy);
        if (act == EnemyPassiveAct::ChangeAttribute) changing = enemy;
    }
    if (!blasting.empty()) ReserveBlastEnemy(blasting, true, *this);
    std::vector<Loc> taken;
    for (auto* enemy : dividing) {
        auto cells = enemy->Neighbors();
        Shuffle(cells, Random());
        const auto free = std::ranges::find_if(
            cells, [&](Loc loc) { return !std::ranges::count(taken, loc) && CanPlaceCharacter(loc, true); });
        if (free == cells.end()) continue;
        taken.push_back(*free);
        AddAct(std::make_unique<ActEnemyPassiveDivision>(*enemy, *free), ActPriority::Highest);
    }
    for (auto* enemy : warping) AddAct(std::make_unique<ActEnemyPassiveWarp>(*enemy));
    if (changing) AddAct(std::make_unique<ActEnemyPassiveAttributeChange>(*changing, true), ActPriority::Highest);
}

// Time bombs go off at the end of their last turn.
bool MainSystem::PutCountdownEventIf() {
    const auto isDue = [](const CharacterBase& character) {
        const auto* bomb = character.Statuses().TryGetStatusOne(StatusType::TimeBomb);
        return bomb && bomb->RemainingTurns() == 1;
    };
    EnemyList due;
    std::ranges::copy_if(_enemies, std::back_inserter(due), [&](const Enemy* enemy) { return isDue(*enemy); });
    const bool isPlayerDue = isDue(*_player);
    if (isPlayerDue) AddAct(std::make_unique<ActPlayerSimple>(*_player, SimpleAct::SelfDestruction));
    if (!due.empty()) ReserveBlastEnemy(due, false, *this);
    return isPlayerDue || !due.empty();
}

}  // namespace pelmora
