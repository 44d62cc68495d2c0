#include "sheet.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

#include "engine/assets.h"
#include "engine/engine.h"
#include "engine/graphic.h"
#include "engine/puppet.h"
#include "engine/puppet_rig.h"
#include "engine/screen.h"

using namespace pelmora::engine;

namespace {

constexpr int kColumns = 3, kWidth = kColumns * 720, kHeight = 1280;  // a page is made of whole canvases
constexpr Direction kDirections[] = {Direction::S, Direction::SW, Direction::W, Direction::NW,
                                     Direction::N, Direction::NE, Direction::E, Direction::SE};

struct Cell {
    std::string label;
    Vec2 size;
    std::function<void(SceneObject&, Vec2 middle)> fill;
    bool starts = false;  // a new row
};

// A figure: its walk from all sides, then every other motion; an effect: its course.
void AddFigure(const std::string& name, std::shared_ptr<const PuppetRig> rig, std::vector<Cell>& cells) {
    // The drawing's bounds, from the figure's origin; most fit into a common cell.
    float left = -60, right = 60, bottom = -57, top = 89;
    for (const auto& piece : rig->views[0].pieces) {
        const auto& s = piece.sprite;
        const float x = -s.pivot.x * s.size.x - rig->origin.x, y = -s.pivot.y * s.size.y + rig->origin.y;
        left = std::min(left, x), right = std::max(right, x + s.size.x), bottom = std::min(bottom, y),
        top = std::max(top, y + s.size.y);
    }
    const auto add = [&](const std::string& label, const std::string& motion, int frame, Direction direction) {
        cells.push_back({label, {right - left, top - bottom}, [=](SceneObject& world, Vec2 middle) {
                             auto& object = world.AddChild(label);
                             object.SetLocalPosition(middle - Vec2{left + right, bottom + top} * .5f);
                             auto& puppet = object.AddComponent<Puppet>(rig);
                             puppet.Wear("weapon", "equipment/sword_00");
                             puppet.Wear("shield", "equipment/shield_00");
                             puppet.Face(direction);
                             puppet.Play(motion, 0, 0, frame);
                         }});
    };
    const std::size_t first = cells.size();
    const std::string title = name.substr(name.find('/') + 1);
    const bool walks = rig->FindMotion("walk") >= 0;
    if (walks)
        for (const Direction d : kDirections)
            add(d == Direction::S ? title : "", "walk", rig->motions[std::size_t(rig->FindMotion("walk"))].length / 4,
                d);
    for (const auto& motion : rig->motions) {
        if (walks && (motion.name == "walk" || motion.name == "idle")) continue;
        for (const int share : walks ? std::vector<int>{35, 85} : std::vector<int>{15, 35, 55, 75})
            add(share == 15            ? title + (motion.name == "play" ? "" : " " + motion.name)
                : share == 35 && walks ? motion.name
                                       : "",
                motion.name, motion.length * share / 100, Direction::S);
    }
    cells[first].starts = walks;
}

void AddPictures(const std::string& name, const std::vector<SpriteRef>& sheet, std::vector<Cell>& cells) {
    for (const auto& sprite : sheet) {
        const float scale = std::min({1.f, 110 / sprite->size.x, 110 / sprite->size.y});
        const bool first = sprite == sheet.front();
        cells.push_back(
            {first ? name.substr(name.find('/') + 1) : sprite->name, {120, 134}, [=](SceneObject& world, Vec2 middle) {
                 auto& object = world.AddChild(sprite->name);
                 const Vec2 pivot = (sprite->pivot - Vec2{.5f, .5f}) * sprite->size * scale;
                 object.SetLocalPosition(middle + pivot + Vec2{0, -8});
                 object.SetLocalScale({scale, scale});
                 object.AddComponent<SpriteRenderer>().Picture = sprite;
             }});
    }
    cells[cells.size() - sheet.size()].starts = sheet.size() > 20;
}

}  // namespace

void DrawSheet(const std::string& assets, const std::string& file, const std::vector<std::string>& names) {
    Engine engine({.assetFolder = assets});
    std::vector<Cell> cells;
    const auto wanted = [&](const std::string& name) {
        return names.empty() ||
               std::any_of(names.begin(), names.end(), [&](const auto& n) { return name.starts_with(n); });
    };
    for (const auto& name : engine.Assets().Rigs())
        if (wanted(name)) AddFigure(name, engine.Assets().Rig(name), cells);
    for (const auto& name : engine.Assets().Pictures())
        if (wanted(name)) AddPictures(name, engine.Assets().Sprites(name), cells);
    if (cells.empty()) throw std::runtime_error("Nothing is drawn under that name");

    auto& eye = engine.World().AddChild("Eye");
    eye.AddComponent<Camera>();
    Screen screen(engine, {.hidden = true});
    std::vector<uint8_t> pixels;
    for (std::size_t next = 0; next < cells.size();) {
        auto& world = engine.World().AddChild("Page");
        auto& ground = world.AddChild("Ground");
        ground.AddComponent<Darkness>().Tint = Color::Hex(0x6f75a1);
        ground.GetComponent<Darkness>()->Area = {0, -kHeight, kWidth, kHeight};
        ground.GetComponent<Darkness>()->SortingLayer = "Background";
        auto& labels = engine.Canvas().AddChild("Labels");
        labels.AddComponent<RectTransform>();
        float x = 0, y = 0, row = 0;
        for (; next < cells.size(); next++) {
            const Cell& cell = cells[next];
            if (x > 0 && (cell.starts || x + cell.size.x > kWidth)) x = 0, y += row, row = 0;
            if (y + cell.size.y > kHeight) break;
            cell.fill(world, {x + cell.size.x / 2, -y - cell.size.y / 2});
            auto& label = labels.AddChild("Label");
            auto& rect = label.AddComponent<RectTransform>();
            rect.SetPivot({0, 1});
            rect.SetSizeDelta({cell.size.x, 20});
            rect.SetAnchoredPosition({x + 4, -y});
            auto& text = label.AddComponent<Text>();
            text.SetText(cell.label);
            text.Size = 14, text.Wrap = false;
            x += cell.size.x, row = std::max(row, cell.size.y);
        }
        const std::size_t top = pixels.size();
        pixels.resize(top + std::size_t(kWidth * kHeight) * 4);
        for (int column = 0; column < kColumns; column++) {
            const Vec2 middle{float(column) * 720 + 360, -kHeight / 2};
            eye.SetLocalPosition(middle);
            labels.Rect()->SetAnchoredPosition(middle * -1);
            const Bitmap part = screen.Capture();
            for (int line = 0; line < part.height; line++)
                std::copy_n(&part.pixels[std::size_t(line * part.width) * 4], part.width * 4,
                            &pixels[top + std::size_t(line * kWidth + column * 720) * 4]);
        }
        if (next == cells.size()) pixels.resize(top + std::size_t(kWidth) * std::size_t(y + row) * 4);
        world.Destroy();
        labels.Destroy();
        engine.Tick();
    }
    Bitmap{kWidth, int(pixels.size() / 4 / kWidth), std::move(pixels)}.Save(file);
}
