#include "dungeon/view/field_sprites.h"

#include "dungeon/core/run/main_system.h"
#include "dungeon/view/bundle_path.h"

namespace pelmora {

TrapSprite::TrapSprite(std::string_view imageName, Vec3 position, MainSystem& sys)
    : KinetraObject(BundlePath::GetTrap(imageName), *sys.Global.KinetraView, position) {
    BringToBack();
    SetVisible(false);
}
StairsSprite::StairsSprite(Vec3 position, engine::SceneObject& parent)
    : KinetraObject(BundlePath::GetStairsInBottomFloor, parent,
                    position + Vec3(0, Config::StandOffsetY, Depth::ThresholdZ)) {
    Play("play", 0);
}
TreasureBoxSprite::TreasureBoxSprite(int32_t imageId, Vec3 position, engine::SceneObject& parent)
    : KinetraObject(BundlePath::GetTreasureBox(imageId), parent, position) {
    BringToBack();
}

}  // namespace pelmora
