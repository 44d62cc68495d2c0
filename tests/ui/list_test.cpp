#include <cmath>
#include <numbers>

#include "debug/debug_list_view.h"
#include "gamemodels/option_model.h"
#include "spare/grid_cursor.h"
#include "stage.h"
#include "ui/buttons.h"
#include "ui/game_pad_controller.h"
#include "ui/game_pad_scroll.h"
#include "ui/view.h"

namespace pelmora {
namespace {

using engine::Vec2;

struct Loaf : BindableBase {
    explicit Loaf(int number, int lines = 1) : Number(number), Lines(lines) {}
    int Number, Lines;
};
using Loaves = std::vector<std::shared_ptr<Loaf>>;

class LoafRow final : public View<Loaf, CommonButton>, public IToggleContent, public IViewResult<int> {
    Part<engine::Text> _name{this, "name"};
    void Bind(Loaf& loaf) override {
        std::string text = std::to_string(loaf.Number);
        for (int i = 1; i < loaf.Lines; i++) text += "\n.";
        Show(_name, text);
    }
    bool _isOn = false;

public:
    bool IsOn() const override { return _isOn; }
    void SetIsOn(bool on) override {
        if (std::exchange(_isOn, on) != on) Log += std::to_string(_name->GetText()[0] - '0') + (on ? "+" : "-");
    }
    int Result() const override { return ViewModel()->Number * 10; }
    static inline std::string Log;
};
REGISTER_VIEW(LoafRow, "LoafRow");

Loaves Bake(int count, int kinds = 1) {
    Loaves all;
    for (int i = 0; i < count; i++) all.push_back(std::make_shared<Loaf>(i, i % kinds + 1));
    return all;
}

int NumberOf(const engine::SceneObject& row) {
    return row.GetComponent<LoafRow>()->ViewModel()->Number;
}

template <class List = ListView>
struct ListStage : Stage {
    explicit ListStage(const std::string& list = R"(<List name="list" height="480" at="center"/>)",
                       const std::string& row = R"(<image with="button" size="100% 88"><text name="name"/></image>)") {
        LoafRow::Log.clear();
        Write("LoafRow", row);
        Open("<group>" + list + "</group>");
        rows = &Find("list").template AddComponent<List>();
        Wait();
    }
    std::string Shown() {
        std::string numbers;
        for (const auto* row : rows->Items()) numbers += std::to_string(NumberOf(*row)) + " ";
        return numbers;
    }
    void Scroll(float position) {
        rows->ScrollView()->SetVerticalNormalizedPosition(position);
        Wait();
    }
    // From the top of the list's window.
    float PlaceOf(int number) {
        for (const auto* row : rows->Items())
            if (NumberOf(*row) == number) return 240 - row->Rect()->WorldRect().Top();
        return -1000;
    }
    List* rows;
};

TEST(ListView, MakesOnlyTheRowsInSight) {
    ListStage<> s;
    Put(*s.rows, Bake(10'000));
    s.Wait();
    EXPECT_EQ(s.Shown(), "0 1 2 3 4 5 ");
    EXPECT_EQ(s.rows->ItemsContainer().Rect()->Size().y, 10'000 * 96 - 8);
    s.Scroll(0);
    EXPECT_EQ(s.Shown(), "9993 9994 9995 9996 9997 9998 9999 ");
    EXPECT_EQ(s.PlaceOf(9999), 480 - 88);
    for (int i = 0; i < 20; i++) s.Drag({0, -200}, {0, 200}, 3);
    EXPECT_LE(s.rows->ItemsContainer().Children().size(), 9u);  // all that were ever made
    s.rows->BringIntoView(500);
    s.Wait();
    EXPECT_EQ(s.PlaceOf(500), 0);
}

TEST(ListView, RowsOfUnknownHeightSlideInWithoutAJump) {
    ListStage<> s(R"(<List name="list" height="480" at="center"/>)", R"(<text name="name" with="button" px="28"/>)");
    Put(*s.rows, Bake(400, 5));
    s.Wait();
    EXPECT_EQ(s.PlaceOf(0), 0);
    s.Scroll(0.5f);
    const int watched = NumberOf(*s.rows->Items()[2]);
    s.Down({0, -100});
    s.Move({0, -80});  // beyond the threshold
    float place = s.PlaceOf(watched);
    for (int i = 1; i <= 10; i++) {
        s.Move({0, -80.f - float(i) * 20});
        EXPECT_NEAR(s.PlaceOf(watched) - place, 20, 0.01f) << "after " << i << " moves";
        place = s.PlaceOf(watched);
    }
    s.Up({0, -280});
    s.Scroll(1);
    EXPECT_EQ(s.PlaceOf(0), 0);
}

TEST(ListView, GridsMakeWholeLines) {
    ListStage<> s(R"(<group name="list" with="scroll" at="center" size="430 330" content="cells">
        <group name="cells" with="grid fit-height" at="top" size="100% 0" cell="100 100" gap="10" columns="4" padding="0 5 0 5"/></group>)");
    Put(*s.rows, Bake(1'002));
    s.Wait();
    EXPECT_EQ(s.rows->Items().size(), 16u);
    EXPECT_EQ(s.rows->ItemsContainer().Rect()->Size().y, 251 * 110 - 10 + 10);
    s.Scroll(0);
    EXPECT_EQ(s.Shown().substr(s.Shown().size() - 10), "1000 1001 ");
    const auto last = s.rows->Items().back()->Rect()->WorldRect(),
               before = s.rows->Items().end()[-2]->Rect()->WorldRect();
    EXPECT_EQ(last, (engine::Rect{before.x + 110, before.y, 100, 100}));
    EXPECT_EQ(last.y, -165 + 5);
}

TEST(ListView, ScrollingGridsKeepTheirOrderWhateverTheTemplateSays) {
    for (const std::string grid :
         {R"(columns="4")", R"(columns="4" order="columns")", R"(rows="4" from="bottom-right")"}) {
        ListStage<> s(R"(<group name="list" with="scroll" at="center" size="430 330" content="cells">
            <group name="cells" with="grid fit-height" at="top" size="100% 0" cell="100 100" gap="10" )" +
                      grid + "/></group>");
        Put(*s.rows, Bake(100));
        s.Wait();
        for (const float scroll : {1.f, .5f}) {
            s.Scroll(scroll);
            const auto& views = s.rows->Items();
            const auto first = views[0]->Rect()->WorldRect();
            EXPECT_EQ(views[1]->Rect()->WorldRect().x, first.x + 110) << grid;
            EXPECT_EQ(views[4]->Rect()->WorldRect().y, first.y - 110) << grid;
        }
    }
}

TEST(ListView, FollowsItsCollectionAndReusesViews) {
    ListStage<> s;
    RangeObservableCollection<std::shared_ptr<Loaf>> loaves;
    loaves.Reset(Bake(3));
    Put(*s.rows, loaves);
    s.Wait();
    const auto views = s.rows->Items();
    loaves.RemoveAt(0);
    loaves.Add(std::make_shared<Loaf>(7));
    loaves.Insert(1, std::make_shared<Loaf>(8));
    s.Wait();
    EXPECT_EQ(s.Shown(), "1 8 2 7 ");
    EXPECT_LT(s.PlaceOf(2), s.PlaceOf(7));
    EXPECT_EQ(s.rows->Items()[0], views[1]);
    EXPECT_EQ(s.rows->ItemsContainer().Children().size(), 4u);  // the first one's view shows another
    int lists = 0;
    const auto changes = s.rows->ItemsSourceChanged().Subscribe([&] { lists++; });
    s.rows->SetDataContext(s.rows->DataContext());  // all rows show their items anew
    EXPECT_EQ(lists, 1);
    s.rows->RecyclingMode = ItemRecyclingMode::ClearWhenEmpty;
    loaves.RemoveAll();
    s.Wait();
    EXPECT_TRUE(s.rows->ItemsContainer().Children().empty());
}

TEST(ListView, ResetsAlsoTheViewsThatWaitForAnotherItem) {
    struct Stamp : engine::Component, IReusableView {
        void Reset() override { Resets++; }
        int Resets = 0;
    };
    ListStage<> s;
    std::vector<Stamp*> stamps;
    const auto created = s.rows->ViewCreated().Subscribe(
        [&](engine::SceneObject& row) { stamps.push_back(&row.AddComponent<Stamp>()); });
    for (const int count : {3, 1}) Put(*s.rows, Bake(count)), s.Wait();
    s.rows->Reset();
    ASSERT_EQ(stamps.size(), 3u);
    for (const auto* stamp : stamps) EXPECT_EQ(stamp->Resets, 1);
}

// ── choosing

TEST(DebugListView, AnEntrySaysWhetherTheMenuIsDone) {
    Stage s;
    s.Write("Contents/TextRow", R"(<image with="button" size="100% 88"><text name="title"/></image>)");
    s.Open(R"(<List name="list" height="480" at="center"/>)");
    auto& list = s.Find("list").AddComponent<DebugListView>();
    std::string said;
    const auto results = list.ObserveItemClick().Subscribe([&](bool isDone) { said += isDone ? "done" : "more "; });
    list.AddContent("other things", [&] {
        list.Clear(true);  // with the entry that is at work
        list.AddContent("at last", [] { return true; });
        return false;
    });
    for (int i = 0; i < 2; i++) {
        s.Wait(2);
        s.Tap(*list.Items().at(0));
    }
    EXPECT_EQ(said, "more done");
}

TEST(Selector, EveryModeTellsWhatWasChosen) {
    struct Case {
        ItemsSelectionMode mode;
        const char* changes;
    };
    const Case cases[] = {{ItemsSelectionMode::None, "c1 c2 c2 "},
                          {ItemsSelectionMode::Single, "c1 +1 c2 +2-1 c2 "},
                          {ItemsSelectionMode::Multiple, "c1 +1 c2 +2 c2 -2 "}};
    for (const auto& [mode, changes] : cases) {
        ListStage<> s;
        s.rows->SelectionMode = mode;
        Put(*s.rows, Bake(4));
        s.Wait();
        std::string log;
        Scope scope;
        scope +=
            Subscribe<Loaf>(s.rows->ItemClicked(), [&](Loaf& loaf) { log += "c" + std::to_string(loaf.Number) + " "; });
        scope += s.rows->SelectionChanged().Subscribe([&](const auto& added, const auto& removed) {
            for (const auto& item : added) log += "+" + std::to_string(static_cast<Loaf&>(*item).Number);
            for (const auto& item : removed) log += "-" + std::to_string(static_cast<Loaf&>(*item).Number);
            log += " ";
        });
        for (const int i : {1, 2, 2}) s.Tap(*s.rows->GetCellView(size_t(i)));
        EXPECT_EQ(log, changes);
        EXPECT_THROW(s.rows->SetSelectedItem(std::make_shared<Loaf>(9)), std::invalid_argument);
    }
}

TEST(Selector, AClickMayReplaceTheList) {
    for (const auto mode : {ItemsSelectionMode::Single, ItemsSelectionMode::Multiple}) {
        ListStage<> s;
        s.rows->SelectionMode = mode;
        const auto show = [&] { s.rows->SetDataContext(std::make_shared<SelectableCollection<Loaf>>(Bake(2), true)); };
        show();
        s.Wait();
        const auto clicks = s.rows->ItemClicked().Subscribe([&](auto&, auto&) { show(); });
        s.Tap(*s.rows->GetCellView(1));
        EXPECT_TRUE(s.rows->SelectedItems().empty());
    }
}

TEST(Selector, TwoQuickClicksOnOneItemAreADoubleClick) {
    ListStage<> s;
    s.rows->IsDoubleClickEnabled = true;
    Put(*s.rows, Bake(3));
    s.Wait();
    std::string log;
    Scope scope;
    scope += s.rows->ItemClicked().Subscribe([&](auto&, auto&) { log += "one "; });
    scope += s.rows->ItemDoubleClicked().Subscribe([&](auto&, auto&) { log += "two "; });
    scope += SubscribeResult<int>(*s.rows, [&](int result) { log += std::to_string(result) + " "; });
    for (const int i : {1, 1, 1, 2}) s.Tap(*s.rows->GetCellView(size_t(i)));
    EXPECT_EQ(log, "one 10 two one 10 one 20 ");
}

TEST(Selector, ALongPressHoldsAnItemInsteadOfClickingIt) {
    ListStage<> s;
    s.rows->IsHoldEnabled = true;
    const auto tangible =  // a button knows clicks only
        s.rows->ViewCreated().Subscribe([](engine::SceneObject& row) { row.AddComponent<CommonTangibleView>(); });
    Put(*s.rows, Bake(3));
    s.Wait();
    std::string log;
    Scope scope;
    scope +=
        Subscribe<Loaf>(s.rows->ItemClicked(), [&](Loaf& loaf) { log += "click" + std::to_string(loaf.Number) + " "; });
    scope +=
        Subscribe<Loaf>(s.rows->ItemHeld(), [&](Loaf& loaf) { log += "hold" + std::to_string(loaf.Number) + " "; });
    s.Tap(*s.rows->GetCellView(1), 30);
    s.Tap(*s.rows->GetCellView(2), 10);
    s.Wait(30);
    EXPECT_EQ(log, "hold1 click2 ");
}

TEST(PagerControl, StaysBetweenTheFirstAndTheLastPage) {
    struct FivePages final : IPagingDataSource<Loaf> {
        Loaves Items() const override { return Bake(page); }
        int32_t Page() const override { return page; }
        void SetPage(int32_t value) override { page = value; }
        int32_t Count() const override { return 5; }
        int32_t page = 1;
    } source;
    Stage s;
    auto& pager = s.Canvas().AddChild("pager").AddComponent<PagerControl<Loaf>>();
    pager.ItemsSource = &source;
    for (const auto& [pages, page] : {std::pair(1, 2), {10, 5}, {-2, 3}, {-10, 1}}) {
        pages > 0 ? pager.MoveNext(pages) : pager.MovePrevious(-pages);
        EXPECT_EQ(source.page, page);
    }
}

TEST(Selector, ACollectionWithASelectedItemKeepsOneRowLit) {
    ListStage<> s;
    const auto loaves = std::make_shared<SelectableCollection<Loaf>>(Bake(40), true);
    s.rows->SetDataContext(loaves);
    s.Wait();
    LoafRow::Log.clear();
    s.Tap(*s.rows->GetCellView(2));
    EXPECT_EQ(LoafRow::Log, "2+0-");  // never is none of them lit
    EXPECT_EQ(loaves->SelectedItem()->Number, 2);
    EXPECT_EQ(loaves->IndexOf([](const Loaf& loaf) { return loaf.Number == 50; }), -1);
    EXPECT_EQ(loaves->IndexOf(loaves->SelectedItem()), 2);
    EXPECT_FALSE(loaves->Contains(std::make_shared<Loaf>(2)));
    s.Scroll(0);
    for (auto* row : s.rows->Items()) EXPECT_FALSE(row->GetComponent<LoafRow>()->IsOn());
    s.Scroll(1);
    EXPECT_TRUE(s.rows->GetCellView(2)->GetComponent<LoafRow>()->IsOn());
}

TEST(GridCursor, StopsOrRollsAtTheEdgesAndScrollsAlong) {
    Cursor cursor;
    EXPECT_TRUE(cursor.UpdateLayout(10, 4));
    EXPECT_EQ(cursor.LastPosition(), (GridPosition{1, 2}));
    EXPECT_EQ(cursor.Size(), (GridPosition{4, 3}));
    std::string log;
    const auto overflow = cursor.Overflow().Subscribe([&](auto to, int asked, int max) {
        log += std::to_string(int(to)) + std::to_string(asked) + std::to_string(max) + " ";
    });
    for (const auto type : {RotateType::Stop, RotateType::Roll}) {
        cursor.RotateTypeX = cursor.RotateTypeY = type;
        cursor.CursorPosition = {3, 1};
        EXPECT_EQ(cursor.AddCursorX(1).x, type == RotateType::Stop ? 3 : 0);
        cursor.CursorPosition = {3, 1};
        EXPECT_EQ(cursor.AddCursorY(1).y, type == RotateType::Stop ? 1 : 0);
    }
    EXPECT_EQ(log, "343 121 343 121 ");
    cursor.Axis = engine::Axis::Y;
    cursor.UpdateLayout(10, 3);
    EXPECT_EQ(cursor.LastPosition(), (GridPosition{3, 0}));
    EXPECT_EQ(cursor.ToPosition(7), (GridPosition{2, 1}));

    ListStage<GridListViewWithCursor> s;
    Put(*s.rows, Bake(50));
    s.Wait();
    int last = -1;
    const auto changes = s.rows->CursorChanged().Subscribe([&](int index, engine::SceneObject&) { last = index; });
    for (int i = 0; i < 9; i++) s.rows->AddCursorY(1);
    s.Wait(20);
    EXPECT_EQ(last, 9);
    EXPECT_EQ(s.PlaceOf(9), 480 - 88);
    EXPECT_EQ(s.engine->Events().Selected(), s.rows->GetSelectedGameObject());

    s.Scroll(1);
    s.rows->ScrollSpeedMesc = 1000;
    s.rows->SetCursor(49);
    s.Wait(30);  // half of the time
    EXPECT_NEAR(1 - s.rows->ScrollView()->VerticalNormalizedPosition(), std::sin(std::numbers::pi / 4), 0.02);
}

TEST(GridCursor, GoesWhereItIsSentInEveryGrid) {
    for (const std::string grid :
         {R"(rows="3" order="columns")", R"(columns="5" order="columns")", R"(rows="3")", ""}) {
        ListStage<GridListViewWithCursor> s(
            R"(<group name="list" with="grid" at="center" size="600 500" cell="92 92" gap="8" )" + grid + "/>");
        Put(*s.rows, Bake(10));
        s.Wait(3);
        const auto place = [&] { return s.rows->GetSelectedGameObject()->Rect()->WorldRect().Center(); };
        const engine::Vec2 start = place();
        s.rows->AddCursorX(1);
        EXPECT_EQ(place(), start + engine::Vec2(100, 0)) << grid;
        s.rows->AddCursorY(1);
        EXPECT_EQ(place(), start + engine::Vec2(100, -100)) << grid;
    }
}

TEST(Grids, ShowANewListFromItsStart) {
    ListStage s(R"(<Grid name="list" height="480" at="center"/>)");
    Put(*s.rows, Bake(200));
    s.Wait(2);
    s.rows->BringIntoView(199);
    s.Wait(2);
    ASSERT_FALSE(s.rows->GetCellView(0));
    Put(*s.rows, Bake(200));
    s.Wait(2);
    EXPECT_EQ(s.PlaceOf(0), 0);
}

TEST(Grids, KeepTheCursorWhenItIsShownAgainOrTheListIsNew) {
    ListStage<GridListViewWithCursor> s(R"(<Grid name="list" height="480" at="center"/>)");
    const auto expectCursorOn = [&](int index) {
        s.Wait(20);
        const auto* selected = s.engine->Events().Selected();
        ASSERT_TRUE(selected) << index << " of " << s.rows->ItemsSource().size();
        EXPECT_EQ(NumberOf(*selected), index);
        for (const auto* view : s.rows->Items()) EXPECT_EQ(view->GetComponent<LoafRow>()->IsOn(), view == selected);
    };
    Put(*s.rows, Bake(200));
    s.Wait(2);
    s.rows->SetCursor(150);
    expectCursorOn(150);
    s.rows->SetShowsCursor(false);
    EXPECT_FALSE(s.engine->Events().Selected());
    s.rows->SetShowsCursor(true);
    expectCursorOn(150);
    Put(*s.rows, Bake(200));
    expectCursorOn(150);
    Put(*s.rows, Bake(8));
    expectCursorOn(7);
    Put(*s.rows, Bake(7));  // the last one, under the cursor, is gone
    expectCursorOn(6);
    s.rows->SetDataContext(std::make_shared<BindableList>(Bake(200)), {1, 20});
    expectCursorOn(s.rows->Cursor.CalcIndex({1, 20}));
}

TEST(Grids, MoveTheCursorAlongColumnsWhenTheyScrollSideways) {
    ListStage<GridListViewWithCursor> s(R"(
        <group name="list" with="scroll" at="center" size="400 300" content="cells" horizontal="true" vertical="false">
          <group name="cells" with="grid fit-width" at="left" size="0 100%" cell="92 92" gap="8" rows="3" order="columns"/>
        </group>)");
    Put(*s.rows, Bake(30));
    s.Wait(2);
    s.rows->AddCursorX(2);
    s.rows->AddCursorY(1);
    s.Wait(20);
    EXPECT_EQ(NumberOf(*s.engine->Events().Selected()), 7);
}

// ── with keys, a pad and the mouse

struct LastingLoaf final : Loaf, ILastingRow {
    using Loaf::Loaf;
    int32_t RowId() const override { return Number; }
};

struct CursorStage : Stage {
    explicit CursorStage(int count) {
        scope += SetDataBagValue(Canvas().AddComponent<CommonPanel>(), &pad);
        Write("LoafRow", R"(<image with="button" lit="row" size="100% 88"><text name="name"/></image>)");
        Write("Page", R"(<List name="list" height="480" at="center"/>)");
        CreateView("Page", Canvas());
        rows = &Find("list").AddComponent<ListView>();
        scope += Subscribe<Loaf>(rows->ItemClicked(), [this](Loaf& loaf) { pressed = loaf.Number; });
        Wait();
        for (int i = 0; i < count; i++) numbers.push_back(i);
        Show();
    }
    void Show() {  // as dialogs do: all rows are made anew
        Loaves loaves;
        for (const int number : numbers) loaves.push_back(std::make_shared<LastingLoaf>(number));
        Put(*rows, loaves);
        Wait(2);
    }
    void Press(engine::Control key, int ticks = 1) {
        engine->Input().Set(key, 1);
        Wait(ticks);
        engine->Input().Set(key, 0);
        Wait();
    }
    int Return() {
        pressed = -1;
        Press(engine::Control::Return);
        return pressed;
    }
    void Mouse(const engine::SceneObject& row) {
        engine->Input().SetMouse(row.Rect()->WorldRect().Center());
        Wait();
    }
    std::string Lit() {
        std::string lit;
        for (const auto* row : rows->Items())
            if (row->GetComponent<engine::Button>()->State() == engine::SelectionState::Highlighted)
                lit += std::to_string(NumberOf(*row)) + " ";
        return lit;
    }
    float PlaceOf(size_t index) { return 240 - rows->GetCellView(index)->Rect()->WorldRect().Top(); }

    OptionModel options{std::make_shared<LocalFolderStorage>(folder)};
    GamePadController& pad = Canvas().AddComponent<GamePadController>(engine->Input(), options);
    ListView* rows;
    std::vector<int> numbers;
    int pressed = -1;
    Scope scope;
};

TEST(GamePadScroll, TheCursorStaysOnItsThingWhenTheListComesBackChanged) {
    CursorStage s(40);
    s.Press(engine::Control::Down);  // shows the cursor
    for (int i = 0; i < 20; i++) s.Press(engine::Control::Down);
    s.Press(engine::Control::Up);
    ASSERT_EQ(s.Lit(), "19 ");
    const float place = s.PlaceOf(19);
    s.Show();
    EXPECT_EQ(s.Lit(), "19 ");
    EXPECT_EQ(s.PlaceOf(19), place);
    std::erase_if(s.numbers, [](int number) { return number == 3 || number == 5; });
    s.Show();
    EXPECT_EQ(s.Lit(), "19 ");
    EXPECT_EQ(s.PlaceOf(17), place);
    std::erase(s.numbers, 19);
    s.Show();
    EXPECT_EQ(s.Lit(), "20 ");  // the next one takes its place
    EXPECT_EQ(s.PlaceOf(17), place);
    EXPECT_EQ(s.Return(), 20);
    s.Find("list").GetComponent<GamePadScroll>()->SetCursor(0);  // another order
    s.Wait();
    EXPECT_EQ(s.PlaceOf(0), 0);
    EXPECT_EQ(s.Return(), 0);
    s.numbers = {};
    s.Show();
    EXPECT_EQ(s.Return(), -1);
}

TEST(GamePadScroll, ThereIsOneLightAndReturnPressesIt) {
    CursorStage s(40);
    EXPECT_EQ(s.Return(), -1);  // nothing was lit
    EXPECT_EQ(s.Lit(), "0 ");
    s.Mouse(*s.rows->GetCellView(2));
    EXPECT_EQ(s.Lit(), "2 ");
    EXPECT_EQ(s.Return(), 2);
    s.Press(engine::Control::Down);
    EXPECT_EQ(s.Lit(), "3 ");
    s.Tap({300, 500});
    EXPECT_EQ(s.Lit(), "");
    s.Mouse(*s.rows->GetCellView(1));
    EXPECT_EQ(s.Lit(), "1 ");
    EXPECT_EQ(s.Return(), 1);

    // A row that is half out of sight comes in first, and keeps the light.
    s.rows->ScrollView()->SetVerticalNormalizedPosition(0.5f);
    s.Wait(2);
    const size_t half = s.rows->FirstInView() - 1;
    const engine::Rect row = s.rows->GetCellView(half)->Rect()->WorldRect();
    s.engine->Input().SetMouse({row.Center().x, row.y + 4});
    s.Wait();
    const auto lit = std::to_string(half) + " ";
    EXPECT_EQ(s.Lit(), lit);
    EXPECT_EQ(s.Return(), -1);
    EXPECT_EQ(s.Lit(), lit);
    EXPECT_NEAR(s.PlaceOf(half), 0, 1);
    EXPECT_EQ(s.Return(), int(half));
}

TEST(GamePadScroll, ComesBackToARowInSight) {
    CursorStage s(40);
    s.Press(engine::Control::Down);
    s.rows->ScrollView()->SetVerticalNormalizedPosition(0.5f);
    s.Wait(2);
    const float before = s.rows->ScrollView()->VerticalNormalizedPosition();
    s.Drag({0, 0}, {0, 30});
    s.Wait(100);
    EXPECT_EQ(s.Return(), -1);
    const int lit = std::stoi(s.Lit());
    EXPECT_NEAR(s.rows->ScrollView()->VerticalNormalizedPosition(), before, 0.05f);
    EXPECT_GE(s.PlaceOf(size_t(lit)), -1);
    EXPECT_LE(s.PlaceOf(size_t(lit)), 96);
    EXPECT_EQ(s.Return(), lit);
}

TEST(ListView, ATouchThatStopsTheListOpensNothing) {
    CursorStage s(400);
    s.Drag({0, -200}, {0, 200}, 3);
    s.Wait(5);
    s.Tap({0, 0});
    EXPECT_EQ(s.pressed, -1);
    s.Wait(60);
    s.Tap({0, 0});
    EXPECT_NE(s.pressed, -1);
}

TEST(ListView, RowsTakeTheRoomOfABarThatIsHidden) {
    CursorStage s(3);
    const auto width = [&] { return s.rows->Items()[0]->Rect()->Size().x; };
    EXPECT_EQ(width(), 720);
    for (int i = 3; i < 20; i++) s.numbers.push_back(i);
    s.Show();
    EXPECT_EQ(width(), 690);
}

}  // namespace
}  // namespace pelmora
