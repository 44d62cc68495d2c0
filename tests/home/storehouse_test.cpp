// The cases of storehouse and shops that need a progress or a table row of their own. The scripts beside this file play
// the main paths.
#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "app/shell/main_scene.h"
#include "app/storehouse/gift_dialogs.h"
#include "app/storehouse/purchase.h"
#include "engine/sight.h"
#include "gamemodels/item_model.h"
#include "gamemodels/shop_model.h"
#include "masterdata/gift.h"
#include "masterdata/item.h"
#include "masterdata/shop.h"
#include "player.h"
#include "storage/sound_effects.h"
#include "tasks/errors.h"

namespace pelmora {
namespace {

struct Shopper : IAnalytics {
    static constexpr int32_t RollingPin = 100, Bun = 400, Tea = 500;

    explicit Shopper(const std::string& language = "en") {
        failures = program.Engine().UnhandledException().Subscribe(
            [](std::exception_ptr error) { ADD_FAILURE() << ToStringRecursive(error); });
        player.SetLanguage(language);
        player.GoHome();
        analytics = SetDataBagValue<IAnalytics>(program.Scene(), this);
    }
    static std::string EmptyFolder() {
        const auto folder = testing::TempDir() + testing::UnitTest::GetInstance()->current_test_info()->name();
        std::filesystem::remove_all(folder);
        return folder;
    }
    void Send(const std::string& eventName) override { events += eventName + ";"; }

    void Wait(int ticks = 30) { player.Wait(ticks); }
    void Open(AnyModel model) {
        ShowAsync(GetDialogGroup(), std::move(model)).FireAndForget();
        Wait();
    }
    Task<std::optional<ShopNavigationType>> Buy(int32_t shopRowId) {
        const auto flow = Purchase::BuyAsync(program.Scene(), *game.Masters()->GetShop(shopRowId));
        Wait();
        return flow;
    }
    void Tap(std::initializer_list<const char*> partNames) {
        for (const auto* name : partNames) {
            const auto* part = engine::TouchableObject(program.Engine(), name);
            ASSERT_TRUE(part) << name << " in " << Screen();
            const auto at = part->Rect()->WorldRect().Center();
            player.Touch(at, at, 1);
            Wait();
        }
    }
    void Press(engine::Control control, int ticksAfter = 30) {
        player.Hold(control, 1);
        Wait(ticksAfter);
    }
    std::string Screen() {
        std::string all;
        for (const auto& text : engine::SeenTexts(program.Engine())) all += text.Words + "|";
        return all;
    }
    testing::AssertionResult Sees(const std::string& words) {
        return testing::AssertionResult(Screen().find(words) != std::string::npos) << Screen();
    }

    using Sounds = std::set<std::string>;
    // The sound effects that an action starts within half a second.
    Sounds Hear(const std::function<void()>& action) {
        auto& audio = program.Scene().AudioPlayer;
        audio.Stop(AudioCategories::SoundEffect);
        Sounds heard;
        action();
        for (int tick = 0; tick < 30; tick++, Wait(1))
            for (const auto& playing : audio.AudioSequencers())
                if (playing->PlayList()->Category == AudioCategories::SoundEffect)
                    heard.insert(playing->PlayList()->Name);
        return heard;
    }

    Item Make(int32_t masterId, int32_t value = 0, bool isCursed = false) {
        Item item{.Id = ++lastItemId, .ItemMasterId = masterId, .Value = value, .IsCursed = isCursed};
        item.SetRepository(*game.Masters());
        return item;
    }
    std::vector<Item> Many(size_t count, int32_t masterId) {
        std::vector<Item> all;
        while (all.size() < count) all.push_back(Make(masterId));
        return all;
    }

