#include "app/home/home_view.h"

#include "base/format.h"
#include "masterdata/character.h"
#include "masterdata/npc_picture.h"
#include "storage/musics.h"
#include "ui/game_pad_controller.h"
#include "ui/images.h"

namespace pelmora {

void HomeView::Bind(HomePageModel& model) {
    Play(*this, GetPlayList(Musics::BgmHome));
    Follow(model.Gold, [this](int32_t gold) { _goldValueText->SetText(ToSeparateString(gold) + "G"); });
    ShowIf(_dungeonBadge, model.IsNewDungeonItem);
    ShowIf(_shopBadge, model.IsNewSellingItem);
    ShowIf(_ranchBadge, model.IsNewRegisteredEnemy);
    Follow(model.CanAcquisitionBread, [this](bool hasBread) {
        _fairyBreadIcon->SetActive(hasBread);
        _fairyTipsIcon->SetActive(!hasBread);
    });
    Follow(model.IsAcquiredTrophy, [this](bool isAcquired) {
        _trophyButton->SetInteractable(isAcquired);
        _trophyShade->SetActive(!isAcquired);
    });

    _fairy = CharacterSprite::Create(CharacterType::HomeNpc, NpcImageId::Fairy, *_fairyPlace);
    _fairy->ShowShadow(false);
    const auto& character = model.LatestSelectedCharacterMaster();
    _shownIds = {character.Id, model.LatestEquippedHeadgearId()};
    _character->CreateCharacter(*model.Game.ItemModel, character);
    ShowHeader(character);

    OnClick(_dungeonButton, [this] { _flow.Start(ShowDungeonSelectionDialogIterator()); });
    OnClick(_itemButton, [this] { _flow.Start(ShowItemSelectionDialogIterator(ItemStorageType::Baggage)); });
    OnClick(_expeditionButton, [this] { _flow.Start(ShowExpeditionSelectionDialogIterator()); });
    OnClick(_shopButton, [this] { _flow.Start(ShowShopDialogIterator()); });
    OnClick(_rankingButton, [this] { _flow.Start(ShowMemoriesDialogIterator()); });
    OnClick(_fairyButton, [this] { _flow.Start(ShowAcquiredBreadDialogIterator()); });
    OnClick(_trophyButton, [this] { _flow.Start(ShowTrophyIterator()); });
    OnClick(_ranchButton, [this] { _flow.Start(GoToRanchIterator()); });
    OnClick(_optionButton, [this] { _flow.Start(ShowOptionMenuDialogIterator()); });
    const auto changeCharacter = [this](CommonView&) { _flow.Start(CharacterSelectionIterator()); };
    DataContextDisposables() += _characterChangeButton->Click().Subscribe(changeCharacter);
    DataContextDisposables() += _character->CharacterButton().Click().Subscribe(changeCharacter);
    BindGamePad();

    if (const auto id = model.TakeNewCharacterId()) _flow.Start(ShowNewCharacterIterator(*id));
}

void HomeView::OnCharacterSelected() {
    const auto& character = ViewModel()->LatestSelectedCharacterMaster();
    const std::pair ids(character.Id, ViewModel()->LatestEquippedHeadgearId());
    if (std::exchange(_shownIds, ids) == ids) return;
    _character->ChangeCharacter(character);
    ShowHeader(character);
}

void HomeView::ShowHeader(const CharacterMaster& character) {
    SetHeaderCharacterImage(*_characterImage, character.ImageId);
    _characterName->SetText(character.Name);
}

// ── the game pad

void HomeView::BindGamePad() {
    _pad = GetDataBagValue<GamePadController>(*this);
    _buttons = {&*_dungeonButton, &*_itemButton,  &*_expeditionButton, &*_shopButton,
                &*_rankingButton, &*_fairyButton, &*_trophyButton,     &*_ranchButton};
    const auto bind = [this](GamePad::Button button, auto action) {
        DataContextDisposables() += _pad->ButtonDown(button).Subscribe([this, action] {
            if (GamePadController::IsButtonClickable(FocusedButton())) action();
        });
    };
    using enum GamePad::DPadButtonType;
    for (const auto direction : {Up, Right}) bind(direction, [this] { AddCursor(1); });
    for (const auto direction : {Down, Left}) bind(direction, [this] { AddCursor(-1); });
    bind(GamePad::ButtonType::A, [this] { FocusedButton().UIButton()->Press(); });
}

// Skips the buttons that are not interactable, for one round at most.
void HomeView::AddCursor(int step) {
    const int count = int(_buttons.size());
    for (int tries = 0; tries < count; tries++) {
        _cursorIndex = (_cursorIndex + step + count) % count;
        if (FocusedButton().Interactable()) return;
    }
}

// The focus is a frame of its own, because the engine's selection goes to the rows of every dialog that opens.
void HomeView::LateStep() {
    if (!_pad) return;
    _focus->SetActive((_pad->IsInUse() || _pad->ShowsIcons()) && GamePadController::IsButtonClickable(FocusedButton()));
    if (auto& button = FocusedButton().Object(); _focus->Parent() != &button) {
        _focus->SetParent(button);
        _focus->SetAsFirstSibling();  // the badge lies on it
    }
}

}  // namespace pelmora
