// Everything that lies over the floor: the player's numbers, the map, the log and the keys. Its template is laid out
// like the screen; names of buttons are those of what they do.
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/bundle_path.h"
#include "dungeon/view/key_pad.h"
#include "dungeon/view/ui_view.h"
#include "engine/animator.h"
#include "engine/scene_helpers.h"
#include "engine/templates.h"
#include "texts/terms/key_pad.h"
#include "texts/value_texts.h"
#include "ui/buttons.h"
#include "ui/game_pad_controller.h"
#include "ui/view.h"
#include "ui/widgets.h"

namespace pelmora {

namespace {

constexpr engine::Color kWhite, kRed = engine::Color::Hex(0xff6565);

// A number in the letters of the popups.
void ShowDigits(engine::SceneObject& place, int32_t number) {
    constexpr float kWidth = 38;
    engine::DestroyChildren(place);
    const auto digits = std::to_string(number);
    float x = -kWidth * float(digits.size() - 1) / 2;
    for (const char digit : digits) {
        auto& object = place.AddChild("digit");
        auto& rect = object.AddComponent<engine::RectTransform>();
        rect.SetAnchoredPosition({x, 0});
        auto& image = object.AddComponent<engine::Image>();
        image.Picture = object.Engine().Assets().Sprite(BundlePath::GetPopupDigit(digit, 'w'));
        image.SetNativeSize();
        image.IsRaycastTarget = false;
        x += kWidth;
    }
}

}  // namespace

class DungeonScreen final : public View<DungeonScreenModel> {
    Part<> _floor{this, "floor"};
    Part<engine::Text> _level{this, "level"}, _hpLabel{this, "hp-label"}, _hp{this, "hp"}, _satiety{this, "satiety"},
        _gold{this, "gold"}, _elapsedTime{this, "elapsed-time"};
    Part<engine::Slider> _exp{this, "exp"}, _hpBar{this, "hp-bar"};
    Part<engine::Image> _face{this, "face"};
    Part<> _time{this, "time"};

    Part<> _map{this, "map"}, _mapShade{this, "map-shade"}, _mapInfo{this, "map-info"}, _log{this, "log"};
    Part<engine::Text> _dungeonName{this, "dungeon-name"}, _dungeonFloor{this, "dungeon-floor"};
    Part<engine::Text> _message{this, "message"};

    Part<ButtonBase> _directions[8] = {{this, "N"}, {this, "NE"}, {this, "E"}, {this, "SE"},
                                       {this, "S"}, {this, "SW"}, {this, "W"}, {this, "NW"}};
    Part<ButtonBase> _turn{this, "turn"}, _attack{this, "attack"}, _step{this, "step"}, _showMap{this, "show-map"},
        _autoDash{this, "auto-dash"}, _itemKey{this, "item"};
    Part<CommonButton> _item{this, "item"}, _crystal{this, "crystal"}, _shoot{this, "shoot"}, _menu{this, "menu"},
        _search{this, "search"};
    Part<engine::Text> _items{this, "items"}, _crystals{this, "crystals"}, _arrows{this, "arrows"};
    Part<> _arms{this, "arms"}, _bags{this, "bags"};

    void Bind(DungeonScreenModel& model) override {
        BindNumbers(model.Sys, model.Alerts);
        BindMap(model.Sys);
        BindLog(model.Sys.Msg().View);
        BindKeys(model.Sys.KeyPad());
        BindCounts(model.Sys.Player());
        Follow(model.Sys.IsUiVisible, [this](bool show) {
            auto& group = *GetComponent<engine::CanvasGroup>();
            group.Alpha = show;
            group.BlocksRaycasts = show;  // also shuts out the game pad, which presses only keys that are on top
        });
    }

    void BindNumbers(MainSystem& sys, UIView& alerts) {
        auto& player = sys.Player();
        _face->Picture =
            Engine().Assets().Sprite(BundlePath::GetMenuIconCharacterImagePath(sys.Dungeon().CharacterMaster.ImageId));
        Follow(sys.Dungeon().FloorNumber, [this](int32_t number) { ShowDigits(*_floor, number); });
        Show(_level, player.Level);
        Show(_exp, player.ExpGauge);
        Follow(player.HpData, [this](const HpData& now) {
            Put(*_hp, TermExtensions::FormatFraction(now.Hp, now.MaxHp));
            Put(*_hpBar, float(now.Hp) / float(now.MaxHp));
        });
        Follow(player.SatietyData, [this](const SatietyData& now) { Put(*_satiety, Format("{0}%", now.Satiety)); });
        Follow(player.Gold, [this](int32_t gold) { Put(*_gold, ToSeparateString(gold)); });

        Follow(alerts.IsHpAlert, [this](bool isAlert) {
            _hpBar->FillRect->GetComponent<engine::Image>()->Tint = isAlert ? engine::Color{1, 0, 0} : kWhite;
        });
        Follow(alerts.IsHpRed, [this](bool isRed) { _hp->Tint = _hpLabel->Tint = isRed ? kRed : kWhite; });
        Follow(alerts.IsSatietyRed, [this](bool isRed) { _satiety->Tint = isRed ? kRed : kWhite; });
        if (!sys.Dungeon().IsTimeAttack() || sys.IsReplaying()) return;
        AddIntervalUpdateForDataContext(
            [this, &sys] { Put(*_elapsedTime, TermExtensions::FormatDigital(sys.ElapsedTime())); },
            TimeSpan::FromSeconds(1));
        Follow(sys.IsMinimapDisplayed, [this](bool isMapLarge) { _time->SetActive(!isMapLarge); });
    }

