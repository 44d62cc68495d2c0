#include "engine/screen.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/assets.h"
#include "engine/device.h"
#include "engine/driver_threads.h"
#include "engine/graphic.h"
#include "engine/layout.h"
#include "engine/picture_mask.h"
#include "engine/puppet.h"
#include "engine/textures.h"
#include "ui/mesh_effects.h"

using namespace pelmora::engine;

extern "C" int __lsan_is_turned_off() {
    return hasDriverThreads;
}

namespace {

constexpr uint32_t kInk = 0x2b1b3d, kPanel = 0x1a1230;

// A point of the canvas, whose origin is in its middle.
Color At(const Bitmap& picture, float x, float y) {
    return picture.At(int(360 + x), int(640 - y));
}

bool Same(Color a, Color b, float most = .02f) {
    return std::abs(a.r - b.r) < most && std::abs(a.g - b.g) < most && std::abs(a.b - b.b) < most;
}
bool Same(Color a, uint32_t b) {
    return Same(a, Color::Hex(b));
}

int Count(const Bitmap& picture, Rect area, Color color) {
    int count = 0;
    for (float y = area.y; y < area.Top(); y++)
        for (float x = area.x; x < area.Right(); x++) count += Same(At(picture, x, y), color, .1f);
    return count;
}

// With the graphics card, or what stands in for it, and without.
class Picture : public testing::TestWithParam<bool> {
protected:
    Engine engine{{.assetFolder = BINARY_DIR "/assets"}};

