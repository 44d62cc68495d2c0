// Names of the dungeon's classes, for headers that only mention them.
//
// Who keeps what alive:
//   characters   the run (MainSystem), until the floor is left. So a routine may hold CharacterBase& and Enemy&.
//   items, things on the floor   whoever holds them: they wander between floor, bag and thieves
//   acts         the turn's queue (ActUpdater); an act owns its routine
//   master rows  the master repository, for ever
#pragma once
#include <memory>
#include <vector>

namespace pelmora {

class Act;
class ActUpdater;
class CharacterBase;
class CharacterSprite;
class DirectionGuideView;
class Dungeon;
class DungeonItem;
class Enemy;
class Floor;
class KeyPad;
class MainSystem;
class MapModel;
class MapView;
class MasterGetter;
class MessageManager;
class Player;
class ReplayManager;
class Room;
class SkillBase;
class Strategy;
class UIView;
template <class T>
class LocatableObjectFinder;
struct FieldItemContentModel;
struct FieldTips;
struct FieldTrap;

using ItemRef = std::shared_ptr<DungeonItem>;
using FieldItemRef = std::shared_ptr<FieldItemContentModel>;
using FieldTrapRef = std::shared_ptr<FieldTrap>;
using FieldTipsRef = std::shared_ptr<FieldTips>;
using EnemyList = std::vector<Enemy*>;

}  // namespace pelmora
