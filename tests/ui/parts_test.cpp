// The smaller pieces that views are made of.
#include "engine/animator.h"
#include "engine/painter.h"
#include "spare/async_content_cache.h"
#include "spare/data_binder.h"
#include "spare/repeat_detector.h"
#include "stage.h"
#include "ui/content_cache.h"
#include "ui/images.h"
#include "ui/mesh_effects.h"
#include "ui/ordering.h"
#include "ui/scrolling.h"
#include "ui/text_input.h"
#include "ui/turn_character.h"

namespace pelmora {
namespace {

using engine::Vec2;
using engine::Vertex;

TEST(RepeatDetector, TellsPlacesThatAreTouchedAgain) {
    Stage s;
    RepeatDetector detector;
    detector.SetRepeatDetectionSetting(2, 1);
    const auto following = detector.Follow(s.engine->Events());
    int told = 0;
    const auto patterns = detector.RepeatDetected().Subscribe([&](const auto& pattern) {
        told++;
        EXPECT_EQ(pattern, (std::vector<Vec2>{{1, 1}, {50, 9}}));
    });
    for (int i = 0; i < 2; i++) s.Tap({1, 1}), s.Tap({50, 9});
    EXPECT_EQ(told, 0);
    s.Tap({1, 1}), s.Tap({50, 9});
    EXPECT_EQ(told, 1);
    for (int i = 0; i < 25; i++) s.Tap({7, 7});  // the same place is no pattern
    EXPECT_EQ(told, 1);
    EXPECT_TRUE(detector.History().empty());
}

// ── colours and copies

std::vector<Vertex> Square() {
    std::vector<Vertex> quad(4);
    const Vec2 corners[] = {{0, 10}, {10, 10}, {10, 0}, {0, 0}};
    for (int i = 0; i < 4; i++) quad[size_t(i)].position = corners[i];
    return quad;
}

TEST(MeshEffects, ColourAndCopyTheCorners) {
    auto quad = Square();
    Gradient gradient;
    gradient.Color1 = engine::Color::Hex(0xFF0000), gradient.Color2 = engine::Color::Hex(0x0000FF);
    gradient.Modify(quad);
    EXPECT_EQ(quad[0].r, 255);
    EXPECT_EQ(quad[0].b, 0);
    EXPECT_EQ(quad[3].b, 255);

    quad = Square();
    for (auto& v : quad) v.a = 100;
    Shadow().Modify(quad);
    ASSERT_EQ(quad.size(), 8u);
    EXPECT_EQ(quad[3].position, (Vec2{1, -1}));
    EXPECT_EQ(quad[3].a, 128 * 100 / 255);
    EXPECT_EQ(quad[7].position, (Vec2{0, 0}));  // the graphic itself comes last

    quad = Square();
    GraphicEffect rings;
    rings.Outline.CircleCount = 2;
    rings.Modify(quad);
    ASSERT_EQ(quad.size(), 4u * 11);
    EXPECT_NEAR(quad[3].position.x, 0.7071f, 1e-3f);  // the inner ring begins half a step late
    EXPECT_NEAR(quad[3].position.y, -0.7071f, 1e-3f);
    EXPECT_NEAR(quad[4 * 4 + 3].position.x, 2, 1e-3f);
}

// ── images

TEST(Images, GoByNumberAndHideWhatIsMissing) {
    using enum GamePad::ButtonType;
    const std::pair<GamePad::Button, std::pair<std::optional<int>, std::optional<int>>> cases[] = {
        {A, {0, 1}},
        {B, {1, 0}},
        {Y, {3, 2}},
        {RT, {9, 9}},
        {LS, {{}, {}}},
        {GamePad::InGameButtonType::InGameAttack, {0, 1}},
        {GamePad::InGameButtonType::InGameSearch, {10, 10}},
        {GamePad::DPadButtonType::Up, {100, 100}},
        {GamePad::IconOnlyButtonType::StickL, {{}, {}}}};
    for (const auto& [button, icons] : cases) {
        EXPECT_EQ(GetGamePadIconNumber(button, false), icons.first);
        EXPECT_EQ(GetGamePadIconNumber(button, true), icons.second);
    }
    Stage s;
    s.Open(R"(<image name="i" at="center" size="10 10"/>)");
    auto& image = *s.Find("i").GetComponent<engine::Image>();
    const auto named = [](const char* name) {
        auto sprite = std::make_shared<engine::Sprite>();
        sprite->name = name, sprite->size = {64, 32};
        return sprite;
    };
    const std::vector<engine::SpriteRef> all{named("001"), named("01")};
    SetSprite(image, all, "1");
    EXPECT_FALSE(image.Object().ActiveSelf());
    SetSprite(image, all, "01", true);
    EXPECT_TRUE(image.Object().ActiveSelf());
    EXPECT_EQ(image.Picture, all[1]);
    EXPECT_EQ(image.Object().Rect()->Size(), (Vec2{64, 32}));
}

// ── order and layers

struct Figure : engine::Component, IOrderableObject {
    explicit Figure(float order) : order(order) {}
    float Order() const override { return order; }
    float order;
};

TEST(Ordering, WhatMovesToAnotherLayerKeepsItsPlaceAndOrder) {
    Stage s;
    s.Open(R"(<group with="layer" layer-key="marks" layer-object="above">
        <group name="a" at="center" size="10 10" pos="30 40"/><group name="b"/><group name="c"/><group name="above" with="sorted" at="left" size="50 50"/></group>)");
    Figure* figures[3];
    engine::SceneObject* marks[3];
    for (int i = 0; i < 3; i++) {
        auto& object = s.Find(std::string(1, char('a' + i)));
        figures[i] = &object.AddComponent<Figure>(float(3 - i));
        marks[i] = &object.AddChild("mark" + std::to_string(i));
        marks[i]->AddComponent<engine::RectTransform>();
        marks[i]->AddComponent<RelayOrderableObjectBehaviour>().ParentKey = "marks";
    }
    s.Wait();
    auto& layer = s.Find("above");
    EXPECT_EQ(marks[0]->Parent(), &layer);
    EXPECT_EQ(marks[0]->Rect()->WorldRect().Center(), (Vec2{30, -40}));
    layer.GetComponent<OrdererBehaviour>()->Reset();
    s.Wait();
    EXPECT_EQ(marks[2]->SiblingIndex(), 0);
    figures[0]->order = 0;
    s.Wait();
    EXPECT_EQ(marks[0]->SiblingIndex(), 0);
    EXPECT_EQ(marks[1]->SiblingIndex(), 2);
}

// ── scroll areas

struct Week : IRangeDataSource {
    std::shared_ptr<BindableList> Items() override { return std::make_shared<BindableList>(std::vector<AnyModel>()); }
    bool IsFrontEnd() const override { return day == 0; }
    void MoveFront() override { day--; }
    int day = 1;
};

TEST(Scrolling, PullingBeyondTheStartBringsMore) {
    Stage s;
    s.Open(
        R"(<group name="page" at="center" size="400 600"><image name="area" with="scroll fading-bars" color="#000000" content="rows" bar="bar">
        <group name="rows" at="top" size="100% 1000"/><ScrollBar name="bar" at="right" size="10 100%"/></image></group>)");
    auto& control = s.Find("page").AddComponent<SwipeRefreshRangeControl>();
    control.Scroll = s.Find("area").GetComponent<engine::ScrollRect>();
    Week week;
    control.SetItemsSource(week);
    std::string log;
    Scope scope;
    scope += control.Refreshing().Subscribe([&] { log += "begin "; });
    scope += control.Refreshed().Subscribe([&] { log += "end" + std::to_string(week.day) + " "; });
    s.Wait(2);
    const auto& handle = *s.Find("handle").GetComponent<engine::Graphic>();
    EXPECT_EQ(handle.State.a, 0);
    s.Drag({0, 100}, {0, 120});
    EXPECT_EQ(log, "");
    s.Drag({0, 100}, {0, -200});
    EXPECT_EQ(log, "begin ");
    EXPECT_GT(handle.State.a, 0);
    s.Wait(60);
    EXPECT_EQ(log, "begin end0 ");
    EXPECT_EQ(handle.State.a, 0);
    s.Drag({0, 100}, {0, -200});
    EXPECT_EQ(log, "begin end0 ");  // this was the first day

    s.Wait(60);
    const auto scrolled =
        ScrollAsync(*control.Scroll, {0, 700}, TimeSpan::FromMilliseconds(200), {}, {}, engine::Rect{0, 0, 0, 300});
    s.Wait(20);
    EXPECT_TRUE(scrolled.IsCompleted());
    EXPECT_EQ(control.Scroll->Content->AnchoredPosition().y, 300);
}

// ── texts and numbers

TEST(TextInput, LongTextsAreCutAndNumbersAreRead) {
    Stage s;
    s.Open(
        R"(<group><text name="t" with="trim" at="center" size="200 40" text="A very long name for such a small loaf"/>
        <image name="f" with="input" color="#FFFFFF"/></group>)");
    s.Wait();
    auto& text = *s.Find("t").GetComponent<engine::Text>();
    EXPECT_TRUE(text.GetText().starts_with("A very") && text.GetText().ends_with("..")) << text.GetText();
    EXPECT_LE(text.PreferredSize(200).y, 40);
    text.SetText("焼きたてのまるパンと、あつあつのスープ");
    s.Wait();
    EXPECT_TRUE(text.GetText().starts_with("焼きたて") && text.GetText().ends_with("..")) << text.GetText();

    auto& field = *s.Find("f").GetComponent<engine::InputField>();
    const std::pair<const char*, std::pair<int, int>> cases[] = {
        {"12", {12, 12}}, {"1,234", {1234, 7}}, {"-3", {7, -3}}, {" 5 ", {7, 5}}, {"", {7, 7}}, {"x", {7, 7}}};
    for (const auto& [typed, values] : cases) {
        field.SetText(typed);
        text.SetText(typed);
        EXPECT_EQ(ParseInt(field, 7), values.first) << typed;
        EXPECT_EQ(ParseInt(text, 7), values.second) << typed;
    }
    EXPECT_EQ(field.Text(), "7");
}

// ── figures that turn

struct Doll {
    std::vector<Dir> turns;
    void DeactivateStatusIcon() {}
    void PlayWalk(Dir dir, float) { turns.push_back(dir); }
};

TEST(TurnCharacter, TurnsAnEighthForEveryFiftyPixels) {
    Stage s;
    s.Open(R"(<image name="area" color="#000000"/>)");
    Doll doll;
    TurnCharacter<Doll> turn(doll, s.Find("area"));
    const std::pair<float, Dir> cases[] = {{49, Dir::S}, {50, Dir::SW}, {-50, Dir::SE}, {-300, Dir::W}};
    for (const auto& [way, dir] : cases) {
        turn.ResetDir();
        s.Drag({0, 0}, {way, 0}, 1);
        EXPECT_EQ(turn.Dir(), dir) << way;
    }
    EXPECT_EQ(doll.turns.size(), 3u);
}

// ── kept for screens to come

struct Pooled : CacheableBehaviour {};
REGISTER_VIEW(Pooled, "Pooled");

TEST(ContentCache, HandsOutTheViewThatCameBackLast) {
    Stage s;
    s.Write("Pooled", "<group/>");
    auto& layer = s.Canvas().AddChild("cache");
    layer.SetActive(false);
    ContentCacheMap cache(layer);
    cache.PreloadContents("Pooled", 2);
    auto& first = cache.GetContent("Pooled", s.Canvas());
    const auto token = first.GetComponent<Pooled>()->CancelOnRelease();
    EXPECT_TRUE(first.IsActive());
    cache.ReleaseContent("Pooled", first);
    EXPECT_TRUE(token.IsCancellationRequested());
    EXPECT_EQ(first.Parent(), &layer);
    EXPECT_EQ(&cache.GetContent("Pooled", s.Canvas()), &first);
    EXPECT_THROW(cache.ReleaseContent("Other", first), std::logic_error);
    cache.ClearCache();
    s.Wait();
    EXPECT_TRUE(layer.Children().empty());
    EXPECT_TRUE(first.IsAlive());
    ContentCacheMap(layer).PreloadContents("Pooled", 2);  // a cache takes its idle views with it
    s.Wait();
    EXPECT_TRUE(layer.Children().empty());
}

TEST(ContentCache, FetchesATemplateOnceForAllWhoWait) {
    Stage s;
    s.Write("Pooled", "<group/>");
    std::vector<TaskSource<std::string>> loads;
    AsyncContentCacheMap cache([&](std::string, CancellationToken) { return loads.emplace_back().Task(); },
                               s.Canvas().AddChild("cache"));
    const auto failed = cache.GetContentAsync("a", s.Canvas());
    loads[0].TrySetException(std::make_exception_ptr(std::runtime_error("no answer")));
    EXPECT_TRUE(failed.IsFaulted());
    const auto first = cache.GetContentAsync("a", s.Canvas()), second = cache.GetContentAsync("a", s.Canvas()),
               late = cache.GetContentAsync("b", s.Canvas());
    EXPECT_EQ(loads.size(), 3u);
    loads[1].TrySetResult("Pooled");
    EXPECT_NE(first.Result(), second.Result());
    cache.ReleaseContent("a", *first.Result());
    EXPECT_EQ(cache.GetContentAsync("a", s.Canvas()).Result(), first.Result());

    cache.Dispose();
    loads[2].TrySetResult("Pooled");
    EXPECT_TRUE(late.IsCanceled() && cache.GetContentAsync("a", s.Canvas()).IsCanceled());
}

struct Note : BindableBase {
    explicit Note(std::string text) : text(std::move(text)) {}
    void Tell() { OnPropertyChanged("text"); }
    std::string text;
};

TEST(DataBinder, KeepsAContainerForEveryItem) {
    using Ref = std::shared_ptr<Note>;
    RangeObservableCollection<Ref> notes;
    notes.AddRange({std::make_shared<Note>("a"), std::make_shared<Note>("b")});
    std::string log;
    DataBinder<Ref, std::string> binder(
        notes, [](const Ref& note, size_t) { return note->text; },
        [&](const Ref& old, const Ref& now, std::string_view property, std::string&) {
            log += (old ? old->text : "") + ">" + now->text + std::string(property) + " ";
        },
        [&] { log += "("; }, [&] { log += ") "; });
    notes.Insert(1, std::make_shared<Note>("c"));
    notes[2]->Tell();
    notes.RemoveAt(0);
    notes.Replace(0, std::make_shared<Note>("d"));
    EXPECT_EQ(log, "(>a >b ) (>c ) b>btext () (c>d ) ");
    EXPECT_EQ(binder.Count(), 2u);
    EXPECT_EQ(binder[1], "b");
    log.clear();
    binder.Update(1, "text");
    binder.UpdateAll();
    EXPECT_EQ(log, "b>btext (d>d b>b ) ");
}

TEST(DataBinder, ContainersCanShowChangesThemselves) {
    struct Label {
        std::string text;
        void InvalidateData(const std::shared_ptr<Note>&, const std::shared_ptr<Note>& now, std::string_view property) {
            text += now->text + std::string(property);
        }
    };
    RangeObservableCollection<std::shared_ptr<Note>> notes;
    notes.Add(std::make_shared<Note>("a"));
    DataBinder<std::shared_ptr<Note>, Label> binder(notes);
    notes[0]->Tell();
    EXPECT_EQ(binder[0].text, "aatext");
}

TEST(DataBinder, AnItemsHolderDestroysItsViewsAndAnInventoryHolderDoesNot) {
    using Ref = std::shared_ptr<Note>;
    using ViewRef = engine::Handle<CommonView>;
    Stage s;
    RangeObservableCollection<Ref> notes;
    notes.AddRange({std::make_shared<Note>("a"), std::make_shared<Note>("b")});
    InventoryViewHolder byId;
    {
        DataBinder<Ref, ViewRef, ItemsHolder<CommonView>> binder(
            notes,
            [&](const Ref& note, size_t) -> ViewRef {
                return s.Canvas().AddChild(note->text).AddComponent<CommonView>();
            },
            [](const Ref&, const Ref&, std::string_view, ViewRef&) {});
        byId.Add(1, *binder[0]), byId.Add(2, *binder[1]), byId.Add(3, *binder[1]);
        EXPECT_THROW(byId.Add(1, *binder[1]), std::invalid_argument);
        byId.Remove(3), byId.Remove(4);
        notes.RemoveAt(0);
        EXPECT_FALSE(byId[1]);
        EXPECT_EQ(byId[2]->Object().Name(), "b");
    }
    EXPECT_FALSE(byId[2]);
    EXPECT_THROW(byId[3], std::out_of_range);

    std::vector<CommonView*> views;
    for (int i = 0; i < 2; i++)
        CreateListView(views, std::vector<Ref>{notes[0]}, [&](const Ref& note) -> CommonView& {
            return s.Canvas().AddChild(note->text).AddComponent<CommonView>();
        });
    s.Wait();
    ASSERT_EQ(views.size(), 1u);
    EXPECT_EQ(views[0]->DataContext(), notes[0]);
}

}  // namespace
}  // namespace pelmora
