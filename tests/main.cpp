// Runs the tests of a folder, from wherever it is started. They name files from the top folder on, so that only this
// file holds a path of the checkout and all others come from the cache of what was compiled before.
#include <gtest/gtest.h>

#include <filesystem>

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    std::filesystem::current_path(TOP);
    return RUN_ALL_TESTS();
}
