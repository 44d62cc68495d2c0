#include "app/shell/change_music.h"

#include "app/shell/main_scene.h"
#include "tasks/combinators.h"

namespace pelmora {

void ChangeMusic(const engine::Component& view, PlayListRef music, TimeSpan fade) {
    const engine::Handle scene(view.Object().GetComponentInParent<MainScene>());
    scene->AudioPlayer.ComingMusic = music;
    OnSuccess(scene->AudioPlayer.FadeOut(&AudioCategories::Bgm, fade), [scene, music] {
        if (!scene || !music || scene->AudioPlayer.ComingMusic != music) return;  // other music was chosen since
        scene->AudioPlayer.ComingMusic = nullptr;
        scene->AudioPlayer.Stop(AudioCategories::Bgm);
        scene->AudioPlayer.Play(music, EnsembleMode::IgnoreOrReplaceInCategory);
    }).FireAndForget();
}

}  // namespace pelmora
