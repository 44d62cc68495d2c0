#include "app/shell/movie_player.h"

#include "app/shell/main_scene.h"
#include "engine/animator.h"
#include "engine/events.h"
#include "storage/musics.h"
#include "tasks/combinators.h"
#include "tasks/task_helper.h"
#include "tasks/timeline.h"

namespace pelmora {

class MoviePlayerController final : public CommonView {
public:
    Task<> Play(std::string name, CancellationToken token) {
        const auto gone = CancelOnDestroy();
        const auto end = [&] { return token.IsCancellationRequested() || gone.IsCancellationRequested(); };
        co_await FadeMask(0, 1, 800, token);
        if (end()) throw Cancelled{};
        auto& movie = CreateView("Movies/" + name, *_video);
        auto& player = *movie.GetComponent<engine::Animator>();
        player.SetTrigger("Play");
        player.Speed = 0;  // the first frame holds until the white fade has ended
        co_await FadeMask(1, 0, 100, token);
        if (end()) throw Cancelled{};
        player.Speed = 1;
        pelmora::Play(*this, GetPlayList(Musics::BgmHome));
        CancellationTokenSource playing(token);
        (void)co_await WhenAny<void>(
            {WaitUntil([movie = engine::Handle(player)] { return !movie || !movie->CurrentState(); }, playing.Token()),
             WaitCancelButton(playing.Token())});
        playing.Cancel();
        if (end()) throw Cancelled{};
        player.Speed = 0;
        Stop(*this, AudioCategories::Bgm);
        co_await FadeMask(0, 1, 100, token);
        if (end()) throw Cancelled{};
        movie.Destroy();
        co_await FadeMask(1, 0, 800, token);
    }

private:
    Task<> FadeMask(float from, float to, int milliseconds, CancellationToken token) {
        const auto fade = std::make_shared<FloatAnimation>(from, to, TimeSpan::FromMilliseconds(milliseconds));
        fade->EasingFunction = Easing<CircleEase>(EasingMode::EaseIn);
        return pelmora::StartAsync(
            fade,
            [fade = fade.get(), mask = engine::Handle(*_mask)] {
                if (mask) mask->Alpha = fade->Value();
            },
            std::move(token));
    }

    Task<> WaitCancelButton(CancellationToken token) {
        const TaskSource<> touched;
        const auto touch = Engine().Events().PointerReported().Subscribe([touched](engine::Vec2, bool isDown) {
            if (isDown) touched.TrySetResult();
        });
        const auto* pad = GetDataBagValue<GamePadController>(*this);
        (void)co_await WhenAny<void>({touched.Task(), WaitUntil([pad] { return pad->Pad.GetAnyButtonDown(); }, token)});
    }

    Part<> _video{this, "video"};
    Part<engine::CanvasGroup> _mask{this, "mask"};
};
REGISTER_VIEW(MoviePlayerController, "Prefabs/MoviePlayer");

// The back key is disabled while the movie plays.
Task<> PlayMovieAsync(std::string name, CancellationToken token) {
    auto& scene = *MainScene::Current();
    const engine::Handle player = CreateView("Prefabs/MoviePlayer", scene.OverlayCanvas());
    const auto movie = scene.GetComponent<LoadingIndicator>()->LoadingOn(
        [&, name](CancellationToken end) { return player->GetComponent<MoviePlayerController>()->Play(name, end); },
        token);
    co_await movie.NoThrow();
    if (player) player->Destroy();
    movie.Result();  // a failure is the caller's
}

}  // namespace pelmora
