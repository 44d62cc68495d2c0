/*
 * Finds out which texts a player can read on the canvas, and whether a named object can be
 * touched. Collect() flattens the tree into drawing order with clipped areas and multiplied
 * alphas; SeenTexts() filters that list, where a later entry lies above an earlier one, and sorts
 * the rest for reading.
 */
#include "engine/sight.h"

#include <algorithm>

#include "engine/engine.h"
#include "engine/events.h"

namespace pelmora::engine {

namespace {

struct Shown {
    const Graphic* graphic;
    Rect area;  // what masks and the canvas leave of it
    float alpha;
};

// Everything on the canvas in the order in which it is drawn.
void Collect(const SceneObject& object, Rect clip, float alpha, std::vector<Shown>& all) {
    if (!object.IsActive() || !object.Rect()) return;
    const Rect area = object.Rect()->WorldRect().Intersect(clip);
    // Groups and masks are applied before any graphic is stored, so their place among the
    // components doesn't matter. Both parameters are copies: changes reach the children, but not
    // the siblings.
    for (const auto& c : object.Components()) {
        if (!c->IsActiveAndEnabled()) continue;
        if (const auto* group = dynamic_cast<const CanvasGroup*>(c.get())) alpha *= group->Alpha;
        if (dynamic_cast<const RectMask*>(c.get())) clip = area;
    }
    for (const auto& c : object.Components())
        if (const auto* graphic = dynamic_cast<const Graphic*>(c.get()); graphic && graphic->IsActiveAndEnabled())
            all.push_back({graphic, area, alpha * graphic->Tint.a * graphic->State.a});
    for (const auto& child : object.Children()) Collect(*child, clip, alpha, all);
}

std::vector<Shown> Everything(Engine& engine) {
    std::vector<Shown> all;
    const auto& canvas = engine.Canvas();
    Collect(canvas, canvas.Rect()->WorldRect(), 1, all);
    return all;
}

constexpr float kOpaque = 0.5f;

}  // namespace

std::vector<SeenText> SeenTexts(Engine& engine) {
    const auto all = Everything(engine);
    std::vector<SeenText> seen;
    for (auto it = all.begin(); it != all.end(); ++it) {
        const auto* text = dynamic_cast<const Text*>(it->graphic);
        if (!text || it->alpha < kOpaque) continue;
        // Measures the laid-out letters, not the object's rectangle, which may be larger or
        // smaller. The origin is their top left corner and y points up.
        const Vec2 corner = text->Origin(), size = text->Layout().size, room = text->Object().Rect()->Size();
        const Matrix& place = text->Object().ToWorld();
        const Vec2 low = place({corner.x, corner.y - size.y}), high = place({corner.x + size.x, corner.y});
        const Rect letters{low.x, low.y, high.x - low.x, high.y - low.y}, area = letters.Intersect(it->area);
        // At least half of the letters' area must be left: 1000 of 100 by 20. The tests against
        // zero also drop empty texts, for which 0 < 0 is false.
        if (area.w * area.h < letters.w * letters.h / 2 || area.w <= 0 || area.h <= 0)
            continue;  // scrolled away or left the screen
        // Only the centre is tested, and only against later, opaque raycast targets that aren't
        // texts.
        const bool covered = std::any_of(it + 1, all.end(), [&](const Shown& s) {
            return s.graphic->IsRaycastTarget && s.alpha >= kOpaque && !dynamic_cast<const Text*>(s.graphic) &&
                   s.area.Contains(area.Center());
        });
        if (covered) continue;
        const auto words = text->Rich ? WithoutTags(text->GetText()).first : text->GetText();
        seen.push_back({text, words, area, size.x > room.x + 1 || size.y > room.y + 1});
    }
    // Lines first: what stands on the same height is read from the left.
    std::stable_sort(seen.begin(), seen.end(),
                     [](const SeenText& a, const SeenText& b) { return a.Area.Center().y > b.Area.Center().y; });
    for (auto line = seen.begin(); line != seen.end();) {
        // Counted from the line's first, highest text: with centres at 300, 295 and 287 the limit
        // is 288, so the third starts a new line.
        const float low = line->Area.Center().y - 12;
        const auto end = std::find_if(line, seen.end(), [&](const SeenText& t) { return t.Area.Center().y < low; });
        std::stable_sort(line, end, [](const SeenText& a, const SeenText& b) { return a.Area.x < b.Area.x; });
        line = end;
    }
    return seen;
}

// Passes over covered objects of that name and takes the first one on top; null if there is none.
SceneObject* TouchableObject(Engine& engine, std::string_view name) {
    for (const auto* rect : engine.Canvas().GetComponentsInChildren<RectTransform>())
        if (rect->Object().Name() == name && engine.Events().IsOnTop(rect->Object())) return &rect->Object();
    return nullptr;
}

}  // namespace pelmora::engine
