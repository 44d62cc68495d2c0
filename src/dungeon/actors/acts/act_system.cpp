// Acts that the run adds once a turn, after everybody has acted: poison damage, the floor's turn limit and the
// word that its guardian comes.
#include "dungeon/actors/acts/act_enemy.h"
#include "dungeon/actors/acts/act_player.h"
#include "dungeon/actors/acts/act_updater.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/run/enemy_changes.h"
#include "dungeon/core/run/main_system.h"
#include "dungeon/view/effect_anim.h"
#include "masterdata/game_setting.h"
#include "masterdata/status_type.h"
#include "storage/sound_effects.h"

namespace pelmora {

namespace {

class ActPlayerSystemMessage : public ActPlayerBase {
public:
    ActPlayerSystemMessage(pelmora::Player& player, std::string message, float seconds = 1.5f)
        : ActPlayerBase(player), _message(std::move(message)), _seconds(seconds) {}
    Routine Run(MainSystem& sys) override {
        sys.Msg().Message(_message);
        co_await Seconds(_seconds);
    }

private:
    std::string _message;
    float _seconds;
};

class ActPlayerFallDown final : public ActPlayerSystemMessage {
public:
    ActPlayerFallDown(pelmora::Player& player, std::string message)
        : ActPlayerSystemMessage(player, std::move(message), 1) {
        IsMoveNextFloorRequested = true;
    }
};

class ActPlayerPersistentPoison final : public ActPlayerBase {
public:
    ActPlayerPersistentPoison(pelmora::Player& player, int32_t damage)
        : ActPlayerBase(player),
          _damage(player.IsStatus(StatusType::Invincible) ? 0 : std::clamp(damage, 0, std::max(0, player.Hp() - 1))) {}
    Routine Run(MainSystem& sys) override {
        sys.PlayAside(EffectAnim::PopupDamageValue(Player, _damage, false));
        sys.Play(SoundEffects::EffectPersistentPoisonDamage);
        sys.Msg().PersistentPoison(Player, _damage);
        Player.DamageHp(_damage, {CauseType::Poison}, SkillDamageAttribute::None, sys.Random());
        return {};
    }

private:
    int32_t _damage;  // it never kills
};

// There is no turn limit in a tutorial, in a puzzle, on the last floor or on the boss floors of a boss rush.
const ActionLimitInfo* FindActionLimitInfo(MainSystem& sys) {
    const auto& dungeon = sys.Dungeon();
    if (dungeon.IsTutorial() || dungeon.IsPuzzle() || dungeon.IsBottomFloor() ||
        (dungeon.IsBossRush() && dungeon.IsFixedFloor(sys.MasterGetter())))
        return nullptr;
    const auto& infos = sys.DungeonSettingMaster().ActionLimitInfos;
    const auto found = std::ranges::find(infos, dungeon.FloorTurnCount, &ActionLimitInfo::ActionCount);
    return found == infos.end() ? nullptr : &*found;
}

}  // namespace

bool ActUpdater::AddSystemActs(EnemyList& enemies, MainSystem& sys) {
    auto& player = sys.Player();
    const auto add = [&](std::unique_ptr<Act> act) { Add(std::move(act), ActPriority::Normal); };
    const auto tell = [&](const std::string& message) {
        add(std::make_unique<ActPlayerSystemMessage>(player, MessageManager::MessageSystem(message)));
    };
    if (const auto damage = player.CalcPoisonDamage())
        add(std::make_unique<ActPlayerPersistentPoison>(player, *damage));
    for (auto* enemy : enemies)
        if (const auto damage = enemy->CalcPoisonDamage())
            add(std::make_unique<ActEnemyPersistentPoison>(*enemy, *damage));

    if (const auto* limit = FindActionLimitInfo(sys); limit && limit->IsMoveNextFloor)
        add(std::make_unique<ActPlayerFallDown>(player, limit->Message));
    else if (limit)
        tell(limit->Message);

    const auto* guardian = FindLastGuardianEvent(sys);
    const bool isNow = guardian && guardian->OccurrenceTurn == sys.Dungeon().FloorTurnCount;
    if (isNow && !guardian->Message.empty() && !IsSuppressPopupEnemy(sys)) tell(guardian->Message);
    return !_acts.empty();
}

}  // namespace pelmora
