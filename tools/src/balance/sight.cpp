#include "sight.h"

#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/run/occupants.h"
#include "masterdata/game_setting.h"
#include "masterdata/strategy_type.h"

namespace pelmora::balance {

void Sight::Look(const MainSystem& sys) {
    _sys = &sys;
    const Loc here = Self().Loc();
    if (std::exchange(_floorNumber, Dungeon().FloorNumber) != _floorNumber) {
        _isRoomEntered.assign(sys.Floor().Rooms().size(), false);
        _turnsBeside.clear();
    }
    if (const auto* room = sys.Floor().FindRoom(here)) _isRoomEntered[std::size_t(room->Id)] = true;
    _lostHpBefore = _lostHp;
    _lostHp = std::max(0, std::exchange(_hp, Self().Hp()) - Self().Hp());

    _enemies.clear();
    const auto before = std::exchange(_turnsBeside, {});
    for (const auto* enemy : sys.GetEnemies()) {
        if (enemy->IsNpc()) continue;
        bool isKnown = enemy->Visible() && (!enemy->IsGhostFamily() || Self().IsVisibleGhost());
        if (!isKnown && enemy->IsNeighbor(here))
            isKnown = (_turnsBeside[enemy] = before.contains(enemy) ? before.at(enemy) + 1 : 0) > IsInRoom();
        // Enemies in other rooms show after a recipe or in an enemy house, but are no concern yet.
        const bool isNear = enemy->ChebyshevDistance(here) <= 2 || sys.Floor().IsSameRoom(enemy->Loc(), here);
        const bool hasShot =
            _lostHp > 0 && enemy->StrategyType == StrategyType::ArrowAttack &&
            FindFrontCharacter(enemy->Loc(), enemy->Dir, enemy->Master().StrategyValue1, sys).Target == &Self();
        if ((isKnown && isNear) || hasShot) _enemies.push_back(enemy);
    }
    std::ranges::stable_sort(_enemies, {}, [&](const Enemy* enemy) { return enemy->ChebyshevDistance(here); });

    _items.clear();
    for (const auto& thing : sys.FieldItems)
        if (thing->IsDiscovered && !Self().IsBlindness()) _items.push_back(thing.get());
}

const Enemy* Sight::EnemyAt(Loc loc) const {
    const auto found = std::ranges::find_if(_enemies, [&](const Enemy* enemy) { return enemy->IsOccupy(loc); });
    return found == _enemies.end() ? nullptr : *found;
}
std::optional<Dir> Sight::StrikeDir(const Enemy& enemy, Loc from) const {
    if (enemy.ChebyshevDistance(from) != 1) return {};
    for (const Dir dir : Dirs::All)
        if (enemy.IsOccupy(from.Forward(dir)) && _sys->Floor().CanDirectAttack(from, dir)) return dir;
    return {};
}
std::optional<Dir> Sight::LineOfFire(const Enemy& enemy) const {
    for (const Dir dir : Dirs::All)
        for (int32_t cells = 1; cells <= _sys->DungeonSettingMaster().PlayerArrowRange; cells++) {
            const Loc loc = Self().Loc().Forward(dir, cells);
            if (enemy.IsOccupy(loc)) return dir;
            if (_sys->Floor().IsWallCell(loc) || EnemyAt(loc)) break;
        }
    return {};
}

const DungeonItem* Sight::ItemUnderfoot() const {
    const auto found = std::ranges::find(_items, Self().Loc(), &FieldItemContentModel::Loc);
    return found == _items.end() ? nullptr : (*found)->Item.get();
}

std::optional<Loc> Sight::Stairs() const {
    const auto& floor = _sys->Floor();
    return floor.IsStairsVisible() && floor.IsVisited(floor.StairsLoc()) ? std::optional(floor.StairsLoc())
                                                                         : std::nullopt;
}
bool Sight::IsUnexplored(Loc loc) const {
    const auto* room = _sys->Floor().FindRoom(loc);
    return !_sys->Floor().IsVisited(loc) || (room && !_isRoomEntered[std::size_t(room->Id)]);
}

std::optional<Way> Sight::FindWay(const std::function<bool(Loc)>& isGoal, int32_t maxLength, bool avoidsEnemies) const {
    std::vector<Loc> avoided;
    if (avoidsEnemies)
        for (const auto* enemy : _enemies) ForEachLoc(*enemy, [&](Loc loc) { avoided.push_back(loc); });
    const auto enemyCells = avoided.size();
    for (const auto& trap : _sys->FieldTraps)
        if (trap->Sprite.Visible()) avoided.push_back(trap->Loc);
    if (const auto stairs = Stairs(); stairs && (!isGoal(*stairs) || maxLength != kAnyLength))
        avoided.push_back(*stairs);
    const auto way = Search(isGoal, maxLength, avoided);
    return way || maxLength != kAnyLength ? way : Search(isGoal, maxLength, std::span(avoided).first(enemyCells));
}

std::optional<Way> Sight::Search(const std::function<bool(Loc)>& isGoal, int32_t maxLength,
                                 std::span<const Loc> avoided) const {
    constexpr Dir kStraightFirst[] = {Dir::N, Dir::E, Dir::S, Dir::W, Dir::NE, Dir::SE, Dir::SW, Dir::NW};
    const auto& floor = _sys->Floor();
    Grid<char> isClosed(floor.Rows(), floor.Cols());
    for (const Loc loc : avoided) isClosed(loc.Row, loc.Col) = true;
    std::vector<std::pair<Loc, Way>> queue = {{Self().Loc(), {Dir::N, 0}}};
    isClosed(Self().Loc().Row, Self().Loc().Col) = true;
    for (std::size_t i = 0; i < queue.size() && queue[i].second.Length < maxLength; i++) {
        const auto [from, way] = queue[i];
        for (const Dir dir : kStraightFirst) {
            const Loc to = from.Forward(dir);
            if (isClosed.Get(to.Row, to.Col, true) || !floor.IsRoomCellOrPassageCell(to) ||
                !floor.CanAdvance(from, to, false))
                continue;
            isClosed(to.Row, to.Col) = true;
            const Way longer{i == 0 ? dir : way.FirstStep, way.Length + 1};
            if (isGoal(to)) return longer;
            if (floor.IsVisited(to)) queue.emplace_back(to, longer);
        }
    }
    return {};
}

}  // namespace pelmora::balance
