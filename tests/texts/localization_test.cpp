#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>

#include "app/shell/localization_image.h"
#include "app/shell/main_scene.h"
#include "base/format.h"
#include "engine/sight.h"
#include "engine/templates.h"
#include "gamemodels/item_storage_type.h"
#include "gamemodels/option_model.h"
#include "masterdata/ability_type.h"
#include "masterdata/character.h"
#include "masterdata/dungeon.h"
#include "masterdata/enemy.h"
#include "masterdata/expedition.h"
#include "texts/colors.h"
#include "texts/item_texts.h"
#include "texts/terms/ability.h"
#include "texts/terms/common.h"
#include "texts/terms/dungeon_page.h"
#include "texts/value_texts.h"

namespace pelmora {
namespace {

// A game on a device of its own, as it starts there.
struct Game {
    static std::string Folder() {
        return testing::TempDir() + "pelmora_" + testing::UnitTest::GetInstance()->current_test_info()->name();
    }
    engine::Engine Engine{
        {.dataFolder = Folder(), .assetFolder = BINARY_DIR "/assets", .viewFolder = SOURCE_DIR "/content/views"}};
    MainScene& Scene = MainScene::Create(Engine);

    explicit Game(LanguageCode code = LanguageCode::En) { (void)Scene.LocalizationManager.LoadMastersAsync(code); }
    const MasterRepository& Masters() { return *Scene.GameModel.Masters(); }
    Item Make(int32_t master, int32_t value) {
        Item item{1, master, value};
        item.SetRepository(Masters());
        return item;
    }
};

class Texts : public testing::Test {
protected:
    void SetUp() override { std::filesystem::remove_all(Game::Folder()); }
    void TearDown() override { std::filesystem::remove_all(Game::Folder()); }
};

TEST_F(Texts, FollowTheLanguageAtTheNextLook) {
    EXPECT_EQ(TermDefinition::Common::Cancel(), "");  // no game yet
    Game game;
    const auto english = TermDefinition::Common::Cancel();
    EXPECT_EQ(english, "Cancel");
    EXPECT_FALSE(TermDefinition::DungeonPage::Skill_EmptyUse().empty());
    const auto* bun = game.Masters().GetItem(400);
    (void)game.Scene.LocalizationManager.LoadMastersAsync(LanguageCode::Zht);
    EXPECT_NE(TermDefinition::Common::Cancel(), english);
    EXPECT_EQ(bun->Name, "Bun");  // whoever still holds a row of the old tables may go on

    CancellationTokenSource source;
    source.Cancel();
    const auto* masters = &game.Masters();
    (void)game.Scene.LocalizationManager.LoadMastersAsync(LanguageCode::Ja, source.Token());
    EXPECT_EQ(&game.Masters(), masters);
}

TEST_F(Texts, TellThatTheProgressIsDamagedBeforeThereIsAPage) {
    for (const char* language : {"ja", "en", "zh-TW"}) {
        std::filesystem::remove_all(Game::Folder());
        std::filesystem::create_directories(Game::Folder() + "/SyncResult");
        std::ofstream(Game::Folder() + "/SyncResult/SyncResult.dat1") << "cut off";
        engine::Engine engine({.dataFolder = Game::Folder(),
                               .assetFolder = BINARY_DIR "/assets",
                               .viewFolder = SOURCE_DIR "/content/views"});
        const auto& scene = MainScene::Create(engine, language);
        for (int i = 0; i < 60; i++) engine.Tick();
        std::string seen;
        for (const auto& text : engine::SeenTexts(engine)) {
            EXPECT_FALSE(text.IsCut) << text.Words;
            seen += text.Words;
        }
        EXPECT_NE(seen.find(TermDefinition::Common::SaveDataDamagedDescription()), std::string::npos) << seen;
        EXPECT_FALSE(scene.GroupNavigator.CurrentPage());
        engine.FindFirst<DialogBase>()->Close();
        for (int i = 0; i < 60; i++) engine.Tick();
        EXPECT_TRUE(scene.GroupNavigator.CurrentPage());
    }
}

TEST_F(Texts, TheDevicesLanguageIsTakenOnceAndThePlayersKept) {
    const std::pair<const char*, LanguageCode> devices[] = {{"ja", LanguageCode::Ja},
                                                            {"zh-CN", LanguageCode::Zht},
                                                            {"zh-TW", LanguageCode::Zht},
                                                            {"ko", LanguageCode::En},
                                                            {"", LanguageCode::En}};
    for (const auto& [language, code] : devices)
        EXPECT_EQ(LocalizationManager::DetectOSLanguageSetting(language), code) << language;
    {
        Game first;
        EXPECT_FALSE(first.Scene.LocalizationManager.IsLanguageSelected);
        EXPECT_NE(first.Scene.LocalizationManager.LanguageCode(), LanguageCode::Undefined);
        first.Scene.LocalizationManager.SaveLanguageCodeSetting(LanguageCode::Zht);
    }
    Game second;
    EXPECT_TRUE(second.Scene.LocalizationManager.IsLanguageSelected);
    EXPECT_EQ(second.Scene.LocalizationManager.LanguageCode(), LanguageCode::Zht);
    EXPECT_EQ(second.Scene.LocalizationManager.CurrentLanguageDisplayName(), "繁體中文");
}

TEST_F(Texts, DamagedOptionsAreSetAside) {
    const std::filesystem::path folder = Game::Folder() + "/Cache/Option";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "config.dat") << R"({"bgm_volume":0.5,"language_)";
    Game game;
    EXPECT_EQ(game.Scene.GameModel.OptionModel->BgmVolume, 1);
    EXPECT_TRUE(std::filesystem::exists(folder / "config.dat.damaged"));
}

