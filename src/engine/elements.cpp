// The kinds of elements and components that every template can use.
#include <cmath>

#include "engine/animator.h"
#include "engine/engine.h"
#include "engine/figure_canvas.h"
#include "engine/layout.h"
#include "engine/scroll.h"
#include "engine/templates.h"

namespace pelmora::engine {

namespace {

constexpr std::initializer_list<std::pair<std::string_view, TextAnchor>> kAnchors = {
    {"top-left", TextAnchor::UpperLeft},     {"top", TextAnchor::UpperCenter},
    {"top-right", TextAnchor::UpperRight},   {"left", TextAnchor::MiddleLeft},
    {"center", TextAnchor::MiddleCenter},    {"right", TextAnchor::MiddleRight},
    {"bottom-left", TextAnchor::LowerLeft},  {"bottom", TextAnchor::LowerCenter},
    {"bottom-right", TextAnchor::LowerRight}};
constexpr std::initializer_list<std::pair<std::string_view, Slider::Directions>> kDirections = {
    {"right", Slider::Directions::LeftToRight},
    {"left", Slider::Directions::RightToLeft},
    {"up", Slider::Directions::BottomToTop},
    {"down", Slider::Directions::TopToBottom}};

void AddImage(Element& e) {
    auto& image = e.Object.AddComponent<Image>();
    image.Picture = e.Sprite("sprite");
    const auto* p = image.Picture.get();
    const bool sliced = p && p->left + p->right + p->top + p->bottom > 0;
    image.Type = e.OneOf<Image::Kind>("kind",
                                      {{"simple", Image::Kind::Simple},
                                       {"sliced", Image::Kind::Sliced},
                                       {"tiled", Image::Kind::Tiled},
                                       {"fill-right", Image::Kind::FillHorizontal},
                                       {"fill-up", Image::Kind::FillVertical},
                                       {"fill-round", Image::Kind::FillRadial}},
                                      sliced ? Image::Kind::Sliced : Image::Kind::Simple);
    image.Tint = e.Color("color", {});
    image.Plain = e.Has("color");
    image.FillAmount = e.Number("amount", 1);
    image.PreserveAspect = e.Flag("keep-aspect", false);
    image.IsRaycastTarget = e.Flag("touch", true);
    if (p && !e.Has("size") && e.Get("at", "fill") != "fill") image.SetNativeSize();
}

void AddText(Element& e) {
    auto& text = e.Object.AddComponent<Text>();
    const auto at = e.Get("at", "fill");
    text.Size = int(e.Number("px", 28));
    text.Tint = e.Color("color", {});
    text.Outline = e.Number("outline", 0);
    text.OutlineColor = e.Color("outline-color", text.OutlineColor);
    text.Alignment = e.OneOf("align", kAnchors, at == "fill" ? TextAnchor::MiddleLeft : TextAnchor::MiddleCenter);
    text.Wrap = e.Flag("wrap", true);
    text.MinSize = int(e.Number("shrink", 0));
    text.LineSpacing = e.Number("lines", 1);
    text.Rich = e.Flag("rich", true);
    if (e.Has("face"))
        text.Face = e.OneOf<FontFace>("face", {{"ja", FontFace::Japanese}, {"zht", FontFace::TraditionalChinese}}, {});
    text.IsRaycastTarget = e.Flag("touch", false);
    text.SetText(e.Text("text"));
    if (!e.Has("size") && at != "fill") {  // as wide as there is room, one line high
        auto& rect = *e.Object.Rect();
        rect.SetAnchors({0, rect.AnchorMin().y}, {1, rect.AnchorMax().y});
        rect.SetSizeDelta({0, std::ceil(float(text.Size) * 1.5f)});
    }
}

Padding PaddingOf(const Element& e) {
    const auto n = e.Numbers("padding");
    if (n.empty()) return {};
    if (n.size() == 1) return {n[0], n[0], n[0], n[0]};
    if (n.size() == 2) return {n[0], n[0], n[1], n[1]};
    if (n.size() == 4) return {n[0], n[2], n[1], n[3]};
    e.Fail("padding is one number, two (x y) or four (left top right bottom)");
}

// As large as what is in it.
void AddFit(Element& e, bool width, bool height) {
    auto& fitter = e.Object.AddComponent<ContentSizeFitter>();
    if (width) fitter.HorizontalFit = ContentSizeFitter::FitMode::PreferredSize;
    if (height) fitter.VerticalFit = ContentSizeFitter::FitMode::PreferredSize;
}

template <class Group>
void AddGroup(Element& e) {
    auto& group = e.Object.AddComponent<Group>();
    group.Spacing = e.Number("gap", 0);
    group.Padding = PaddingOf(e);
    group.ChildAlignment = e.OneOf("arrange", kAnchors, TextAnchor::UpperLeft);
}

void AddGrid(Element& e) {
    auto& grid = e.Object.AddComponent<GridLayoutGroup>();
    using enum GridLayoutGroup::Constraints;
    grid.CellSize = e.Pair("cell", {100, 100});
    grid.Spacing = e.Pair("gap", {});
    grid.Padding = PaddingOf(e);
    grid.ChildAlignment = e.OneOf("arrange", kAnchors, TextAnchor::UpperLeft);
    grid.Constraint = e.Has("columns") ? FixedColumnCount : e.Has("rows") ? FixedRowCount : Flexible;
    grid.ConstraintCount = int(e.Number("columns", e.Number("rows", 1)));
    grid.StartAxis = e.OneOf<Axis>("order", {{"rows", Axis::X}, {"columns", Axis::Y}}, Axis::X);
    grid.StartCorner = e.OneOf<GridLayoutGroup::Corner>("from",
                                                        {{"top-left", GridLayoutGroup::Corner::UpperLeft},
                                                         {"top-right", GridLayoutGroup::Corner::UpperRight},
                                                         {"bottom-left", GridLayoutGroup::Corner::LowerLeft},
                                                         {"bottom-right", GridLayoutGroup::Corner::LowerRight}},
                                                        GridLayoutGroup::Corner::UpperLeft);
}

}  // namespace

// With pictures for its states an element swaps them, else it is tinted.
void Dress(Element& e, Selectable& s) {
    s.TargetGraphic = e.Object.GetComponent<Graphic>();
    s.HighlightedSprite = e.Sprite("lit");
    s.PressedSprite = e.Sprite("pressed");
    s.DisabledSprite = e.Sprite("disabled");
    if (s.HighlightedSprite || s.PressedSprite || s.DisabledSprite) s.Transition = Selectable::Transitions::SpriteSwap;
    if (e.Flag("still", false)) s.Transition = Selectable::Transitions::None;
    s.PressDepth = e.Number("sink", 0);
    if (e.Has("disabled-label")) s.DisabledLabel = e.Color("disabled-label", {});
    if (e.Has("on-label")) s.OnLabel = e.Color("on-label", {});
    if (!e.Flag("interactable", true)) s.SetInteractable(false);
    e.AfterChildren([&] {
        if (auto* graphic = e.Below<Graphic>("target")) s.TargetGraphic = graphic;
        if (auto* label = e.Below<RectTransform>("label")) s.Label = label->Object();
    });
}

void Dress(Element& e, Toggle& toggle) {
    Dress(e, static_cast<Selectable&>(toggle));
    const bool on = e.Flag("on", false);
    e.AfterChildren([&e, &toggle, on] {
        if (auto* look = e.Below<RectTransform>("on-look")) toggle.OnLook = look->Object();
        if (auto* look = e.Below<RectTransform>("off-look")) toggle.OffLook = look->Object();
        toggle.SetCheckGraphic(e.Below<Graphic>("check"));
        toggle.SetIsOn(on);
        toggle.SetGroup(e.Object.GetComponentInParent<ToggleGroup>());
    });
}

namespace {

void AddSlider(Element& e) {
    auto& slider = e.Object.AddComponent<Slider>();
    Dress(e, slider);
    slider.Direction = e.OneOf("towards", kDirections, slider.Direction);
    slider.WholeNumbers = e.Flag("whole", false);
    const Vec2 range = e.Pair("range", {0, 1});
    const float value = e.Number("value", range.x);
    e.AfterChildren([&e, &slider, range, value] {
        slider.FillRect = e.Below<RectTransform>("fill");
        slider.HandleRect = e.Below<RectTransform>("handle");
        slider.SetRange(range.x, range.y);
        slider.SetValue(value);
    });
}

void AddScrollbar(Element& e) {
    auto& bar = e.Object.AddComponent<Scrollbar>();
    Dress(e, bar);
    bar.Direction = e.OneOf("towards", kDirections, bar.Direction);
    e.AfterChildren([&] { bar.HandleRect = e.Below<RectTransform>("handle"); });
}

void AddScroll(Element& e) {
    auto& scroll = e.Object.AddComponent<ScrollRect>();
    scroll.Horizontal = e.Flag("horizontal", false);
    scroll.Vertical = e.Flag("vertical", true);
    using enum ScrollRect::MovementTypes;
    scroll.MovementType = e.OneOf<ScrollRect::MovementTypes>(
        "movement", {{"free", Unrestricted}, {"elastic", Elastic}, {"clamped", Clamped}}, Elastic);
    e.AfterChildren([&] {
        scroll.Content = e.Below<RectTransform>("content");
        scroll.Viewport = e.Below<RectTransform>("view");
        scroll.VerticalScrollbar = e.Below<Scrollbar>("bar");
        scroll.HorizontalScrollbar = e.Below<Scrollbar>("bar-below");
    });
}

void AddInput(Element& e) {
    auto& field = e.Object.AddComponent<InputField>();
    Dress(e, field);
    field.CharacterLimit = int(e.Number("limit", 0));
    field.MultiLine = e.Flag("multi-line", false);
    field.ContentType = e.OneOf<InputField::ContentTypes>(
        "accept", {{"text", InputField::ContentTypes::Standard}, {"integer", InputField::ContentTypes::IntegerNumber}},
        {});
    e.AfterChildren([&] {
        field.TextComponent = e.Below<Text>("typed");
        field.Placeholder = e.Below<Text>("hint");
    });
}

//     <state name="Show" seconds="0.2" next="Active">
//       <move what="alpha" from="0" to="1" target="panel" during="0 0.5" curve="out"/>
//     </state>
void AddAnimator(Element& e) {
    std::vector<AnimatorState> states;
    for (const auto* node : e.Take("state")) {
        const Element s(e.Templates, *node, e.Object);
        auto& state = states.emplace_back(AnimatorState{
            s.Get("name"), s.Number("seconds", 0), s.Flag("loop", false), s.Get("next"), s.Get("while"), {}});
        for (const auto& child : node->Children) {
            const Element m(e.Templates, *child, e.Object);
            Track track;
            track.Target = m.Get("target");
            track.What = m.OneOf<Track::Kind>("what",
                                              {{"alpha", Track::Kind::Alpha},
                                               {"scale", Track::Kind::Scale},
                                               {"place", Track::Kind::Place},
                                               {"turn", Track::Kind::Rotation}},
                                              {});
            const float rest = track.What == Track::Kind::Alpha || track.What == Track::Kind::Scale ? 1 : 0;
            track.From = m.Pair("from", {rest, rest});
            track.To = m.Pair("to", {rest, rest});
            const Vec2 during = m.Pair("during", {0, 1});
            track.Start = during.x, track.End = during.y;
            track.Shape = m.OneOf<Curve>("curve",
                                         {{"linear", Curve::Linear},
                                          {"in", Curve::In},
                                          {"out", Curve::Out},
                                          {"in-out", Curve::InOut},
                                          {"back", Curve::Back}},
                                         Curve::Out);
            if (track.What == Track::Kind::Place) track.From.y = -track.From.y, track.To.y = -track.To.y;
            state.Tracks.push_back(std::move(track));
        }
    }
    e.Object.AddComponent<Animator>(std::move(states));
}

}  // namespace

void Templates::AddEngineKinds() {
    Add("group", [](Element&) {});
    Add("image", AddImage);
    Add("text", AddText);
    Add("column", AddGroup<VerticalLayoutGroup>);
    Add("row", AddGroup<HorizontalLayoutGroup>);
    Add("grid", AddGrid);
    Add("fit", [](Element& e) { AddFit(e, true, true); });
    Add("fit-width", [](Element& e) { AddFit(e, true, false); });
    Add("fit-height", [](Element& e) { AddFit(e, false, true); });
    Add("aspect", [](Element& e) { e.Object.AddComponent<AspectRatioFitter>(); });
    Add<KeepAspectRatio>("beyond-canvas");
    Add("mask", [](Element& e) { e.Object.AddComponent<RectMask>(); });
    Add<FigureCanvas>("figures");
    Add("canvas-group", [](Element& e) {
        auto& group = e.Object.AddComponent<CanvasGroup>();
        group.Alpha = e.Number("alpha", 1);
        group.Interactable = e.Flag("takes-input", true);
        group.BlocksRaycasts = e.Flag("blocks", true);
    });
    Add("button", [](Element& e) { Dress(e, e.Object.AddComponent<Button>()); });
    Add("toggle", [](Element& e) { Dress(e, e.Object.AddComponent<Toggle>()); });
    Add("toggle-group",
        [](Element& e) { e.Object.AddComponent<ToggleGroup>().AllowSwitchOff = e.Flag("none-allowed", false); });
    Add("slider", AddSlider);
    Add("scroll-bar", AddScrollbar);
    Add("scroll", AddScroll);
    Add("input", AddInput);
    Add("animator", AddAnimator);
}

}  // namespace pelmora::engine
