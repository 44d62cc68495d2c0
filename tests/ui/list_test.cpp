#include "stage.h"
#include "ui/buttons.h"
#include "ui/list_view.h"
#include "ui/view.h"

namespace pelmora {
namespace {

struct Loaf : BindableBase {
    explicit Loaf(int number) : Number(number) {}
    int Number;
    Property<int> Price{10};
};

class LoafRow final : public View<Loaf, CommonButton> {
    Part<engine::Text> _name{this, "name"}, _price{this, "end"};
    void Bind(Loaf& loaf) override {
        Show(_name, loaf.Number);
        Show(_price, loaf.Price);
    }
};
REGISTER_VIEW(LoafRow, "LoafRow");

std::vector<std::shared_ptr<Loaf>> Loaves(int count) {
    std::vector<std::shared_ptr<Loaf>> all;
    for (int i = 0; i < count; i++) all.push_back(std::make_shared<Loaf>(i));
    return all;
}

struct ListStage : Stage {
    explicit ListStage(const std::string& list = R"(<List name="list" height="480" at="center"/>)") {
        Write("LoafRow", R"(<ItemRow/>)");
        Write("Page", "<group>" + list + "</group>");
        CreateView("Page", Canvas());
        rows = &Find("list").AddComponent<ListView>();
        Wait();
    }
    std::string Shown() {
        std::string numbers;
        for (auto* row : rows->Items()) numbers += engine::Part<engine::Text>(*row, "name").GetText() + " ";
        return numbers;
    }
    ListView* rows;
};

TEST(ListView, MakesOnlyTheRowsInSight) {
    ListStage s;
    Put(*s.rows, Loaves(10'000));
    s.Wait();
    EXPECT_EQ(s.Shown(), "0 1 2 3 4 5 ");
    const auto& content = *s.rows->ItemsContainer().Rect();
    EXPECT_EQ(content.Size().y, 10'000 * 96 - 8);
    s.Drag({0, -100}, {0, 200});
    EXPECT_GT(s.rows->Items().size(), 5u);
}

}  // namespace
}  // namespace pelmora