TEST_F(Texts, ViewsNameTermsAndPicturesOfEachLanguage) {
    std::filesystem::create_directories(Game::Folder());
    std::ofstream(Game::Folder() + "/Title.xml")
        << R"(<image with="localized" ja="items/bread_00" zht="items/potion_00">
        <text name="back" text="@Common.Back"/></image>)";
    Game game;
    game.Engine.Templates().AddFolder(Game::Folder());
    auto& language = game.Scene.GameModel.OptionModel->LanguageCode;
    language = LanguageCode::Zht;
    auto& title = game.Engine.Templates().Create("Title", game.Engine.Canvas());
    EXPECT_EQ(engine::Part<engine::Text>(title, "back").GetText(), TermDefinition::Common::Back());
    const auto& picture = title.GetComponent<engine::Image>()->Picture;
    EXPECT_EQ(picture, game.Engine.Assets().Sprite("items/potion_00"));
    language = LanguageCode::En;
    EXPECT_EQ(picture, nullptr);
    language = LanguageCode::Undefined;
    EXPECT_EQ(picture, game.Engine.Assets().Sprite("items/bread_00"));
    title.Destroy();
    game.Engine.Tick();
    language = LanguageCode::En;  // tells nobody that is gone
}

TEST_F(Texts, APictureSetsTheLanguageWithOrWithoutAMainScene) {
    const auto addPicture = [](engine::Engine& engine) -> LocalizationImage& {
        auto& object = engine.Canvas().AddChild("flag");
        object.AddComponent<engine::Image>();
        auto& image = object.AddComponent<LocalizationImage>();
        image.Zht = std::make_shared<engine::Sprite>();
        return image;
    };
    {
        engine::Engine engine({.dataFolder = Game::Folder()});
        EXPECT_EQ(LocalizationManager::CurrentLanguageCode(), LanguageCode::Undefined);
        auto& image = addPicture(engine);
        image.SetLanguageCode(LanguageCode::Zht);
        EXPECT_EQ(image.GetComponent<engine::Image>()->Picture, image.Zht);
        EXPECT_EQ(LocalizationManager::CurrentLanguageCode(), LanguageCode::Zht);
    }
    Game game(LanguageCode::Zht);
    EXPECT_EQ(game.Scene.LocalizationManager.LanguageCode(), LanguageCode::Zht);
    addPicture(game.Engine).SetLanguageCode(LanguageCode::En);
    EXPECT_EQ(LocalizationManager::CurrentLanguageCode(), LanguageCode::En);
    EXPECT_EQ(TermDefinition::Common::Cancel(), "Cancel");
}

