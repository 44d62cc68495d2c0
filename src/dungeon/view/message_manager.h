#pragma once
#include <deque>
#include <functional>
#include <string>

#include "base/format.h"
#include "dungeon/fwd.h"
#include "dungeon/view/dungeon_message_view.h"
#include "texts/term_definition.h"

namespace pelmora {

enum class EquipResult : int32_t;
enum class StatusType : int32_t;

// The log of a run. Most lines are written where they happen (RunTalk::Message); here are those with choices.
class MessageManager {
public:
    explicit MessageManager(int32_t historyCount);

    // A term's text, filled with its arguments. Tests replace it, so as not to depend on the wording.
    std::function<std::string(Term term, std::initializer_list<FormatArg> args)> Localize;
    std::string HeroName;  // replaces "$hero" in every message
    void Write(Term term, std::initializer_list<FormatArg> args = {});
    void Message(std::string text);                                        // that is ready; several lines stay together
    const std::deque<std::string>& Messages() const { return _messages; }  // the latest ones, the oldest first
    DungeonMessageView View;
    bool HasNextMessage() const { return View.HasNextMessage(); }  // that the player has not seen yet

    void Damage(CharacterBase& from, CharacterBase& to, int32_t damage, bool isCritical);
    void Damage(CharacterBase& target, int32_t damage);
    void PersistentPoison(CharacterBase& target, int32_t damage);
    void DieEnemy(CharacterBase& enemy, int32_t exp);
    void Cure(CharacterBase& target, int32_t oldHp, int32_t amount);
    void CureFullAndMaxHpUp(CharacterBase& target, int32_t gain);
    void SwapHp(CharacterBase& from, CharacterBase& to);
    void HalveHp(CharacterBase& target);
    void Miss(CharacterBase& attacker);
    void RecoverStatus(StatusType type);

    void UseItem(const DungeonItem& item);
    void ThrowItem(const DungeonItem& item);
    void PickUpItem(const DungeonItem& item);
    void EquipItem(const DungeonItem& item, EquipResult result);
    void CursedEquipmentItemAction();
    void IdentifyItem(std::string_view alias, const DungeonItem& item);
    void IdentifyItem(std::string_view alias, std::string_view name);
    void EatFood(const CharacterBase& eater);  // afterwards
    void Steal(CharacterBase& target, const DungeonItem& item);
    void RemoveCurse(std::string_view itemName);

    // Names and numbers in their colours, to be put into a line.
    static std::string MessageItemName(const DungeonItem& item);
    static std::string MessageDamage(int32_t damage);  // whoever takes it
    static std::string MessageHeal(int32_t amount);
    static std::string MessageExp(int32_t exp);
    static std::string MessagePositive(int32_t amount);
    static std::string MessageTrap(const FieldTrap& trap);
    static std::string MessageSystem(std::string_view text);
    std::string MessageStatus(StatusType type);  // empty for statuses without a display name

private:
    std::size_t _historyCount;
    std::deque<std::string> _messages;
};

}  // namespace pelmora
