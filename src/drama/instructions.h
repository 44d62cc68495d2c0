// What the drama player executes: a tree of plain structs, compiled from a libretto for each play and never stored.
// Durations are milliseconds, and 0 means at once. A picture is a path below the dramas' resources; empty: none.
#pragma once
#include <variant>

#include "drama/view_models.h"

namespace pelmora::drama {

using engine::Color;

namespace Colors {
inline constexpr Color White = Color::Hex(0xffffff), Yellow = Color::Hex(0xffff00), Blue = Color::Hex(0x0000ff),
                       Red = Color::Hex(0xff0000), Carmine = Color::Hex(0xbe0039), Green = Color::Hex(0x00ff00),
                       LightBlue = Color::Hex(0xadd8e6), FreshGreen = Color::Hex(0x5eda9e),
                       Orange = Color::Hex(0xffa500), Pink = Color::Hex(0xff99cc), Purple = Color::Hex(0x9b30ff),
                       Black = Color::Hex(0x000000);
}

enum class ElementType : int32_t { Panel = 0, Actor = 1, Dialog = 2 };
enum class ParallelMode : int32_t { Any = 0, All = 1 };  // who must end before it goes on

struct Instruction;
using Instructions = std::vector<Instruction>;

// clang-format off
struct Shake { float Distance; int32_t Duration; };
struct Fade { float Opacity; int32_t Duration; };
using Effect = std::variant<Shake, Fade>;

struct SelectionItem {
    std::string ElementName;                   // what is tapped
    std::optional<std::string> ProcedureName;  // for the next InstructionLoadProcedure without a name
    std::optional<int32_t> Id;                 // for the IDramaSelectionStateHolder
};

// ── the order of things
struct InstructionNone {};
struct InstructionExit {};
// Plays that procedure and all after it, then goes on here. Without a name: the one that was chosen last.
struct InstructionLoadProcedure { std::optional<std::string> ProcedureName; };
struct InstructionSequential { drama::Instructions Instructions; };
struct InstructionParallel { ParallelMode Mode = ParallelMode::All; drama::Instructions Instructions; };
struct InstructionAsync { std::shared_ptr<const drama::Instruction> Instruction; };  // not waited for
struct InstructionWait { int32_t Duration; };
struct InstructionWaitReaction { std::vector<SelectionItem> Items; std::optional<int32_t> Id; };  // no items: a tap

// ── the whole scene
struct InstructionBackgroundColor { std::optional<drama::Color> Color; int32_t Duration; };
struct InstructionBackgroundImage { std::string Image; };
struct InstructionBackgroundImageOpacity { float Opacity; int32_t Duration; };
struct InstructionDisplayEffect { drama::Effect Effect; };

// ── one element, by its name
struct InstructionElementAddition { std::string Name; drama::ElementType ElementType; std::string ParentName; };
struct InstructionElementRemoves { std::string Name; };  // a child of the root, with all that is in it
struct InstructionPosition { std::string Name; int32_t X, Y, Duration; };
struct InstructionSize { std::string Name; int32_t Width, Height, Duration; };
struct InstructionRotation { std::string Name; double Angle, AxisX, AxisY, AxisZ; int32_t Duration; };  // degrees
struct InstructionScale { std::string Name; float ScaleX, ScaleY; int32_t Duration; };
struct InstructionOrder { std::string Name; int32_t Order; };
struct InstructionVisibility { std::string Name; bool IsVisible; };
struct InstructionOpacity { std::string Name; float Opacity; int32_t Duration; };
struct InstructionEffect { std::string Name; drama::Effect Effect; };
struct InstructionState { std::string Name, StateName; };
struct InstructionActorImage { std::string Name, Image, Mask; };

// ── an element that shows text
// TextDuration is the wait after each character; EffectDuration that of fading the old text out and the new one in.
struct InstructionDialogMessage { std::string Name, Message; int32_t TextDuration, EffectDuration; };
struct InstructionDialogTextColor { std::string Name; drama::Color Color; };
struct InstructionDialogFont { std::string Name; int32_t FontSize; };
struct InstructionDialogMargin { std::string Name; Thickness Margin; };
struct InstructionDialogAlignment { std::string Name; HorizontalAlignment Horizontal; VerticalAlignment Vertical; };
struct InstructionDialogBackgroundImage { std::string Name, Image; };                            // none: unchanged
struct InstructionDialogBackgroundColor { std::string Name; std::optional<drama::Color> Color; };  // none: unchanged

// ── audio; each lasts as long as its sound or fade
struct InstructionPlayAudio {
    std::string Audio;
    std::optional<int32_t> LoopCount;  // 0: without end; none: music without end, a sound once
    std::optional<double> Volume;
    int32_t FadeDuration;
};
struct InstructionPlayBgm : InstructionPlayAudio {};
struct InstructionPlaySound : InstructionPlayAudio {};
struct InstructionStopBgm { int32_t FadeDuration; };
struct InstructionStopSound { std::string Audio; int32_t FadeDuration; };
struct InstructionStopAllSounds { int32_t FadeDuration; };
// clang-format on

struct Instruction
    : std::variant<InstructionNone, InstructionExit, InstructionLoadProcedure, InstructionSequential,
                   InstructionParallel, InstructionAsync, InstructionWait, InstructionWaitReaction,
                   InstructionBackgroundColor, InstructionBackgroundImage, InstructionBackgroundImageOpacity,
                   InstructionDisplayEffect, InstructionElementAddition, InstructionElementRemoves, InstructionPosition,
                   InstructionSize, InstructionRotation, InstructionScale, InstructionOrder, InstructionVisibility,
                   InstructionOpacity, InstructionEffect, InstructionState, InstructionActorImage,
                   InstructionDialogMessage, InstructionDialogTextColor, InstructionDialogFont, InstructionDialogMargin,
                   InstructionDialogAlignment, InstructionDialogBackgroundImage, InstructionDialogBackgroundColor,
                   InstructionPlayBgm, InstructionStopBgm, InstructionPlaySound, InstructionStopSound,
                   InstructionStopAllSounds> {
    using variant::variant;
};

inline Instruction Sequential(Instructions children) {
    return InstructionSequential{std::move(children)};
}
inline Instruction Parallel(Instructions children, ParallelMode mode = ParallelMode::All) {
    return InstructionParallel{mode, std::move(children)};
}
inline Instruction Async(Instruction child) {
    return InstructionAsync{std::make_shared<Instruction>(std::move(child))};
}

struct Procedure {
    std::string Name;
    std::optional<int32_t> Width, Height;  // of the scene while it plays; none: unchanged
    drama::Instruction Instruction;
};

struct Drama {
    std::string Title;
    std::vector<Procedure> Procedures;  // played in order
};

}  // namespace pelmora::drama