TEST_F(Texts, ConditionsKindsAndSwitchesHaveWords) {
    Game game;
    const auto contains = [](const std::string& text, const std::string& part) { return text.find(part) != text.npos; };
    std::set<UnlockConditionType> seen;
    const auto check = [&](const auto& rows) {
        for (const auto& row : rows) {
            if (!row.UnlockCondition) continue;
            const std::string text = TermExtensions::Format(*row.UnlockCondition);
            if (const auto* c = dynamic_cast<const UnlockConditionDungeon*>(row.UnlockCondition.get())) {
                EXPECT_TRUE(contains(text, c->DungeonMaster()->DungeonName) && contains(text, std::to_string(c->Count)))
                    << text;
                seen.insert(UnlockConditionType::Dungeon);
            } else if (const auto* c = dynamic_cast<const UnlockConditionExpedition*>(row.UnlockCondition.get())) {
                EXPECT_TRUE(contains(text, c->ExpeditionMaster()->Name) && contains(text, std::to_string(c->Count)))
                    << text;
                seen.insert(UnlockConditionType::Expedition);
            } else {
                EXPECT_EQ(text, TermDefinition::Common::UnlockConditionBuyGold());
                seen.insert(UnlockConditionType::Paid);
            }
        }
    };
    check(game.Masters().Dungeons()), check(game.Masters().Expeditions()), check(game.Masters().Characters());
    EXPECT_EQ(seen.size(), 3u);

    std::set<std::string> words{TermExtensions::Format(EnemyType::None)};  // empty; all others differ
    using enum DungeonClearType;
    for (const auto type : {Clear, SpecialClear, SpecialClearFromCheckpoint, TargetTimeCleared})
        words.insert(TermExtensions::Format(type));
    for (const auto race : {EnemyType::Beast, EnemyType::Inorganic, EnemyType::DemiHuman, EnemyType::Dragon,
                            EnemyType::Slime, EnemyType::Plant, EnemyType::Devil})
        words.insert(TermExtensions::Format(race));
    for (const auto type : {ItemStorageType::Baggage, ItemStorageType::Storehouse})
        words.insert(TermExtensions::FormatItemCountFormat(type));
    EXPECT_EQ(words.size(), 14u);
    EXPECT_EQ(*words.begin(), "");
    EXPECT_EQ(TermExtensions::Format(true, "Dash: {0}"), "Dash: " + TermDefinition::Common::On());
    EXPECT_EQ(TermExtensions::FormatComparisonText("Attack", 5, 5, true), "Attack  5  →  <color=white>5±?</color>");
}

TEST(TextColors, AreReadAndWrittenAsSixDigits) {
    EXPECT_EQ(ToRichText("ice", ToColor("#00e6Ff")), "<color=#00E6FF>ice</color>");
    EXPECT_EQ(ToHex(ColorConstants::SelectedColor), "#529EE2");
    for (const char* text : {"", "#FFF", "00E6FF0", "#00E6FG", "#+0E6FF"})
        EXPECT_THROW(ToColor(text), FormatException) << text;
}

TEST_F(Texts, TimesAreToldInTheirUnits) {
    Game game;
    using namespace TermExtensions;
    using Common = TermDefinition::Common;
    const auto span = [](int64_t seconds) { return TimeSpan::FromSeconds(double(seconds)); };
    EXPECT_EQ(FormatPast(span(86400)), pelmora::Format(Common::Past_DaysFormat(), 1));
    EXPECT_EQ(FormatPast(span(86399)), pelmora::Format(Common::Past_HoursFormat(), 23));
    EXPECT_EQ(FormatPast(span(-3 * 3600)), pelmora::Format(Common::Past_HoursFormat(), 3));
    EXPECT_EQ(FormatPast(span(59)), pelmora::Format(Common::Past_SecondsFormat(), 59));
    EXPECT_EQ(FormatDigital(span(3599)), pelmora::Format(Common::MinutesTimeSpanFormat(), 59, 59));
    EXPECT_EQ(FormatDigital(span(25 * 3600 + 184)), pelmora::Format(Common::HoursTimeSpanFormat(), 25, 3, 4));
    EXPECT_EQ(TermExtensions::Format(span(36 * 3600)), pelmora::Format(Common::DaysTimeSpanFormat(), 1, 12, 0, 0));
    setenv("TZ", "Asia/Tokyo", 1);
    EXPECT_EQ(TermExtensions::Format(*DateTimeParse("2024/03/05 07:08:09")), "2024/3/5 07:08");
    setenv("TZ", "Asia/Taipei", 1);
    EXPECT_EQ(FormatShortened(*DateTimeParse("2024/03/05 07:08:09")), "3/5 06:08");
    EXPECT_EQ(ToUnixTime(*DateTimeParse("1970/01/01 00:00:01 +00:00") + TimeSpan::FromMilliseconds(900)), 1);
    EXPECT_EQ(FormatFraction(12345, 20000), "12,345/20,000");
}

