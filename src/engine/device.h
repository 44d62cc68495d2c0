// The device that the program runs on, as far as a game may know it.
#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "tasks/events.h"

namespace pelmora::engine {

struct Sprite;

class Device {
public:
    // Without a window the clipboard is the program's own, and no address is opened.
    explicit Device(bool hasWindow = false) : _hasWindow(hasWindow) {}

    std::string Model() const;            // "Linux x86_64"
    std::string OperatingSystem() const;  // "Debian GNU/Linux 12 (bookworm)"
    std::string SystemLanguage() const;   // "ja", "en", "zh-TW"
    std::string Region() const;           // "JP"; empty when unknown

    struct {
        int x = 720, y = 1280;
    } ScreenSize;  // in pixels; set by the screen that draws

    // Tiles what the canvas leaves free of a wider or higher window. Null: black, but for what reaches there.
    std::shared_ptr<const Sprite> Wallpaper;

    std::string Clipboard() const;
    void SetClipboard(const std::string& text);

    // Only http, https and mailto, and never through a shell. False: refused or failed.
    bool OpenUrl(const std::string& url);
    const std::string& OpenedUrl() const { return _openedUrl; }  // the last one

    // True when the game goes to the background, false when it comes back.
    const Subject<bool>& Paused() const { return _paused; }
    bool IsPaused() const { return _isPaused; }
    void SetPaused(bool paused);

    // The program ends after this tick. As on a phone, it is told to pause before.
    void Quit() {
        _quitting = true;
        SetPaused(true);
    }
    bool IsQuitting() const { return _quitting; }
    // A phone's back key leaves the game. A desktop's Escape key stands for it in dialogs, but the window stays.
    bool HasBackKey = false;
    const Subject<>& MoveToBackground() const { return _minimise; }
    void RequestBackground() { _minimise.OnNext(); }

private:
    bool _hasWindow, _isPaused = false, _quitting = false;
    std::string _clipboard, _openedUrl;
    Subject<bool> _paused;
    Subject<> _minimise;
};

}  // namespace pelmora::engine
