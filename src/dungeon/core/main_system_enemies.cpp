#include "dungeon/actors/act_updater.h"
#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/extensions.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/view/c_action.h"
#include "dungeon/view/effect_sprite.h"
#include "masterdata/lottery.h"

namespace pelmora {

namespace {
// The weighted choice among the rows of a lottery; null when there are none.
template <class Row>
const Row* ChooseRow(const std::vector<const Row*>& rows, RandomBase& random) {
    if (rows.empty()) return nullptr;
    std::vector<int32_t> weights;
    for (const Row* row : rows) weights.push_back(row->Probability);
    return rows[std::size_t(ChooseWithProbability(weights, random))];
}
bool IsLarge(const EnemyMaster& master) {
    return master.IsBoss || master.IsQuad;
}
}  // namespace

// ── kinds

std::optional<int32_t> MainSystem::ChoicePopupEnemyId() {
    const int32_t floorId = _dungeon->FloorId();
    const auto* row = ChooseRow(_masterGetter->CollectFloorEnemyMasters({&floorId, 1}), Random());
    return row ? std::optional(row->EnemyId) : std::nullopt;
}
std::vector<int32_t> MainSystem::PickUpSummonEnemyIds(int32_t count, bool isFromEverywhere) {
    std::vector<int32_t> candidates, ids;
    if (isFromEverywhere)
        for (const auto& master : _masterGetter->Masters.Enemies())
            if (!IsLarge(master)) candidates.push_back(master.Id);
    for (; count > 0; count--) {
        if (!candidates.empty())
            ids.push_back(ChooseOne(candidates, Random()));
        else if (const auto id = isFromEverywhere ? std::nullopt : ChoicePopupEnemyId())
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
        const auto id = onlyFloorPopup ? ChoicePopupEnemyId() : std::nullopt;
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

Enemy& MainSystem::CreateEnemy(const EnemyMaster& master, Loc loc, Dir dir, bool isActImmediately) {
    auto& enemy = AddEnemy(EnemyFactory::Create(*this, master, loc));
    if (isActImmediately) enemy.OnTurnStart();
    enemy.PlayWalk(dir);
    if (enemy.IsGhostFamily() && _player->IsVisibleGhost()) enemy.View().SetAlpha(1);
    return enemy;
}
Enemy* MainSystem::PlaceEnemy(int32_t enemyMasterId, Loc loc, Dir dir, bool isActImmediately) {
    const auto* master = _masterGetter->FindEnemyMaster(enemyMasterId);
    if (!master) return nullptr;
    auto& enemy = CreateEnemy(*master, loc, dir, isActImmediately);
    UpdateEnemyVisible();
    return &enemy;
}

// Now and then somebody comes, far from the player's eyes.
bool MainSystem::PopupEnemyIfNeeded() {
    const auto& setting = DungeonSettingMaster();
    const auto& floorSetting = _masterGetter->GetFloorSettingMasterOrDefault(_dungeon->FloorId());
    const int32_t interval = std::max(1, floorSetting.EnemyPopupTurns.value_or(setting.EnemyPopupTurns));
    const int32_t turn = _dungeon->FloorTurnCount;
    if (turn < 1 || turn % interval != 0 || !IsElapseTurn() || IsSuppressPopupEnemy() ||
        int32_t(_enemies.size()) >= setting.EnemyPopupCountThreshold || GetPlaceableEnemyRemainCount() == 0)
        return false;

    const auto* master = FindPopupEnemy();
    auto& rooms = _floor->Rooms();
    if (!master || rooms.empty()) return false;
    const Loc player = _player->Loc();
    for (int roomsLeft = 6; roomsLeft > 0; roomsLeft--) {
        const Room& room = ChooseOne(rooms, Random());
        const bool isSurprise = room.IsEnemyHouse && !room.IsEntered;  // it must not be spoilt
        if ((rooms.size() > 1 && room.IsInside(player)) || isSurprise || room.RoomCellLocs.empty()) continue;
        for (int cellsLeft = 6; cellsLeft > 0; cellsLeft--) {
            const Loc loc = room.RandomRoomCellLoc(Random());
            const bool isFar = std::abs(loc.Row - player.Row) >= 6 && std::abs(loc.Col - player.Col) >= 5;
            if (isFar && !room.IsInnerEntrance(loc) && CanPlaceCharacter(loc, true) && PopupEnemy(*master, loc))
                return true;
        }
    }
    return false;
}

const EnemyMaster* MainSystem::FindPopupEnemy() {
    if (const auto* event = FindLastGuardianEvent(*this); event && event->GuardianEnemyMasterId)
        if (const auto* guardian = _masterGetter->FindEnemyMaster(*event->GuardianEnemyMasterId)) return guardian;
    const auto id = ChoicePopupEnemyId();
    const auto* master = id ? _masterGetter->FindEnemyMaster(*id) : nullptr;
    return master && !IsLarge(*master) ? master : nullptr;
}

bool MainSystem::PopupEnemy(const EnemyMaster& master, Loc loc) {
    if (master.SkillId() == SkillType::Mimic) {  // comes as an item
        if (!CanPlaceItem(loc)) return false;
        const auto* disguise = _masterGetter->RandomChooseItemMasterForMimic(Random());
        if (!disguise) return false;
        auto item = ItemFactory.Create(*disguise, _dungeon->Master, _dungeon->FloorNumber, Random());
        item->MimicEnemyId = master.Id;
        FieldItems.push_back(std::make_shared<FieldItemContentModel>(std::move(item), loc));
        UpdateFieldItemVisible();
        return true;
    }
    auto& enemy = CreateEnemy(master, loc, Dir::S, false);
    if (enemy.StrategyType == StrategyType::Sleep)
        enemy.ForceApplyStatus(StatusType::Sleep, Status::MaximumEffectiveTurns);
    else if (IsFire(master.PopupLightSleepProbability))
        enemy.ApplyStatus(StatusType::LightSleep);
    UpdateEnemyVisible();
    return true;
}

// ── out of one make two

Routine MainSystem::DivideEnemy(Enemy& enemy, int32_t cloneMasterId, Loc loc, bool isActImmediately) {
    const auto* master = _masterGetter->FindEnemyMaster(cloneMasterId);
    if (!master) co_return;
    Message("DivideEnemyMessageFormat", enemy.Name());
    Play(SoundEffects::EnemyDivide);
    co_await Parallel(EffectSprite::Play(Effect::Smoke, enemy.ActualPosition(), *this),
                      DivideEnemyInternal(enemy, *master, loc, isActImmediately));
}
Routine MainSystem::DivideEnemyInternal(Enemy& enemy, const EnemyMaster& cloneMaster, Loc loc, bool isActImmediately) {
    auto& clone = CreateEnemy(cloneMaster, loc, enemy.Dir, isActImmediately);
    clone.SetVisible(IsVisibleFromPlayer(loc, _player->Loc()));
    const float depth = enemy.Loc().Row == loc.Row ? Depth::CalcZ(enemy.Loc()) + Depth::ThresholdZ
                                                   : Depth::GetMovingPositionZ(enemy.Loc(), loc);
    clone.SetPosition(enemy.IsQuad() ? enemy.ActualPosition() : enemy.Position());
    co_await CAction::Move(clone, 0.25f, Vec3(Vec2(loc.ToPosition()), depth));
    clone.UpdateLoc(loc);
    clone.PlayWalk();
}

// ── what the fallen leave

ItemRef MainSystem::ChooseDropItemOrNull(const EnemyMaster& enemy) {
    std::optional<int32_t> itemId;
    if (enemy.DropItemTableType == EnemyDropItemTableType::EnemyDropItemMaster) {
        const auto* row = ChooseRow(_masterGetter->CollectEnemyDropItemMasters(enemy.Id), Random());
        if (row) itemId = row->ItemId;
    } else if (enemy.ItemDropFloorCount > 0) {
        const auto* dungeon = enemy.DropItemTableDungeonMasterId ? enemy.DropItemTableDungeonMaster()
                                                                 : DungeonSettingMaster().EnemyDropItemDungeonMaster();
        const auto* floor = dungeon ? dungeon->FloorMaster() : nullptr;
        if (!floor) return nullptr;
        auto rows = _masterGetter->CollectFloorItemMasters(floor->Id + enemy.ItemDropFloorCount - 1,
                                                           _dungeon->IsExcludeDungeonEscapeItemInEnemyDrop());
        std::erase_if(rows, [](const auto* row) { return row->ItemMaster()->Type == ItemCategoryType::Feed; });
        if (const auto* row = ChooseRow(rows, Random())) itemId = row->ItemId;
    }
    const auto* master = itemId ? _masterGetter->FindItemMaster(*itemId) : nullptr;
    return master ? ItemFactory.Create(*master, _dungeon->Master, _dungeon->FloorNumber, Random()) : nullptr;
}

bool MainSystem::DropItemFromProbability(const EnemyMaster& enemy, Loc loc, int32_t bonus, bool isPromised) {
    if (!isPromised && !IsFire(enemy.ItemDropProbability + bonus)) return false;
    const auto item = ChooseDropItemOrNull(enemy);
    if (!item) return false;
    if (_player->ItemIdentificationManager.IsIdentified(item->MasterId())) item->IdentifyIndirectly();
    return DropItemToFloor(FieldItemContentModel::CreateWithDiscovered(item, loc, IsPlayerBlindness()), loc);
}

// It remembers whose it was.
bool MainSystem::DropCrystalFromProbability(const EnemyMaster& enemy, Loc loc, bool isPromised) {
    if (!enemy.DropCrystal || !(isPromised || IsFire(enemy.DropCrystal->Probability))) return false;
    return DropItemToFloor(enemy.DropCrystal->ItemMasterId, enemy.ImageId, loc);
}
bool MainSystem::StepEnemyCrystalDropCountdown() {
    const auto& counts = DungeonSettingMaster().EnemyCrystalDropCountdownCounts;
    _enemyCrystalDropCountdownCounter++;
    return !_dungeon->IsPuzzle() && std::ranges::count(counts, _enemyCrystalDropCountdownCounter) > 0;
}

// ── not yet: explosions, divisions and changes that a blow provokes; captures; bosses; the record of deeds

void MainSystem::PassiveEnemyActionIf() {}
void MainSystem::ReserveBlastEnemy(const EnemyList&, bool) {}
bool MainSystem::PutCountdownEventIf() {
    return false;
}
bool MainSystem::DrawCaptureEnemy(const Enemy&, DeathCauseType) {
    return false;
}
Routine MainSystem::OnCaptureEnemyIfExists(bool) {
    return {};
}
bool MainSystem::IsTamedEnemy(const Enemy&) const {
    return false;
}
void MainSystem::IncreaseEnemyKilledCount(int32_t) {}
void MainSystem::OnBossDied(const EnemyMaster&) {}

}  // namespace pelmora