    drive::Player player{{}, EmptyFolder()};
    Program& program = player.Game();
    GameModel& game = player.Progress();
    ItemModel& items = *game.ItemModel;
    DialogModelFactory& models = program.Scene().DialogModelFactory;
    std::string events;
    int32_t lastItemId = 0;
    Subscription failures, analytics;
};

TEST(Storehouse, OffersOneExtensionForAMoveThatDoesNotFit) {
    for (const auto& [carried, stored] : {std::pair{10u, 50u}, {11u, 40u}}) {  // a shelf adds 10 places to 40
        Shopper s;
        s.items.ResetItems(s.Many(40, s.Bun), s.Many(carried, s.Tea), {});
        s.items.AddGold(5000 - s.items.Gold().Item());
        s.Open(s.models.CreateHomeItemSelection(ItemStorageType::Baggage));
        s.Tap({"all", "move", "negative"});
        EXPECT_EQ(s.items.StorehouseCapacity(), 40);
        s.Tap({"move", "positive", "purchase", "positive", "close"});  // the selection has stayed
        EXPECT_EQ(s.items.Gold().Item(), 4000);
        EXPECT_EQ(s.items.StorehouseItems().Count(), stored);
        EXPECT_EQ(s.program.Scene().DialogManager.Dialogs().size(), 1u);
        EXPECT_TRUE(s.Sees(std::to_string(stored) + "/50"));
    }
}

TEST(Storehouse, RefusesWhatCannotBeSoldWornOrCarried) {
    Shopper s;
    const_cast<ItemMaster*>(s.game.Masters()->GetItem(s.RollingPin))->IsDisableSaleInternal = true;
    auto baggage = s.Many(19, s.Bun);
    baggage.insert(baggage.begin(), s.Make(s.RollingPin, 0, true));
    s.items.ResetItems(s.Many(1, s.Tea), baggage, {baggage[0].Id});
    while (const auto* shelf = s.items.GetExtendStorehouseItem()) s.game.ShopModel->Purchase(*shelf);
    s.Open(s.models.CreateHomeItemSelection(ItemStorageType::Baggage));

    s.Tap({"all", "sell"});
    EXPECT_TRUE(s.Sees("can't be sold.|Rolling Pin|Close"));
    s.Tap({"close"});
    s.Press(engine::Control::PadA);  // after a touch, this only lights the row
    s.Press(engine::Control::PadA);
    s.Tap({"sell"});
    EXPECT_TRUE(s.Sees("The shop won't take the Rolling Pin."));
    s.Tap({"close", "equip"});
    EXPECT_TRUE(s.Sees("It's cursed."));
    s.Tap({"close", "storehouse", "all", "move"});
    EXPECT_TRUE(s.Sees("won't fit into the basket"));
    s.Tap({"close", "extension"});
    EXPECT_TRUE(s.Sees("no wall left"));
    EXPECT_EQ(s.items.BaggageItems().Items(), baggage);
    EXPECT_TRUE(s.items.EquippedWeapon());
}

TEST(Storehouse, ThePadAndCheckBoxesFollowItemsNotRowViews) {
    Shopper s;
    std::vector<Item> stored;
    for (int value = 1; value <= 40; value++) stored.push_back(s.Make(s.RollingPin, value));
    s.items.ResetItems(stored, {}, {});
    s.Open(s.models.CreateHomeItemSelection(ItemStorageType::Storehouse));
    s.Tap({"check"});
    for (int i = 0; i < 30; i++) s.Press(engine::Control::PadDown, 2);  // the first press shows the cursor
    s.Press(engine::Control::PadA);
    EXPECT_EQ(s.program.Scene()
                  .DialogManager.CurrentDialog()
                  ->Object()
                  .FindDeep("title")
                  ->GetComponent<engine::Text>()
                  ->GetText(),
              "Rolling Pin +30");
    s.Tap({"close", "move"});
    EXPECT_EQ(s.items.BaggageItems().Items(), std::vector{stored[0]});
}

TEST(Storehouse, EachStepPlaysItsSounds) {
    using enum SoundEffects;
    Shopper s;
    s.items.ResetItems({}, {s.Make(s.RollingPin), s.Make(s.Bun)}, {});
    s.items.AddGold(1000);
    const struct {
        AnyModel opened;
        const char* tapped;  // when nothing is opened
        std::vector<SoundEffects> sounds;
    } steps[] = {
        {s.models.CreateHomeItemSelection(ItemStorageType::Baggage), "", {SystemOpenDialog}},
        {{}, "Rolling Pin", {SystemOk}},
        {{}, "equip", {SystemOk, PlayerEquipment}},
        {{}, "check", {SystemSelect}},
        {{}, "all", {SystemSelect}},
        {{}, "sell", {SystemOk}},
        {{}, "ok", {SystemOk, SystemOpenDialog}},
        {{}, "OK", {SystemOk, EffectMoneyCheckOut, SystemSelect}},  // the select-all box goes off
        {{}, "close", {SystemCancel}},
        {s.models.CreateShop(), "", {SystemOpenDialog}},
        {{}, "Bun", {SystemOk, SystemOpenDialog}},
        {{}, "purchase", {SystemOk, SystemOpenDialog}},
        {{}, "OK", {SystemOk, EffectMoneyCheckOut, SystemOpenDialog}},
        {std::make_shared<OneTimeGiftItemDialogModel>(*s.game.Masters()->GetGift(1)), "", {PlayerLevelUp}},
        {{}, "Thank you!", {SystemOk}},
        {s.models.CreateGalleryRewardSelection(false), "", {}},
        {{}, "Details", {SystemOk, SystemOpenDialog}},
    };
    for (const auto& step : steps) {
        Shopper::Sounds expected;
        for (const auto sound : step.sounds) expected.insert(GetPlayList(sound)->Name);
        const auto heard = s.Hear([&] {
            step.opened ? ShowAsync(GetDialogGroup(), step.opened).FireAndForget() : s.player.Tap(step.tapped);
        });
        EXPECT_EQ(heard, expected) << "step " << &step - steps;
    }
}

TEST(Shops, MarkRowsAsNewOnlyAgainstARecordedLineup) {
    Shopper s;
    const auto newRows = [&] {
        s.Open(s.models.CreateShop());
        int count = 0;
        const auto& shop = s.program.Scene().DialogManager.CurrentDialog()->Object();
        for (const auto* image : shop.GetComponentsInChildren<engine::Image>())
            count += image->Object().Name() == "new";
        s.Tap({"close"});
        return count;
    };
    auto& bun = const_cast<ShopMaster&>(*s.game.Masters()->GetShop(1));
    bun.UnlockCondition = s.game.Masters()->GetShop(13)->UnlockCondition;
    EXPECT_EQ(newRows(), 0);
    bun.UnlockCondition.reset();
    EXPECT_EQ(newRows(), 1);
    EXPECT_EQ(newRows(), 0);
}

TEST(Purchase, AsksForAnUnlockedWearerOfHeadgearForMedalsOnly) {
    Shopper s;
    s.items.AddMedal(10 - s.items.Medal().Item());
    const auto hat = s.Buy(102);
    s.Tap({"purchase"});
    EXPECT_TRUE(s.Sees("Nobody here can wear that yet."));
    s.Tap({"close", "close"});
    EXPECT_EQ(hat.Result(), ShopNavigationType::Back);

    s.items.AddGold(800);
    const auto forGold = s.Buy(27);
    s.Tap({"purchase", "positive", "close"});
    EXPECT_EQ(forGold.Result(), std::nullopt);
    s.events.clear();

    const_cast<ShopMaster*>(s.game.Masters()->GetShop(102))->Item.ItemMasterId = s.RollingPin;
    const auto weapon = s.Buy(102);
    s.Tap({"purchase"});
    EXPECT_TRUE(s.Sees("10 → 0"));
    s.Tap({"positive"});
    EXPECT_EQ(s.events, "");
    s.Tap({"close"});
    EXPECT_EQ(weapon.Result(), std::nullopt);
    EXPECT_EQ(s.items.Medal().Item(), 0);
    EXPECT_EQ(s.items.BaggageItems().Items().back().ItemMasterId, s.RollingPin);
    EXPECT_EQ(s.events, "Purchase 102;");
}

TEST(Purchase, OfAProductNamesItsPriceFirst) {
    Shopper s;
    const auto buy = [&](int32_t productId) {
        const auto flow = Purchase::BuyAsync(s.program.Scene(), *s.game.Masters()->GetProduct(productId), "Hello {0}");
        s.Wait();
        return flow;
    };
    const auto forMedals = buy(2);
    EXPECT_TRUE(s.Sees("Medals needed: 30\nMedals you have"));
    s.Tap({"close"});
    EXPECT_FALSE(forMedals.Result());

    const auto tooDear = buy(1);
    EXPECT_TRUE(s.Sees("3,000 gold. Buy it?"));
    s.Tap({"positive"});
    EXPECT_TRUE(s.Sees("You don't have enough gold."));
    s.Tap({"close"});
    EXPECT_FALSE(tooDear.Result());

    s.items.AddGold(3000 - s.items.Gold().Item());
    const auto bought = buy(1);
    s.Tap({"positive"});
    EXPECT_TRUE(s.Sees("Hello Brioche"));
    s.Tap({"close"});
    EXPECT_TRUE(bought.Result());
    EXPECT_EQ(s.items.Gold().Item(), 0);
    EXPECT_EQ(s.events, "PurchaseProduct 1;");

    const_cast<ProductMaster*>(s.game.Masters()->GetProduct(2))->Price = nullptr;  // it is not for sale
    const auto priceless = buy(2);
    EXPECT_FALSE(priceless.Result());
}

TEST(Gifts, ListTheirFirstFourItems) {
    Shopper s;
    GiftMaster gift = *s.game.Masters()->GetGift(1);
    gift.Items.insert(gift.Items.end(), 3, gift.Items[0]);
    s.Open(std::make_shared<OneTimeGiftItemDialogModel>(gift));
    EXPECT_TRUE(
        s.Sees("I counted twice.|Bun|Herb Tea|Errand Ticket(x1)|Bun|Your things wait in the storehouse.|Thank you!"));
    s.Tap({"close"});
}

TEST(Storehouse, EveryGiftShopRowAndItemFitsInEveryLanguage) {
    for (const std::string language : {"ja", "en", "zht"}) {
        Shopper s(language);
        const auto look = [&](AnyModel model) {
            CancellationTokenSource shown;
            ShowAsync(GetDialogGroup(), std::move(model), shown.Token()).FireAndForget();
            s.Wait(22);
            for (const auto& text : engine::SeenTexts(s.program.Engine())) EXPECT_FALSE(text.IsCut) << text.Words;
            shown.Cancel();
            s.Wait(1);
        };
        const auto& masters = *s.game.Masters();
        std::vector<Item> all;
        for (const auto& master : masters.Items())
            if (master.BaseSellingPrice > 0) all.push_back(s.Make(master.Id, 12, all.size() % 5 == 1));
        for (int32_t id = 1; id < 10000; id++)
            if (const auto* gift = masters.GetGift(id)) look(std::make_shared<OneTimeGiftItemDialogModel>(*gift));
        for (const auto& row : masters.Shops()) look(s.models.CreateShopPurchase(*row));
        for (const auto& item : all) look(s.models.CreateHomeItemOperation(item, ItemStorageType::Baggage));
        for (size_t first = 0; first < all.size(); first += 6) {  // as many rows as are in sight
            s.items.ResetItems({}, {all.data() + first, all.data() + std::min(first + 6, all.size())}, {});
            look(s.models.CreateHomeItemSelection(ItemStorageType::Baggage));
        }
    }
}

}  // namespace
}  // namespace pelmora
