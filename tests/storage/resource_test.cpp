#include <gtest/gtest.h>
#include <zip.h>

#include "engine/assets.h"
#include "engine/engine.h"
#include "storage/cache_manager.h"
#include "storage/resource_provider.h"
#include "storage/storage.h"
#include "storage/temporary_folder.h"

namespace pelmora {
namespace {

void WriteBundle(const std::string& file, const std::vector<std::pair<std::string, std::string>>& assets) {
    zip_t* zip = zip_open(file.c_str(), ZIP_CREATE, nullptr);
    for (const auto& [name, text] : assets)
        zip_file_add(zip, name.c_str(), zip_source_buffer(zip, text.data(), text.size(), 0), 0);
    ASSERT_EQ(zip_close(zip), 0);
}

TEST(Bundles, BringWhatTheyDependOnAndTheLaterOneWins) {
    TemporaryFolder temporary;
    const auto folder = LocalFolderStorage(temporary.Path).OpenFolder("AssetBundles/Linux");
    const std::string path = temporary.Path + "/AssetBundles/Linux/", source = "Assets/ResourcesOfAssetBundleSource/";
    WriteBundle(path + "Linux", {{"AssetBundleManifest.txt", "pelmora\nextra shared lost\nshared\nlost\n"}});
    WriteBundle(path + "pelmora",
                {{source + "Binary/ItemMaster.ItemMaster.bytes", "old"}, {source + "a/Text.txt", "text"}});
    WriteBundle(path + "shared", {{source + "a/shared.txt", "shared"}});
    WriteBundle(path + "extra", {{source + "binary/itemmaster.itemmaster.json", "new"}});

    engine::Engine engine{{.assetFolder = temporary.Path}};
    AssetBundleResourceProvider binary("Binary");
    const auto item = [&] { return *binary.LoadAsync<std::string>("ItemMaster.ItemMaster").Result(); };
    EXPECT_EQ(item(), "old");
    EXPECT_FALSE(binary.LoadAsync<std::string>("a/text"));

    const auto add = [&](const char* name) -> std::string {
        try {
            engine.Assets().Add(name);
            return "";
        } catch (const std::exception& e) {
            return e.what();
        }
    };
    EXPECT_EQ(add("extra"), "Failed downloading bundle lost from " + path + "lost: No such file or directory");
    folder->Write("lost", "no zip file");
    EXPECT_EQ(add("extra"), "lost is not a valid asset bundle.");
    EXPECT_EQ(item(), "old");
    folder->Copy("shared", "lost", true);
    EXPECT_EQ(add("extra"), "");
    EXPECT_EQ(item(), "new");
    EXPECT_TRUE(engine.Assets().Contains("a/shared"));
}

struct Answers : IResourceProvider {
    explicit Answers(std::string known, Task<AssetList> answer)
        : _known(std::move(known)), _answer(std::move(answer)) {}
    Task<AssetList> Load(const std::string& path, AssetKind) override {
        return path == _known ? _answer : Task<AssetList>();
    }
    std::string _known;
    Task<AssetList> _answer;
};

TEST(Providers, AGroupTakesTheFirstAnswerEvenAnEmptyOne) {
    const auto text = std::make_shared<std::string>("second");
    ResourceProviderGroup group({std::make_shared<Answers>("a", FromResult(AssetList{})),
                                 std::make_shared<Answers>("a", FromResult(AssetList{text})),
                                 std::make_shared<Answers>("b", FromResult(AssetList{text}))});
    EXPECT_EQ(group.LoadAsync<std::string>("a").Result(), nullptr);
    EXPECT_EQ(group.LoadAsync<std::string>("b").Result(), text);
    EXPECT_FALSE(group.LoadAsync<std::string>("c"));
    EXPECT_FALSE(DebugResourceProvider(std::make_shared<ResourceProviderGroup>(group)).LoadAsync<std::string>("c"));
    EXPECT_EQ(
        DebugResourceProvider(std::make_shared<ResourceProviderGroup>(group)).LoadAsync<std::string>("b").Result(),
        text);
}

struct Row {
    int Id;
    std::string Name;
};

TEST(Cache, HoldsOneVersionAndTheNewestRequestCounts) {
    std::vector<std::pair<std::string, TaskSource<std::vector<Row>>>> loads;
    CacheManager<Row> cache([&](std::string version, CancellationToken) {
        return loads.emplace_back(version, TaskSource<std::vector<Row>>()).second.Task();
    });
    EXPECT_EQ(cache.GetItem(1), nullptr);
    const auto first = cache.Load(""), same = cache.Load("");
    ASSERT_EQ(loads.size(), 1u);
    loads[0].second.TrySetResult(std::vector<Row>{{1, "one"}, {1, "other"}});
    EXPECT_TRUE(first.IsCompleted() && same.IsCompleted());
    EXPECT_EQ(cache.GetItem(1)->Name, "one");

    const auto old = cache.Load("2"), fresh = cache.Load("3");
    EXPECT_EQ(cache.GetItem(1)->Name, "one") << "until the new table is there";
    loads[1].second.TrySetResult(std::vector<Row>{{1, "superseded"}});
    EXPECT_TRUE(old.IsFaulted());
    const auto shared = cache.Load("3");
    EXPECT_EQ(loads.size(), 3u) << "the failure of the old load has not forgotten the new one";
    loads[2].second.TrySetException(std::make_exception_ptr(std::runtime_error("damaged")));
    EXPECT_TRUE(fresh.IsFaulted() && shared.IsFaulted());
    EXPECT_EQ(cache.GetItem(1)->Name, "one");
    const auto again = cache.Load("3");
    loads[3].second.TrySetResult(std::vector<Row>{{2, "two"}});
    EXPECT_EQ(cache.GetItem(1), nullptr);
    EXPECT_EQ(cache.GetItem(2)->Name, "two");
}

}  // namespace
}  // namespace pelmora
