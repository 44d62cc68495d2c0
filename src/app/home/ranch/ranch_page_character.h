#pragma once
#include "app/home/walker.h"

namespace pelmora {

struct GalleryMasterEnemy;

// The monsters of the ranch page. Each steps, stands or attacks; a tapped one flinches and waits for its dialog.
class RanchPageCharacter final : public TypedBehaviour {
public:
    using ShowDialog = std::function<Task<>(int32_t enemyId)>;
    static const NodeGrid Nodes;

    void CreateCharacters(const std::vector<const GalleryMasterEnemy*>& enemies, ShowDialog dialogAsync);

private:
    struct Character {
        std::unique_ptr<GridWalker> Walker;
        Routine Walk;
    };
    void Step() override;
    Routine CreateCharactersIterator(std::vector<const GalleryMasterEnemy*> enemies);
    Routine MoveCharacterIterator(GridWalker& walker, int32_t enemyId);

    ShowDialog _dialogAsync;
    VisualRandom _random{0};
    Routine _creation;
    std::vector<Character> _characters;
};

}  // namespace pelmora
