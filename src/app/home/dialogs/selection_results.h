// What the dialogs of this folder answer to the hub's flows. A dialog that is closed from outside gives the default.
#pragma once
#include <cstdint>

namespace pelmora {

struct ExpeditionMaster;

enum class SelectDungeonNavigationType : int32_t {
    Back = 0,
    GoForward = 1,
    StoreHouse = 2,
    MyBag = 3,
    CharacterSelection = 4
};

// Of the dungeon confirmation and of the puzzle floor selection.
struct DungeonSelectionResult {
    SelectDungeonNavigationType NavigationType = SelectDungeonNavigationType::Back;
    int32_t FloorNumber = 0;
    int32_t PlayerLevel = 0;
    bool operator==(const DungeonSelectionResult&) const = default;
};

// Medal asks for the headgear selection of the character.
enum class CharacterSelectionNavigationType : int32_t { Back = 0, Changed = 1, Medal = 2 };

struct CharacterSelectionResult {
    CharacterSelectionNavigationType NavigationType = CharacterSelectionNavigationType::Back;
    int32_t CharacterId = 0;
    bool operator==(const CharacterSelectionResult&) const = default;

    static CharacterSelectionResult Close() { return {}; }
    static CharacterSelectionResult ChangeCharacter(int32_t id) {
        return {CharacterSelectionNavigationType::Changed, id};
    }
    static CharacterSelectionResult MedalShop(int32_t id) { return {CharacterSelectionNavigationType::Medal, id}; }
};

struct ExpeditionSelectionResult {
    const pelmora::ExpeditionMaster* ExpeditionMaster = nullptr;
    int32_t ExpeditionCount = 0;  // 0: none was chosen
};

}  // namespace pelmora
