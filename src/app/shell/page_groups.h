#pragma once

namespace pelmora {

class MainScene;
class PageGroupNavigator;

void AddPageGroups(MainScene& scene, PageGroupNavigator& navigator);

}  // namespace pelmora
