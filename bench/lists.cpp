#include "engine/templates.h"
#include "peers.h"
#include "ui/buttons.h"
#include "ui/element_kinds.h"
#include "ui/images.h"
#include "ui/list_view.h"
#include "ui/view.h"

using namespace pelmora;

namespace {

struct BenchItem : BindableBase {
    explicit BenchItem(int number)
        : Name("まるパン " + std::to_string(number)), Price(std::to_string(number * 10) + "G") {}
    std::string Name, Price;
};

class BenchRow final : public View<BenchItem, CommonButton> {
    Part<engine::Image> _icon{this, "icon"};
    Part<engine::Text> _name{this, "name"}, _price{this, "end"};
    void Bind(BenchItem& item) override {
        SetItemIcon(*_icon, ItemCategoryType::Food, 0);
        Show(_name, item.Name);
        Show(_price, item.Price);
    }
};
REGISTER_VIEW(BenchRow, "ItemRow");

// The list of the bag's dialog, eight rows high.
struct Bag {
    explicit Bag(int count) : engine({.assetFolder = BINARY_DIR "/assets", .viewFolder = SOURCE_DIR "/content/views"}) {
        AddElementKinds(engine.Templates());
        auto& list = engine.Templates().Create("List", engine.Canvas());
        list.Rect()->SetSizeDelta({628, 760});
        rows = &list.AddComponent<ListView>();
        for (int i = 0; i < count; i++) items.push_back(std::make_shared<BenchItem>(i));
        Put(*rows, items);
        for (int i = 0; i < 3; i++) engine.Tick();
    }
    engine::Engine engine;
    ListView* rows;
    std::vector<std::shared_ptr<BenchItem>> items;
};

// The tick in which the player opens another tab: all rows show something else and find their places.
void FillItemList(benchmark::State& state) {
    Bag bag(300);
    std::vector<std::string> texts;
    for (const auto* row : bag.rows->Items())
        for (const auto* text : row->GetComponentsInChildren<engine::Text>()) texts.push_back(text->GetText());
    Compare(
        state,
        [&] {
            std::reverse(bag.items.begin(), bag.items.end());
            Put(*bag.rows, bag.items);
            bag.engine.Tick();
            for (const auto* row : bag.rows->Items())
                for (const auto* text : row->GetComponentsInChildren<engine::Text>())
                    benchmark::DoNotOptimize(&text->Layout());
        },
        BareShaping(texts));
}
BENCHMARK(FillItemList);

void ScrollList(benchmark::State& state) {
    const auto scroll = [](Bag& bag) {
        return [&bag, way = 24.f]() mutable {
            auto& content = *bag.rows->ScrollView()->Content;
            if (const float y = content.AnchoredPosition().y; y + way > 190 || y + way < 0) way = -way;
            content.SetAnchoredPosition(content.AnchoredPosition() + engine::Vec2{0, way});
            bag.engine.Tick();
        };
    };
    Bag large(10'000), small(30);
    Compare(state, scroll(large), scroll(small));
}
BENCHMARK(ScrollList);

}  // namespace
