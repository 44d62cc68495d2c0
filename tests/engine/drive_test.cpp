#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdio>
#include <fstream>

#include "storage/temporary_folder.h"

namespace {

// Runs a script with the real program; gives its exit code and all that it said.
std::pair<int, std::string> Drive(const std::string& script) {
    const pelmora::TemporaryFolder folder;
    const std::string file = folder.Path + "/script.drive";
    std::ofstream(file) << script;
    FILE* run = popen((BINARY_DIR "/bin/demo " + file + " 2>&1").c_str(), "r");
    std::string said;
    for (char part[512]; std::fgets(part, sizeof part, run);) said += part;
    return {WEXITSTATUS(pclose(run)), said};
}

TEST(Drive, SaysWhatIsWrongWithALineAndWhatWasOnScreenInstead) {
    const std::pair<const char*, const char*> cases[] = {
        {"\n# nothing\njump 3", "script.drive:3: there is no command jump"},
        {"tap", "script.drive:1: it is written: tap X Y | \"text or part name\""},
        {"wait soon", "\"soon\" is no number"},
        {"see \"half", "a quotation mark is missing"},
        {"key Q7", "there is no key or button Q7"},
        {"wait 30\nsee \"Dragons\"", "there is no \"Dragons\"; on screen: "},
        {"wait 30\nnot-see Settings", "there is \"Settings\"; on screen: "},
        {"wait-for Dragons 40", "\"Dragons\" has not come in 40 ticks; on screen: "},
        {"wait 30\ntap Dragons", "there is nothing called \"Dragons\" to tap; on screen: "},
        {"wait 1\nseed 4", "script.drive:2: the game has begun"},
        {"map", "no floor is being played"},
        {"floor 2 1 7 oven", "\"oven\" is no state and no seed"},
        {"floor 99 1 7 7", "there is no dungeon 99"},
        {"wait 30\npad LB\nsee Settings", "script.drive:3: the game has ended itself"},
    };
    for (const auto& [script, message] : cases) {
        const auto [code, said] = Drive(script);
        EXPECT_EQ(code, 1) << script;
        EXPECT_NE(said.find(message), std::string::npos) << script << "\nsays: " << said;
    }
}

TEST(Drive, PrintsFloorsWithTheirThings) {
    const auto [code, said] = Drive("floor 1 2 7 20\nfloor 1 2 7 00112233445566778899aabbccddeeff");
    EXPECT_EQ(code, 0);
    for (const char* part :
         {"########.......##~~~.~~~####\n####..##.......##~~~~~~~####\n####..++.......++",
          "\nstairs 14 21\nplayer 12 5\nenemy 5 10 20\n", "\nitem 400 10 11 0\n", "\ntips 4004 12 17\n", "\nstate "})
        EXPECT_NE(said.find(part), std::string::npos) << part << "\nis not in\n" << said;
}

}  // namespace
