#include "app/shell/test_scene.h"

#include <algorithm>

#include "engine/device.h"
#include "engine/puppet.h"
#include "engine/selectable.h"
#include "engine/templates.h"

namespace pelmora {

using engine::Button;
using engine::Part;
using engine::Text;

namespace {

constexpr std::string_view kLanguages[] = {"ja", "en", "zht"};
struct Row {
    std::string_view name, texts[3];
};
constexpr Row kTexts[] = {
    {"Title", {"舞台げいこ", "Dress Rehearsal", "舞台彩排"}},
    {"Loaf", {"丸パン", "Round loaf", "圓麵包"}},
    {"Things", {"道具", "Items", "道具"}},
    {"Settings", {"設定", "Settings", "設定"}},
    {"Music", {"音楽", "Music", "音樂"}},
    {"Lamp", {"あかり", "Lamplight", "燈火"}},
    {"Name", {"名前を入力", "Your name", "輸入名字"}},
    {"Language", {"English", "繁體中文", "日本語"}},
    {"Close", {"閉じる", "Close", "關閉"}},
    {"Choose", {"品物をえらんでください", "Choose something", "請選擇物品"}},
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
    auto& scenery = stage.AddChild("Scenery").AddComponent<engine::SpriteRenderer>();
    scenery.Picture = _engine.Assets().Sprite("backgrounds/stage");
    scenery.SortingLayer = "Background";
    auto& hero = stage.AddChild("Hero");
    hero.SetPosition({0, 275});
    hero.SetLocalScale({1.75f, 1.75f});
    hero.AddComponent<engine::Puppet>(_engine.Assets().Rig("actors/rusk")).Play("walk");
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
    _subscriptions.Clear();
    auto& view = _engine.Templates().Create("TestScene", _engine.Canvas());
    _view = view;
    auto& status = Part<Text>(view, "status");
    for (int i = 1; i <= 30; i++) {
        auto& row = _engine.Templates().Create("ItemRow", *view.FindDeep("rows"));
        const auto name = Part<Text>(view, "loaf").GetText() + " " + std::to_string(i);
        Part<engine::Image>(row, "icon").Picture = _engine.Assets().Sprite("items/bread_00");
        Part<Text>(row, "name").SetText(name);
        Part<Text>(row, "end").SetText(std::to_string(i * 10) + "G");
        _subscriptions += row.GetComponent<Button>()->Clicked().Subscribe([&status, name] { status.SetText(name); });
    }
    _subscriptions += Part<engine::Toggle>(view, "things").ValueChanged().Subscribe([&view](bool on) {
        view.FindDeep("list")->SetActive(on);
        view.FindDeep("options")->SetActive(!on);
    });
    _subscriptions += Part<Button>(view, "language").Clicked().Subscribe([this] {
        _engine.Queue().Post([this] { SetLanguage(kLanguages[(_language + 1) % 3]); });
    });
    _subscriptions += Part<Button>(view, "close").Clicked().Subscribe([this] { _engine.Device().Quit(); });
}

}  // namespace pelmora