    SceneObject& Add(SceneObject& parent, Rect place) {
        auto& object = parent.AddChild("Object");
        auto& rect = object.AddComponent<RectTransform>();
        rect.SetSizeDelta(place.Size());
        rect.SetAnchoredPosition(place.Center());
        return object;
    }
    Image& AddBox(SceneObject& parent, Rect place, uint32_t color) {
        auto& image = Add(parent, place).AddComponent<Image>();
        image.Tint = Color::Hex(color);
        return image;
    }
    Bitmap Take() {
        engine.Tick();
        hasDriverThreads |= !GetParam();
        if (!screen) screen = std::make_unique<Screen>(engine, ScreenOptions{.hidden = true, .software = GetParam()});
        return screen->Capture();
    }
    std::unique_ptr<Screen> screen;
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(Screen, Picture, testing::Bool(),
                         [](const auto& info) { return info.param ? "software" : "card"; });

TEST_P(Picture, GroupsFadeAndMasksCutWhatLiesBelowThem) {
    AddBox(engine.Canvas(), {-360, -640, 720, 1280}, 0xffffff);
    auto& faded = Add(engine.Canvas(), {-300, 0, 200, 200});
    faded.AddComponent<CanvasGroup>().Alpha = .5f;
    AddBox(faded, {-100, -100, 200, 200}, 0xff0000);  // does not shine through
    AddBox(faded, {-100, -100, 200, 200}, 0x000000);
    auto& window = Add(engine.Canvas(), {0, 0, 200, 200});
    window.AddComponent<RectMask>();
    AddBox(window, {-50, -50, 500, 100}, 0xff0000).State = {.5f, 1, 1, 1};
    AddBox(engine.Canvas(), {100, 100, 20, 20}, 0x0000ff);  // later siblings lie on top

    const auto picture = Take();
    EXPECT_TRUE(Same(At(picture, -200, 100), 0x808080));
    EXPECT_TRUE(Same(At(picture, 60, 90), 0x800000));
    EXPECT_TRUE(Same(At(picture, 40, 90), 0xffffff));
    EXPECT_TRUE(Same(At(picture, 199, 90), 0x800000));
    EXPECT_TRUE(Same(At(picture, 201, 90), 0xffffff));
    EXPECT_TRUE(Same(At(picture, 110, 110), 0x0000ff));
}

TEST_P(Picture, APictureMasksByItsShape) {
    auto& window = Add(engine.Canvas(), {-100, -100, 200, 200});
    auto& mask = window.AddComponent<PictureMask>();
    AddBox(window, {-300, -300, 600, 600}, 0xff0000);
    mask.SetPicture(engine.Assets().Sprite("ui/round"));
    const auto picture = Take();
    EXPECT_EQ(Count(picture, {-40, -40, 80, 80}, Color::Hex(0xff0000)), 80 * 80);  // no gaps between the rows
    EXPECT_TRUE(Same(At(picture, 95, 95), 0x000000));
    EXPECT_TRUE(Same(At(picture, 150, 0), 0x000000));
    mask.SetPicture(nullptr);
    EXPECT_TRUE(Same(At(Take(), 150, 0), 0xff0000));
}

TEST_P(Picture, WindowsStretchOnlyTheirMiddle) {
    auto& window = Add(engine.Canvas(), {-336, -500, 672, 900});
    window.AddComponent<Image>().Picture = engine.Assets().Sprite("ui/window");
    const auto picture = Take();
    for (const float y : {300.f, 0.f, -400.f}) {
        EXPECT_TRUE(Same(At(picture, 0, y - 20), kPanel));
        EXPECT_TRUE(Same(At(picture, -328, y - 20), 0xb3a8d6));  // the kerb, as wide as it was drawn
        EXPECT_TRUE(Same(At(picture, 328, y - 20), 0xb3a8d6));
    }
    EXPECT_TRUE(Same(At(picture, -335, 399), 0x000000));  // the corner is round
}

TEST_P(Picture, TextStandsWhereItWasMeasured) {
    AddBox(engine.Canvas(), {-360, -640, 720, 1280}, kPanel);
    const auto add = [&](float y, const char* words, FontFace face) {
        auto& text = Add(engine.Canvas(), {-300, y, 600, 50}).AddComponent<Text>();
        text.SetText(words);
        text.Face = face;
        text.Alignment = TextAnchor::MiddleCenter;
        return text.PreferredSize(0);
    };
    const Vec2 first = add(200, "骨と直", FontFace::Japanese);
    add(100, "骨と直", FontFace::TraditionalChinese);
    const auto picture = Take();
    EXPECT_EQ(first.x, 84);
    const Color white;
    const int ink = Count(picture, {-42, 205, 84, 40}, white);
    EXPECT_GT(ink, 500);
    EXPECT_EQ(Count(picture, {-300, 200, 600, 50}, white), ink);
    int different = 0;  // the same characters are written otherwise there
    for (int y = 0; y < 50; y++)
        for (int x = -42; x < 42; x++)
            different += !Same(At(picture, float(x), 200 + float(y)), At(picture, float(x), 100 + float(y)), .5f);
    EXPECT_GT(different, 50);
}

TEST_P(Picture, GlyphsStartOverWhenTheirTextureIsFull) {
    auto& text = Add(engine.Canvas(), {-360, -600, 720, 1200}).AddComponent<Text>();
    text.Size = 100;
    const auto write = [&](int from) {
        std::string words;
        for (int c = from; c < from + 70; c++)
            words += {char(0xe4 + (c >> 12) - 4), char(0x80 | (c >> 6 & 63)), char(0x80 | (c & 63))};
        text.SetText(words);
        return Take();
    };
    const Bitmap before = write(0x4e00);
    for (int i = 1; i < 10; i++) write(0x4e00 + 70 * i);
    EXPECT_EQ(write(0x4e00).pixels, before.pixels);
    EXPECT_GT(Count(before, {-360, -600, 720, 1200}, {}), 50000);
}

TEST_P(Picture, CamerasSeeTheWorldFromBackToFront) {
    const auto box = [&](Vec3 at, Color color, const char* layer, SceneObject* parent = nullptr) {
        auto& object = (parent ? *parent : engine.World()).AddChild("Box");
        object.SetLocalPosition(at);
        auto& area = object.AddComponent<Darkness>();  // without a hole: a plain one
        area.Area = {-50, -50, 100, 100};
        area.Tint = color;
        area.SortingLayer = layer;
    };
    box({1000, 0, .2f}, {1, 0, 0, 1}, "Sprites");
    box({1040, 0, .5f}, {0, 1, 0, 1}, "Sprites");    // farther away
    box({1000, 40, 0}, {0, 0, 1, 1}, "Default");     // on a lower layer
    auto& group = engine.World().AddChild("Group");  // behind all others, whatever its members say
    group.AddComponent<SortingGroup>().SortingLayer = "Background";
    box({1000, 200, 0}, {1, 0, 0, 1}, "Popup", &group);
    box({1000, 240, 0}, {0, 1, 0, 1}, "Default", &group);
    box({1040, 200, 0}, {0, 0, 1, 1}, "Default");
    auto& night = engine.World().AddChild("Night").AddComponent<Darkness>();
    night.Area = {800, -1000, 400, 700};
    night.Hole = {950, -700, 100, 100};
    night.Round = 50, night.Blur = 40;
    night.Tint = {1, 1, 1, .5f};

    auto& eye = engine.World().AddChild("Eye");
    eye.SetLocalPosition({1000, 0});
    auto& camera = eye.AddComponent<Camera>();
    auto& framed = Add(engine.Canvas(), {200, 500, 100, 100}).AddComponent<CameraImage>();
    auto& other = engine.World().AddChild("Other eye");
    other.SetLocalPosition({1000, 0});
    other.AddComponent<Camera>().Size = {200, 200};
    other.GetComponent<Camera>()->OnCanvas = false;
    framed.Source = *other.GetComponent<Camera>();

    const auto picture = Take();
    EXPECT_TRUE(Same(At(picture, 20, 0), 0xff0000));
    EXPECT_TRUE(Same(At(picture, 70, 0), 0x00ff00));
    EXPECT_TRUE(Same(At(picture, 0, 30), 0xff0000));
    EXPECT_TRUE(Same(At(picture, 0, 80), 0x0000ff));
    EXPECT_TRUE(Same(At(picture, -20, 230), 0xff0000));
    EXPECT_TRUE(Same(At(picture, 20, 230), 0x0000ff));
    EXPECT_TRUE(Same(At(picture, -20, 270), 0x00ff00));
    EXPECT_TRUE(Same(At(picture, 250, 550), 0xff0000));  // half as large
    EXPECT_TRUE(Same(At(picture, 280, 550), 0x00ff00));
    EXPECT_TRUE(Same(At(picture, 0, -650 + 40), 0x000000));  // lit
    EXPECT_TRUE(Same(At(picture, 150, -600), 0x808080));     // dark, here in white
    const float edge = At(picture, 0, -580).r;
    EXPECT_GT(edge, .1f);
    EXPECT_LT(edge, .4f);
    camera.Viewport = {0, .5f, 1, .5f};
    EXPECT_TRUE(Same(At(Take(), 0, -100), 0x000000));
}

TEST_P(Picture, AFigureWalksAndWearsAHat) {
    auto& object = engine.World().AddChild("Rusk");
    auto& puppet = object.AddComponent<Puppet>(engine.Assets().Rig("actors/rusk"));
    engine.World().AddChild("Eye").AddComponent<Camera>();
    puppet.Play("walk");
    puppet.Face(Direction::W);
    const auto west = Take();
    puppet.Face(Direction::E);
    puppet.Play("walk");
    const auto east = Take();
    EXPECT_GT(Count(west, {-60, -60, 120, 160}, Color::Hex(kInk)), 500);
    int different = 0;
    for (float y = -60; y < 100; y++)
        for (float x = -60; x < 60; x++) different += !Same(At(west, x, y), At(east, -x - 1, y), .3f);
    EXPECT_LT(different, 800);  // of 19200

    puppet.Face(Direction::S);
    const Color cap = Color::Hex(0xe8504a);  // red, above his eyes
    const int before = Count(Take(), {-40, 20, 80, 60}, cap);
    puppet.Wear("headgear", "Images/Kinetra/Equipment/headgear_00");
    EXPECT_GT(Count(Take(), {-40, 20, 80, 60}, cap), before + 200);
    puppet.Wear("headgear", "");
    puppet.Blend({1, 1, 1, 1});
    EXPECT_LT(Count(Take(), {-60, -60, 120, 160}, Color::Hex(kInk)), 60);  // all white, but for the smooth edge
    puppet.SetAlpha(0);
    EXPECT_EQ(Count(Take(), {-60, -60, 120, 160}, {0, 0, 0, 1}), 120 * 160);
}

TEST_P(Picture, MeshEffectsColourAndSurroundWhatIsDrawn) {
    auto& box = AddBox(engine.Canvas(), {0, 0, 200, 200}, 0xffffff).Object();
    auto& gradient = box.AddComponent<pelmora::Gradient>();
    gradient.Color1 = Color::Hex(0xff0000), gradient.Color2 = Color::Hex(0x0000ff);
    auto& outline = box.AddComponent<pelmora::Outline>();
    outline.EffectColor = Color::Hex(0x00ff00);
    outline.EffectDistance = {10, -10};
    const auto picture = Take();
    EXPECT_TRUE(Same(At(picture, 100, 198), 0xff0000));
    EXPECT_TRUE(Same(At(picture, 100, 2), 0x0000ff));
    for (const Vec2 beside : {Vec2{-5, 100}, {205, 100}, {100, -5}, {100, 205}})
        EXPECT_TRUE(Same(At(picture, beside.x, beside.y), 0x00ff00));
    EXPECT_TRUE(Same(At(picture, 215, 100), 0x000000));
}

TEST_P(Picture, TilesAreCutAtTheEdgeAndTakeEffectsAsOnePicture) {
    const auto bread = engine.Assets().Sprite("items/bread_00");  // with empty edges
    const Vec2 size = bread->size;
    auto& tiled = Add(engine.Canvas(), {-200, -200, size.x * 2 + 30, size.y + 25}).AddComponent<Image>();
    tiled.Type = Image::Kind::Tiled;
    tiled.Picture = bread;
    const auto picture = Take();
    tiled.Object().SetActive(false);
    auto& window = Add(engine.Canvas(), {-200, -200, size.x * 2 + 30, size.y + 25});
    window.AddComponent<RectMask>();
    const Vec2 corner = window.Rect()->Rect().Size() * -.5f;
    for (int i = 0; i < 6; i++)
        Add(window, {corner.x + float(i % 3) * size.x, corner.y + float(i / 3) * size.y, size.x, size.y})
            .AddComponent<Image>()
            .Picture = bread;
    EXPECT_TRUE(Take().pixels == picture.pixels);
    window.Destroy();

    const auto plain = std::make_shared<Sprite>(*engine.Assets().Sprite("ui/window"));  // its middle
    plain->region = {plain->region.x + plain->region.w / 2, plain->region.y + plain->region.h / 2, 2, 2};
    plain->left = plain->top = plain->right = plain->bottom = 0;
    plain->size = {20, 20}, plain->trim = {0, 0, 20, 20};
    tiled.Picture = plain;
    tiled.Object().SetActive(true);
    tiled.Object().Rect()->SetSizeDelta({100, 200});
    auto& gradient = tiled.Object().AddComponent<pelmora::Gradient>();
    gradient.Color1 = Color::Hex(0xff0000), gradient.Color2 = Color::Hex(0x0000ff);
    const Rect area = tiled.Object().Rect()->WorldRect();
    const auto coloured = Take();
    EXPECT_TRUE(Same(At(coloured, area.x + 50, area.Top() - 2), kPanel & 0xff0000));
    EXPECT_TRUE(Same(At(coloured, area.x + 50, area.y + 2), kPanel & 0x0000ff));
    plain->size = {};
    Take();  // nothing, but not for ever
}

TEST_P(Picture, AtlasPagesThatNothingShowsAreReleasedAndComeBack) {
    auto& assets = engine.Assets();
    auto& image = AddBox(engine.Canvas(), {0, 0, 64, 64}, 0xffffff);
    const auto bread = image.Picture = assets.Sprite("items/bread_00");
    const auto before = Take();
    const size_t onePage = screen->PageBytes();

    auto& crowd = engine.Canvas().AddChild("crowd");
    std::set<int> pages;
    for (const auto& name : assets.Pictures())
        if (const auto sprite = pages.size() < 3 ? assets.Sprite(name) : nullptr;
            sprite && pages.insert(sprite->texture).second)
            AddBox(crowd, {-100, 0, 64, 64}, 0xffffff).Picture = sprite;
    Take();
    crowd.Destroy();
    Take();
    EXPECT_GT(screen->PageBytes(), onePage);
    assets.UnloadUnusedAssets();
    Take();
    EXPECT_EQ(screen->PageBytes(), onePage);

    image.Picture = nullptr;
    assets.UnloadUnusedAssets();
    Take();
    EXPECT_EQ(screen->PageBytes(), 0u);
    image.Picture = bread;
    EXPECT_TRUE(Take().pixels == before.pixels);
}

TEST_P(Picture, APanelMayCoverMoreOfTheWindowThanTheCanvasUnlessThereIsAWallpaper) {
    auto& panel = AddBox(engine.Canvas(), {}, 0xffffff).Object();
    panel.Rect()->SetAnchors({0, 0}, {1, 1});
    panel.AddComponent<KeepAspectRatio>();
    const auto measure = [&](int width, int height) {
        engine.Device().ScreenSize = {width, height};
        const auto picture = Take();
        std::pair<int, int> white;
        for (int x = 0; x < width; x++) white.first += Same(picture.At(x, height / 2), 0xffffff);
        for (int y = 0; y < height; y++) white.second += Same(picture.At(width / 2, y), 0xffffff);
        return white;
    };
    EXPECT_EQ(measure(720, 1280), std::pair(720, 1280));
    EXPECT_EQ(measure(900, 1280), std::pair(900, 1280));
    EXPECT_EQ(measure(1280, 800), std::pair(600, 800));
    EXPECT_EQ(measure(375, 900), std::pair(375, 812));
    engine.Device().Wallpaper = engine.Assets().Sprite("ui/wallpaper");
    EXPECT_EQ(measure(900, 1280), std::pair(720, 1280));
    EXPECT_EQ(measure(613, 1080), std::pair(613, 1080));  // too little for a bar
    engine.Device().Wallpaper = nullptr;
    panel.Rect()->SetAnchors({.5f, .5f}, {.5f, .5f});
    EXPECT_EQ(measure(375, 900), std::pair(375, 734));
}

// Figures whose pieces are upright, mirrored, turned and half transparent, some partly beyond the picture's edge.
TEST(Rasterizer, DrawsWhatTheGraphicsCardDraws) {
    Engine engine{{.assetFolder = BINARY_DIR "/assets"}};
    engine.World().AddChild("Eye").AddComponent<Camera>();
    for (int i = 0; i < 25; i++) {
        auto& object = engine.World().AddChild("Rusk");
        object.SetLocalPosition({float(i % 5) * 180.3f - 360, float(i / 5) * 320.3f - 660});
        auto& puppet = object.AddComponent<Puppet>(engine.Assets().Rig("actors/rusk"));
        puppet.Face(i % 2 ? Direction::E : Direction::W);
        puppet.Play("walk");
        puppet.SetAlpha(i % 3 ? 1 : .5f);
        engine.Tick();
    }
    hasDriverThreads = true;
    const Bitmap card = Screen(engine, {.hidden = true}).Capture();
    const Bitmap ours = Screen(engine, {.hidden = true, .software = true}).Capture();
    int drawn = 0, different = 0;
    for (int y = 0; y < card.height; y++)
        for (int x = 0; x < card.width; x++) {
            drawn += !Same(card.At(x, y), 0x000000);
            different += !Same(card.At(x, y), ours.At(x, y), .25f);
        }
    EXPECT_GT(drawn, 50'000);
    EXPECT_LT(different, drawn / 50);
}

TEST(Textures, ThePagesUnusedLongestMakeRoom) {
    Assets assets(BINARY_DIR "/assets");
    Pages pages(assets, true);
    Textures textures(nullptr, pages);
    const auto draw = [&](int page, size_t budget) {
        textures.Page(page);
        textures.ReleasePages(budget);
        return textures.PageBytes();
    };
    const size_t first = draw(0, SIZE_MAX), second = draw(1, SIZE_MAX) - first, all = draw(2, SIZE_MAX);
    draw(0, SIZE_MAX);
    EXPECT_EQ(draw(2, all - 1), all - second);
    EXPECT_EQ(draw(0, SIZE_MAX), all - second);  // it was kept
    EXPECT_EQ(draw(0, 1), first);                // what is shown stays, whatever the budget
}
