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

// These texts are not in the tables, which may be what is damaged.
struct LastWords {
    const char *Ja, *En, *Zht;
};
int StopWith(LastWords words, const std::exception& cause) {
    const auto language = engine::Device().SystemLanguage();
    const std::string text = language.starts_with("ja") ? words.Ja : language.starts_with("zh") ? words.Zht : words.En;
    const auto message = text + "\n(" + cause.what() + ")";
    std::fprintf(stderr, "%s\n", message.c_str());
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Pelmora", message.c_str(), nullptr);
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