    void BindCounts(Player& player) {
        const auto update = [this, &player] {
            ShowCount(*_items, Format("{0}/{1}", player.Items().size(), player.ItemMaxCount()));
            ShowCount(*_crystals, Format("{0}/{1}", player.Crystals().size(), player.CrystalMaxCount()));
            const int32_t arrows = player.EquippedArrow ? player.EquippedArrow->Value() : 0;
            ShowCount(*_arrows, arrows > 0 ? Format("x{0}", arrows) : "");
        };
        update();
        DataContextDisposables() += player.ItemsChanged.Subscribe(update);
        DataContextDisposables() += player.ObserveEquipmentChanged.Subscribe([update](const auto&) { update(); });
    }
    static void ShowCount(engine::Text& text, const std::string& count) {
        if (text.GetText() == count) return;
        text.SetText(count);
        if (auto* animator = text.GetComponent<engine::Animator>()) animator->SetTrigger("Active");
    }

    void BindMap(MainSystem& sys) {
        Put(*_dungeonName, sys.Dungeon().Master.DungeonName);
        Follow(sys.IsMinimapDisplayed, [this, &sys](bool isLarge) {
            _map->SetLocalScale(isLarge ? engine::Vec2{1.5f, 1.5f} : engine::Vec2{1, 1});
            _mapShade->SetActive(isLarge);
            _mapInfo->SetActive(isLarge);
            Put(*_dungeonFloor, Format("{0}F <size=20>/ {1}F</size>", sys.Dungeon().FloorNumber.Value(),
                                       sys.Dungeon().Master.FloorCount));
        });
    }

    void BindLog(DungeonMessageView& log) {
        _message->Size = log.FontSize;
        Follow(log.Lines, [this](const std::vector<std::string>& lines) {
            std::string text;
            for (const auto& line : lines) text += line + "\n";
            Put(*_message, text);
            _log->SetActive(!lines.empty());
        });
        Follow(log.ScrollValue, [this, &log](float value) {
            const auto above = std::max(0, int(log.Lines.Value().size()) - DungeonMessageView::kLines);
            const float height = float(log.FontSize) * 1.4f;
            _message->Object().Rect()->SetAnchoredPosition({8, (1 - value) * float(above) * height});
        });
    }

    // ── keys

    KeyPad::Touches Touched() {
        KeyPad::Touches now;
        if (const auto* pad = GetDataBagValue<GamePadController>(*this)) {
            now.Stick = pad->TryGetAxis(*_turn);
            now.Steady = pad->TryGetSteadyAxis(*_turn);
        }
        for (int i = 0; i < 8; i++) {
            auto& key = *_directions[i];
            if (!key.InPointer()) continue;
            // A mouse that only rests on a key must not turn a player who turns by keyboard or pad.
            if (!now.Pointed && (key.Pressed() || !_turn->GamepadPressed())) now.Pointed = Dir(i);
            if (!now.Held && key.Pressed()) now.Held = Dir(i);
        }
        now.IsTurn = _turn->Pressed();
        now.IsTurnByPad = _turn->GamepadPressed();
        now.IsAttack = _attack->Pressed();
        now.IsStep = _step->Pressed();
        now.IsMap = _showMap->Pressed();
        return now;
    }

