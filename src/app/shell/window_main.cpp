#include "app/shell/window_main.h"

#include <pwd.h>
#include <SDL_messagebox.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <random>

#include "app/shell/program.h"
#include "base/object_counter.h"
#include "engine/device.h"
#include "engine/graphic.h"
#include "engine/input.h"
#include "engine/real_time.h"
#include "storage/folder_lock.h"

namespace pelmora {

namespace {

// Relative names don't count: the progress would lie in whatever folder the game is started in.
std::string DataFolder() {
    const auto isAbsolute = [](const char* path) { return path && *path == '/'; };
    if (const char* data = std::getenv("XDG_DATA_HOME"); isAbsolute(data))
        return std::filesystem::path(data) / "pelmora";
    const char* home = std::getenv("HOME");
    if (const auto* user = isAbsolute(home) ? nullptr : getpwuid(getuid())) home = user->pw_dir;
    if (!isAbsolute(home)) throw std::runtime_error("there is no home folder");
    return std::filesystem::path(home) / ".local/share/pelmora";
}

DateTime SystemNow() {
    const std::chrono::duration<double> since1970 = std::chrono::system_clock::now().time_since_epoch();
    return DateTime::FromUtc(LocalTime()).AddSeconds(since1970.count());  // a time without a value is 1970
}

// Until a key or a click. What was pressed before the window was there doesn't count.
void ShowUntilRead(const std::string& message, engine::FontFace face) {
    engine::Engine engine({.hasWindow = true});
    auto& place = engine.Canvas().AddChild("message");
    place.AddComponent<engine::RectTransform>().SetSizeDelta({600, 1200});
    auto& text = place.AddComponent<engine::Text>();
    text.SetText(message);
    text.Alignment = engine::TextAnchor::MiddleCenter;
    text.Face = face;
    text.Rich = false;
    engine::RunInRealTime(engine, [&] {
        engine.Tick();
        return engine.Frame() < kTicksPerSecond || !engine.Input().WentAnythingDown();
    });
}

// These texts are not in the tables, which may be what is damaged.
struct LastWords {
    const char *Ja, *En, *Zht;
};
int StopWith(LastWords words, const std::exception& cause) {
    const auto language = engine::Device().SystemLanguage();
    const bool isChinese = language.starts_with("zh");
    const auto reason = std::string("\n(") + cause.what() + ")";
    const auto message = (language.starts_with("ja") ? words.Ja : isChinese ? words.Zht : words.En) + reason;
    std::fprintf(stderr, "%s\n", message.c_str());
    try {
        ShowUntilRead(message, isChinese ? engine::FontFace::TraditionalChinese : engine::FontFace::Japanese);
    } catch (const std::exception&) {
        // The window or the font may be what is missing. SDL's own boxes have only Latin letters everywhere.
        SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Pelmora", (words.En + reason).c_str(), nullptr);
    }
    return 1;
}

}  // namespace

int RunInWindow(void (*prepare)(Program&)) {
#ifndef NDEBUG
    const OnExitBehaviour leaks(std::clog);
#endif
    try {
        const FolderLock lock(DataFolder());
        Program program({.dataFolder = DataFolder(),
                         .start = SystemNow(),
                         .seed = std::random_device{}(),
                         .hasWindow = true,
                         .calendar = SystemNow});
        if (prepare) prepare(program);
        engine::RunInRealTime(program.Engine(), [&] { return program.Tick(); }, program.TimeScale);
        program.Leave();
        return 0;
    } catch (const FolderInUseException& e) {
        return StopWith({"Pelmora は、もう動いています。", "Pelmora is running already.", "Pelmora 已經在執行了。"}, e);
    } catch (const std::exception& e) {
        return StopWith({"Pelmora を、つづけられません。", "Pelmora has to stop.", "Pelmora 無法繼續執行。"}, e);
    }
}

}  // namespace pelmora
