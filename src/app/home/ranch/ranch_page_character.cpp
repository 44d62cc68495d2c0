#include "app/home/ranch/ranch_page_character.h"

#include <algorithm>

#include "base/format.h"
#include "dungeon/view/motion.h"
#include "masterdata/enemy.h"
#include "masterdata/gallery.h"
#include "ui/view_registry.h"

namespace pelmora {

const NodeGrid RanchPageCharacter::Nodes = [] {
    constexpr struct {
        int32_t y, firstX, lastX;
    } rows[] = {{4, -2, -2}, {3, -4, -4}, {3, -2, 0},  {2, -4, 1}, {1, -4, 2}, {0, -3, 3},
                {-1, -3, 4}, {-2, -2, 4}, {-3, -1, 4}, {-4, 1, 4}, {-5, 2, 3}, {-6, 2, 3}};
    NodeGrid grid{.StartPosition = {40, 130.25f}};
    for (const auto& row : rows)
        for (int32_t x = row.firstX; x <= row.lastX; x++) grid.Nodes.push_back({x, row.y});
    return grid;
}();

void RanchPageCharacter::CreateCharacters(const std::vector<const GalleryMasterEnemy*>& enemies,
                                          ShowDialog dialogAsync) {
    _dialogAsync = std::move(dialogAsync);
    _random = VisualRandom(uint32_t(Engine().Now().Ticks));
    _creation = CreateCharactersIterator(enemies);
}

// A few in each tick while the page fades in: every kind has a texture of its own to unpack.
Routine RanchPageCharacter::CreateCharactersIterator(std::vector<const GalleryMasterEnemy*> enemies) {
    constexpr Projection meadow{{1.05f, 0.7f}, 1.1f};
    constexpr size_t countPerTick = 3;
    for (const auto* gallery : enemies) {
        if (_characters.size() % countPerTick == 0) co_await NextFrame();
        const auto& master = *gallery->EnemyMasters().front();
        auto& button = CreateView("Prefabs/Ranch/EnemyButton", Object());
        button.SetName(Format("Button (Enemy_{0:D2})", master.Id));
        auto walker = std::make_unique<GridWalker>(CharacterType::HomeEnemy, master.ImageId,
                                                   *button.GetComponent<CommonButton>(), meadow, Nodes, _random);
        auto walk = MoveCharacterIterator(*walker, master.Id);
        _characters.push_back({std::move(walker), std::move(walk)});
    }
}

void RanchPageCharacter::Step() {
    _creation.Step();
    for (auto& character : _characters) character.Walk.Step();

    // Where monsters overlap, a tap must reach the one in front: the buttons lie in the order of the sprites.
    const auto depth = [](const Character& character) { return character.Walker->Sprite.Position().z; };
    if (std::ranges::is_sorted(_characters, std::greater(), depth)) return;
    std::ranges::stable_sort(_characters, std::greater(), depth);
    for (const auto& character : _characters) character.Walker->Button().Object().SetAsLastSibling();
}

Routine RanchPageCharacter::MoveCharacterIterator(GridWalker& walker, int32_t enemyId) {
    while (true) {
        if (walker.IsTapped()) {
            co_await walker.WaitMotion(Motion::Damage);
            const auto dialog = _dialogAsync(enemyId);
            dialog.FireAndForget();
            while (!dialog.IsCompleted()) co_await NextFrame();
            walker.ClearTap();
            walker.PlayWalk(walker.Dir);
        }
        const int32_t draw = _random.Range(0, 100);
        if (draw < 30) {
            co_await walker.WaitStep(100);
        } else if (draw < 95) {
            co_await walker.Wait(1);
        } else {
            co_await walker.Wait(2);
            co_await walker.WaitMotionOrTap(Motion::Attack);
            walker.PlayWalk(walker.Dir);
            co_await walker.Wait(1);
        }
    }
}

}  // namespace pelmora
