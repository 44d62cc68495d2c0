#pragma once
#include <optional>

#include "base/inventory.h"
#include "gamemodels/child_model_base.h"
#include "savedata/id.h"

namespace pelmora {

// Who can be played, and who is new since the progress was loaded.
class CharacterModel final : public ChildModelBase {
public:
    using ChildModelBase::ChildModelBase;

    const DictionaryInventory<Id>& UnlockedCharacterIds() const;  // without those who are there from the start
    bool IsUnlocked(int32_t characterId) const;
    void UnlockCharacter(int32_t characterId);

    void UpdateUnlockedCharacterIds();  // from now on nobody is new
    const Subject<>& IsNewChanged() const { return _isNewChanged; }
    bool IsNewCharacter(int32_t characterMasterId) const;
    std::optional<int32_t> GetNewCharacterId() const;
    bool IsDisplayedNewCharacter(int32_t characterMasterId) const;  // the player was told
    void SetDisplayedNewCharacter(int32_t characterMasterId);

    int32_t LatestSelectedCharacterId() const;  // before any was chosen, the first who can be
    void SetLatestSelectedCharacterId(int32_t characterId);
    int32_t GetBaggageCapacity(int32_t characterMasterId) const;

private:
    Subject<> _isNewChanged;
    std::vector<int32_t> _oldUnlockedCharacterIds, _displayedNewCharacterIds;
};

}  // namespace pelmora
