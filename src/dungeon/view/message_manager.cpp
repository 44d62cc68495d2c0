#include "dungeon/view/message_manager.h"

#include "dungeon/actors/player.h"
#include "dungeon/core/field_objects.h"
#include "dungeon/core/lists.h"
#include "dungeon/run_texts.h"
#include "engine/engine.h"
#include "engine/text.h"
#include "masterdata/status_type.h"
#include "texts/colors.h"

namespace pelmora {

namespace {

std::string Colored(int32_t value, std::string_view color) {
    return ToRichText(std::to_string(value), color);
}

// Two long names can make a line wider than the log. It becomes a little smaller; if that is not enough it is divided,
// and every part keeps its colours.
void AddFittingLines(std::vector<std::string>& lines, std::string line, int fontSize) {
    constexpr int kWidth = 640;
    int characters = 0;  // none is wider than it is high
    for (const char c : engine::WithoutTags(line).first) characters += (c & 0xc0) != 0x80;
    if (characters * fontSize <= kWidth) return lines.push_back(std::move(line));

    const auto& fonts = engine::Engine::Current().Fonts();
    const int smaller = fontSize - 4;
    if (fonts.Lay(line, {.size = float(smaller), .face = fonts.Face}).size.x <= kWidth) {
        const bool isTooWide = fonts.Lay(line, {.size = float(fontSize), .face = fonts.Face}).size.x > kWidth;
        return lines.push_back(isTooWide ? Format("<size={0}>{1}</size>", smaller, line) : std::move(line));
    }
    const auto layout = fonts.Lay(line, {.size = float(fontSize), .face = fonts.Face}, kWidth);
    std::size_t from = 0;
    std::string color;  // that is open at the part's beginning
    const auto add = [&](std::size_t to) {
        auto part = color + line.substr(from, to - from);
        const auto open = part.rfind("<color="), close = part.rfind("</color>");
        const bool isOpen = open != part.npos && (close == part.npos || close < open);
        color = isOpen ? part.substr(open, part.find('>', open) + 1 - open) : "";
        lines.push_back(isOpen ? part + "</color>" : part);
        from = to;
    };
    for (int number = 0; const auto& glyph : layout.glyphs)
        if (glyph.line > number) {
            number = glyph.line;
            add(std::size_t(glyph.byte));
        }
    add(line.size());
}

}  // namespace

MessageManager::MessageManager(int32_t historyCount)
    : Localize([](Term term, std::initializer_list<FormatArg> args) { return FormatAll(term(), args); }),
      _historyCount(std::size_t(std::max(1, historyCount))) {}

void MessageManager::Write(Term term, std::initializer_list<FormatArg> args) try {
    Message(Localize(term, args));
} catch (const FormatException&) {
    // A text with a placeholder too many is left out; the run goes on.
}
void MessageManager::Message(std::string text) {
    constexpr std::string_view kHero = "$hero";
    for (auto at = text.find(kHero); at != text.npos; at = text.find(kHero, at + HeroName.size()))
        text.replace(at, kHero.size(), HeroName);
    std::vector<std::string> lines;
    for (auto& line : SplitLines(text)) AddFittingLines(lines, std::move(line), View.FontSize);
    View.Enqueue(std::move(lines));
    while (_messages.size() >= _historyCount) _messages.pop_front();
    _messages.push_back(std::move(text));
}

std::string MessageManager::MessageItemName(const DungeonItem& item) {
    return item.DisplayNameWithColor();
}
std::string MessageManager::MessageDamage(int32_t damage) {
    return Colored(damage, ColorConstants::DamageColor);
}
std::string MessageManager::MessageHeal(int32_t amount) {
    return Colored(amount, ColorConstants::HealColor);
}
std::string MessageManager::MessageExp(int32_t exp) {
    return Colored(exp, ColorConstants::ExpColor);
}
std::string MessageManager::MessagePositive(int32_t amount) {
    return Colored(amount, ColorConstants::PositiveColor);
}
std::string MessageManager::MessageTrap(const FieldTrap& trap) {
    return ToRichText(trap.Master.Name, ColorConstants::TrapColor);
}
std::string MessageManager::MessageSystem(std::string_view text) {
    return ToRichText(text, ColorConstants::SystemMessageColor);
}
std::string MessageManager::MessageStatus(StatusType type) {
    const auto term = GetDisplayTerm(type);
    if (!term) return {};
    return ToRichText(Localize(term, {}), ColorConstants::StatusColor);
}

// ── people

void MessageManager::Damage(CharacterBase& from, CharacterBase& to, int32_t damage, bool isCritical) {
    if (from.IsNpc() || to.IsNpc()) return;
    if (isCritical)
        Write(RunTexts::DealCriticalDamageToMessageFormat, {from.Name(), to.Name(), MessageDamage(damage)});
    else if (from.IsPlayer() || !to.IsPlayer())
        Write(RunTexts::DealDamageToMessageFormat, {from.Name(), to.Name(), MessageDamage(damage)});
    else if (to.IsStatus(StatusType::Invincible))
        Write(RunTexts::NoDamageFromMessageFormat, {to.Name()});
    else
        Write(RunTexts::TakeDamageFromMessageFormat, {from.Name(), MessageDamage(damage)});
}
void MessageManager::Damage(CharacterBase& target, int32_t damage) {
    if (target.IsPlayer() && target.IsStatus(StatusType::Invincible))
        Write(RunTexts::NoDamageFromMessageFormat, {target.Name()});
    else
        Write(RunTexts::TakeDamageMessageFormat, {target.Name(), MessageDamage(damage)});
}
void MessageManager::PersistentPoison(CharacterBase& target, int32_t damage) {
    if (target.IsPlayer() && target.IsStatus(StatusType::Invincible))
        Write(RunTexts::NoPoisonDamageFromMessageFormat, {target.Name()});
    else
        Write(target.IsPlayer() ? RunTexts::PersistentPoisonMessageFormatForPlayer
                                : RunTexts::PersistentPoisonMessageFormat,
              {target.Name(), MessageDamage(damage)});
}
void MessageManager::DieEnemy(CharacterBase& enemy, int32_t exp) {
    if (exp < 1)
        Write(RunTexts::DefeatMonsterNoExpMessageFormat, {enemy.Name()});
    else
        Write(RunTexts::DefeatMonsterMessageFormat, {enemy.Name(), MessageExp(exp)});
}
void MessageManager::Cure(CharacterBase& target, int32_t oldHp, int32_t amount) {
    if (oldHp + amount < target.MaxHp())
        Write(RunTexts::SkillHpUpFormat, {target.Name(), MessageHeal(amount)});
    else
        Write(RunTexts::SkillHpFullFormat, {target.Name()});
}
void MessageManager::CureFullAndMaxHpUp(CharacterBase& target, int32_t gain) {
    Message(Localize(RunTexts::SkillHpFullFormat, {target.Name()}) + "\n" +
            Localize(RunTexts::SkillMaxHpUpFormat, {target.Name(), MessageHeal(gain)}));
}
void MessageManager::SwapHp(CharacterBase& from, CharacterBase& to) {
    Write(RunTexts::SwapHpMessageFormat, {from.Name(), to.Name()});
}
void MessageManager::HalveHp(CharacterBase& target) {
    Write(RunTexts::HalveHpMessageFormat, {target.Name()});
}
void MessageManager::Miss(CharacterBase& attacker) {
    Write(RunTexts::MissAttackFormat, {attacker.Name()});
}
void MessageManager::RecoverStatus(StatusType type) {
    Write(RunTexts::RecoverStatusMessageFormat, {MessageStatus(type)});
}

// ── things

void MessageManager::UseItem(const DungeonItem& item) {
    const auto term = [&] {
        switch (item.Type()) {
            case ItemCategoryType::Food:
            case ItemCategoryType::Feed:
                return RunTexts::UseFoodFormat;
            case ItemCategoryType::Magic:
                return RunTexts::UseMagicFormat;
            case ItemCategoryType::Wand:
                return RunTexts::UseWandFormat;
            case ItemCategoryType::Gold:
            case ItemCategoryType::Crystal:
                return RunTexts::UseGoldFormat;
            default:
                return RunTexts::UsePotionFormat;
        }
    };
    Write(term(), {MessageItemName(item)});
}
void MessageManager::ThrowItem(const DungeonItem& item) {
    Write(RunTexts::PlayerThrowItemFormat, {MessageItemName(item)});
}
void MessageManager::PickUpItem(const DungeonItem& item) {
    if (item.IsGold())
        Write(RunTexts::PickUpGoldFormat, {item.Value()});
    else
        Write(RunTexts::PickUpItemFormat, {MessageItemName(item)});
}
void MessageManager::EquipItem(const DungeonItem& item, EquipResult result) {
    switch (result) {
        case EquipResult::Equipped:
            return Write(RunTexts::EquipFormat, {MessageItemName(item)});
        case EquipResult::Removed:
            return Write(RunTexts::UnequipFormat, {MessageItemName(item)});
        case EquipResult::EquippedCursed:
            return Write(RunTexts::EquipCursedFormat, {MessageItemName(item)});
        case EquipResult::CannotRemoveForCursed:
            return CursedEquipmentItemAction();
    }
}
void MessageManager::CursedEquipmentItemAction() {
    Write(RunTexts::CanNotRemoveEquipmentBecauseCursed);
}
void MessageManager::IdentifyItem(std::string_view alias, const DungeonItem& item) {
    IdentifyItem(alias, MessageItemName(item));
}
void MessageManager::IdentifyItem(std::string_view alias, std::string_view name) {
    Write(RunTexts::IdentifyMessageFormat, {alias, name});
}
void MessageManager::EatFood(const CharacterBase& eater) {
    Write(eater.Satiety() == eater.MaxSatiety() ? RunTexts::SatietyFilled : RunTexts::SatietyUp);
}
void MessageManager::Steal(CharacterBase& target, const DungeonItem& item) {
    Write(RunTexts::SkillStealItemFormat, {target.Name(), MessageItemName(item)});
}
void MessageManager::RemoveCurse(std::string_view itemName) {
    Write(RunTexts::RemoveCurseMessageFormat, {itemName});
}

}  // namespace pelmora
