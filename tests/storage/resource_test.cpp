#include <gtest/gtest.h>
#include <sys/resource.h>
#include <zip.h>

#include <cstring>

#include "engine/asset_bundle.h"
#include "engine/assets.h"
#include "engine/engine.h"
#include "engine/packed.h"
#include "engine/packed_art.h"
#include "engine/templates.h"
#include "spare/cache_manager.h"
#include "spare/remote/resource_loader.h"
#include "storage/audio_components.h"
#include "storage/resource_loader_exception.h"
#include "storage/resource_provider.h"
#include "storage/storage.h"
#include "storage/temporary_folder.h"

namespace pelmora {
namespace {

const std::string kSource = "Assets/ResourcesOfAssetBundleSource/";

void WriteBundle(const std::string& file, const std::vector<std::pair<std::string, std::string>>& assets) {
    zip_t* zip = zip_open(file.c_str(), ZIP_CREATE, nullptr);
    for (const auto& [name, text] : assets)
        zip_file_add(zip, name.c_str(), zip_source_buffer(zip, text.data(), text.size(), 0), 0);
    ASSERT_EQ(zip_close(zip), 0);
}

TEST(Bundles, BringWhatTheyDependOnAndTheLaterOneWins) {
    TemporaryFolder temporary;
    EXPECT_THROW(engine::Assets(temporary.Path), std::runtime_error);
    const auto folder = LocalFolderStorage(temporary.Path).OpenFolder("AssetBundles/Linux");
    const std::string path = temporary.Path + "/AssetBundles/Linux/";
    WriteBundle(path + "Linux", {{"AssetBundleManifest.txt", "pelmora\nextra shared lost\nshared\nlost\n"}});
    WriteBundle(path + "pelmora",
                {{kSource + "Binary/ItemMaster.ItemMaster.bytes", "old"}, {kSource + "a/Text.txt", "text"}});
    WriteBundle(path + "shared", {{"Assets\\ResourcesOfAssetBundleSource\\a\\shared.txt", "shared"}});
    WriteBundle(path + "extra", {{kSource + "binary/itemmaster.itemmaster.json", "new"}});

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

int64_t MostMemory() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss * int64_t(1024);
}

TEST(Bundles, ADamagedOneTakesNoMoreMemoryThanItHolds) {
    const TemporaryFolder temporary;
    const auto storage = std::make_shared<LocalFolderStorage>(temporary.Path);
    WriteBundle(temporary.Path + "/bundle", {{"a.txt", std::string(1000, 'x')}});
    auto bytes = storage->Read("bundle");
    constexpr size_t kSizeInDirectory = 24;
    const uint32_t claimed = 3u << 30;
    std::memcpy(bytes.data() + bytes.find("PK\1\2") + kSizeInDirectory, &claimed, sizeof claimed);
    storage->Write("bundle", bytes);
    const auto before = MostMemory();
    const auto bundle = engine::AssetBundle::LoadFromFile(temporary.Path + "/bundle");
    ASSERT_TRUE(bundle);
    EXPECT_THROW(bundle->Load(0), std::runtime_error);
    EXPECT_LT(MostMemory() - before, 1 << 28);
}

struct Large {
    static inline int made = 0;
    Large() { made++; }
    int32_t value = 0;
};
template <class F>
void Fields(F& f, Large& large) {
    f(large.value);
}

TEST(PackedLists, MakeOnlyWhatThereIs) {
    std::string bytes(4 + 1000, '\0');
    const uint32_t count = 1000;  // but there is room for 250
    std::memcpy(bytes.data(), &count, sizeof count);
    std::vector<Large> list;
    engine::PackReader read(bytes);
    EXPECT_THROW(read(list), std::runtime_error);
    EXPECT_EQ(Large::made, 251);
    std::vector<int32_t> none;
    engine::PackReader(std::string_view(bytes).substr(4, 4))(none);
    EXPECT_TRUE(none.empty());
}

template <class... Values>
std::string Packed(Values... values) {
    engine::PackWriter writer;
    writer(values...);
    return writer.Out;
}

// The game's bundle, and a second one with a picture and a figure on an atlas page of its own, and a sound.
struct AddedBundle : testing::Test {
    AddedBundle() {
        const std::vector<engine::SpriteSheet> sheets{{"textures/moon", {{.name = "moon", .texture = 0}}}};
        engine::PuppetRig owl;
        owl.parts = {"body"};
        owl.parents = {-1};
        for (auto& view : owl.views) view = {{{}}, {{.sprite = {.texture = 0}}}};
        auto& idle = owl.motions.emplace_back();
        idle.name = "idle";
        idle.length = 1;
        WriteBundle(
            file, {{kSource + "Art/Index.bytes", Packed(sheets, std::vector<std::pair<std::string, std::string>>())},
                   {kSource + "Art/Pages/0.png", page},
                   {kSource + "Art/Rigs/owl.bytes", Packed(owl)},
                   {kSource + "Sounds/Index.bytes", Packed(std::vector<engine::AudioClip>{{"Sounds/owl", 6000, 600}})},
                   {kSource + "Sounds/owl.ogg", "hoot"}});
    }
    TemporaryFolder temporary;
    const std::string file = LocalFolderStorage(temporary.Path).BasePath() + "/night";
    const std::string page = engine::Bitmap{16, 16, std::vector<uint8_t>(16 * 16 * 4, 255)}.ToPng();
    engine::Engine engine{{.assetFolder = BINARY_DIR "/assets", .viewFolder = temporary.Path}};
};

TEST_F(AddedBundle, BringsItsPicturesFiguresAndSoundsAndLeavesTheOthers) {
    auto& assets = engine.Assets();
    const std::string firstPage = assets.Page(0);
    EXPECT_FALSE(LoadTexture2D("moon"));
    EXPECT_FALSE(assets.Clip("Sounds/owl"));
    EXPECT_FALSE(assets.Rig("owl"));
    AddAssetBundleAsync(assets, LocalAssetBundleLoader(file)).Result();
    ASSERT_TRUE(LoadTexture2D("moon"));
    EXPECT_TRUE(assets.Page(LoadTexture2D("moon")->texture) == page);
    ASSERT_TRUE(assets.Rig("owl"));
    for (const auto& view : assets.Rig("owl")->views)
        EXPECT_TRUE(assets.Page(view.pieces.at(0).sprite.texture) == page);
    EXPECT_TRUE(assets.Page(0) == firstPage);
    BraskResourcesResourceProvider shipped("Textures/");
    EXPECT_EQ(shipped.LoadAsync<engine::Sprite>("moon").Result(), LoadTexture2D("moon"));
    EXPECT_TRUE(shipped.LoadAsync<engine::AudioClip>("moon").IsFaulted());  // it is there, but no sound
    EXPECT_FALSE(shipped.LoadAsync<engine::Sprite>("sun"));
    EXPECT_TRUE(assets.Clip("Sounds/owl") && assets.Clip("Sounds/Musics/dungeon_ice") &&
                assets.Sprite("items/bread_00"));

    LocalFolderStorage(temporary.Path).Write("night", "no bundle");
    EXPECT_THROW(AddAssetBundleAsync(assets, LocalAssetBundleLoader(file)).Result(), ResourceLoaderException);
}

TEST_F(AddedBundle, APackageTakesAssetsOutOfIt) {
    const AssetBundleResourcePackage package(LocalAssetBundleLoader(file));
    EXPECT_EQ(std::any_cast<std::string>(package.LoadAsync("Owl", AssetKind::Sound).Result()), "hoot");
    EXPECT_EQ(
        std::any_cast<BitmapRef>(package.LoadAsync(kSource + "Art/Pages/0.png", AssetKind::Picture).Result())->width,
        16);
    EXPECT_FALSE(package.LoadAsync("owl", AssetKind::Picture).Result().has_value());
    EXPECT_TRUE(package.LoadAsync("", AssetKind::Bytes).Result().has_value());
    EXPECT_EQ(package.LoadAllAsync(AssetKind::Bytes).Result().size(), 3u);

    const AssetBundleResourcePackage bytes(BytesLoader{{}, [] { return FromResult(std::string("plain")); }});
    EXPECT_EQ(std::any_cast<std::string>(bytes.LoadAsync("owl", AssetKind::Sound).Result()), "plain");
    EXPECT_THROW(bytes.LoadAllAsync(AssetKind::Sound).Result(), std::bad_any_cast);
}

TEST_F(AddedBundle, ATemplateSetsUpItsOwnSounds) {
    AddAssetBundleAsync(engine.Assets(), LocalAssetBundleLoader(file)).Result();
    LocalFolderStorage(temporary.Path).Write("Night.xml", R"(<group with="audio-controller" root="Sounds">
        <group name="call" with="play-list" category="se">
          <group with="track" clip="owl" volume="0.5" loops="2"/><group with="track" clip="owl" interval="1"/>
        </group></group>)");
    AddAudioElementKinds(engine.Templates());
    auto& night = engine.Templates().Create("Night", engine.Canvas());
    engine.Tick();
    std::vector<std::pair<float, int>> heard;
    const auto listener =
        engine.SoundBegan.Subscribe([&](const auto& sound) { heard.emplace_back(sound->volume, sound->times); });
    const auto list = engine::Part<PlayListComponent>(night, "call").ToPlayList();
    EXPECT_TRUE(*list == (PlayList{"call", AudioCategories::SoundEffect}));
    night.GetComponent<AudioController>()->AudioEngine()->Play(list);
    for (int i = 0; i < 60; i++) engine.Tick();
    EXPECT_EQ(heard.size(), 1u);
    for (int i = 0; i < 30; i++) engine.Tick();
    EXPECT_EQ(heard, (std::vector<std::pair<float, int>>{{.5f, 2}, {1, 1}}));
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

TEST(Providers, AFilterMayReplaceALoadThatFails) {
    struct Fallback final : FilterResourceProvider {
        using FilterResourceProvider::FilterResourceProvider;
        Task<AssetList> OnLoading(std::string path, Task<AssetList> loading) override {
            co_await loading.NoThrow();
            co_return loading.IsFaulted() ? AssetList{std::make_shared<std::string>("no " + path)} : loading.Result();
        }
    };
    const TaskSource<AssetList> inner;
    Fallback provider(std::make_shared<Answers>("a", inner.Task()));
    const auto load = provider.LoadAsync<std::string>("a");
    inner.TrySetException(std::make_exception_ptr(std::runtime_error("damaged")));
    EXPECT_EQ(*load.Result(), "no a");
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
