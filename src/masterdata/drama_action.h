#pragma once
#include "base/color.h"
#include "base/record.h"
#include "masterdata/drama_actor.h"

namespace pelmora {

enum class PortraitAlignment : int32_t { Right = 0, Left = 1, Center = 2 };

enum class ActorAnimation : int32_t { None = 0, Fade = 1, Slide = 2 };

enum class FadeMode : int32_t { In = 0, Out = 1 };

enum class FontSizeType : int32_t { Small = 0, Normal = 1, Large = 2, ExtraLarge = 3 };

enum class DramaMessageAnchor : int32_t {
    UpperLeft = 0,
    MiddleLeft = 1,
    LowerLeft = 2,
    UpperCenter = 3,
    MiddleCenter = 4,
    LowerCenter = 5,
    UpperRight = 6,
    MiddleRight = 7,
    LowerRight = 8
};

struct DramaMessage {
    std::string VoiceName;
    std::optional<FontSizeType> FontSize;
    std::optional<double> WaitDuration;
    std::optional<pelmora::DramaMessageAnchor> DramaMessageAnchor;
    std::string Message;
    FIELDS(VoiceName, FontSize, WaitDuration, DramaMessageAnchor, Message)
};

struct BranchItem {
    std::string Description;
    std::string SectionIdentifier;
    FIELDS(Description, SectionIdentifier)
};

// A tremor or a fade of the picture or the message window.
struct DramaEffect : Family<int32_t, struct DramaEffectShake, struct DramaEffectFade> {
    std::optional<bool> IsWaitReactionAfterEffect;
    FIELDS(IsWaitReactionAfterEffect)
};

struct DramaEffectShake : MemberOf<DramaEffect, 1> {
    std::optional<double> Distance;
    FIELDS(Distance)
};

struct DramaEffectFade : MemberOf<DramaEffect, 2> {
    FadeMode Mode{};
    FIELDS(Mode)
};

// A step of a section; without a duration it takes its own default.
struct DramaAction
    : Family<int32_t, struct DramaActionShowActor, struct DramaActionHideActor, struct DramaActionEffectActor,
             struct DramaActionEffectDisplay, struct DramaActionMessageWindow, struct DramaActionEffectMessageWindow,
             struct DramaActionBackgroundColor, struct DramaActionBackgroundImage, struct DramaActionPlayMusic,
             struct DramaActionStopMusic, struct DramaActionPlaySoundEffect, struct DramaActionStopSoundEffect,
             struct DramaActionStopAllSoundEffects, struct DramaActionExit, struct DramaActionLoadSection,
             struct DramaActionBranchSection, struct DramaActionShowNarration> {
    std::optional<double> Duration;
    FIELDS(Duration)
};

struct DramaActionShowActor : MemberOf<DramaAction, 1> {
    PortraitAlignment Alignment{};
    std::optional<DramaActorDisplay> Actor;
    std::optional<ActorAnimation> Animation;
    FIELDS(Alignment, Actor, Animation)
};

struct DramaActionHideActor : MemberOf<DramaAction, 2> {
    PortraitAlignment Alignment{};
    std::optional<ActorAnimation> Animation;
    FIELDS(Alignment, Animation)
};

struct DramaActionEffectActor : MemberOf<DramaAction, 3> {
    PortraitAlignment Alignment{};
    std::optional<DramaActorDisplay> Actor;
    FIELDS(Alignment, Actor)
};

struct DramaActionEffectDisplay : MemberOf<DramaAction, 4> {
    std::shared_ptr<DramaEffect> Effect;
    FIELDS(Effect)
};

struct DramaActionMessageWindow : MemberOf<DramaAction, 5> {
    std::optional<bool> Visibility;
    FIELDS(Visibility)
};

struct DramaActionEffectMessageWindow : MemberOf<DramaAction, 6> {
    std::shared_ptr<DramaEffect> Effect;
    FIELDS(Effect)
};

struct DramaActionBackgroundColor : MemberOf<DramaAction, 7> {
    pelmora::Color Color;
    FIELDS(Color)
};

struct DramaActionBackgroundImage : MemberOf<DramaAction, 8> {
    std::optional<int32_t> ImageId;
    FIELDS(ImageId)
};

struct DramaActionPlayMusic : MemberOf<DramaAction, 10> {
    std::string Name;
    std::optional<int32_t> LoopCount;
    std::optional<double> Volume;
    FIELDS(Name, LoopCount, Volume)
};

struct DramaActionStopMusic : MemberOf<DramaAction, 11> {};

struct DramaActionPlaySoundEffect : MemberOf<DramaAction, 12> {
    std::string Name;
    std::optional<int32_t> LoopCount;
    std::optional<double> Volume;
    FIELDS(Name, LoopCount, Volume)
};

struct DramaActionStopSoundEffect : MemberOf<DramaAction, 13> {
    std::string Name;
    FIELDS(Name)
};

struct DramaActionStopAllSoundEffects : MemberOf<DramaAction, 14> {};
struct DramaActionExit : MemberOf<DramaAction, 20> {};

struct DramaActionLoadSection : MemberOf<DramaAction, 21> {
    std::string SectionIdentifier;
    FIELDS(SectionIdentifier)
};

struct DramaActionBranchSection : MemberOf<DramaAction, 22> {
    std::vector<BranchItem> Items;
    FIELDS(Items)
};

struct DramaActionShowNarration : MemberOf<DramaAction, 30> {
    std::optional<int32_t> NarrationId;
    std::optional<Color> BackgroundColor;
    std::vector<DramaMessage> Messages;
    FIELDS(NarrationId, BackgroundColor, Messages)
};

}  // namespace pelmora
