#include "gamemodels/character_model.h"

#include <algorithm>

#include "masterdata/character.h"
#include "masterdata/master_repository.h"
#include "savedata/sync_repository.h"

namespace pelmora {

const DictionaryInventory<Id>& CharacterModel::UnlockedCharacterIds() const {
    return Repository().UnlockedCharacterIds;
}
bool CharacterModel::IsUnlocked(int32_t characterId) const {
    const auto* character = Masters().GetCharacter(characterId);
    return (character && !character->UnlockCondition) || UnlockedCharacterIds().TryGetItem(characterId);
}
void CharacterModel::UnlockCharacter(int32_t characterId) {
    if (!UnlockedCharacterIds().TryGetItem(characterId))
        Change({SyncDifferenceItem::Add(&SyncRepository::UnlockedCharacterIds, {characterId})});
}

void CharacterModel::UpdateUnlockedCharacterIds() {
    _oldUnlockedCharacterIds.clear();
    for (const auto& character : Masters().Characters())
        if (IsUnlocked(character.Id)) _oldUnlockedCharacterIds.push_back(character.Id);
    _displayedNewCharacterIds = _oldUnlockedCharacterIds;
    _isNewChanged.OnNext();
}
bool CharacterModel::IsNewCharacter(int32_t characterMasterId) const {
    return IsUnlocked(characterMasterId) && !std::ranges::count(_oldUnlockedCharacterIds, characterMasterId);
}
std::optional<int32_t> CharacterModel::GetNewCharacterId() const {
    for (const auto& character : Masters().Characters())
        if (IsNewCharacter(character.Id) && !IsDisplayedNewCharacter(character.Id)) return character.Id;
    return {};
}
bool CharacterModel::IsDisplayedNewCharacter(int32_t characterMasterId) const {
    return std::ranges::count(_displayedNewCharacterIds, characterMasterId) > 0;
}
void CharacterModel::SetDisplayedNewCharacter(int32_t characterMasterId) {
    _displayedNewCharacterIds.push_back(characterMasterId);
}

int32_t CharacterModel::LatestSelectedCharacterId() const {
    if (const auto* latest = Masters().GetCharacter(Repository().LatestSelectedCharacterId.Item())) return latest->Id;
    for (const auto& character : Masters().Characters())
        if (IsUnlocked(character.Id)) return character.Id;
    return 0;
}
void CharacterModel::SetLatestSelectedCharacterId(int32_t characterId) {
    Change({SyncDifferenceItem::Update(&SyncRepository::LatestSelectedCharacterId, characterId)});
}
int32_t CharacterModel::GetBaggageCapacity(int32_t characterMasterId) const {
    const auto* character = Masters().GetCharacter(characterMasterId);
    return character ? character->ItemMaxCount : 0;
}

}  // namespace pelmora