    void BindKeys(KeyPad& keys) {
        using enum GamePad::InGameButtonType;
        keys.Now = [view = engine::Handle(*this)] { return view ? view->Touched() : KeyPad::Touches(); };
        auto& bound = DataContextDisposables();
        bound += _turn->Clicked().Subscribe([&keys] { keys.OnTurnClicked(); });
        bound += _autoDash->Clicked().Subscribe([&keys] { keys.AiDashModeChanged.OnNext(); });
        if (const auto* pad = GetDataBagValue<GamePadController>(*this)) {
            bound += pad->ButtonDown(InGameDash, *_turn, [&keys] {
                if (!keys.IsDashMode) keys.ToggleDashButton();
            });
            bound += pad->ButtonUp(InGameDash).Subscribe([&keys] { keys.TurnOffDash(); });
            bound += pad->ButtonDown(InGameSkew, *_turn, [&keys] {
                if (keys.IsDashMode) keys.AiDashModeChanged.OnNext();
            });
        }
        for (const auto& [key, what] : Commands(keys)) OnClick(*key, [what = what] { what->OnNext(); });

        Follow(keys.IsAIDashMode, [this](bool isOn) {
            auto& icon = engine::Part<engine::Image>(_autoDash->Object(), "icon");
            icon.Picture = Engine().Assets().Sprite(isOn ? "icons/auto_dash/on" : "icons/auto_dash/off");
        });
        Follow(keys.IsLeftHanded, [this](bool isLeftHanded) {
            const float side = isLeftHanded ? -1 : 1;
            const auto place = [side](engine::SceneObject& group, float x) {
                group.Rect()->SetAnchoredPosition({x * side, group.Rect()->AnchoredPosition().y});
            };
            place(*_arms, 264);
            place(*_bags, -264);
            _itemKey->SetNavigationLayout(isLeftHanded);
        });
        const auto guide = [this, &keys](const Property<bool>& isGuided, const Part<ButtonBase>& key, auto type,
                                         std::optional<std::string> message) {
            Follow(isGuided, [=, &keys, &key](bool isOn) {
                if (isOn)
                    key->SetNavigation(type, keys.IsLeftHanded, message);
                else
                    key->CancelNavigation();
            });
        };
        using enum ITutorialNavigation::NavigationType;
        guide(keys.IsTurnGuided, _turn, Square, {});
        guide(keys.IsAttackGuided, _attack, Circle, {});
        guide(keys.IsItemGuided, _itemKey, Circle, TermDefinition::KeyPad::NavigationItem());
    }

    std::array<std::pair<const Part<CommonButton>*, const Subject<>*>, 5> Commands(const KeyPad& keys) const {
        return {{{&_item, &keys.Item},
                 {&_crystal, &keys.Crystal},
                 {&_shoot, &keys.Shoot},
                 {&_menu, &keys.OpenMenu},
                 {&_search, &keys.Search}}};
    }

    // What is held is lit, and keys are seen as soon as they do something.
    void LateStep() override {
        if (!ViewModel()) return;
        auto& keys = ViewModel()->Sys.KeyPad();
        const bool isMapLarge = ViewModel()->Sys.IsMinimapDisplayed;
        for (const auto& [key, what] : Commands(keys)) {
            const bool isAside = key == &_menu || key == &_search;
            (*key)->SetIsVisible(what->HasObservers() && !(isAside && isMapLarge));
        }
        _step->Object().SetActive(!isMapLarge);
        _autoDash->Object().SetActive(!isMapLarge && keys.IsDashMode && !keys.AutoDashInvalid);

        const auto now = Touched();
        const Lights lights{now.Stick ? now.Stick : now.IsTurn ? now.Pointed : now.Held, now.IsTurn, keys.IsDashMode};
        if (_lights == lights) return;
        _lights = lights;
        for (int i = 0; i < 8; i++) Light(*_directions[i], lights.Direction == Dir(i), "arrow");
        Light(*_turn, lights.IsTurn || lights.IsDash, lights.IsDash ? "dash" : "turn");
    }
    void Light(ButtonBase& key, bool isLit, std::string sign) {
        if (isLit && sign != "dash") sign += "-held";
        auto& assets = Engine().Assets();
        key.GetComponent<engine::Image>()->Picture = assets.Sprite(isLit ? "ui/pad/held" : "ui/pad/plate");
        engine::Part<engine::Image>(key.Object(), "arrow").Picture = assets.Sprite("ui/pad/" + sign);
    }
    struct Lights {
        std::optional<Dir> Direction;
        bool IsTurn = false, IsDash = false;
        bool operator==(const Lights&) const = default;
    };
    std::optional<Lights> _lights;

    void AwakeInternal() override {
        View::AwakeInternal();
        using enum GamePad::InGameButtonType;
        _item->Pad = {InGameItem};
        _crystal->Pad = {InGameCrystal};
        _shoot->Pad = {InGameShoot};
        _menu->Pad = {InGameMenu};
        _search->Pad = {InGameSearch};
    }
    void StartInternal() override {
        View::StartInternal();
        // These are held, so the run asks for them; the pad's icon only tells which button it is.
        using enum GamePad::InGameButtonType;
        for (const auto& [key, button] :
             {std::pair(&*_attack, InGameAttack), std::pair(&*_step, InGameStep), std::pair(&*_showMap, InGameMap)}) {
            key->ButtonNo = button;
            BindPad(key->Object().AddComponent<CommonView>(), {button}, [] {});
        }
        _turn->ButtonNo = InGameTurn;
    }
};
REGISTER_VIEW(DungeonScreen, "UI/DungeonScreen");

}  // namespace pelmora
