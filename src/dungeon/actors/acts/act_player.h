#pragma once
#include "dungeon/actors/acts/act.h"
#include "dungeon/actors/player.h"
#include "savedata/player_act_type.h"

namespace pelmora {

// After its own work, every act of the player plays the level-up jingle and the captures, and asks for the run to be
// saved.
class ActPlayerBase : public Act {
public:
    explicit ActPlayerBase(pelmora::Player& player, ActKind kind = ActKind::Other) : Act(player, kind), Player(player) {
        ShouldSaveInterruptionData = true;
    }
    pelmora::Player& Player;
    void OnFinished(MainSystem& sys) override;

protected:
    Routine StartRun(MainSystem& sys) final;
    PlayerActRecord Record(PlayerActType type, int32_t arg1 = 0, int32_t arg2 = 0) const {
        return {type, Player.Dir, arg1, arg2};
    }
};

void TakeFieldItem(const FieldItemRef& item, MainSystem& sys);  // into the bag, if it fits

class ActPlayerAttack final : public ActPlayerBase {
public:
    ActPlayerAttack(pelmora::Player& player, Enemy& target) : ActPlayerBase(player), _target(target) {}
    bool IsInvalid() const override;
    Routine Run(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override { return Record(PlayerActType::Attack); }

private:
    Enemy& _target;
};

class ActPlayerMoveButShadowbind final : public ActPlayerBase {
public:
    ActPlayerMoveButShadowbind(pelmora::Player& player, Dir dir) : ActPlayerBase(player), _dir(dir) {}
    Routine Run(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override { return {PlayerActType::MoveButShadowbind, _dir}; }

private:
    Dir _dir;
};

class ActPlayerTalkTo final : public ActPlayerBase {
public:
    ActPlayerTalkTo(pelmora::Player& player, Enemy& npc) : ActPlayerBase(player), _npc(npc) {}
    Routine Run(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override { return {PlayerActType::None, Dir::N}; }  // a turn has passed

private:
    Enemy& _npc;
};

class ActPlayerShowTips final : public ActPlayerBase {
public:
    ActPlayerShowTips(pelmora::Player& player, FieldTipsRef tips) : ActPlayerBase(player), _tips(std::move(tips)) {
        ShouldSaveInterruptionData = false;
    }
    Routine Run(MainSystem& sys) override;

private:
    FieldTipsRef _tips;
};

// Acts that need nothing but the player: a row each in act_player.cpp.
enum class SimpleAct : uint8_t { Swing, Stay, Stepping, Sleeping, SelfDestruction };
class ActPlayerSimple final : public ActPlayerBase {
public:
    ActPlayerSimple(pelmora::Player& player, SimpleAct what);
    Routine Run(MainSystem& sys) override;
    PlayerActRecord ToPlayerActRecord() const override;

private:
    SimpleAct _what;
};

}  // namespace pelmora
