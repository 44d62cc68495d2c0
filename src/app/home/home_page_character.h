#pragma once
#include "app/home/walker.h"

namespace pelmora {

class ItemModel;
struct CharacterMaster;

// The hub's walkers. The selected character follows a graph of nodes and plays a scene at each terminal; the cat
// wanders over a grid and runs away when it is tapped.
class HomePageCharacter final : public CommonView {
public:
    enum class TerminalNode { None, Dungeon, Ranking, Expedition, Item };
    struct CharacterNode {
        int32_t Id;
        Vec2 Position;
        std::vector<int32_t> Connections;
        TerminalNode Terminal = TerminalNode::None;
    };
    static const std::vector<CharacterNode> Nodes;
    static const NodeGrid NodesCat;

    const CommonButton& CharacterButton() const { return *_characterButton; }
    void CreateCharacter(const ItemModel& items, const CharacterMaster& master);  // and the cat
    void ChangeCharacter(const CharacterMaster& master);  // fades in at the first node; the cat walks on

protected:
    void Step() override;

private:
    void SetCharacterPlayer(const CharacterMaster& master, float fadeSeconds);
    void SetEquipments(bool isEquip);  // shows or removes weapon and shield
    Routine MoveCharacterPlayerIterator();
    Routine PlayTerminalIterator(TerminalNode terminal, bool isFromGate);
    Routine TapCharacterIterator();
    enum class OnTap { GoesOn, Pauses, Ends };  // what becomes of a wait while the character reacts to a tap
    Routine WaitAndTapIterator(Routine wait, OnTap onTap);
    Routine FadeCharacterIterator(float seconds, float from, float to);
    Routine MoveCharacterCatIterator();
    Routine IdleCatIterator();

    Part<CommonButton> _characterButton{this, "walker"}, _catButton{this, "cat"};
    const ItemModel* _items = nullptr;
    VisualRandom _random{0};
    std::optional<Walker> _characterPlayer;
    std::optional<GridWalker> _characterCat;
    bool _isTapped = false;  // of the character; the cat's GridWalker has its own
    Routine _playerWalk, _catWalk;
};

}  // namespace pelmora
