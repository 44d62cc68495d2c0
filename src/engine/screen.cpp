#include "engine/screen.h"

#include <SDL.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "engine/assets.h"
#include "engine/device.h"
#include "engine/figure_canvas.h"
#include "engine/graphic.h"
#include "engine/painter.h"
#include "engine/picture_mask.h"
#include "engine/rasterizer.h"
#include "engine/textures.h"

namespace pelmora::engine {

namespace {

// A long run shows ever more atlas pages without a change of page. With the glyphs and the sheet for fading groups,
// textures stay under 128 MB.
constexpr size_t kMostPageBytes = 88 << 20;

// While atlas pages are being read, the last picture stays and the game goes on, but no longer than this.
constexpr int kMostSkippedPictures = 5;

// ── the world, from back to front

struct Drawn {
    Renderer* renderer;
    int layer, order;
    float depth;
};

int LayerNumber(std::string_view name) {
    const auto found = std::find(std::begin(kSortingLayers), std::end(kSortingLayers), name);
    return int((found == std::end(kSortingLayers) ? std::begin(kSortingLayers) + 1 : found) -
               std::begin(kSortingLayers));
}

// A group's members are collected when its turn comes.
void Collect(const SceneObject& object, int layers, std::vector<Drawn>& all, const SortingGroup* group = nullptr) {
    if (!object.IsActive()) return;
    const auto add = [&](Renderer& r) {
        all.push_back({&r, LayerNumber(r.SortingLayer), r.SortingOrder, object.WorldDepth()});
    };
    if (auto* own = object.GetComponent<SortingGroup>(); own && own != group && own->IsEnabled()) return add(*own);
    if (layers >> object.Layer & 1)
        for (const auto& component : object.Components())
            if (auto* renderer = dynamic_cast<Renderer*>(component.get()); renderer && renderer->IsActiveAndEnabled())
                add(*renderer);
    for (const auto& child : object.Children()) Collect(*child, layers, all, group);
}

void DrawAll(const SceneObject& root, int layers, const Matrix& toCanvas, Painter& painter,
             const SortingGroup* group = nullptr) {
    std::vector<Drawn> all;
    Collect(root, layers, all, group);
    std::stable_sort(all.begin(), all.end(), [](const Drawn& a, const Drawn& b) {
        if (a.layer != b.layer) return a.layer < b.layer;
        if (a.order != b.order) return a.order < b.order;
        return a.depth > b.depth;
    });
    for (const Drawn& d : all) {
        if (const auto* inner = dynamic_cast<SortingGroup*>(d.renderer)) {
            if (inner != group) DrawAll(inner->Object(), layers, toCanvas, painter, inner);
            continue;
        }
        const float unit = d.renderer->Unit;
        painter.SetPlace(toCanvas * d.renderer->Object().ToWorld() * Matrix{unit, 0, 0, unit});
        d.renderer->Draw(painter);
    }
}

// ── the canvas, in tree order

// Around everything that is drawn below an object.
Rect Reach(const SceneObject& object) {
    Rect all = object.Rect() ? object.Rect()->WorldRect() : Rect{};
    for (const auto& child : object.Children())
        if (child->IsActive()) all = all.Union(Reach(*child));
    return all;
}

void DrawTree(const SceneObject& object, Painter& painter) {
    if (!object.IsActive()) return;
    std::vector<MeshEffect*> effects;
    std::vector<Graphic*> graphics;
    static constexpr Rect kWhole[] = {{0, 0, 1, 1}};
    std::optional<std::span<const Rect>> mask;  // in shares of the object's rectangle
    float alpha = 1;
    for (const auto& component : object.Components()) {
        if (!component->IsActiveAndEnabled()) continue;
        if (auto* graphic = dynamic_cast<Graphic*>(component.get()))
            graphics.push_back(graphic);
        else if (auto* group = dynamic_cast<CanvasGroup*>(component.get()))
            alpha *= group->Alpha;
        else if (auto* effect = dynamic_cast<MeshEffect*>(component.get()))
            effects.push_back(effect);
        else if (dynamic_cast<RectMask*>(component.get()))
            mask = kWhole;
        else if (auto* shape = dynamic_cast<PictureMask*>(component.get()))
            mask = shape->Parts();
    }
    const auto draw = [&] {
        const Color shade = painter.Shade;
        painter.SetPlace(object.ToWorld());
        painter.Effects = effects;
        for (auto* graphic : graphics) {
            painter.Shade = shade * graphic->State;
            graphic->Draw(painter);
        }
        painter.Effects = {};
        painter.Shade = shade;
        const auto drawChildren = [&] {
            for (const auto& child : object.Children()) DrawTree(*child, painter);
        };
        if (!mask) return drawChildren();
        const Rect all = object.Rect()->Rect();
        for (const Rect& part : *mask) {
            painter.SetPlace(object.ToWorld());
            painter.PushClip({all.x + part.x * all.w, all.y + part.y * all.h, part.w * all.w, part.h * all.h});
            drawChildren();
            painter.PopClip();
        }
    };
    if (alpha >= 1) return draw();
    constexpr float beyond = 16;  // outlines and shadows
    const Rect area = Reach(object);
    painter.SetPlace({});
    painter.Together(alpha, {area.x - beyond, area.y - beyond, area.w + 2 * beyond, area.h + 2 * beyond}, draw);
}

void Show(const Camera& camera, Rect onCanvas, Painter& painter) {
    const Vec2 eye = camera.Object().Position();
    const float x = onCanvas.w / camera.Size.x, y = onCanvas.h / camera.Size.y;
    const Vec2 middle = onCanvas.Center();
    // The world moves by whole pixels, so that everything in it moves together.
    const Vec2 corner = painter.WholePixels({middle.x - eye.x * x, middle.y - eye.y * y});
    DrawAll(camera.Engine().World(), camera.Layers, {x, 0, 0, y, corner.x, corner.y}, painter);
}

// ── the window

constexpr int kLeastWindowHeight = 480;

// 90 % of the height that the desktop leaves free, at 9:16, in its middle.
SDL_Rect FirstWindowPlace() {
    SDL_Rect free{0, 0, 1366, 768};
    SDL_GetDisplayUsableBounds(0, &free);
    const int height = std::max(kLeastWindowHeight, std::min(free.h * 9 / 10, free.w * 16 / 9)) / 16 * 16;
    const int width = height / 16 * 9;
    return {free.x + (free.w - width) / 2, free.y + (free.h - height) / 2, width, height};
}

// Opening OpenGL takes longer than the rest of the start, so it is not tried where no device could serve it.
bool MayHaveGraphicsCard() {
    for (const char* device : {"/dev/dri", "/dev/nvidiactl", "/dev/dxg"})
        if (access(device, F_OK) == 0) return true;
    return false;
}

// Without a graphics card OpenGL is emulated, which is several times as slow as the Rasterizer. Whoever names a driver
// in SDL_RENDER_DRIVER gets it all the same; "software" is the Rasterizer.
bool IsWorthUsing(SDL_Renderer* renderer) {
    SDL_RendererInfo info{};
    if (SDL_GetRendererInfo(renderer, &info) != 0 || info.flags & SDL_RENDERER_SOFTWARE) return false;
    if (SDL_GetHint(SDL_HINT_RENDER_DRIVER) || !std::string_view(info.name).starts_with("opengl")) return true;
    constexpr unsigned kGlRenderer = 0x1f01;
    const auto getString = reinterpret_cast<const char* (*)(unsigned)>(SDL_GL_GetProcAddress("glGetString"));
    const char* const name = getString ? getString(kGlRenderer) : nullptr;
    return !name || !(std::strstr(name, "llvmpipe") || std::strstr(name, "softpipe"));
}

// The pixels stay where they are.
auto AsSurface(const Pixels& pixels, SDL_PixelFormatEnum format) {
    return std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>(
        SDL_CreateRGBSurfaceWithFormatFrom(pixels.argb.get(), pixels.width, pixels.height, 32, pixels.width * 4,
                                           format),
        SDL_FreeSurface);
}

}  // namespace

void FigureCanvas::Draw(Painter& painter) {
    DrawAll(Object(), -1, {}, painter);
}

void CameraImage::Draw(Painter& painter) {
    if (!Source) return;
    const Rect area = Object().Rect()->WorldRect();
    const Color shade = painter.Shade;
    painter.Shade = shade * Tint;
    painter.PushClip(Object().Rect()->Rect());
    Show(*Source, area, painter);
    painter.PopClip();
    painter.Shade = shade;
}

struct Screen::State {
    engine::Engine& engine;
    SDL_Window* window = nullptr;
    SDL_Renderer* renderer = nullptr;  // null without the graphics card
    Rasterizer rasterizer;
    std::unique_ptr<Pages> pages;
    std::unique_ptr<Textures> textures;
    std::unique_ptr<Painter> painter;
    int skippedPictures = kMostSkippedPictures;  // the first one is whole at once

