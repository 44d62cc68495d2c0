// Random taps, drags, keys and pad presses at home.
#include <random>
#include <regex>
#include <set>

#include "app/home/dialogs/expedition_result_dialog.h"
#include "app/run_session.h"
#include "app/storehouse/gift_dialogs.h"
#include "app/storehouse/selling_dialogs.h"
#include "app/storehouse/shop_purchase_dialog.h"
#include "masterdata/gift.h"
#include "masterdata/shop.h"
#include "navigation/common_dialog.h"
#include "progress.h"

namespace pelmora {
namespace {

using engine::Control;

// Gold, medals and items, each with its amount. Where an item lies and how arrows are stacked makes no difference.
struct Possessions {
    explicit Possessions(const ItemModel& items) {
        Add("gold", items.Gold().Item());
        Add("medals", items.Medal().Item());
        for (const auto* place : {&items.BaggageItems(), &items.StorehouseItems()})
            for (const auto& item : place->Items()) AddItem(item);
    }
    void Add(const std::string& name, int64_t amount) {
        if ((Amounts[name] += amount) == 0) Amounts.erase(name);
    }
    void AddItem(const auto& item, int sign = 1) {  // an Item or a RewardItem
        using enum ItemCategoryType;
        const auto& master = *item.ItemMaster();
        if (master.Type == Gold || master.Type == Medal || master.Type == Arrow)
            Add(master.Type == Gold ? "gold" : master.Type == Medal ? "medals" : master.Name, sign * item.Value);
        else if (master.Type != ExpeditionTicket && master.Type != Headgear && master.Type != StorehouseExtension)
            Add(master.GetDisplayName(item.Value), sign);
    }
    std::map<std::string, int64_t> Amounts;
};

// Works out what the player should own from what the dialogs showed and how they were answered.
class Ledger {
public:
    explicit Ledger(MainScene& scene) : _scene(scene) {}

    void Reopen() { _expected = Possessions(_items); }

    // After each tick. The progress may follow a dialog's answer as late as the dialog has faded.
    void Check(bool isChangeAhead) {
        if (const auto group = _scene.GetCurrentPageDialogGroup(); group && group != _group) {
            _group = group;
            _closing = group->DialogClosing().Subscribe([this](const DialogEventArgs& closing) { Book(closing); });
        }
        if (const auto* top = _scene.DialogManager.CurrentDialog()) isChangeAhead |= top->Name == "GotBreadDialog";
        const Possessions owned(_items);
        _ticksApart = isChangeAhead || owned.Amounts == _expected.Amounts ? 0 : _ticksApart + 1;
        if (_ticksApart < 2 * kTicksPerSecond) return;
        EXPECT_EQ(owned.Amounts, _expected.Amounts);
        throw std::runtime_error("the possessions are not what the dialogs said");
    }

    std::set<std::string> Kinds;  // of the changes so far

private:
    void Book(const DialogEventArgs& closing) {
        const auto* model = closing.DataContext.get();
        const bool isAgreed = GetResult<bool>(closing.Dialog);
        if (const auto* gift = dynamic_cast<const OneTimeGiftItemDialogModel*>(model)) {
            for (const auto& item : gift->Gift.Items) _expected.AddItem(item);
            Kinds.insert("gift");
        } else if (const auto* bread = dynamic_cast<const GotBreadDialogModel*>(model)) {
            _expected.Add(bread->Bread.GetDisplayName(0), 1);
            Kinds.insert("bread");
        } else if (const auto* expedition = dynamic_cast<const ExpeditionResultDialogModel*>(model)) {
            for (const auto& reward : expedition->RewardItems) _expected.AddItem(reward.Item);
            Kinds.insert("expedition");
        } else if (const auto* sale = dynamic_cast<const HomeItemSellingDialogModel*>(model); sale && isAgreed) {
            BookSale(*sale);
        } else if (const auto* offer = dynamic_cast<const ShopPurchaseDialogModel*>(model)) {
            _offer = isAgreed ? &offer->Master : nullptr;
        } else if (const auto* message = dynamic_cast<const CommonDialogModel*>(model)) {
            const auto* row = std::exchange(_offer, nullptr);
            if (isAgreed) BookPurchase(message->Description, row);
        }
    }
    void BookSale(const HomeItemSellingDialogModel& sale) {
        auto owned = _items.StorehouseItems().Items();
        std::ranges::copy(_items.BaggageItems().Items(), std::back_inserter(owned));
        for (const auto& row : sale.ContentModels) {
            const auto item = std::ranges::find(owned, row->DisplayName,
                                                [](const Item& item) { return ItemRowModel(item).DisplayName; });
            ASSERT_TRUE(item != owned.end()) << row->DisplayName << " is sold but not owned";
            _expected.AddItem(*item, -1);
            owned.erase(item);
        }
        _expected.Add("gold", sale.TotalPrice);
        Kinds.insert("sale");
    }
    // A character is bought without a shop row.
    void BookPurchase(std::string question, const ShopMaster* row) {
        static const std::regex bill(R"(Your (gold|medals): (\d+) → (\d+))");
        std::erase(question, ',');
        std::smatch parts;
        if (!std::regex_search(question, parts, bill)) return;
        _expected.Add(parts.str(1), std::stoll(parts[3]) - std::stoll(parts[2]));
        if (row) _expected.AddItem(row->Item);
        Kinds.insert("purchase");
    }

