#include "app/home/home_page_character.h"

#include <algorithm>
#include <cmath>

#include "dungeon/view/motion.h"
#include "gamemodels/item_model.h"
#include "masterdata/character.h"
#include "masterdata/npc_picture.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

constexpr Projection kYard{{1.15f, 0.55f}, 1.25f};
constexpr int32_t kGateNodeId = 14;  // inside the cellar gate, where the character is out of sight

Routine WaitFor(float seconds) {
    co_await Seconds(seconds);
}

}  // namespace

const std::vector<HomePageCharacter::CharacterNode> HomePageCharacter::Nodes = {
    {0, {40, -166}, {10, 20, 30}},
    {10, {120, -126}, {11, 0}},
    {11, {40, -86}, {10, 12}},
    {12, {120, -46}, {11, 13}},
    {13, {200, -6}, {12, kGateNodeId}, TerminalNode::Dungeon},
    {kGateNodeId, {280, 34}, {13}},
    {20, {-40, -126}, {0, 21}},
    {21, {-100, -86}, {20, 22}},
    {22, {-170, -2}, {21}, TerminalNode::Ranking},
    {30, {-40, -206}, {0, 31}},
    {31, {-120, -246}, {30, 32}},
    {32, {-40, -286}, {31, 33}},
    {33, {40, -326}, {32, 34, 40}},
    {34, {-40, -366}, {33}, TerminalNode::Expedition},
    {40, {120, -366}, {33}, TerminalNode::Item},
};

// The two raised cells are the oven's hearth, which has one step leading up to it.
const NodeGrid HomePageCharacter::NodesCat = {
    .StartPosition = {40, -171},
    .Nodes = {{4, -3}, {3, -3}, {2, -3}, {4, -2}, {3, -2},  {2, -2}, {1, -2}, {0, 1},  {0, 0},     {0, -1},   {0, -2},
              {-1, 3}, {-1, 2}, {-1, 1}, {-1, 0}, {-1, -1}, {-2, 2}, {-2, 1}, {-2, 0}, {-3, 1, 1}, {-3, 0, 1}},
    .Walls = {{{-2, 1}, {-3, 1}}},
};

void HomePageCharacter::CreateCharacter(const ItemModel& items, const CharacterMaster& master) {
    _items = &items;
    _random = VisualRandom(uint32_t(Engine().Now().Ticks));
    SetCharacterPlayer(master, 0);
    _characterCat.emplace(CharacterType::HomeNpc, NpcImageId::Cat, *_catButton, Projection{kYard.Scale, 1}, NodesCat,
                          _random);
    _catWalk = MoveCharacterCatIterator();
    _characterButton->Sound = _catButton->Sound = nullptr;
    Disposables() += _characterButton->Click().Subscribe([this](CommonView&) { _isTapped = true; });
}

void HomePageCharacter::ChangeCharacter(const CharacterMaster& master) {
    SetCharacterPlayer(master, 0.2f);
}

void HomePageCharacter::Step() {
    _playerWalk.Step();
    _catWalk.Step();
}

// ── the character

void HomePageCharacter::SetCharacterPlayer(const CharacterMaster& master, float fadeSeconds) {
    auto& player = _characterPlayer.emplace(CharacterType::HomePlayer, master.ImageId, *_characterButton, kYard);
    player.UpdatePosition(Nodes.front().Position);
    player.Sprite.SetAlpha(fadeSeconds > 0 ? 0 : 1);
    if (const auto* headgear = _items->GetEquippedHeadgear(master.Id)) player.Sprite.Equip(*headgear);
    _playerWalk = Parallel(FadeCharacterIterator(fadeSeconds, 0, 1), MoveCharacterPlayerIterator());
}

void HomePageCharacter::SetEquipments(bool isEquip) {
    auto& sprite = _characterPlayer->Sprite;
    sprite.RemoveWeapon();
    sprite.RemoveShield();
    for (const auto& item : {_items->EquippedWeapon(), _items->EquippedShield()})
        if (isEquip && item) sprite.Equip(*item->ItemMaster());
}

Routine HomePageCharacter::MoveCharacterPlayerIterator() {
    auto& player = *_characterPlayer;
    co_await Seconds(3);
    const CharacterNode* current = &Nodes.front();
    for (int32_t previousId = 0;;) {
        auto candidates = current->Connections;
        std::erase(candidates, previousId);
        const int32_t nextId = candidates.empty() ? previousId : ChooseAny(candidates, _random);
        const auto& next = *std::ranges::find(Nodes, nextId, &CharacterNode::Id);
        const bool isFromGate = current->Id == kGateNodeId;

        player.PlayWalk(GetDirection(current->Position, next.Position));
        if (nextId == kGateNodeId) co_await FadeCharacterIterator(0.2f, 1, 0);
        if (isFromGate) {
            co_await Seconds(0.8f);
            co_await FadeCharacterIterator(0.2f, 0, 1);
        }
        co_await WaitAndTapIterator(player.WaitMove(current->Position, next.Position, 90), OnTap::Pauses);
        co_await PlayTerminalIterator(next.Terminal, isFromGate);
        previousId = std::exchange(current, &next)->Id;
    }
}

