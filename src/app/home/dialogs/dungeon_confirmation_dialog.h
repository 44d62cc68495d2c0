// Confirms the character and the baggage of a run. Answers a DungeonSelectionResult.
#pragma once
#include "app/dungeonpage/render_character_view.h"
#include "app/storehouse/item_row.h"
#include "masterdata/owned_item.h"

namespace pelmora {

class DungeonModel;
class MasterRepository;
struct Checkpoint;
struct DungeonMaster;

struct DungeonConfirmationItemContentModel : ItemButtonRowModel, ILastingRow {
    DungeonConfirmationItemContentModel(const pelmora::Item& item, bool isEquipped)
        : ItemButtonRowModel(item, isEquipped), Item(item) {}
    int32_t RowId() const override { return Item.Id; }
    const pelmora::Item Item;
};

struct DungeonConfirmationDialogModel : BindableBase {
    DungeonConfirmationDialogModel(int32_t dungeonId, int32_t characterId, const MasterRepository& masters,
                                   pelmora::ItemModel& items, const DungeonModel& dungeons);
    pelmora::ItemModel& ItemModel;
    const DungeonMaster& Dungeon;
    const CharacterMaster& Character;
    const pelmora::Checkpoint* const Checkpoint;  // null when the run can't start from one
    const std::shared_ptr<RenderCharacterViewModel> RenderCharacter;
    Property<std::vector<std::shared_ptr<DungeonConfirmationItemContentModel>>> ContentModels;
    Property<std::string> BringingItemCountText;

    int32_t BringingItemMaxCount() const;
    int32_t StorehouseFreeSpace() const;
    void Invalidate();  // after a change of the baggage or the equipment
};

}  // namespace pelmora
