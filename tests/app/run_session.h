// Plays runs through the real pages. PELMORA_SHOTS=DIR saves pictures.
#pragma once
#include "app/dungeonpage/dungeon_page.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/occupants.h"
#include "dungeon/view/key_pad.h"
#include "dungeon/whole_run.h"
#include "faults/session.h"
#include "savedata/player_act_type.h"

namespace pelmora {

struct RunSession : Session {
    using Names = std::vector<std::string>;
    static constexpr int32_t kEscapeScroll = 610;

    explicit RunSession(FaultyDisk::Content files = Household(), const std::string& language = "en")
        : Session(std::move(files)), Language(language) {
        Play(language == "ask" ? "seed 5\n language ask\n wait 100" : "seed 5\n wait 100");
        if (language == "ja" || language == "zht") Play("language " + language + "\n wait 100");
    }

    std::string Group() { return Scene().GroupNavigator.CurrentGroupKey(); }
    ItemModel& Items() { return *Game().ItemModel; }
    MainSystem* Run() {
        const auto* page = dynamic_cast<DungeonPage*>(Scene().GroupNavigator.CurrentPage());
        return page ? page->Run() : nullptr;
    }
    std::string TopDialog() {
        const auto dialogs = Scene().DialogManager.Dialogs();
        return dialogs.empty() ? "" : dialogs.front()->Name;
    }
    bool IsAsked() { return Run() && Run()->HasFloor() && Run()->State() == GameState::WaitInput; }
    bool IsDramaPlaying() { return static_cast<DramaLauncher&>(Scene().DramaManager()).IsPlaying(); }
    void WaitUntil(const std::function<bool()>& condition) {
        for (int ticks = 0; !condition(); ticks++) {
            if (ticks == 30000) throw std::runtime_error("nothing goes on: " + Player.State());
            Player.Wait(1);
        }
    }
    // Until the run asks for a command, a dialog has opened or the page is left.
    void Idle() {
        WaitUntil([&] { return IsAsked() || !TopDialog().empty() || Group() != "Dungeon"; });
        if (!TopDialog().empty()) Player.Wait(30);
    }
    void Tap(const std::string& name) {
        const auto* object = engine::TouchableObject(Player.Game().Engine(), name);
        if (!object) Player.Tap(name);
        if (object) Player.Touch(object->Rect()->WorldRect().Center(), object->Rect()->WorldRect().Center(), 2);
        Player.Wait(30);
    }
    void Show(std::shared_ptr<DungeonGroupModel> model) {
        Scene().GroupNavigator.NavigateAsync("Dungeon", std::move(model)).FireAndForget();
        WaitUntil([&] { return Run() != nullptr; });
    }
    void Enter(int32_t dungeon, int32_t floor = 1, int32_t character = 1) {
        Player.Enter(dungeon, character, floor);
        WaitUntil([&] { return IsAsked(); });
    }
    void Do(const PlayerActRecord& command) {
        Run()->Execute(command);
        Idle();
    }
    ItemRef Give(int32_t masterId, int32_t value = 0, std::optional<BonusAbility> bonus = {}) {
        const auto item = Run()->ItemFactory.CreateWithValue(*Game().Masters()->GetItem(masterId), value, bonus);
        Run()->Player().AddItem(item);
        Run()->Player().IdentifyItemDirectly(*item);
        return item;
    }
    int32_t FirstOf(ItemCategoryType type) {
        return std::ranges::find(Game().Masters()->Items(), type, &ItemMaster::Type)->Id;
    }

    // ── the ways out

    void TakeStairs() {  // without walking there, so no replay can follow
        Run()->Player().UpdateLoc(Run()->Floor().StairsLoc());
        Run()->KeyPad().Search.OnNext();
        Player.Wait(30);
        Tap("positive");
    }
    void WalkToStairs() {
        while (TopDialog().empty()) {
            PathFinderMap map(Run()->Floor());
            const Loc from = Run()->Player().Loc();
            const auto path =
                AStarPathFinder(10000, true)
                    .GetReversalPath(from.ToGraphPosition(), Run()->Floor().StairsLoc().ToGraphPosition(), map);
            const Dir way = from.Toward(Loc::FromGraphPosition(path.at(path.size() - 2)));
            Do({FindEnemy(from.Forward(way), *Run()) ? PlayerActType::Attack : PlayerActType::Move, way});
        }
        Tap("positive");
    }
    void Escape() { Do({PlayerActType::UseOwnItem, Dir::S, Give(kEscapeScroll)->Id}); }
    void Starve() {
        Run()->Player().UpdateHp(0);
        Do({PlayerActType::Stepping, Dir::S});
    }
    void GiveUp() {
        Tap("menu");
        Player.Tap("Give up");
        for (Player.Wait(30); TopDialog() == "DangerDialog";) Tap("positive");
    }

    // Goes back, and means it.
    void Decline() { TopDialog() == "DangerDialog" ? Tap("positive") : Play("key Escape"); }

    // Declines every dialog until the dungeon page is left, and gives their names.
    Names CloseAll(const std::string& shots = "") {
        Names names;
        for (Idle(); Group() == "Dungeon" && !IsAsked(); Idle()) {
            names.push_back(TopDialog());
            if (!shots.empty()) Look(shots + "-" + names.back());
            const engine::Handle dialog = *Scene().DialogManager.Dialogs().front();
            WaitUntil([&] {
                if (dialog && !dialog->IsClosing()) Decline();
                return !dialog;
            });
        }
        return names;
    }
    void ExpectNoCutText(const std::string& name) {
        for (const auto& text : engine::SeenTexts(Player.Game().Engine()))
            EXPECT_FALSE(text.IsCut) << name << " in " << Language << " cuts \"" << text.Words << "\"";
    }
    void Look(const std::string& name) {
        ExpectNoCutText(name);
        Player.Shot("run-" + name + "-" + Language);
    }

    const std::string Language;
};

// What is written to the developer log.
struct Log {
    ~Log() { std::clog.rdbuf(Before); }
    bool Has(const std::string& event) const {
        return Text.str().find("Analytics: " + event + "\n") != std::string::npos;
    }
    std::string Errors() const {  // the log from the first error on
        const auto text = Text.str();
        return text.substr(std::min(text.find("ERROR : "), text.size()), 2000);
    }
    std::ostringstream Text;
    std::streambuf* Before = std::clog.rdbuf(Text.rdbuf());
};

}  // namespace pelmora
