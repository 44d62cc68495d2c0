#include <benchmark/benchmark.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include <string_view>

#include "engine/assets.h"
#include "engine/graphic.h"
#include "engine/puppet.h"
#include "engine/puppet_rig.h"
#include "engine/screen.h"

using namespace pelmora::engine;

namespace {

const EngineOptions kOptions{.assetFolder = BINARY_DIR "/assets"};

// A floor of 8 by 15 tiles, 500 sprites of 40 x 40 and 20 texts.
void Furnish(Engine& engine) {
    engine.World().AddChild("Eye").AddComponent<Camera>();
    const auto chips = engine.Assets().Sprites("tiles/normal");
    auto& floor = engine.World().AddChild("Floor").AddComponent<TileMesh>();
    floor.Resize(120);
    for (int i = 0; i < 120; i++)
        floor.Set(i, chips[std::size_t(i % 3)], {float(i % 8) * 90 - 315, float(i / 8) * 90 - 630}, {90, 90});
    const auto mark =
        std::make_shared<Sprite>(engine.Assets().Rig("status/poison")->views[0].pieces[0].sprite);  // 40 units wide
    for (int i = 0; i < 500; i++) {
        auto& object = engine.World().AddChild("Mark");
        object.SetLocalPosition({float(i * 37 % 680 - 340), float(i * 53 % 1240 - 620)});
        object.AddComponent<SpriteRenderer>().Picture = mark;
    }
    for (int i = 0; i < 20; i++) {
        auto& object = engine.Canvas().AddChild("Text");
        auto& rect = object.AddComponent<RectTransform>();
        rect.SetSizeDelta({700, 40});
        rect.SetAnchoredPosition({0, float(i) * 60 - 600});
        object.AddComponent<Text>().SetText("ラスクはこねこねスライムに24ダメージ！");
    }
    engine.Tick();
}

void Picture(benchmark::State& state) {
    Engine engine(kOptions);
    Furnish(engine);
    Screen screen(engine, {.hidden = true, .software = true});
    screen.Draw();
    for (auto _ : state) screen.Draw();
}
BENCHMARK(Picture)->Unit(benchmark::kMillisecond);

void PictureWithCard(benchmark::State& state) {
    Engine engine(kOptions);
    Furnish(engine);
    Screen screen(engine, {.hidden = true});
    screen.Draw();
    for (auto _ : state) screen.Draw();
}
BENCHMARK(PictureWithCard)->Unit(benchmark::kMillisecond);

void Tick(benchmark::State& state) {
    Engine engine(kOptions);
    std::vector<Puppet*> all;
    for (int i = 0; i < 30; i++) {
        all.push_back(&engine.World().AddChild("Figure").AddComponent<Puppet>(engine.Assets().Rig("actors/rusk")));
        all.back()->Play("walk");
    }
    for (auto _ : state) {
        engine.Tick();
        for (const Puppet* puppet : all) benchmark::DoNotOptimize(puppet->Frame());  // as rules do
    }
}
BENCHMARK(Tick);

// Processor time, which other programs on the machine do not change much.
void Run(benchmark::State& state, const char* what) {
    for (auto _ : state) {
        const char* const arguments[] = {"/proc/self/exe", "start", what, nullptr};
        pid_t child = 0;
        int status = 0;
        posix_spawn(&child, arguments[0], nullptr, nullptr, const_cast<char**>(arguments), environ);
        rusage used{};
        wait4(child, &status, 0, &used);
        if (status != 0) state.SkipWithError("it failed");
        const auto seconds = [](timeval t) { return double(t.tv_sec) + double(t.tv_usec) / 1e6; };
        state.SetIterationTime(seconds(used.ru_utime) + seconds(used.ru_stime));
    }
}
void FirstPicture(benchmark::State& state) {
    Run(state, "picture");
}
BENCHMARK(FirstPicture)->Unit(benchmark::kMillisecond)->UseManualTime();
void EmptyRun(benchmark::State& state) {
    Run(state, "nothing");
}
BENCHMARK(EmptyRun)->Unit(benchmark::kMillisecond)->UseManualTime();

}  // namespace

int StartAsked(std::string_view what) {
    Engine engine(kOptions);
    if (what == "picture") {
        Furnish(engine);
        Screen(engine, {.hidden = true, .software = true}).Draw();
    } else {
        engine.Tick();
    }
    return 0;
}