    void OpenWindow(const ScreenOptions& options) {
        if (options.hidden) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
        SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());  // the desktop names it as what keeps the machine awake
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
            throw std::runtime_error(std::string("No screen: ") + SDL_GetError());
        const std::string_view driver = SDL_GetCurrentVideoDriver();
        // Without a display SDL takes this by itself, and the game would run where nobody sees it.
        if (driver == "offscreen" && !SDL_GetHint(SDL_HINT_VIDEODRIVER))
            throw std::runtime_error("No screen: there is no display");
        // These show the Rasterizer's picture as it is; for the others SDL needs a texture.
        if (driver == "x11" || driver == "offscreen") SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
        SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
        SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
        SDL_SetHint(SDL_HINT_RENDER_OPENGL_SHADERS, "0");  // only videos need them, and they take long to compile
        const SDL_Rect place =
            options.hidden ? SDL_Rect{0, 0, int(kCanvasSize.x), int(kCanvasSize.y)} : FirstWindowPlace();
        // It is shown when it has its renderer, for which SDL may make it anew.
        window = SDL_CreateWindow(
            options.title.c_str(), place.x, place.y, place.w, place.h,
            SDL_WINDOW_HIDDEN | (options.hidden ? 0 : SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI));
        if (!window) throw std::runtime_error(std::string("No window: ") + SDL_GetError());
        const Uint32 wait = options.hidden ? 0 : SDL_RENDERER_PRESENTVSYNC;
        if (!options.software) renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED | wait);
        if (options.hidden) return;
        if (renderer && !IsWorthUsing(renderer)) SDL_DestroyRenderer(std::exchange(renderer, nullptr));
        SDL_SetWindowMinimumSize(window, kLeastWindowHeight / 16 * 9, kLeastWindowHeight);
        if (const auto png = engine.Assets().Bytes("Desktop/Icon"))
            SDL_SetWindowIcon(window, AsSurface(DecodePng(*png), SDL_PIXELFORMAT_ARGB8888).get());
        SDL_ShowWindow(window);
    }

    SDL_Point SizeInPixels() const {
        SDL_Point size{int(kCanvasSize.x), int(kCanvasSize.y)};
        if (renderer)
            SDL_GetRendererOutputSize(renderer, &size.x, &size.y);
        else if (const auto* surface = window ? SDL_GetWindowSurface(window) : nullptr)
            size = {surface->w, surface->h};
        return size;
    }

    // The canvas keeps its proportions: bars on the sides or above and below. Rather than a bar of a few pixels, the
    // window cuts as little off the canvas.
    Rect CanvasIn(int width, int height) const {
        const auto [less, more] = std::minmax({float(width) / kCanvasSize.x, float(height) / kCanvasSize.y});
        const float ratio = float(width) / float(height), scale = ratio >= .56f && ratio < .57f ? more : less;
        const float w = kCanvasSize.x * scale, h = kCanvasSize.y * scale;
        return {std::round((float(width) - w) / 2), std::round((float(height) - h) / 2), w, h};
    }

    // Draws only the two bars, since the canvas covers the rest.
    void PaintWallpaper(Vec2 window) {
        const auto& wallpaper = engine.Device().Wallpaper;
        if (!wallpaper) return;
        const Vec2 free{(window.x - kCanvasSize.x) / 2, (window.y - kCanvasSize.y) / 2};
        if (std::max(free.x, free.y) < 1) return;
        const Vec2 bar = free.x > free.y ? Vec2{free.x, window.y} : Vec2{window.x, free.y};
        painter->Tiled(*wallpaper, {-window.x / 2, -window.y / 2, bar.x, bar.y});
        painter->Tiled(*wallpaper, {window.x / 2 - bar.x, window.y / 2 - bar.y, bar.x, bar.y});
    }

    // False: atlas pages were missing, so the picture must not be shown.
    bool Paint(int width, int height, bool waitsForPages = true) {
        pages->Expect();
        textures->Begin(waitsForPages);
        if (renderer) {
            SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
            SDL_RenderClear(renderer);
        } else {
            rasterizer.Clear(width, height);
        }
        const Rect area = CanvasIn(width, height);
        const float scale = area.w / kCanvasSize.x;
        painter->Begin({scale, 0, 0, -scale, area.Center().x, area.Center().y}, {0, 0, float(width), float(height)});
        painter->SetPlace({});
        const Vec2 window{float(width) / scale, float(height) / scale};
        PaintWallpaper(window);
        const Vec2 shown = engine.Device().Wallpaper ? kCanvasSize : window;
        painter->PushClip({-shown.x / 2, -shown.y / 2, shown.x, shown.y});

        auto cameras = engine.World().GetComponentsInChildren<Camera>();
        std::erase_if(cameras, [](const Camera* c) { return !c->OnCanvas || !c->IsActiveAndEnabled(); });
        std::stable_sort(cameras.begin(), cameras.end(),
                         [](const Camera* a, const Camera* b) { return a->Order < b->Order; });
        for (const Camera* camera : cameras) {
            const Rect v = camera->Viewport;
            const Rect place{(v.x - .5f) * kCanvasSize.x, (v.y - .5f) * kCanvasSize.y, v.w * kCanvasSize.x,
                             v.h * kCanvasSize.y};
            painter->SetPlace({});
            painter->PushClip(place);
            Show(*camera, place, *painter);
            painter->PopClip();
        }
        DrawTree(engine.Canvas(), *painter);
        painter->SetPlace({});
        painter->PopClip();
        painter->Flush();
        if (!textures->IsWhole()) return false;

        const bool unloads = engine.Assets().TakeUnloadRequest();
        textures->ReleasePages(unloads ? 0 : kMostPageBytes);
        if (unloads) pages->ReleaseUntaken();
        return true;
    }
};

