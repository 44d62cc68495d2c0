#pragma once
#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "base/format.h"
#include "dungeon/actors/status.h"
#include "dungeon/fwd.h"

namespace pelmora {

// The log of a run. Most lines are written where they happen (MainSystem::Message); here are those with choices.
class MessageManager {
public:
    explicit MessageManager(int32_t historyCount);

    // A term below "DungeonPage." with its arguments, in the player's language. Tests put something plainer here.
    std::function<std::string(std::string_view term, std::initializer_list<FormatArg> args)> Localize;
    Subject<const std::string&> Written;
    void Write(std::string_view term, std::initializer_list<FormatArg> args = {});
    void WriteText(const std::string& text);  // that is in the player's language already
    const std::deque<std::string>& Messages() const { return _messages; }
    bool HasNextMessage() const { return false; }  // lines that the player has not seen yet

    void Damage(CharacterBase& from, CharacterBase& to, int32_t damage, bool isCritical);
    void Damage(CharacterBase& target, int32_t damage);
    void DieEnemy(CharacterBase& enemy, int32_t exp);
    void Cure(CharacterBase& target, int32_t oldHp, int32_t amount);
    void PersistentPoison(CharacterBase& target, int32_t damage);
    void UseItem(const DungeonItem& item);
    void PickUpItem(const DungeonItem& item);
    std::string MessageStatus(StatusType type);  // its coloured name; empty for those that have none

private:
    std::size_t _historyCount;
    std::deque<std::string> _messages;
};

}  // namespace pelmora
