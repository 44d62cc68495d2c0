#include "debug/debug_overlay.h"

#include <malloc.h>
#include <strings.h>

#include <iostream>

#include "app/shell/main_scene.h"
#include "app/shell/program.h"
#include "debug/debug_dungeon_dialog.h"
#include "debug/debug_info_dialog.h"
#include "platform/app_info.h"

namespace pelmora {

// ── measurements

void FramePerSecond::Draw(engine::Painter&) {
    const auto now = std::chrono::steady_clock::now();
    if (const auto last = std::exchange(_last, now)) {
        _rateSum += 1 / std::chrono::duration<float>(now - *last).count();
        _frameCount++;
    }
}

std::string FramePerSecond::GetFps() {
    if (_frameCount == 0) return {};
    const float average = std::exchange(_rateSum, 0) / float(std::exchange(_frameCount, 0));
    const char* color = average < 10 ? "red" : average < 30 ? "yellow" : average < 57 ? "lime" : "cyan";
    return Format("<color={0}>FPS:{1}</color>", color, ToDecimalString(average, 1));
}

std::string DebugInfoViewModel::Text(FramePerSecond& frames) const {
    std::string text = IsFps ? frames.GetFps() : "";
    if (IsMemoryUsage) {
        const auto heap = mallinfo2();
        const auto allocated = int64_t(heap.uordblks + heap.hblkhd), reserved = int64_t(heap.arena + heap.hblkhd);
        const double rate = reserved ? double(allocated) * 100 / double(reserved) : 0;
        const char* color = rate < 10 ? "red" : rate < 25 ? "yellow" : rate < 50 ? "lime" : "cyan";
        text += Format("  Total {0}/{1}(<color={2}>{3:0.0}%</color>)", allocated >> 20, reserved >> 20, color, rate);
    }
    return IsBuildNumber ? text + " " + std::string(kBuildNumber) : text;
}

// ── switches and the log

DebugInfoViewModel::DebugInfoViewModel(pelmora::Program& program)
    : Program(program),
      _store(program.Scene().GameModel.CachedStorage->OpenFolder("Development")->OpenFolder("DebugInfo")) {
    const auto keep = [this](const char* key, Property<bool>& value) {
        value = strcasecmp(_store.Read(key).value_or("").c_str(), "True") == 0;
        _subscriptions += value.Subscribe([this, key](bool isOn) { _store.Write(key, isOn ? "True" : "False"); });
    };
    keep("ShowDebugButton", ShowDebugButton);
    keep("IsFps", IsFps);
    keep("IsMemoryUsage", IsMemoryUsage);
    keep("IsBuildNumber", IsBuildNumber);
    _subscriptions +=
        ShowLog.Changed().Subscribe([this](bool isOn) { _console = std::clog.rdbuf(isOn ? this : _console); });
}

int DebugInfoViewModel::overflow(int c) {
    if (c == '\n')
        Log = std::exchange(_line, {});
    else
        _line += char(c);
    return _console->sputc(char(c));
}

// ── the view

class DebugInfoView final : public View<DebugInfoViewModel> {
    Part<CommonButton> _button{this, "debug"}, _clear{this, "clear-log"}, _dungeonButton{this, "debug-dungeon"},
        _warnings{this, "warnings"}, _errors{this, "errors"};
    Part<engine::Text> _text{this, "measurements"}, _log{this, "log"};
    Part<> _icon{this, "icon"}, _logPanel{this, "log-panel"};
    FramePerSecond* _frames = nullptr;
    MainSystem* _run = nullptr;
    CancellationTokenSource _runLife;
    Scope _runSubscriptions;
    int _ticks = 0;

    void Bind(DebugInfoViewModel& model) override {
        _frames = &Object().AddComponent<FramePerSecond>();
        ShowIf(_icon, model.ShowDebugButton);
        ShowIf(_logPanel, model.ShowLog);
        DataContextDisposables() += model.Log.Changed().Subscribe([this](const std::string& line) { AppendLog(line); });
        OnClick(_clear, [this] { _log->SetText(""); });
        OnClick(_button, [this, &model] {
            if (Engine().FindFirst<DebugInfoDialog>()) return;
            auto& scene = model.Program.Scene();
            const auto group = scene.DialogManager.Create(scene.OverlayCanvas(), scene.OverlayCanvas(), {}, 100);
            ShowAsync(group, std::make_shared<DebugInfoDialogModel>(model, group)).FireAndForget();
        });
        OnClick(_dungeonButton, [this, &model] {
            if (Engine().FindFirst<DebugDungeonDialog>()) return;
            const auto token = _runLife.Token();
            ShowAsync(GetDialogGroup(), std::make_shared<DebugDungeonDialogModel>(*_run, model.Config, token), token)
                .FireAndForget();
        });
    }
    void AppendLog(const std::string& line) {
        constexpr size_t kMostBytes = 2000;  // more than the panel shows
        auto text = _log->GetText() + line + "\n";
        if (text.size() > kMostBytes) text.erase(0, text.find('\n', text.size() - kMostBytes) + 1);
        _log->SetText(std::move(text));
    }

    void Step() override {
        auto* model = ViewModel();
        if (!model) return;
        if (_ticks++ % (kTicksPerSecond / 2) == 0) _text->SetText(model->Text(*_frames));
        auto* run = model->Program.Run();
        if (run && run->RunTask().IsCompleted()) run = nullptr;
        if (run != _run) SetRun(run);
        if (run) DungeonDebugHooks{*run}.ApplyConfig(model->Config);
        model->Program.TimeScale = float(model->Config.SlowMotion) / 100;
    }
    void SetRun(MainSystem* run) {
        _run = run;
        std::exchange(_runLife, {}).Cancel();
        _runSubscriptions.Clear();
        _dungeonButton->Object().SetActive(run != nullptr);
        _warnings->Object().SetActive(false);
        _errors->Object().SetActive(false);
        if (!run) return;
        SetupDebugLogButton(*_warnings, "警告({0})", run->Logger.ObserveWarningAdd(),
                            &DungeonDebugHooks::Debug_ShowWarningLog);
        SetupDebugLogButton(*_errors, "エラー({0})", run->Logger.ObserveErrorAdd(),
                            &DungeonDebugHooks::Debug_ShowErrorLog);
    }
    void SetupDebugLogButton(CommonButton& button, const char* label, const Subject<size_t, bool>& added,
                             void (DungeonDebugHooks::*showLog)() const) {
        _runSubscriptions += added.Subscribe([&button, label](size_t count, bool isShowing) {
            button.SetLabel(Format(label, int32_t(count)));
            if (isShowing) button.Object().SetActive(true);
        });
        _runSubscriptions += button.Click().Subscribe([this, &button, showLog](CommonView&) {
            button.Object().SetActive(false);
            (DungeonDebugHooks{*_run}.*showLog)();
        });
    }
};
REGISTER_VIEW(DebugInfoView, "Development/DebugButton");

void CreateDebugButton(Program& program) {
    EnableView(CreateView("Development/DebugButton", program.Scene().OverlayCanvas()),
               std::make_shared<DebugInfoViewModel>(program));
}

}  // namespace pelmora