Screen::Screen(Engine& engine, ScreenOptions options) : _state(new State{engine}) {
    State& s = *_state;
    if (!options.hidden && !SDL_GetHint(SDL_HINT_RENDER_DRIVER) && !MayHaveGraphicsCard()) options.software = true;
    s.pages = std::make_unique<Pages>(engine.Assets(), options.software);
    s.pages->Expect();  // reads while the window opens
    if (!options.hidden || !options.software) s.OpenWindow(options);
    if (!s.renderer) s.pages->SwitchToRasterizer();
    s.textures = std::make_unique<Textures>(s.renderer, *s.pages);
    s.painter = std::make_unique<Painter>(s.renderer, s.renderer ? nullptr : &s.rasterizer, *s.textures);
}

Screen::~Screen() {
    State& s = *_state;
    s.painter.reset();
    s.textures.reset();
    if (s.renderer) SDL_DestroyRenderer(s.renderer);
    if (s.window) {
        SDL_DestroyWindow(s.window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
}

SDL_Window* Screen::Window() const {
    return _state->window;
}

size_t Screen::PageBytes() const {
    return _state->textures->PageBytes();
}

size_t Screen::TextureBytes() const {
    return _state->textures->Bytes();
}

void Screen::Draw() {
    State& s = *_state;
    const auto [width, height] = s.SizeInPixels();
    s.engine.Device().ScreenSize = {width, height};
    if (!s.Paint(width, height, s.skippedPictures == kMostSkippedPictures)) {
        s.skippedPictures++;
        return;
    }
    s.skippedPictures = 0;
    if (s.renderer) return SDL_RenderPresent(s.renderer);
    if (!s.window) return;
    SDL_Surface* const shown = SDL_GetWindowSurface(s.window);
    if (!shown) throw std::runtime_error(std::string("No renderer: ") + SDL_GetError());
    SDL_BlitSurface(AsSurface(s.rasterizer.Picture(), SDL_PIXELFORMAT_RGB888).get(), nullptr, shown, nullptr);
    SDL_UpdateWindowSurface(s.window);
}

Bitmap Screen::Capture() {
    State& s = *_state;
    const auto [width, height] = s.engine.Device().ScreenSize;
    Bitmap out{width, height, std::vector<uint8_t>(std::size_t(width * height) * 4)};
    if (!s.renderer) {
        s.Paint(width, height);
        SDL_ConvertPixels(width, height, SDL_PIXELFORMAT_ARGB8888, s.rasterizer.Picture().argb.get(), width * 4,
                          SDL_PIXELFORMAT_RGBA32, out.pixels.data(), width * 4);
        return out;
    }
    Texture target;
    if (int w = 0, h = 0; SDL_GetRendererOutputSize(s.renderer, &w, &h) == 0 && (w != width || h != height)) {
        target = s.textures->Create(width, height, SDL_TEXTUREACCESS_TARGET);
        SDL_SetRenderTarget(s.renderer, target.onCard.get());
    }
    s.Paint(width, height);
    const int failed = SDL_RenderReadPixels(s.renderer, nullptr, SDL_PIXELFORMAT_RGBA32, out.pixels.data(), width * 4);
    SDL_SetRenderTarget(s.renderer, nullptr);
    if (failed) throw std::runtime_error(std::string("The picture cannot be read: ") + SDL_GetError());
    return out;
}

Vec2 Screen::ToCanvas(Vec2 pixel) const {
    const auto [width, height] = _state->SizeInPixels();
    int w = width, h = height;  // events tell points, which are larger than pixels on fine screens
    if (_state->window) SDL_GetWindowSize(_state->window, &w, &h);
    pixel = {pixel.x * float(width) / float(w), pixel.y * float(height) / float(h)};
    const Rect area = _state->CanvasIn(width, height);
    return {(pixel.x - area.Center().x) * kCanvasSize.x / area.w, (area.Center().y - pixel.y) * kCanvasSize.y / area.h};
}

}  // namespace pelmora::engine
