/*
 * Chooses one action for each call by asking a fixed series of steps, where the first to answer
 * decides. The order is therefore the order of urgency, from survival through fighting and upkeep
 * to walking on. The sight has to be renewed before the first step, because all of them read it.
 * What is remembered of a floor lasts until the floor number changes, and a player with no idea
 * left waits.
 */
#include "sensible_player.h"

#include "dungeon/core/dungeon.h"
#include "item_uses.h"
#include "masterdata/status_type.h"
#include "savedata/player_act_type.h"

namespace pelmora::balance {

namespace {
// The sum may exceed the maximum satiety, as it tells how long the food will last. Food that can't
// be eaten now, as under a seal, is left out.
int32_t SatietyInReach(const Player& self) {
    int32_t satiety = self.Satiety();
    for (const auto* food : CollectItems(self, Use::Food)) satiety += food->Skill().GetValue(0);
    return satiety;
}
}  // namespace

PlayerActRecord SensiblePlayer::Choose(const MainSystem& sys) {
    const auto& dungeon = sys.Dungeon();
    if (_floor.Number != dungeon.FloorNumber) _floor = {dungeon.FloorNumber};
    _commandsInTurn = std::exchange(_turn, dungeon.DungeonTurnCount) == _turn ? _commandsInTurn + 1 : 0;
    _sight.Look(sys);
    if (_commandsInTurn > 4) return Wait();  // its commands are being refused

    const bool isUnarmed = !_sight.Self().EquippedShield || !_sight.Self().EquippedWeapon;
    Command command = Survive();
    // An empty weapon or shield slot is filled even before falling back or fighting, while better
    // gear has to wait until after Strike and Eat.
    if (!command && isUnarmed) command = Equip();
    if (!command && !_person.IsCareless) command = FallBack();
    if (!command && !_person.IsCareless) command = UseTrick();
    if (!command) command = Strike();
    if (!command) command = Eat();
    if (!command) command = Equip();
    if (!command) command = MeetEnemies();
    if (!command) command = UseInPeace();
    if (!command) command = TakeUnderfoot();
    if (!command) command = Rest();
    if (!command) command = Explore();
    return command.value_or(Wait());
}

Command SensiblePlayer::Rest() const {
    using enum StatusType;
    const auto& self = _sight.Self();
    if (self.IsStatusAny(Confusion, Blindness, Shadowbind)) return Wait();
    // Waiting would only prolong the loss, so the next step may lead away from it.
    if (_sight.LostHp() > 0 && !self.IsStatus(PersistentPoison)) return {};  // something unseen is at it
    const auto stairs = _sight.Stairs();
    const bool isLeaving = _floor.IsExplored && stairs && stairs->IsNeighbor(self.Loc());
    const auto type = _sight.Dungeon().GetFloorType();
    // Next to the stairs of an explored floor it wants 70 %, or 95 % before a boss. A careless
    // player halves this in whole numbers, so 95 becomes 47.
    const int32_t wanted = !isLeaving ? 55 : type == FloorType::Bottom ? 0 : type == FloorType::BeforeBoss ? 95 : 70;
    const int32_t percent = _person.IsCareless ? wanted / 2 : wanted;
    if (self.Hp() * 100 >= self.MaxHp() * percent) return {};
    const auto heals = CollectItems(self, Use::Heal);
    const bool canWait = SatietyInReach(self) > 15 && _sight.Dungeon().FloorTurnCount < 1000;
    // Heals are spent only from a surplus and below 55 % of health: with time to wait, the sixth
    // is used and five are kept; without it, one is kept. Otherwise it waits, or walks on as it
    // is.
    if (heals.size() > (canWait ? 5 : 1) && self.Hp() * 100 < self.MaxHp() * 55) {
        const auto* weakest = std::ranges::min(heals, {}, [](auto* item) { return item->Skill().GetValue(0); });
        return PlayerActRecord{PlayerActType::UseOwnItem, self.Dir, weakest->Id};
    }
    return canWait ? Command(Wait()) : std::nullopt;
}

Command SensiblePlayer::Explore() {
    const auto& self = _sight.Self();
    const auto& dungeon = _sight.Dungeon();
    const auto stairs = _sight.Stairs();
    const bool isShortOfFood = SatietyInReach(self) < 60;
    _floor.IsExplored |= stairs && (dungeon.FloorTurnCount > 600 || dungeon.IsTimeAttack() || dungeon.IsBottomFloor());

    std::vector<Loc> finds;
    // Its own square is left out, since TakeUnderfoot has already decided about that.
    for (const auto& thing : _sight.Items())
        if (thing->Loc != self.Loc() && IsWanted(*thing->Item)) finds.push_back(thing->Loc);
    if (!finds.empty() && dungeon.FloorTurnCount < 1000)
        if (const auto way = _sight.FindWay([&](Loc loc) { return std::ranges::count(finds, loc) > 0; }, 25))
            return Follow(way);

    const auto isUnexplored = [&](Loc loc) { return _sight.IsUnexplored(loc); };
    if (!stairs || !_floor.IsExplored) {
        // Until the stairs are known, no way is too long. After that, unexplored places are worth
        // 35 steps, or 12 when food is short.
        const int32_t patience = !stairs ? Sight::kAnyLength : isShortOfFood ? 12 : 35;
        if (const auto way = _sight.FindWay(isUnexplored, patience)) return Follow(way);
        // Without known stairs the floor stays unexplored, so the search goes on in later calls.
        _floor.IsExplored = stairs.has_value();
    }
    // The stairs ask only whoever steps onto them.
    const bool isOnStairs = stairs == self.Loc();
    // On the stairs any place will do, so that it steps off and can step on again. With no stairs
    // known nothing matches, and the search below takes over.
    const auto way = _sight.FindWay([&](Loc loc) { return isOnStairs || loc == stairs; });
    return Follow(way ? way : _sight.FindWay(isUnexplored));  // after a warp the minimap may show no way back
}

Command SensiblePlayer::Follow(const std::optional<Way>& way) const {
    if (!way) return {};
    // An enemy on the first square is attacked, as it can't be walked through.
    const bool isBlocked = _sight.EnemyAt(_sight.Self().Loc().Forward(way->FirstStep));
    return PlayerActRecord{isBlocked ? PlayerActType::Attack : PlayerActType::Move, way->FirstStep};
}

}  // namespace pelmora::balance
