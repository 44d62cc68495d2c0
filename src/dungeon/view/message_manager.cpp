#include "dungeon/view/message_manager.h"

#include "dungeon/actors/character_base.h"
#include "texts/term_definition.h"

namespace pelmora {

MessageManager::MessageManager(int32_t historyCount)
    : Localize([](std::string_view term, std::initializer_list<FormatArg> args) {
          return FormatAll(TermDefinition::Get("DungeonPage." + std::string(term)), args);
      }),
      _historyCount(std::size_t(std::max(1, historyCount))) {}

void MessageManager::Write(std::string_view term, std::initializer_list<FormatArg> args) {
    WriteText(Localize(term, args));
}
void MessageManager::WriteText(const std::string& text) {
    while (_messages.size() >= _historyCount) _messages.pop_front();
    _messages.push_back(text);
    Written.OnNext(text);
}

void MessageManager::Damage(CharacterBase& from, CharacterBase& to, int32_t damage, bool isCritical) {
    if (to.IsPlayer() && to.IsStatus(StatusType::Invincible)) return Damage(to, damage);
    if (to.IsPlayer()) return Write("TakeDamageFromMessageFormat", {from.Name(), damage});
    Write(isCritical ? "DealCriticalDamageToMessageFormat" : "DealDamageToMessageFormat",
          {from.Name(), to.Name(), damage});
}
void MessageManager::Damage(CharacterBase& target, int32_t damage) {
    if (target.IsPlayer() && target.IsStatus(StatusType::Invincible))
        Write("NoDamageFromMessageFormat", {target.Name()});
    else
        Write("TakeDamageMessageFormat", {target.Name(), damage});
}
void MessageManager::DieEnemy(CharacterBase& enemy, int32_t exp) {
    if (exp < 1)
        Write("DefeatMonsterNoExpMessageFormat", {enemy.Name()});
    else
        Write("DefeatMonsterMessageFormat", {enemy.Name(), exp});
}
void MessageManager::Cure(CharacterBase& target, int32_t oldHp, int32_t amount) {
    if (oldHp + amount < target.MaxHp())
        Write("SkillHpUpFormat", {target.Name(), amount});
    else
        Write("SkillHpFullFormat", {target.Name()});
}
void MessageManager::PersistentPoison(CharacterBase& target, int32_t damage) {
    if (target.IsPlayer() && target.IsStatus(StatusType::Invincible)) return Damage(target, damage);
    Write(target.IsPlayer() ? "PersistentPoisonMessageFormatForPlayer" : "PersistentPoisonMessageFormat",
          {target.Name(), damage});
}
void MessageManager::UseItem(const DungeonItem&) {}
void MessageManager::PickUpItem(const DungeonItem&) {}
std::string MessageManager::MessageStatus(StatusType type) {
    return std::string(GetDisplayTerm(type));
}

}  // namespace pelmora