    MainScene& _scene;
    const ItemModel& _items = *_scene.GameModel.ItemModel;
    Possessions _expected{_items};
    DialogGroupRef _group;
    Subscription _closing;
    const ShopMaster* _offer = nullptr;  // that the next question is about
    int _ticksApart = 0;
};

class RandomPlayer {
public:
    explicit RandomPlayer(uint32_t seed) : _random(seed) {}

    // In rounds, each of which ends with the way back to the hub.
    void Play(int ticks) {
        constexpr int roundTicks = 2'500;
        Game.Player.SetIsWatched(true);
        Input().SetPads({"Pad"});
        Game.Play("tap start");
        try {
            for (int round = 0; _ticks < ticks; round++) {
                Restock(round);
                for (const int end = _ticks + roundTicks; _ticks < end;) IsInRun() ? LeaveRun() : Act();
                FindTheWayBack();
                if (!_log.Errors().empty()) throw std::runtime_error("an error was reported");
            }
        } catch (const std::exception& failure) {
            FAIL() << failure.what() << " by tick " << _ticks << ": " << Game.Player.State() << "\n" << _log.Errors();
        }
    }

    RunSession Game;
    Ledger Books{Game.Scene()};

private:
    int Draw(size_t count) { return int(_random() % count); }
    engine::Input& Input() { return Game.Scene().Engine().Input(); }

    void Wait(int ticks) {
        for (; ticks > 0; ticks--, _ticks++) {
            Game.Player.Wait(1);
            // An expedition's rewards are given before its presentation.
            Books.Check(Game.Group() == "Dungeon");
        }
    }
    // Mostly the middle of a button or row that can be reached.
    engine::Vec2 DrawPoint() {
        auto& engine = Game.Scene().Engine();
        auto buttons = engine.Canvas().GetComponentsInChildren<engine::Selectable>();
        std::erase_if(buttons, [&](const auto* button) { return !engine.Events().IsOnTop(button->Object()); });
        if (!buttons.empty() && Draw(8)) return buttons[Draw(buttons.size())]->Object().Rect()->WorldRect().Center();
        const auto canvas = engine.Canvas().Rect()->WorldRect();
        return {canvas.x + float(Draw(size_t(canvas.w))), canvas.y + float(Draw(size_t(canvas.h)))};
    }
    void Touch(engine::Vec2 from, engine::Vec2 to, int ticks) {
        Input().SetTouch(1, engine::TouchPhase::Began, from);
        Wait(ticks);
        Input().SetTouch(1, engine::TouchPhase::Moved, to);
        Wait(ticks);
        Input().SetTouch(1, engine::TouchPhase::Ended, to);
    }
    void Press(Control control, int ticks) {
        Input().Set(control, 1);
        Wait(ticks);
        Input().Set(control, 0);
    }
    // Inputs without a tick between them arrive together.
    void Act() {
        const int kind = Draw(20), firstPad = int(engine::kFirstPadControl);
        if (kind < 12) {
            const auto from = DrawPoint();
            Touch(from, kind == 0 ? DrawPoint() : from, Draw(3));
        } else if (kind < 14) {
            Press(Control(1 + Draw(firstPad - 1)), Draw(3));
        } else if (kind < 17) {
            Press(Control(firstPad + Draw(int(Control::Count) - firstPad)), Draw(10) ? Draw(3) : 40);
        } else {
            Press(Control::PadA, Draw(3));
        }
        Wait(Draw(3) ? Draw(25) : 0);
    }

