// What the screen tells a player about a run. The sensible player reads the floor only through this class.
// It knows what each kind of enemy does, as from the gallery, and an enemy's HP, as by adding up the log's numbers.
#pragma once
#include <functional>
#include <map>

#include "dungeon/actors/enemy.h"
#include "dungeon/actors/player.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/main_system.h"

namespace pelmora::balance {

using Command = std::optional<PlayerActRecord>;

struct Way {
    Dir FirstStep;
    int32_t Length;
};

class Sight {
public:
    static constexpr int32_t kAnyLength = 10000;
    void Look(const MainSystem& sys);  // before each command

    const Player& Self() const { return _sys->Player(); }
    const pelmora::Dungeon& Dungeon() const { return _sys->Dungeon(); }

    int32_t LostHp() const { return _lostHp; }                               // since the last command
    int32_t SteadyLoss() const { return std::min(_lostHp, _lostHpBefore); }  // in each of the last two

    // The nearest first. An invisible one, or any for a blind player, is found after a turn beside the player in a
    // passage and after two in a room. An archer in the dark is found by its arrow.
    const std::vector<const Enemy*>& Enemies() const { return _enemies; }
    const Enemy* EnemyAt(Loc loc) const;
    std::optional<Dir> StrikeDir(const Enemy& enemy, Loc from) const;  // none: it can't be struck from there
    std::optional<Dir> LineOfFire(const Enemy& enemy) const;           // for arrows, wands and throws

    const std::vector<const FieldItemContentModel*>& Items() const { return _items; }
    const DungeonItem* ItemUnderfoot() const;

    std::optional<Loc> Stairs() const;  // none: not found yet, or still shut
    bool IsInRoom() const { return _sys->Floor().InRoom(Self().Loc()); }
    bool IsPassage(Loc loc) const { return _sys->Floor().IsPassageCell(loc); }
    bool IsUnexplored(Loc loc) const;

    // To the nearest goal but the player's own cell, over cells on the minimap. It goes around known traps and the
    // stairs if it can, and through enemies unless it is told to avoid them.
    std::optional<Way> FindWay(const std::function<bool(Loc)>& isGoal, int32_t maxLength = kAnyLength,
                               bool avoidsEnemies = false) const;

private:
    std::optional<Way> Search(const std::function<bool(Loc)>& isGoal, int32_t maxLength,
                              std::span<const Loc> avoided) const;

    const MainSystem* _sys = nullptr;
    int32_t _floorNumber = 0, _hp = 0, _lostHp = 0, _lostHpBefore = 0;
    std::vector<bool> _isRoomEntered;
    std::map<const Enemy*, int32_t> _turnsBeside;  // of unseen enemies
    std::vector<const Enemy*> _enemies;
    std::vector<const FieldItemContentModel*> _items;
};

}  // namespace pelmora::balance
