#include "dungeon/actors/player.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/run/main_system.h"
#include "masterdata/game_setting.h"
#include "tasks/scheduler.h"

namespace pelmora {

std::unique_ptr<Player> PlayerFactory::Create(MainSystem& sys, const CharacterMaster& master, pelmora::Loc loc,
                                              int32_t level, bool isSkinDiving) {
    auto player = std::make_unique<Player>(sys, master, loc, Dir::S, HpData{master.InitialHp, master.InitialHp});
    player->IsSkinDiving = isSkinDiving;
    // Not the run's own generator: the raised player is part of every snapshot.
    const auto seed = sys.Model->Seed ? uint64_t(*sys.Model->Seed) : uint64_t(Scheduler::Current().Now().Ticks);
    auto random = XorshiftRandom::FromLongSeed(seed);
    for (; level > 1; level--) player->ForceLevelUp(random);
    return player;
}

// Items, equipment, headgear and statuses are restored later, by the run.
std::unique_ptr<Player> PlayerFactory::Create(MainSystem& sys, const PlayerInterruptionData& data,
                                              const CharacterMaster& master) {
    const auto& setting = sys.DungeonSettingMaster();
    auto player = std::make_unique<Player>(sys, master, Loc::From(data.Loc), data.Dir, HpData{data.Hp, data.MaxHp});
    player->SatietyData = SatietyData(data.Satiety, data.MaxSatiety);
    player->_satietyUpdater = SatietyUpdater(setting.PlayerSatietyDecTurns, data.SatietyInternal);
    player->_healing.HpFraction = data.HpNaturalHealingFraction;
    player->Power = data.Power;
    player->MaxPower = data.MaxPower;
    player->_maxPowerUpperLimit = std::max({data.Power, data.MaxPower, setting.PlayerMaxPower});
    player->_exp = data.Exp;
    const auto info = sys.MasterGetter().PlayerExpTable().CalcExpInfo(data.Exp);
    player->Level = info.Level;
    player->ExpGauge = info.Gauge;
    player->AttackBaseValue = info.AttackBaseValue;
    player->Gold = data.Gold;
    player->IsSkinDiving = data.IsSkinDiving;
    player->ItemIdentificationManager.Restore(data.IdentifiedItemMasterIds);
    player->Sealing = data.Sealing;
    player->ContinueCount = data.ContinueCount;
    const int32_t reason = data.DeathReason.value_or(0);
    player->DeathReason = {CauseType(reason >> 16), reason & 0xFFFF};
    return player;
}

PlayerInterruptionData Player::ToInterruptionData() const {
    PlayerInterruptionData data;
    data.Loc = Loc().ToInterruptionData();
    data.Dir = Dir;
    data.Hp = Hp();
    data.MaxHp = MaxHp();
    data.StatusData = Statuses().ToInterruptionData();
    data.Satiety = Satiety();
    data.MaxSatiety = MaxSatiety();
    data.SatietyInternal = _satietyUpdater.ToInterruptionData();
    data.Power = Power;
    data.MaxPower = MaxPower;
    data.Exp = _exp;
    data.Gold = Gold;
    data.IsSkinDiving = IsSkinDiving;
    for (const auto* list : {&_items, &_crystals})
        for (const auto& item : *list) data.Items.push_back(item->ToInterruptionData({}, false));
    for (const auto& item : EquippedItems()) data.EquipmentItemIds.push_back(item->Id);
    data.IdentifiedItemMasterIds = ItemIdentificationManager.GetIdentifiedMasterIds();
    data.HpNaturalHealingFraction = _healing.HpFraction;
    data.DoubleSpeedStep = DoubleSpeedStep;
    data.ItemSortedOnTurn = Sys.ReplayManager.ItemSorted;
    if (Headgear) data.EquippedHeadgearMasterId = Headgear->Id;
    data.Sealing = Sealing;
    data.ContinueCount = ContinueCount;
    data.DeathReason = DeathReason.SourceMasterId + (int32_t(DeathReason.Type) << 16);
    return data;
}

}  // namespace pelmora