TEST_F(Texts, AbilitiesShowTheirStrengthInDetail) {
    Game game;
    using enum AbilityType;
    using T = TermDefinition::Ability;
    const std::tuple<Ability, std::string, std::string> cases[] = {
        {{BeastKiller, 150}, T::BeastKiller(), T::BeastKiller() + "x1.5"},
        {{DragonKiller, 105}, T::DragonKiller(), T::DragonKiller() + "x1.1"},  // halves go up
        {{NoEffectPoison, 100}, T::PoisonInvalidity(), T::PoisonInvalidity()},
        {{NoEffectPoison, 50}, T::PoisonResistance(), T::PoisonResistance() + "(50%)"},
        {{NoEffectTrap, 100}, T::NoEffectTrap(), T::NoEffectTrap() + "(100%)"},
        {{EvasionUp, 250}, T::EvasionUp(), T::EvasionUp() + "(2.5%)"},
        {{MaxHpUp, 5}, T::MaxHpUp(), T::MaxHpUp() + "(+5)"},
        {{MaxHpUp, 0}, T::MaxHpUp(), T::MaxHpUp() + "()"},
        {{SatietySpeedChange, 100}, T::SatietySpeedDown(), T::SatietySpeedDown()},
        {{SatietySpeedChange, 150}, T::SatietySpeedUp(), T::SatietySpeedUp()},
        {{MagicReflection, 1}, "", ""}};
    for (const auto& [ability, name, detail] : cases) {
        EXPECT_EQ(GetAbilityText(ability, false), name);
        EXPECT_EQ(GetAbilityText(ability, true), detail);
        EXPECT_EQ(Debug_GetAbilityText(&ability, true), detail);
    }
    const Ability none{None, 0};
    EXPECT_EQ(Debug_GetAbilityText(&none, true), "なし");
    EXPECT_EQ(Debug_GetAbilityText(nullptr, true), "");
}

TEST_F(Texts, EveryBonusAbilityIsDescribed) {
    Game game;
    int count = 0;
    for (const auto category : {ItemCategoryType::Weapon, ItemCategoryType::Shield})
        for (const auto& table : game.Masters().GetBonusAbilityLottery(category)->LotteryTables)
            for (const auto& row : table.Items) {
                count++;
                EXPECT_NE(GetAbilityText(row.Ability, true), "") << int32_t(row.Ability.Id);
            }
    EXPECT_GT(count, 10);
}

TEST_F(Texts, ItemsAreDescribedAndCompared) {
    Game game;
    auto sword = game.Make(100, 3);  // strength 3
    EXPECT_EQ(GetDisplayNameWithColor(sword), "<color=#FFFFFF>Rolling Pin +3</color>");
    EXPECT_EQ(GetComparisonText(sword, nullptr, nullptr), "Attack  0  →  <color=#00E6FF>6</color>");
    sword.BonusAbility = BonusAbility{1, Ability{AbilityType::BeastKiller, 150}};
    EXPECT_EQ(GetFontColor(sword), "#00E6FF");
    EXPECT_EQ(GetEffectiveText(*sword.ItemMaster(), &sword),
              "<color=#00E6FF>" + TermDefinition::Ability::BeastKiller() + "x1.5</color>\n");
    EXPECT_EQ(GetEffectiveText(*sword.ItemMaster(), &sword, nullptr, false), "");
    sword.IsCursed = true;
    EXPECT_EQ(GetFontColor(sword), "#BB55FF");
    const auto worn = game.Make(100, 9), bun = game.Make(400, 0), lid = game.Make(200, 2), wornLid = game.Make(200, 4);
    EXPECT_TRUE(GetComparisonText(sword, &worn, nullptr).ends_with("Attack  12  →  <color=#FF0040>6</color>"));
    EXPECT_EQ(GetComparisonText(bun, &worn, nullptr), "");
    EXPECT_EQ(GetComparisonText(lid, &worn, &wornLid),
              Format("Defence  {0}  →  <color=#FF0040>{1}</color>", *wornLid.Defense(), *lid.Defense()));
}

}  // namespace
}  // namespace pelmora
