// The window, or a hidden one for screenshots. The program runs whole without it: make one only to draw.
#pragma once
#include <memory>
#include <string>

#include "engine/bitmap.h"
#include "engine/engine.h"

struct SDL_Window;

namespace pelmora::engine {

struct ScreenOptions {
    std::string title = "Pelmora";
    bool hidden = false;    // no window: pictures only
    bool software = false;  // without the graphics card; a window also does without where there is none
};

class Screen {
public:
    explicit Screen(Engine& engine, ScreenOptions options = {});
    ~Screen();

    void Draw();       // the cameras' views, the canvas above them; shows it when there is a window
    Bitmap Capture();  // what a window of the device's ScreenSize shows
    void Save(const std::string& file) { Capture().Save(file); }

    // From a pixel of the window, from the top left, to the canvas, whose origin is in its middle.
    Vec2 ToCanvas(Vec2 pixel) const;
    SDL_Window* Window() const;
    size_t PageBytes() const;     // of the atlas pages that it holds as textures
    size_t TextureBytes() const;  // with the glyphs and the sheet for fading groups

private:
    struct State;
    std::unique_ptr<State> _state;
};

}  // namespace pelmora::engine
