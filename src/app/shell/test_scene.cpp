#include "app/shell/test_scene.h"

#include <optional>

#include "engine/puppet.h"
#include "engine/scroll.h"
#include "engine/templates.h"

namespace pelmora {

namespace {

constexpr std::string_view kLanguages[] = {"ja", "en", "zht"};
struct Row {
    std::string_view name, texts[3];
};
constexpr Row kTexts[] = {
    {"Title", {"舞台げいこ", "Dress Rehearsal", "舞台彩排"}},
    {"Hello", {"ようこそ、かまどの丘へ。", "Welcome to Oven Hill.", "歡迎來到爐灶之丘。"}},
    {"Bread", {"丸パン", "Round loaf", "圓麵包"}},
    {"Things", {"道具", "Items", "道具"}},
    {"Settings", {"設定", "Settings", "設定"}},
    {"Music", {"音楽", "Music", "音樂"}},
    {"Lamp", {"あかり", "Lamplight", "燈火"}},
    {"Name", {"名前を入力", "Your name", "輸入名字"}},
    {"Language", {"English", "繁體中文", "日本語"}},
    {"Close", {"閉じる", "Close", "關閉"}},
    {"Chosen", {"えらんだ品", "You chose", "你選擇了"}},
};

}  // namespace

TestScene::TestScene(engine::Engine& engine) : _engine(engine) {
    _engine.Templates().FindText = [this](std::string_view name) -> std::optional<std::string> {
        for (const auto& row : kTexts)
            if (row.name == name) return std::string(row.texts[_language]);
        return {};
    };
    auto& stage = _engine.World().AddChild("Stage");
    stage.AddChild("Camera").AddComponent<engine::Camera>();
    auto& hero = stage.AddChild("Hero");
    hero.SetPosition({0, 455});
    hero.SetLocalScale({2, 2});
    auto& puppet = hero.AddComponent<engine::Puppet>(_engine.Assets().Rig("rusk"));
    puppet.Play("walk");
}

bool TestScene::SetLanguage(std::string_view code) {
    const auto found = std::find(std::begin(kLanguages), std::end(kLanguages), code);
    if (found == std::end(kLanguages)) return false;
    _language = int(found - std::begin(kLanguages));
    _engine.Fonts().Face = code == "zht" ? engine::FontFace::TraditionalChinese : engine::FontFace::Japanese;
    Open();
    return true;
}

void TestScene::Open() {
    if (_view) _view->Destroy();
    _view = _engine.Templates().Create("TestScene", _engine.Canvas());
    const auto text = [this](std::string_view name) { return *_engine.Templates().FindText(name); };
    auto& rows = *_view->FindDeep("rows");
    for (int i = 1; i <= 30; i++) {
        auto& row = _engine.Templates().Create("ItemRow", rows);
        const auto name = text("Bread") + " " + std::to_string(i);
        row.FindDeep("name")->GetComponent<engine::Text>()->SetText(name);
        row.FindDeep("price")->GetComponent<engine::Text>()->SetText(std::to_string(i * 10) + "G");
        // The subscription lives in the button that it listens to, so it needs no owner.
        static_cast<void>(row.GetComponent<engine::Button>()->Clicked());
    }
}

}  // namespace pelmora
