#include "dungeon/core/floor.h"
#include "dungeon/view/bundle_path.h"
#include "dungeon/view/map_view.h"

namespace pelmora {

void DirectionGuideView::Show(Vec3 characterPosition, Dir dir, Loc loc, const Floor& floor) {
    const auto create = [&] {
        return std::make_unique<KinetraObject>(BundlePath::GetMapobjCursorTurn, _parent, Vec3());
    };
    if (!_arrow) {
        _arrow = create();
        for (auto& mark : _marks) (mark = create())->Play("box", 0);
    }
    const Loc step = Delta(dir);
    constexpr float half = Config::ActualMapChipSize / 2;
    _arrow->SetPosition(characterPosition + Vec3(half * float(step.Col), -half * float(step.Row)));
    _arrow->Play(Format("arrow_{0}", int(Opposite(dir))), 0);  // they begin with the south
    _arrow->SetVisible(true);

    bool isBlocked = false;
    for (auto& mark : _marks) {
        loc = loc.Forward(dir);
        isBlocked = isBlocked || floor.IsWallCell(loc);
        mark->SetPosition(Vec3(Vec2(loc.ToPosition()), 0.9998f));  // under everybody's feet
        mark->SetVisible(!isBlocked);
    }
}

void DirectionGuideView::Hide() {
    if (!_arrow) return;
    _arrow->SetVisible(false);
    for (auto& mark : _marks) mark->SetVisible(false);
}

}  // namespace pelmora
