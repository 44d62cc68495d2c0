#pragma once
#include "app/home/home_page_character.h"
#include "app/home/home_view_base.h"
#include "app/home/single_flow.h"

namespace pelmora {

class GamePadController;

// The hub as the player sees it: header, buttons, badges, the fairy and the walkers.
class HomeView final : public HomeViewBase {
private:
    void Bind(HomePageModel& model) override;
    void OnCharacterSelected() override;
    void LateStep() override;
    void ShowHeader(const CharacterMaster& character);
    void BindGamePad();
    void AddCursor(int step);
    CommonButton& FocusedButton() const { return *_buttons[size_t(_cursorIndex)]; }

    Part<CommonButton> _dungeonButton{this, "dungeon"}, _itemButton{this, "baggage"},
        _expeditionButton{this, "expedition"}, _shopButton{this, "shop"}, _rankingButton{this, "memories"},
        _fairyButton{this, "fairy"}, _trophyButton{this, "trophy"}, _ranchButton{this, "ranch"},
        _optionButton{this, "options"}, _characterChangeButton{this, "character"};
    Part<> _dungeonBadge{this, "dungeon-badge"}, _shopBadge{this, "shop-badge"}, _ranchBadge{this, "ranch-badge"},
        _fairyBreadIcon{this, "bread"}, _fairyTipsIcon{this, "hint"}, _fairyPlace{this, "fairy-place"},
        _trophyShade{this, "trophy-shade"}, _focus{this, "focus"};
    Part<engine::Image> _characterImage{this, "portrait"};
    Part<engine::Text> _characterName{this, "name"}, _goldValueText{this, "gold"};
    Part<HomePageCharacter> _character{this, "walkers"};

    SingleFlow _flow{*this};
    std::unique_ptr<CharacterSprite> _fairy;
    std::pair<int32_t, int32_t> _shownIds;  // of the walking character and its headgear
    GamePadController* _pad = nullptr;
    std::vector<CommonButton*> _buttons;  // the game pad's focus ring
    int _cursorIndex = 0;
};

}  // namespace pelmora
