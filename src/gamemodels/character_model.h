#pragma once
#include <optional>

#include "gamemodels/child_model_base.h"
#include "savedata/id.h"
#include "savedata/inventory.h"

namespace pelmora {

// The playable characters, and which were unlocked since the progress was loaded.
class CharacterModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;

    const DictionaryInventory<Id>& UnlockedCharacterIds() const;  // without the characters that need no unlocking
    bool IsUnlocked(int32_t characterId) const;
    void UnlockCharacter(int32_t characterId);

    void UpdateUnlockedCharacterIds();  // afterwards no character is new
    const Subject<>& IsNewChanged() const { return _isNewChanged; }
    bool IsNewCharacter(int32_t characterMasterId) const;
    std::optional<int32_t> GetNewCharacterId() const;  // the first of whom the player has not been told
    bool IsDisplayedNewCharacter(int32_t characterMasterId) const;
    void SetDisplayedNewCharacter(int32_t characterMasterId);

    int32_t LatestSelectedCharacterId() const;  // before any was selected, the first unlocked one
    void SetLatestSelectedCharacterId(int32_t characterId);
    int32_t GetBaggageCapacity(int32_t characterMasterId) const;

private:
    Subject<> _isNewChanged;
    std::vector<int32_t> _oldUnlockedCharacterIds, _displayedNewCharacterIds;
};

}  // namespace pelmora