Routine HomePageCharacter::PlayTerminalIterator(TerminalNode terminal, bool isFromGate) {
    auto& player = *_characterPlayer;
    switch (terminal) {
        case TerminalNode::None:
            co_await WaitAndTapIterator(WaitFor(float(_random.Range(2, 5))), OnTap::GoesOn);
            break;
        case TerminalNode::Dungeon:
            if (!isFromGate) {  // into the dungeon
                co_await Seconds(0.5f);
                SetEquipments(true);
                co_await player.WaitMotion(Motion::Joy0);
                co_await Seconds(1);
            } else if (_random.Range(0, 100) < 71) {  // back from a lost run
                co_await Seconds(1);
                SetEquipments(false);
                co_await player.WaitMotion(Motion::Die0);
                co_await Seconds(3);
                co_await player.WaitMotion(Motion::Drink);
                co_await Seconds(1);
            } else {
                co_await Seconds(0.5f);
                co_await player.WaitMotion(Motion::Joy1);
                co_await Seconds(1);
                SetEquipments(false);
            }
            break;
        case TerminalNode::Ranking:
            co_await Seconds(2);
            co_await player.WaitMotion(Motion::Eat);
            co_await Seconds(0.5f);
            player.Sprite.Play(Motion::Sleep, player.Dir = Dir::S);
            SetEquipments(false);
            co_await WaitAndTapIterator(WaitFor(10), OnTap::Ends);
            player.Sprite.StopAnimation();
            co_await Seconds(1);
            co_await player.WaitMotion(Motion::Drink);
            co_await Seconds(0.5f);
            break;
        case TerminalNode::Expedition:
            co_await Seconds(2);
            co_await player.WaitMotion(Motion::Read);
            co_await Seconds(1);
            break;
        case TerminalNode::Item:
            co_await Seconds(2);
            for (int i = 0; i < 2; i++) co_await player.WaitMotion(Motion::Wand, Dir::SE);
            co_await Seconds(1);
    }
}

Routine HomePageCharacter::TapCharacterIterator() {
    co_await _characterPlayer->WaitMotion(Motion::Damage);
    co_await Seconds(0.5f);
    _characterPlayer->PlayWalk(_characterPlayer->Dir);
}

// Taps count only inside this, and not while a reaction plays.
Routine HomePageCharacter::WaitAndTapIterator(Routine wait, OnTap onTap) {
    _isTapped = false;
    Routine reaction;
    while (true) {
        if (std::exchange(_isTapped, false) && reaction.IsDone()) reaction = TapCharacterIterator();
        if (!reaction.IsDone() && reaction.Step() && onTap == OnTap::Ends) co_return;
        const bool isPaused = onTap == OnTap::Pauses && !reaction.IsDone();
        if (!isPaused && wait.Step()) co_return;
        co_await NextFrame();
    }
}

Routine HomePageCharacter::FadeCharacterIterator(float seconds, float from, float to) {
    const int ticks = TicksOf(seconds);
    for (int tick = 1; tick <= ticks; tick++) {
        const float time = float(tick) / float(ticks), circleIn = 1 - std::sqrt(1 - time * time);
        _characterPlayer->Sprite.SetAlpha(from + (to - from) * circleIn);
        co_await NextFrame();
    }
}

// ── the cat

Routine HomePageCharacter::MoveCharacterCatIterator() {
    auto& cat = *_characterCat;
    const std::vector mews = {SoundEffects::Cat1, SoundEffects::Cat2, SoundEffects::Cat3};
    for (int runAwayCountDown = 0;;) {
        if (cat.IsTapped()) {
            Play(*this, GetPlayList(ChooseAny(mews, _random)));
            runAwayCountDown = 10;
            cat.ClearTap();
        }
        const int32_t draw = _random.Range(0, 100);
        if (runAwayCountDown > 0) {
            co_await cat.WaitStep(runAwayCountDown > 1 ? 400 : 200);
            if (--runAwayCountDown == 0) co_await cat.Wait(4);
        } else if (draw < 85) {
            co_await cat.WaitStep(120);
        } else if (draw < 95) {
            co_await cat.Wait(1);
        } else {
            co_await IdleCatIterator();
        }
    }
}

Routine HomePageCharacter::IdleCatIterator() {
    auto& cat = *_characterCat;
    co_await cat.Wait(2);
    for (int32_t pass = 0; pass < _random.Range(1, 4); pass++)  // the limit is drawn anew for each pass
        co_await cat.WaitMotionOrTap(_random.Range(0, 100) < 50 ? Motion::Scratch : Motion::Yawn);
    if (_random.Range(0, 100) < 75) {
        co_await cat.Wait(0.2f);
        co_await cat.WaitMotionOrTap(Motion::SleepJustOnce);
        cat.Sprite.StopAnimation();
        co_await cat.Wait(10);
        co_await cat.WaitMotionOrTap(Motion::Yawn);
    }
    cat.PlayWalk(Dir::SW);
    co_await cat.Wait(1);
}

}  // namespace pelmora
