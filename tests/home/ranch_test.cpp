// The ranch page, its favourites, and the walkers of hub and ranch.
#include <set>

#include "app/home/home_page_character.h"
#include "app/home/ranch/ranch_page.h"
#include "base/format.h"
#include "debug/debug_progress.h"
#include "engine/puppet.h"
#include "gamemodels/gallery_model.h"
#include "gamemodels/item_model.h"
#include "home/hub.h"
#include "masterdata/enemy.h"

namespace pelmora {
namespace {

using engine::Control;

struct Ranch : HubFixture {
    static constexpr int32_t DoughSlime = 1, CellarBat = 2, Scullion = 3, Nodcap = 4, CrumbMouse = 5, Archer = 6,
                             PennyCrow = 9, KettleDragon = 18, LullabyDevil = 22;
    using Ids = std::vector<int32_t>;
    const Names None, Favorites{"FavoriteMonstersDialog"};

    void Visit(const Ids& tamed, const Ids& favorites) {
        for (const auto id : tamed) drive::TameEnemy(Game, id);
        Game.GalleryModel->UpdateFavoriteMonsters(GalleryIds(favorites));
        Player.GoHome();
        Press("ranch", None);
    }
    Ids GalleryIds(Ids enemyIds) const {
        for (auto& id : enemyIds) id = FindGalleryMasterEnemy(*Game.Masters(), id)->Id;
        return enemyIds;
    }
    const RanchPageModel& Model() const {
        return *dynamic_cast<RanchPage&>(*Scene.GroupNavigator.CurrentPage()).ViewModel();
    }
    RanchEnemyType Tab() const { return Model().RanchEnemyType; }
    Ids Walking() const {  // in the tab's order; each must have its button
        Ids ids;
        for (const auto* gallery : Model().GetTameEnemies()) {
            ids.push_back(gallery->EnemyMasterId());
            Object(Format("Button (Enemy_{0:D2})", ids.back()));
        }
        EXPECT_EQ(Object("monsters").GetComponentsInChildren<CommonButton>().size(), ids.size());
        return ids;
    }
    void TurnTo(const std::string& name, Control key) {
        GetParam() == Hand::Touch ? Player.Tap(name) : Player.Hold(key, 1);
        Player.Wait(kSettleTicks);
    }
};
INSTANTIATE_TEST_SUITE_P(By, Ranch, testing::Values(Hand::Touch, Hand::Pad), NameOfHand);

TEST_P(Ranch, TabsShowTheirMonstersWrapAroundAndAddNothingToTheWayBack) {
    Visit({LullabyDevil, Nodcap, KettleDragon, CrumbMouse, CellarBat, DoughSlime}, {});
    EXPECT_EQ(Tab(), RanchEnemyType::Beast);
    EXPECT_EQ(Walking(), (Ids{CrumbMouse, CellarBat}));
    TurnTo("favorite", Control::PadLeft);
    EXPECT_EQ(Walking(), Ids{});
    TurnTo("other", Control::PadLeft);
    EXPECT_EQ(Walking(), (Ids{KettleDragon, Nodcap, LullabyDevil}));
    TurnTo("favorite", Control::PadRight);
    TurnTo("beast", Control::PadRight);
    EXPECT_EQ(Tab(), RanchEnemyType::Beast);
    Press("return", None);
    EXPECT_EQ(Group(), "Home");

    Visit({}, {DoughSlime, Nodcap});
    EXPECT_EQ(Walking(), (Ids{Nodcap, DoughSlime}));  // in the order of taming
}

TEST_P(Ranch, AnEmptyRanchHasItsHelpItsRancherAndAnEmptyEditor) {
    Player.GoHome();
    Player.SetIsWatched(true);
    Press("ranch", {"DungeonTipsDialog"});
    Press("read", None);
    EXPECT_EQ(Tab(), RanchEnemyType::Favorite);
    Press("rancher");
    EXPECT_EQ(Object("rancher").GetComponent<engine::Animator>()->CurrentState()->Name, "awake");
    ReadDrama();
    Press("edit", Favorites);
    Player.See("0/6", true);
    Player.See("Nobody lives at the ranch yet.", true);
    Press("close", None);

    for (const auto* name : {"return", "rancher"}) Object(name).GetComponent<engine::Button>()->Press();
    Player.Wait(kSettleTicks);
    ReadDrama();  // it outlasts its page
    EXPECT_EQ(Group(), "Home");
}

TEST_P(Ranch, ATappedMonsterOpensItsGalleryPageAndStandsUntilItCloses) {
    const auto lost = std::make_shared<GalleryAchievementEnemy>();  // of a gallery row that the tables no longer have
    lost->GalleryMasterId = 9999, lost->EnemyMasterId = CellarBat, lost->IsTamed = true;
    Game.GalleryModel->AddGalleryAchievements({lost});
    Visit({PennyCrow, CellarBat, CrumbMouse}, {});
    auto& mouse = Object("Button (Enemy_05)");
    mouse.GetComponent<engine::Button>()->Press();
    Player.Wait(5);
    mouse.GetComponent<engine::Button>()->Press();  // while it flinches
    const auto place = mouse.Rect()->AnchoredPosition();
    Player.Wait(1200);
    EXPECT_EQ(Dialogs(), Names{"EnemyGalleryDetailDialog"});
    Player.See("Crumb Mouse", true);
    EXPECT_EQ(mouse.Rect()->AnchoredPosition(), place);
    Press("next");
    Player.See("Penny Crow", true);
    Press("close", None);
    Player.Wait(1200);
    EXPECT_NE(mouse.Rect()->AnchoredPosition(), place);
}

TEST_P(Ranch, AFlinchingMonsterOpensNoDialogOverTheEditorOrUnderTheRancher) {
    Visit({CrumbMouse}, {});
    Object("Button (Enemy_05)").GetComponent<engine::Button>()->Press();
    Press("edit", Favorites);
    Press("close", None);
    Player.SetIsWatched(true);
    Object("Button (Enemy_05)").GetComponent<engine::Button>()->Press();
    Press("rancher", None);
    ReadDrama();
    Object("Button (Enemy_05)").GetComponent<engine::Button>()->Press();
    Player.Wait(kSettleTicks);
    EXPECT_EQ(Dialogs(), Names{"EnemyGalleryDetailDialog"});
}

TEST_P(Ranch, FavouritesHaveALimitAndAreSavedInRowOrderOnlyWhenDecided) {
    const Ids tamed{DoughSlime, CellarBat, Scullion, Nodcap, CrumbMouse, Archer, PennyCrow};
    const Ids five(tamed.begin() + 1, tamed.end() - 1);
    Visit(tamed, five);
    TurnTo("beast", Control::PadRight);
    Press("edit", Favorites);
    Choose("Penny Crow", Favorites);
    Player.See("6/6", true);
    Choose("Dough Slime", {"CommonDialog", "FavoriteMonstersDialog"});
    Player.See("room for 6 favourites", true);
    Press("close", Favorites);
    Player.Hold(Control::PadY, 1);  // no key takes all marks away at once
    Player.See("6/6", true);
    Press("close", None);
    EXPECT_EQ(Game.GalleryModel->FavoriteMonsters(), GalleryIds(five));
    EXPECT_EQ(Tab(), RanchEnemyType::Beast);

    Press("edit", Favorites);
    Player.Tap("deregistration");
    Player.See("0/6", true);
    Choose("Nodcap", Favorites);
    Choose("Nodcap", Favorites);  // the last mark goes
    Choose("Scullion", Favorites);
    Choose("Dough Slime", Favorites);
    Press("decide", None);
    EXPECT_EQ(Game.GalleryModel->FavoriteMonsters(), GalleryIds({DoughSlime, Scullion}));
    EXPECT_EQ(Walking(), (Ids{DoughSlime, Scullion}));
}

// ── walkers

TEST(NodeGrid, StepsAvoidTheOriginAndTheWalls) {
    using Cells = std::vector<NodePosition>;
    const auto &cat = HomePageCharacter::NodesCat, &ranch = RanchPageCharacter::Nodes;
    EXPECT_EQ(cat.Nodes.size(), 21u);
    EXPECT_EQ(ranch.Nodes.size(), 54u);
    EXPECT_EQ(cat.GetNextPositions({0, 1}), (Cells{{-1, 1}}));
    EXPECT_EQ(cat.GetNextPositions({-2, 1}), (Cells{{-2, 0}, {-2, 2}, {-1, 1}}));
    EXPECT_EQ(cat.GetNextPositions({-3, 1}), (Cells{{-3, 0}}));
    EXPECT_EQ(cat.GetNextPositions({-3, 1})[0].ToVector(cat.StartPosition), (Vec2{-200, -7}));  // one level up
    EXPECT_EQ((NodePosition{-3, 1, 1} - NodePosition{-2, 1}).ToVector({}), (Vec2{-80, 84}));  // left, and one level up
    EXPECT_EQ(ranch.GetNextPositions({-2, 4}), (Cells{{-2, 3}}));
    for (const auto* grid : {&cat, &ranch})
        for (const auto node : grid->Nodes) EXPECT_FALSE(grid->GetNextPositions(node).empty());

    const std::pair<Vec2, Dir> moves[] = {{{1, 1}, Dir::NE},   {{1, -1}, Dir::SE}, {{-1, 1}, Dir::NW},
                                          {{-1, -1}, Dir::SW}, {{0, -1}, Dir::SE}, {{-1, 0}, Dir::NW}};
    for (const auto& [to, dir] : moves) EXPECT_EQ(GetDirection({}, to), dir);
}

struct Walkers : HubFixture {
    Walkers() { Player.GoHome(); }
    Vec2 PlaceOf(const char* name) const { return Object(name).Rect()->AnchoredPosition(); }
    bool Moves(const char* name) {  // in the next tick
        const auto before = PlaceOf(name);
        Player.Wait(1);
        return PlaceOf(name) != before;
    }
    int TicksUntil(const char* name, bool moves) {
        int ticks = 0;
        while (Moves(name) != moves && ticks < 3600) ticks++;
        return ticks;
    }
    void Tap(const char* name) { Object(name).GetComponent<engine::Button>()->Press(); }
};

TEST_F(Walkers, ATappedCatRunsTenStepsAndRests) {
    Tap("cat");
    // A step is 89 units long, or 116 between two levels; nine are taken at speed 400 and one at 200.
    const int running = TicksUntil("cat", false);
    EXPECT_GE(running, 9 * 14 + 27);
    EXPECT_LE(running, 9 * 18 + 35);
    EXPECT_GE(TicksUntil("cat", true), 4 * 60 - 1);
}

TEST_F(Walkers, ATapOnlyPausesTheCharactersStep) {
    Player.Arrive();
    TicksUntil("walker", true);
    Player.Wait(19);
    Tap("walker");
    const int flinch = 10;
    EXPECT_NEAR(TicksUntil("walker", true), flinch + 30, 6);
    EXPECT_NEAR(TicksUntil("walker", false), 60 - 21, 1);  // the rest of 89 units at speed 90
}

TEST_F(Walkers, TheButtonsOfAFullRanchStayInTheOrderOfTheirFigures) {
    DebugProgress(Game).DebugUnlockAllEnemyAchievements(true, true);
    Player.GoHome();
    Tap("ranch");
    Player.Wait(600);
    std::vector<float> heights;
    for (const auto* button : Object("monsters").GetComponentsInChildren<CommonButton>())
        heights.push_back(std::round(button->Object().Rect()->AnchoredPosition().y));
    EXPECT_GT(heights.size(), 10u);
    EXPECT_TRUE(std::ranges::is_sorted(heights, std::greater()));
}

TEST_F(Walkers, InAnHourTheCharacterComesToEveryNodeAndVanishesOnlyAtTheGate) {
    for (const auto weaponOrShield : {101, 201}) drive::GiveItems(Game, ItemStorageType::Baggage, weaponOrShield);
    for (const auto& item : Game.ItemModel->BaggageItems().Items()) Game.ItemModel->Equip(item);
    std::set<std::pair<float, float>> rests, unseen;
    const auto* figure = Object("walkers").GetComponentInChildren<engine::Puppet>();
    for (int second = 0; second < 3600; second++) {
        Player.Wait(59);
        if (Moves("walker")) continue;
        const std::pair place(std::round(PlaceOf("walker").x), std::round(PlaceOf("walker").y));
        rests.insert(place);
        if (figure->Tint.a == 0) unseen.insert(place);
    }
    EXPECT_EQ(rests.size(), HomePageCharacter::Nodes.size());
    // The two nodes furthest to the right are inside the gate and before it.
    EXPECT_TRUE(unseen.contains(*rests.rbegin()));
    EXPECT_GE(*unseen.begin(), *std::next(rests.rbegin()));
}

}  // namespace
}  // namespace pelmora
