#include "storage/storage.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <csignal>

#include <filesystem>
#include <fstream>

#include "storage/temporary_folder.h"

// In place of the system's: some network shares refuse to flush a folder.
static bool areFoldersRefused = false;
extern "C" int fsync(int file) {
    struct stat about;
    if (areFoldersRefused && fstat(file, &about) == 0 && S_ISDIR(about.st_mode)) return errno = EINVAL, -1;
    return int(syscall(SYS_fsync, file));
}

namespace pelmora {
namespace {

TEST(Storage, KeepsFilesInFolders) {
    TemporaryFolder temporary;
    const auto root = std::make_shared<LocalFolderStorage>(temporary.Path + "/new/data");
    const auto options = root->OpenFolder("a/b");
    options->Write("one", "1");
    options->Write("two", "2");
    options->OpenFolder("inner")->Write("three", "3");

    auto files = options->GetFiles();
    std::sort(files.begin(), files.end());
    EXPECT_EQ(files,
              (std::vector<std::string>{temporary.Path + "/new/data/a/b/one", temporary.Path + "/new/data/a/b/two"}));
    EXPECT_TRUE(options->Exists(files[0])) << "a full path addresses the same file";

    root->Move("a/b", "a/c");
    root->Copy("a/c/one", "a/c/two", true);
    EXPECT_EQ(root->Read("a/c/two"), "1");
    EXPECT_ANY_THROW(root->Copy("a/c/one", "a/c/two", false));
    EXPECT_ANY_THROW(root->Move("a/c/one", "a/c/two")) << "nothing is replaced unasked";
    EXPECT_EQ(root->Read("a/c/one"), "1");

    const auto moved = root->OpenFolder("a/c");
    DeleteAll(*moved);
    EXPECT_TRUE(moved->GetFiles().empty());
    EXPECT_EQ(moved->Read("inner/three"), "3");
    root->Delete("a");
    root->Delete("a");
    EXPECT_FALSE(root->Exists("a"));
    try {
        root->Move("gone", "anywhere");
        FAIL();
    } catch (const FileNotFoundException& e) {
        EXPECT_EQ(e.what(), temporary.Path + "/new/data/gone");
    }
}

TEST(Storage, AFailedWriteLeavesTheOldContent) {
    TemporaryFolder temporary;
    LocalFolderStorage storage(temporary.Path);
    storage.Write("save", "old");
    std::filesystem::create_directory(temporary.Path + "/save.tmp");  // so that the new content has no place
    EXPECT_ANY_THROW(storage.Write("save", "new"));
    EXPECT_EQ(storage.Read("save"), "old");
}

TEST(Storage, AShortWriteFailsAndLeavesTheOldContent) {
    TemporaryFolder temporary;
    LocalFolderStorage storage(temporary.Path);
    storage.Write("save", "old");
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit tight{100, usual.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &tight);
    EXPECT_THROW(storage.Write("save", std::string(200, 'x')), std::system_error);
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_EQ(storage.Read("save"), "old");
    EXPECT_EQ(storage.GetFiles().size(), 1u) << "the part that was written takes room";
}

TEST(Storage, WritesWhereFoldersCannotBeFlushed) {
    TemporaryFolder temporary;
    LocalFolderStorage storage(temporary.Path);
    areFoldersRefused = true;
    EXPECT_NO_THROW(storage.Write("save", "new"));
    areFoldersRefused = false;
    EXPECT_EQ(storage.Read("save"), "new");
}

TEST(Storage, AFolderThatCannotBeMadeIsEmptyUntilItCan) {
    TemporaryFolder temporary;
    LocalFolderStorage root(temporary.Path);
    root.Write("obstacle", "");
    const auto folder = root.OpenFolder("obstacle/data");
    EXPECT_FALSE(folder->Exists("save"));
    EXPECT_TRUE(folder->GetFiles().empty());
    EXPECT_THROW(folder->Write("save", "new"), std::system_error);
    root.Delete("obstacle");
    folder->Write("save", "new");
    EXPECT_EQ(folder->Read("save"), "new");
}

TEST(Storage, ReadsTextsInTheEncodingThatTheyName) {
    TemporaryFolder temporary;
    const auto storage = std::make_shared<LocalFolderStorage>(temporary.Path);
    using namespace std::literals;
    for (const auto& [bytes, text] : {std::pair("パン"sv, "パン"sv),
                                      {"\xEF\xBB\xBFパン"sv, "パン"sv},
                                      {"\xFF\xFE\xD1\x30\xF3\x30"sv, "パン"sv},
                                      {"\xFE\xFF\x30\xD1\x30\xF3"sv, "パン"sv},
                                      {"\xFF\xFE\0\0\xD1\x30\0\0\xF3\x30\0\0"sv, "パン"sv},
                                      {"+/v8AAA="sv, "+/v8AAA="sv},  // as Base64 may begin
                                      {""sv, ""sv}}) {
        storage->Write("text", bytes);
        EXPECT_EQ(ReadString(*storage, "text"), text);
    }
    EXPECT_EQ(ReadString(*storage, "missing"), std::nullopt);

    LocalFolderKeyValueStorage settings(storage);
    EXPECT_EQ(settings.Read("config"), std::nullopt);
    settings.Write("config", "");
    EXPECT_EQ(settings.Read("config"), "") << "empty is not missing";
    EXPECT_TRUE(storage->Exists("config.dat"));
}

}  // namespace
}  // namespace pelmora
