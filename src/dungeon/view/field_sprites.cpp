#include "dungeon/view/field_sprites.h"

#include "dungeon/core/main_system.h"
#include "dungeon/view/bundle_path.h"

namespace pelmora {

TrapSprite::TrapSprite(std::string_view imageName, Vec3 position, MainSystem& sys)
    : KinetraObject(BundlePath::GetTrap(imageName), *sys.Global.KinetraView, position) {
    BringToBack();
    SetVisible(false);
}

}  // namespace pelmora
