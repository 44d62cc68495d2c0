// Plays one drama without the rest of the game: no pages, no progress, nothing is saved.
#include <filesystem>
#include <iostream>

#include "base/serializer.h"
#include "drama/drama_manager.h"
#include "drama/views.h"
#include "engine/real_time.h"
#include "engine/sight.h"
#include "engine/templates.h"
#include "masterdata/drama.h"
#include "masterdata/master_repository.h"
#include "tasks/errors.h"
#include "ui/element_kinds.h"

namespace {

using namespace pelmora;

constexpr const char* kUsage = R"(preview [--window] [--release] [--language en|zht] [CATEGORY ID [CHARACTER]]
preview [--window] -      reads three lines: the title, a libretto and the drama settings, both as JSON
Without a window it taps through the drama, takes the first choices and prints what is on the screen.
)";

struct Options {
    bool HasWindow = false, IsFromInput = false;
    std::string Selection = "Debug", Language;
    int32_t Numbers[3] = {int32_t(DramaCategory::Debug), 1, 0};  // category, drama, character (0: none)
};

Options ReadOptions(const std::vector<std::string>& words) {
    Options options;
    for (size_t i = 0, numbers = 0; i < words.size(); i++) {
        if (words[i] == "--window")
            options.HasWindow = true;
        else if (words[i] == "--release")
            options.Selection = "Release";
        else if (words[i] == "--language" && i + 1 < words.size())
            options.Language = words[++i];
        else if (words[i] == "-")
            options.IsFromInput = true;
        else if (numbers < 3 && std::isdigit(uint8_t(words[i][0])))
            options.Numbers[numbers++] = std::stoi(words[i]);
        else
            throw std::invalid_argument(kUsage);
    }
    return options;
}

struct Script {
    std::string Title;
    DramaLibretto Libretto;
    GameSettingMasterDrama Settings;
};

// Unlike the game, it does not fall back to the libretto for all characters.
Script ReadFromTables(engine::Assets& assets, const Options& options) {
    const auto masters = MasterRepository::Load(JsonSerializerFactory(), [&](const std::string& name) {
        const auto folder = "Json/" + options.Selection + "/";
        auto own = assets.Bytes(folder + options.Language + "/" + name);
        return own ? own : assets.Bytes(folder + name);
    });
    const auto [category, id, character] = options.Numbers;
    if (const auto* group = masters->GetDrama(category))
        for (const auto& drama : group->Dramas)
            for (const auto& libretto : drama.Librettos)
                if (drama.Id == id && libretto.CharacterMasterId.value_or(0) == character)
                    return {drama.Title, libretto, *masters->DramaSettingMaster()};
    throw std::invalid_argument(Format("category {0} has no drama {1} for character {2}", category, id, character));
}

std::optional<Script> ReadFromInput() {
    std::string title, libretto, settings;
    for (auto* line : {&title, &libretto, &settings}) std::getline(std::cin, *line);
    if (libretto.empty()) return {};
    return Script{title, DeserializeFromBytes<DramaLibretto>(JsonSerializerFactory(), libretto).value(),
                  DeserializeFromBytes<GameSettingMasterDrama>(JsonSerializerFactory(), settings).value()};
}

void TapThrough(engine::Engine& engine, const Task<>& play) {
    std::string printed;
    for (;;) {
        for (int i = 0; i < 10 * kTicksPerSecond && !play.IsCompleted(); i++) engine.Tick();
        if (play.IsCompleted()) return;
        std::string seen;
        for (const auto& text : engine::SeenTexts(engine)) seen += text.Words + "\n";
        if (std::exchange(printed, seen) != seen) std::cout << seen << "\n";
        const auto& view = engine.FindFirst<SceneView>()->Object();
        const auto* choice = view.FindDeep("elements")->GetComponentInChildren<CommonButton>();
        (choice ? choice->UIButton() : view.FindDeep("tap")->GetComponent<engine::Button>())->Press();
    }
}

}  // namespace

int main(int count, char** words) try {
    const auto options = ReadOptions({words + 1, words + count});
    const auto assets = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "share/pelmora";
    engine::Engine engine({.assetFolder = assets, .viewFolder = assets / "views", .hasWindow = options.HasWindow});
    AddElementKinds(engine.Templates());
    engine.Templates().FindText = [](std::string_view key) { return std::string(key); };  // only the hidden skip button
    if (options.Language == "zht") engine.Fonts().Face = engine::FontFace::TraditionalChinese;

    const auto script = options.IsFromInput ? ReadFromInput() : ReadFromTables(engine.Assets(), options);
    if (!script) return 0;
    int code = 0;
    const auto errors = engine.UnhandledException().Subscribe([&](const std::exception_ptr& error) {
        std::cerr << ToStringRecursive(error);
        code = 1;
    });
    AudioPlayer audio(AssetManager().Sounds());
    DramaLauncher launcher({}, audio, engine.Canvas());
    const auto play = launcher.Show(script->Libretto, script->Title, script->Settings, false, {});
    play.FireAndForget();
    if (options.HasWindow)
        engine::RunInRealTime(engine, [&] { return engine.Tick(), !play.IsCompleted(); });
    else
        TapThrough(engine, play);
    return code;
} catch (const JsonDeserializerException& error) {
    std::cerr << error.what() << "\n" << error.Diagnostics.ToString() << "\n";
    return 1;
} catch (const std::exception& error) {
    std::cerr << error.what() << "\n";
    return 1;
}
