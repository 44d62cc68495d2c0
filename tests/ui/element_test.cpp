#include "stage.h"
#include "ui/content_control.h"
#include "ui/view.h"

namespace pelmora {
namespace {

// Writes down everything that happens to it.
struct Recorder : AsyncFrameworkElement {
    std::string log;
    TaskSource<> startGate;
    bool waits = false;
    std::vector<CancellationToken> contextTokens;

    void AwakeInternal() override { log += "wake "; }
    void OnEnableInternal() override { log += "enable "; }
    void StartInternal() override { log += "start "; }
    Task<> StartAsync(CancellationToken) override { return waits ? startGate.Task() : Task<>(); }
    void OnInitialized(CancellationToken) override { log += "initialized "; }
    void OnDisableInternal() override { log += "disable "; }
    void OnDestroyInternal() override { log += "destroy "; }
    void SetData(const AnyModel& data) override {
        log += std::string("set(") + (DataContext() ? "old" : "none") + (data ? "->new) " : "->none) ");
    }
    Task<> OnDataContextChangedAsync(CancellationToken token) override {
        contextTokens.push_back(token);
        return {};
    }
    using AsyncFrameworkElement::StartAsync;
};

struct Model : AttachableBase {
    std::string log;
    Property<int> Value{1};
    void OnFirstAttaching() override { log += "in "; }
    void OnLastDetaching() override { log += "out "; }
    void Rename() { OnPropertyChanged("Name"); }
};

TEST(Element, ADataContextCountsOnceTheElementHasStarted) {
    Stage s;
    auto& element = s.Canvas().AddChild("view").AddComponent<Recorder>();
    element.waits = true;
    const auto first = std::make_shared<Model>(), second = std::make_shared<Model>();
    element.SetDataContext(first);
    s.Wait();
    element.SetDataContext(second);
    EXPECT_EQ(element.log, "wake enable start ");
    EXPECT_FALSE(element.InitializedTask().IsCompleted());
    element.startGate.TrySetResult();
    EXPECT_EQ(element.log, "wake enable start initialized set(none->new) ");
    EXPECT_EQ(element.DataContext(), second);
    EXPECT_EQ(first->log, "");

    element.log.clear();
    element.SetDataContext(second);
    EXPECT_EQ(element.log, "");
    const auto token = element.CancelOnUnsubscribed();
    std::string names;
    const auto changes = element.SourcePropertyChangedEvent().Subscribe([&](auto name) { names += name; });
    second->Rename();
    element.SetDataContext(nullptr);
    second->Rename();
    EXPECT_EQ(names, "Name");
    EXPECT_TRUE(token.IsCancellationRequested());
    EXPECT_EQ(second->log, "in out ");
    element.SetDataContext(first);
    element.Object().Destroy();
    EXPECT_EQ(first->log, "in out ");
    EXPECT_EQ(element.log, "set(old->none) set(none->new) disable destroy ");
}

TEST(Element, WhoWaitsForAnElementThatGoesAwayIsLetGo) {
    Stage s;
    auto& element = s.Canvas().AddChild("view").AddComponent<Recorder>();
    element.waits = true;
    const auto model = std::make_shared<Model>();
    const auto shown = element.SetDataContextAsync(model);
    s.Wait();
    element.Object().Destroy();
    EXPECT_TRUE(shown.IsCanceled());
    s.Wait();
    EXPECT_EQ(model->log, "");
}

TEST(Element, AnotherDataContextEndsTheWorkForTheOneBefore) {
    Stage s;
    auto& element = s.Canvas().AddChild("view").AddComponent<Recorder>();
    s.Wait();
    const auto model = std::make_shared<Model>();
    std::string order;
    const auto handler = element.DataContextChangedAsync().Subscribe([&](AnyModel) -> Task<> {
        order += element.DataContext() ? "handler " : "too early ";
        co_return;
    });
    EXPECT_TRUE(element.SetDataContextAsync(model).IsCompleted());
    EXPECT_TRUE(element.SetDataContextAsync(model).IsCompleted());  // the same one: only its work begins again
    ASSERT_EQ(element.contextTokens.size(), 2u);
    EXPECT_TRUE(element.contextTokens[0].IsCancellationRequested());
    EXPECT_FALSE(element.contextTokens[1].IsCancellationRequested());
    EXPECT_EQ(model->log, "in ");
    EXPECT_EQ(order, "handler handler ");

    CancellationTokenSource cancelled;
    cancelled.Cancel();
    EXPECT_TRUE(element.SetDataContextAsync(std::make_shared<Model>(), cancelled.Token()).IsCanceled());
    EXPECT_EQ(element.DataContext(), model);
}

TEST(Element, ServicesAreFoundAtTheNearestElementAbove) {
    Stage s;
    auto& root = s.Canvas().AddChild("root").AddComponent<FrameworkRootElement>();
    auto& page = root.Object().AddChild("page").AddComponent<AsyncFrameworkElement>();
    auto& button = page.Object().AddChild("group").AddChild("button").AddComponent<AsyncFrameworkElement>();
    auto& sprite = s.engine->World().AddChild("sprite").AddComponent<AsyncFrameworkElement>();
    std::string outer = "outer", inner = "inner";
    const auto a = SetDataBagValue(root, &outer, "name");
    auto b = SetDataBagValue(page, &inner, "name");
    EXPECT_EQ(GetDataBagValue<std::string>(button, "name"), &inner);
    EXPECT_EQ(GetDataBagValue<std::string>(sprite, "name"), &outer);
    EXPECT_THROW(GetDataBagValue<int>(button, "name"), std::bad_any_cast);
    b.Dispose();
    EXPECT_EQ(GetDataBagValue<std::string>(button, "name"), &outer);
    EXPECT_EQ(GetDataBagValue<std::string>(button), nullptr);
}

// ── views

struct Bread : BindableBase {
    std::string Name = "Roll";
    Property<int> Price{5};
    Property<bool> IsFresh{true};
};
struct Cake : Bread {};
struct Stone : BindableBase {};

class BreadView final : public View<Bread> {
    Part<engine::Text> _name{this, "name"}, _price{this, "price"};
    Part<> _steam{this, "steam"};
    void Bind(Bread& bread) override {
        Show(_name, bread.Name);
        Show(_price, bread.Price);
        ShowIf(_steam, bread.IsFresh);
    }
};
REGISTER_VIEW(BreadView, "Bread");

TEST(View, ShowsItsModelAndFollowsWhatChanges) {
    Stage s;
    s.Write("Bread", R"(<group><text name="name"/><text name="price"/><group name="steam"/></group>)");
    s.Open(R"(<group name="shelf"/>)");
    auto& shelf = s.Find("shelf").AddComponent<ContentControl>();
    s.Wait();
    const auto cake = std::make_shared<Cake>();
    shelf.SetDataContext(cake);  // has no view of its own: its base's shows it
    const auto text = [&](const char* part) { return engine::Part<engine::Text>(*shelf.Content(), part).GetText(); };
    EXPECT_EQ(text("name") + text("price"), "Roll5");
    cake->Price = 7;
    cake->IsFresh = false;
    EXPECT_EQ(text("price"), "7");
    EXPECT_FALSE(s.Find("steam").ActiveSelf());

    const engine::Handle before(shelf.Content());
    shelf.RecyclingMode = ContentControl::ContentRecyclingMode::Recycle;
    shelf.SetDataContext(std::make_shared<Bread>());
    EXPECT_TRUE(before);
    cake->Price = 9;
    EXPECT_EQ(text("price"), "5");
    shelf.SetDataContext(std::make_shared<Stone>());
    EXPECT_FALSE(before);
    EXPECT_EQ(shelf.Content(), nullptr);
}

TEST(View, SaysWhatItsTemplateLacks) {
    const std::pair<const char*, const char*> cases[] = {
        {R"(<group><text name="name"/><group name="steam"/></group>)", "Bread has no part \"price\""},
        {R"(<group><group name="name"/><text name="price"/><group name="steam"/></group>)",
         "The part \"name\" of Bread is no Text"},
    };
    for (const auto& [xml, message] : cases) {
        Stage s;
        s.Write("Bread", xml);
        try {
            CreateView("Bread", s.Canvas());
            ADD_FAILURE() << "opens without " << message;
        } catch (const engine::TemplateError& e) {
            EXPECT_STREQ(e.what(), message);
        }
        s.Wait();
        EXPECT_TRUE(s.Canvas().Children().empty());
    }
}

}  // namespace
}  // namespace pelmora
