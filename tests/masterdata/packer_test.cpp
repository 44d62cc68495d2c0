#include <gmock/gmock.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace {

namespace fs = std::filesystem;

// Packs the real tables after one change in one of them, and gives what the packer says.
std::string PackWith(const std::string& table, const std::string& from, const std::string& to) {
    // Relative, since the checkout may lie in a folder whose name the shell would split.
    const fs::path folder = fs::relative(testing::TempDir()) / "pelmora_content";
    fs::remove_all(folder);
    fs::create_directories(folder);
    fs::copy(SOURCE_DIR "/content/tables", folder / "tables");
    fs::copy(SOURCE_DIR "/content/dramas", folder / "dramas");
    fs::create_directories(folder / "art/actors");
    fs::copy(SOURCE_DIR "/content/art/cast.md", folder / "art");
    fs::copy(SOURCE_DIR "/content/art/actors/cast.json", folder / "art/actors");
    for (const char* things : {"items", "equipment", "expeditions"})
        fs::copy(std::string(SOURCE_DIR "/content/art/") + things, folder / "art" / things);
    std::stringstream text;
    text << std::ifstream(folder / "tables" / table).rdbuf();
    std::string content = text.str();
    const auto at = content.find(from);
    if (at == content.npos) return "the test looks for " + from;
    content.replace(at, from.size(), to);
    std::ofstream(folder / "tables" / table) << content;

    const std::string command = std::string(BINARY_DIR "/bin/pack ") + folder.string() + " " + folder.string() +
                                "/assets " + folder.string() + "/cache 2>&1";
    FILE* pipe = popen(command.c_str(), "r");
    std::string said;
    for (int c; (c = std::fgetc(pipe)) != EOF;) said += char(c);
    const bool failed = pclose(pipe) != 0;
    fs::remove_all(folder);
    return failed ? said : "nothing is wrong";
}

TEST(Packer, TellsEachFaultInOneLineWithItsPlace) {
    const std::tuple<const char*, const char*, const char*, const char*> cases[] = {
        {"floor_item.json", "\"item_id\": 100", "\"item_id\": 99", "floor_item 1, item_id: there is no item: 99\n"},
        {"floor_item.json", "\"item_id\": 100, ", "", "floor_item 1, item_id: is missing\n"},
        {"floor.json", "\"setting_id\": 1", "\"setting_id\": 99999",
         "dungeon 1, floor_count: floor 1 has no row or no setting\n"},
        {"character.json", ", \"unlock_condition\": {\"discriminator\": 3, \"product_master_id\": 1}", "",
         "product 1, id: must be what one thing, and only one, is bought by\n"},
        {"item.json", ", \"zht\": \"擀麵棍\"", "", "item 100, name: has no text in zht\n"},
        {"enemy.json", "\"en\": \"Dough Slime\", ", "", "enemy 1, name: has no text in en\n"},
        {"floor_enemy.json", "\"probability\": 45", "\"probability\": -45",
         "floor_enemy 1, probability: is below 0: -45\n"},
        {"item.json", "\"rank\": 1", "\"rank\": \"one\"", "item 100, rank: is no whole number: \"one\"\n"},
        {"item.json", "\"rank\": 1", "\"rnak\": 1", "item 100, rnak: is no field of this record\n"},
        {"trap.json", "\"skill\": {\"id\": 1200", "\"skill\": {\"id\": 1206",
         "trap 100, skill.id: has no such value: 1206\n"},
        {"shop.json", "\"discriminator\": 0", "\"discriminator\": 7", "shop 1, discriminator: has no such value: 7\n"},
        {"term_definition.json", "\"en\": \"Cancel\"", "\"en\": \"I would rather not do this now\"",
         "term_definition Common.Cancel, display_term: too long for a key in en: I would rather not do this now\n"},
        {"term_definition.json", "\"key\": \"Common.Back\"", "\"key\": \"Common.Cancel\"",
         "term_definition Common.Cancel: there are two of them\n"},
        {"fixed_floor.json", "[10, 4, 400]", "[10, 4, 409]",
         "fixed_floor 101, item_data: there is no item: [10,4,409]\n"},
        {"fixed_floor.json", "....@....", ".........",
         "fixed_floor 101, map_data: needs one start @ and one stairs >\n"},
        {"player_exp.json", "\"exp\": 23", "\"exp\": 7",
         "player_exp 3, exp: levels must come one after another, each later than the one before\n"},
        {"../dramas/boss-27.json", "\"face\": \"puzzle\"", "\"face\": \"puzzled\"",
         "boss-27.json:3: face has no such value: puzzled\n"},
        {"../dramas/boss-27.json", "\"who\": \"Pinch\"", "\"who\": \"Punch\"",
         "boss-27.json:9: there is nobody called Punch\n"},
        {"../dramas/trophy-1.json", "\"portrait\": \"wick\"", "\"portrait\": \"hat\"",
         "trophy-1.json:20: Lord Grumbelly has no portrait hat\n"},
        {"../dramas/help-8000.json", "\"to\": \"window\"", "\"to\": \"door\"",
         "help-8000.json:5: there is no section door\n"},
        {"../dramas/help-8000.json", "\"The landlady. ",
         "\"The landlady, and this will take me a while to explain, so sit "
         "down, have one of these crackers and listen to me until the sun comes up again. ",
         "help-8000.json:4: too long for a speech in en: "},
        {"../art/actors/cast.json", "\"1\": \"dough_slime\",", "",
         "enemy 1, image_id: art/actors/cast.json has no 1\n"},
        {"enemy.json", "\"image_id\": 1,", "\"image_id\": 35,",
         "enemy 1, image_id: has a meaning that does not fit: see masterdata/enemy_picture.cpp\n"},
        {"enemy.json", "\"abilities\": [{\"id\": 4034, \"value\": 100}], ", "",
         "enemy 14, abilities: must refuse feed (4034), for it never comes home\n"},
        {"item.json", "\"max_usage_count\": 12", "\"max_usage_count\": 200000",
         "item 300, max_usage_count: must be 100000 at most, or no save can hold it: 200000\n"},
        {"gift.json", "\"item_master_id\": 500", "\"item_master_id\": 300, \"value\": 200000",
         "gift 1, items: must be 100000 at most, or no save can hold it: 200000\n"},
        {"item.json", "\"skill\": {\"id\": 1100", "\"skill\": {\"id\": 1310", "item 500, skill.id: is for no item\n"},
        {"item.json", "\"strength\": 3,", "\"strength\": 3, \"image_id\": 99,",
         "item 100, image_id: there is no art/items/sword_99.svg\n"},
        {"expedition.json", "\"image_id\": 1", "\"image_id\": 9",
         "expedition 1, image_id: there is no art/expeditions/00009.svg\n"},
        {"item.json", "大きなパン", "おおきなパン", "item 401, name: writes おおきな, which is 大きな here\n"},
        {"../dramas/boss-27.json", "お待ち", "おまち", "boss-27.json:2: writes おまち, which is お待ち here\n"},
        {"drama.json", "\"id\": 8000", "\"id\": 8009", "help-8009.json: nobody has written this scene\n"},
    };
    for (const auto& [table, from, to, said] : cases) EXPECT_THAT(PackWith(table, from, to), testing::StartsWith(said));
}

}  // namespace
