#include "engine/device.h"

#include <SDL.h>
#include <sys/utsname.h>

#include <cstdlib>
#include <fstream>

namespace pelmora::engine {

namespace {
// "zh_TW.UTF-8": the language and the country of the user's surroundings.
std::string Locale() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(name); value && *value) return value;
    return {};
}
}  // namespace

std::string Device::Model() const {
    utsname name{};
    return uname(&name) == 0 ? std::string(name.sysname) + " " + name.machine : "Linux";
}

std::string Device::OperatingSystem() const {
    std::ifstream file("/etc/os-release");
    for (std::string line; std::getline(file, line);)
        if (line.starts_with("PRETTY_NAME=\"")) return line.substr(13, line.size() - 14);
    return "Linux";
}

std::string Device::SystemLanguage() const {
    const auto locale = Locale();
    const auto language = locale.substr(0, locale.find_first_of("_.@"));
    return language == "zh" ? "zh-" + Region() : language;
}

std::string Device::Region() const {
    const auto locale = Locale();
    const auto bar = locale.find('_');
    return bar == locale.npos ? "" : locale.substr(bar + 1, 2);
}

std::string Device::Clipboard() const {
    if (!_hasWindow) return _clipboard;
    char* text = SDL_GetClipboardText();
    std::string result(text ? text : "");
    SDL_free(text);
    return result;
}

void Device::SetClipboard(const std::string& text) {
    _clipboard = text;
    if (_hasWindow) SDL_SetClipboardText(text.c_str());
}

bool Device::OpenUrl(const std::string& url) {
    const auto has = [&](std::string_view scheme) {
        return url.size() > scheme.size() && SDL_strncasecmp(url.data(), scheme.data(), scheme.size()) == 0;
    };
    if (!has("http://") && !has("https://") && !has("mailto:")) return false;
    _openedUrl = url;
    return !_hasWindow || SDL_OpenURL(url.c_str()) == 0;
}

void Device::SetPaused(bool paused) {
    if (std::exchange(_isPaused, paused) != paused) _paused.OnNext(paused);
}

}  // namespace pelmora::engine
