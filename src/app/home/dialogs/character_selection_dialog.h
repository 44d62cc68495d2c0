// Pages through the playable characters and compares each with the one it was opened for, the base character. Answers
// a CharacterSelectionResult.
#pragma once
#include <optional>

#include "tasks/bindable.h"

namespace pelmora {

class CharacterModel;
class ItemModel;
class MasterRepository;
struct CharacterMaster;

class CharacterSelectionDialogModel : public BindableBase {
public:
    // With a dungeon, only the characters who may enter it.
    CharacterSelectionDialogModel(const MasterRepository& masters, const pelmora::CharacterModel& characters,
                                  const pelmora::ItemModel& items, std::optional<int32_t> dungeonId,
                                  int32_t baseCharacterId, std::optional<int32_t> selectedCharacterId);
    const pelmora::CharacterModel& CharacterModel;
    const pelmora::ItemModel& ItemModel;
    std::vector<const CharacterMaster*> Characters;
    const CharacterMaster* Base = nullptr;  // both null when there is nobody
    Property<const CharacterMaster*> Selected;

    bool CanSelectNext() const { return Selected.Value() && Selected.Value() != Characters.back(); }
    bool CanSelectPrev() const { return Selected.Value() && Selected.Value() != Characters.front(); }
    void SelectNextCharacter();
    void SelectPrevCharacter();
};

}  // namespace pelmora
