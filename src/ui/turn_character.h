#pragma once
#include "masterdata/dir.h"
#include "ui/scrolling.h"

namespace pelmora {

// Turns a figure (a CharacterSprite) while the player drags sideways over an area.
template <class CharacterSprite>
class TurnCharacter {
public:
    static constexpr int32_t DragThreshold = 50;  // for an eighth of a turn

    TurnCharacter(CharacterSprite& character, engine::SceneObject& area) : _character(character) {
        auto* known = area.GetComponent<DragBehaviour>();  // from an earlier figure
        auto& drags = known ? *known : area.AddComponent<DragBehaviour>();
        _drags += drags.BeginDrag.Subscribe([this](engine::PointerEvent&) { _startDir = _dir; });
        _drags += drags.Drag.Subscribe([this](engine::PointerEvent& e) {
            _character.DeactivateStatusIcon();
            SetDir(_startDir, int32_t(e.Position.x - e.PressPosition.x) / DragThreshold);
        });
    }
    pelmora::Dir Dir() const { return _dir; }
    void ResetDir() { _dir = pelmora::Dir::S; }
    void SetDir(pelmora::Dir startDir, int32_t steps) {
        const auto dir = pelmora::Dir(((int32_t(startDir) + steps) % 8 + 8) % 8);
        if (std::exchange(_dir, dir) != dir) _character.PlayWalk(dir, 1);
    }

private:
    CharacterSprite& _character;
    pelmora::Dir _dir = pelmora::Dir::S, _startDir = pelmora::Dir::S;
    Scope _drags;
};

}  // namespace pelmora
