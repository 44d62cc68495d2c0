// A page and some dialogs that only tests open: what scripts need to touch everything that screens are made of.
#include <cstdlib>

#include "app/shell/consent_dialogs.h"
#include "app/shell/main_scene.h"
#include "app/shell/option_menu_dialog.h"
#include "app/shell/title_setting_dialog.h"
#include "base/format.h"
#include "debug/debug_progress.h"
#include "drive.h"
#include "engine/device.h"
#include "engine/templates.h"
#include "gamemodels/dungeon_model.h"
#include "masterdata/drama.h"
#include "navigation/list_dialog.h"
#include "navigation/pages_navigator.h"
#include "spare/common_input_dialog.h"
#include "tasks/combinators.h"
#include "texts/terms/common.h"

namespace pelmora {
namespace {

using Common = TermDefinition::Common;

// ── a list with tabs

struct DemoItem : BindableBase {
    std::string Name;
    int32_t Price = 0;
};
using DemoItems = std::vector<std::shared_ptr<DemoItem>>;

struct DemoItemsDialogModel : BindableBase {
    Property<DemoItems> Rows;
    void Fill(int32_t count) {
        DemoItems all;
        for (int32_t i = 1; i <= count; i++) {
            all.push_back(std::make_shared<DemoItem>());
            all.back()->Name = Common::Item() + " " + std::to_string(i);
            all.back()->Price = i * 10;
        }
        Rows = std::move(all);
    }
};

class DemoItemRow final : public View<DemoItem, CommonButton> {
    Part<engine::Text> _name{this, "name"}, _price{this, "end"};
    Part<engine::Image> _icon{this, "icon"};
    void Bind(DemoItem& item) override {
        Show(_name, item.Name);
        Show(_price, Format("{0:N0}G", item.Price));
        Show(_icon, Engine().Assets().Sprite("items/bread_00"));
    }
};
REGISTER_VIEW(DemoItemRow, "Contents/DemoItemRow");

class DemoItemsDialog final : public ListDialog<DemoItemsDialogModel, DemoItem, std::string> {
    Part<CommonToggle> _items{this, "items"}, _crystals{this, "crystals"};
    Part<CommonButton> _sort{this, "sort"};
    void Bind(DemoItemsDialogModel& model) override {
        ShowRows(model.Rows);
        _items->SetLabel(Common::Item() + "\n<size=24>(10,000)</size>");
        _crystals->SetLabel(Common::Crystal() + "\n<size=24>(0/5)</size>");
        OnTab(_items, [&model] { model.Fill(10'000); });
        OnTab(_crystals, [&model] { model.Fill(0); });
        OnClick(_sort, [&model] {
            auto rows = model.Rows.Value();
            std::reverse(rows.begin(), rows.end());
            model.Rows = std::move(rows);
        });
    }
    void OnChosen(DemoItem& item) override { Close(item.Name); }
};
REGISTER_VIEW(DemoItemsDialog, "Dialogs/DemoItemsDialog");

// ── pages

class DemoPage final : public View<BindableBase, PageViewBase> {
    Part<CommonButton> _ask{this, "ask"}, _fail{this, "fail"}, _items{this, "items"}, _scene{this, "scene"};
    Part<engine::Text> _status{this, "status"};

    void Bind(BindableBase&) override {
        OnClick(_ask, [this] { AskAsync().FireAndForget(); });
        OnClick(_fail, [this] {
            Engine().ReportUnhandledException(std::make_exception_ptr(std::runtime_error("as wanted")));
        });
        OnClick(_items, [this] { ChooseAsync().FireAndForget(); });
        OnClick(_scene, [this] { WatchAsync().FireAndForget(); });
        auto& pad = *GetDataBagValue<GamePadController>(*this);
        DataContextDisposables() += pad.ButtonDown(GamePad::ButtonType::Start).Subscribe([this] { NavigateTo(2); });
        DataContextDisposables() +=
            pad.ButtonDown(GamePad::ButtonType::LB).Subscribe([this] { Engine().Device().Quit(); });
    }
    // Three dialogs on top of each other.
    Task<> AskAsync() {
        const auto first = ShowAsync(GetDialogGroup(), Common::Warning(), Common::ConfirmExitApplicationMessage(),
                                     CommonDialogMode::OkCancel);
        const auto second = ShowAsync(GetDialogGroup(), Common::Notice(), Common::SaveDataDamagedDescription());
        const auto third =
            ShowAsync(GetDialogGroup(), Common::ExceptionDialogManager_ConfirmDeleteDungeonInterruptionData(),
                      CommonDialogMode::OkCancel, {Common::Cancel(), Common::DeleteDungeonInterruptionDataAndLogout()});
        const bool answers[] = {co_await third, co_await second, co_await first};
        _status->SetText(Format("{0} {1} {2}", int(answers[0]), int(answers[1]), int(answers[2])));
    }
    Task<> WatchAsync() {
        auto& dramas = MainScene::Current()->DramaManager();
        co_await dramas.Play(DramaCategory::Debug, 1, {}, NavigationToken);
        co_await dramas.Play(DramaCategory::Help, 8000, {}, NavigationToken);
        _status->SetText("seen");
    }
    Task<> ChooseAsync() {
        const auto model = std::make_shared<DemoItemsDialogModel>();
        model->Fill(10'000);
        _status->SetText("> " + co_await ShowAsync<std::string>(GetDialogGroup(), model));
    }
};
REGISTER_VIEW(DemoPage, "Pages/DemoPage");

// The dialogs that the home leads to.
class OtherDemoPage final : public View<BindableBase, PageViewBase> {
    Part<CommonButton> _menu{this, "menu"}, _copies{this, "copies"}, _consent{this, "consent"}, _input{this, "input"};
    Part<engine::Text> _status{this, "status"};

    void Bind(BindableBase&) override {
        auto& game = MainScene::Current()->GameModel;
        OnClick(_menu, [this] { AskAsync<OptionMenuDialogResult>(std::make_shared<OptionMenuDialogModel>(Game())); });
        OnClick(_copies, [this, &game] {
            if (!game.DungeonModel->IsTutorialCleared()) DebugProgress(game).DebugUnlockAllDungeon();
            AskAsync<bool>(GetDialogModels(*this).CreateTitleSetting(*GetDataBagValue<ICloudStorage>(*this),
                                                                     *GetDataBagValue<LoadingIndicator>(*this), true));
        });
        OnClick(_consent, [&game] { GdprConsentRequestAsync(GetDialogGroup(), game).FireAndForget(); });
        OnClick(_input, [this] { InputAsync().FireAndForget(); });
    }
    static GameModel& Game() { return MainScene::Current()->GameModel; }
    template <class T>
    void AskAsync(AnyModel model) {
        OnSuccess(ShowAsync<T>(GetDialogGroup(), std::move(model)), [status = engine::Handle(*_status)](T answer) {
            if (status) status->SetText(Format("> {0}", int(answer)));
        }).FireAndForget();
    }
    Task<> InputAsync() {
        const engine::Handle status = *_status;
        const auto typed = co_await ShowAsync<std::optional<std::string>>(
            GetDialogGroup(), std::make_shared<CommonInputDialogModel>(Common::Name(), "Rusk"));
        if (status) status->SetText("> " + typed.value_or("nothing"));
    }
};
REGISTER_VIEW(OtherDemoPage, "Pages/OtherDemoPage");

void AddDemoPages(MainScene& scene, PageGroupNavigator& navigator) {
    scene.Engine().Templates().AddFolder(SOURCE_DIR "/tests/demo/views");
    navigator.Add(PageGroupItem::Item<PagesNavigator<DemoPage, OtherDemoPage>>(
        "Demo", [] { return std::make_shared<BindableBase>(); }));
}

}  // namespace
}  // namespace pelmora

int main(int count, char** arguments) {
    setenv("LC_ALL", "C", 1);  // a device of no region is asked for everything
    pelmora::ProgramOptions options;
    options.addPageGroups = pelmora::AddDemoPages;
    return pelmora::drive::Drive(count, arguments, options);
}