    // A run is given up at once, which costs the baggage. Its ticks don't count.
    bool IsInRun() {
        const auto* page = dynamic_cast<DungeonPage*>(Game.Scene().GroupNavigator.CurrentPage());
        return page && page->ViewModel() && page->ViewModel()->Mode != DungeonGroupModel::ExecMode::Expedition;
    }
    void LeaveRun() {
        Game.Player.SetIsWatched(false);
        Game.WaitUntil([&] {
            if (Game.IsAsked()) Game.Run()->GiveUpDungeon();
            if (Game.IsDramaPlaying()) Game.Play("key X");
            if (Game.Group() == "Dungeon" && !Game.TopDialog().empty()) Game.Play("key Escape");
            return Game.Group() != "Dungeon";
        });
        Game.Player.SetIsWatched(true);
        Books.Reopen();
    }

    // No dead end: wherever the input has led, the plain ways back reach a hub that opens the baggage.
    void FindTheWayBack() {
        const auto tap = [&](const char* name) {
            const auto* button = engine::TouchableObject(Game.Scene().Engine(), name);
            if (button) Touch(button->Rect()->WorldRect().Center(), button->Rect()->WorldRect().Center(), 1);
            return button != nullptr;
        };
        for (int steps = 0; steps < 300; steps++) {
            if (IsInRun()) LeaveRun();
            const bool isAtHub = Game.TopDialog().empty() && tap("baggage");
            if (!isAtHub && !tap("read") && !tap("return") && !tap("start"))
                Game.IsDramaPlaying() ? Touch({}, {}, 1) : Press(Control::Escape, 1);
            Wait(30);
            if (!isAtHub || Game.TopDialog() != "HomeItemSelectionDialog") continue;
            Press(Control::Escape, 1);
            return Wait(3 * kTicksPerSecond);  // long enough for the ledger to object
        }
        throw std::runtime_error("there is no way back to the hub");
    }

    // A new day brings a gift and free expeditions. Every other round starts with other items and more money.
    void Restock(int round) {
        auto& game = Game.Game();
        Game.Player.MoveCalendar(24);
        if (round % 2) return;
        Game.Items().ResetItems({}, {}, {});
        const auto& masters = game.Masters()->Items();
        for (const auto place : {ItemStorageType::Baggage, ItemStorageType::Storehouse})
            for (int count = Draw(place == ItemStorageType::Baggage ? 21 : 45); count > 0; count--)
                if (const auto& item = masters[Draw(masters.size())]; item.Type <= ItemCategoryType::Wand)
                    drive::GiveItems(game, place, item.Id, 1 + Draw(5));
        Game.Items().AddGold(Draw(3000));
        Game.Items().AddMedal(Draw(10));
        Books.Reopen();
    }

    const Log _log;
    std::mt19937 _random;
    int _ticks = 0;
};

TEST(RandomInput, CausesNoErrorNoDeadEndAndNoChangeThatNoDialogAnnounced) {
    std::set<std::string> booked;
    // From a beginner's home to that of a finished game.
    for (const int stage : {0, 1, 2, 3}) {
        SCOPED_TRACE("stage " + std::to_string(stage));
        RandomPlayer player(stage);
        for (int32_t id = 2; id < std::min(2 + 3 * stage, 9); id++) drive::ClearDungeon(player.Game.Game(), id);
        for (int32_t id = 1; id <= 4 * stage; id++) drive::TameEnemy(player.Game.Game(), id);
        player.Play(50'000);
        booked.merge(player.Books.Kinds);
    }
    EXPECT_EQ(booked, (std::set<std::string>{"bread", "expedition", "gift", "purchase", "sale"}));
}

}  // namespace
}  // namespace pelmora
