#include "dungeon/core/dungeon.h"

#include "base/enum_members.h"
#include "dungeon/core/master_getter.h"
#include "masterdata/item_category.h"

namespace pelmora {

Dungeon::Dungeon(const DungeonMaster& master, const pelmora::CharacterMaster& character, int32_t floorSeed,
                 XorshiftRandom random)
    : Master(master),
      CharacterMaster(character),
      FloorGenerationRandomSeed(floorSeed),
      Random(random),
      LapRecordsSeconds(IsTimeAttack() ? std::size_t(master.FloorCount) : 0) {}

FloorType Dungeon::GetFloorType() const {
    if (FloorNumber == Master.FloorCount) return FloorType::Bottom;
    const bool isBossNext = Master.BossFloor && FloorNumber == *Master.BossFloor - 1;
    return IsBossRush() || isBossNext ? FloorType::BeforeBoss : FloorType::Normal;
}
bool Dungeon::IsFixedFloor(const MasterGetter& masters) const {
    return masters.GetFloorSettingMasterOrDefault(FloorId()).FixedFloorId.has_value();
}

ItemIdentificationType Dungeon::GetItemIdentificationFlags() const {
    using enum ItemIdentificationType;
    // By DungeonUnidentifiableItemType.
    constexpr ItemIdentificationType kUnidentified[] = {None,
                                                        Wand,
                                                        Wand | Potion,
                                                        Wand | Potion | Accessory,
                                                        Wand | Potion | Weapon | Shield,
                                                        Wand | Potion | Weapon | Shield | Accessory,
                                                        Wand | Potion | Weapon | Shield | Accessory | Magic,
                                                        Wand | Accessory};
    static_assert(std::size(kUnidentified) == CountMembers<DungeonUnidentifiableItemType>());
    const auto type = std::size_t(Master.UnidentifiableItemType);
    return type < std::size(kUnidentified) ? All & ~kUnidentified[type] : All;
}
int32_t Dungeon::CurseProbability(ItemCategoryType type) const {
    switch (type) {
        case ItemCategoryType::Weapon:
        case ItemCategoryType::Shield:
            return Master.WeaponAndShieldCurseProbability;
        case ItemCategoryType::Accessory:
            return Master.AccessoryCurseProbability;
        default:
            return 0;
    }
}

void Dungeon::SetLapRecordSeconds(int32_t floorNumber, int32_t seconds) {
    if (IsTimeAttack() && floorNumber > 0) LapRecordsSeconds.at(std::size_t(floorNumber) - 1) = seconds;
}
std::optional<TimeSpan> Dungeon::GetLapRecordSeconds(int32_t floorNumber) const {
    if (!IsTimeAttack() || floorNumber < 1) return {};
    return TimeSpan::FromSeconds(LapRecordsSeconds.at(std::size_t(floorNumber) - 1));
}

}  // namespace pelmora
