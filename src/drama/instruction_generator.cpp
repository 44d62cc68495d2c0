#include "drama/instruction_generator.h"

#include "base/format.h"
#include "drama/conceptual_elements.h"

namespace pelmora::drama {

namespace {

// The game's scene: a message window at the bottom, three portraits behind its upper edge, choices above it, and a
// narration over everything.
class InstructionGenerator {
public:
    InstructionGenerator(int32_t width, int32_t height, const GameSettingMasterDrama& setting)
        : _setting(setting), _width(width), _height(height) {}

    Instruction InitializationInstruction() {
        for (auto* window : std::initializer_list<ConceptualWindow*>{&_window, &_window.Caption, &_narration})
            window->SetFont(GetFontSize());
        _window.SetBackground("Message/MessageWindow", Colors::White);
        _window.Caption.SetBackground("Message/NamePlateLeft", Colors::White);
        return _context.Build();
    }

    // Each action is a track and the talk another: it begins while a portrait is still sliding in.
    Instruction Generate(const DramaSection& section) {
        for (const auto& action : section.Actions) {
            if (!action) throw std::invalid_argument("an action is missing");
            VisitMember(std::as_const(*action), [this](const auto& kind) { Add(kind); });
            _context.Submit();
        }
        if (section.TalkActor) Add(*section.TalkActor);
        return _context.Build();
    }

private:
    void Add(const DramaTalk& talk) {
        if (talk.Alignment)
            for (auto& portrait : _portraits) portrait.SetFocus(&portrait == &PortraitAt(*talk.Alignment));
        for (const auto& message : talk.Messages) {
            _window.SetFont(GetFontSize(message.FontSize));
            if (const auto anchor = message.DramaMessageAnchor) {
                const int place = size_t(*anchor) < 9 ? int(*anchor) : 0;
                _window.SetTextAlignment(HorizontalAlignment(place / 3), VerticalAlignment(place % 3));
            }
            const double wait = message.WaitDuration.value_or(_setting.DefaultMessageWaitDuration);
            _window.Show(talk.Name, message.Message, Milliseconds(wait), message.VoiceName);
        }
    }
    void Add(const DramaActionMessageWindow& a) {
        if (a.Visibility) _context.Add({InstructionVisibility{_window.Name, *a.Visibility}});
    }
    void Add(const DramaActionShowNarration& a) {
        _narration.SetBackground(Format("Narration/{0:D5}", a.NarrationId.value_or(1)),
                                 a.BackgroundColor ? std::optional(ToColor(*a.BackgroundColor)) : std::nullopt);
        std::vector<std::string> texts;
        for (const auto& message : a.Messages) texts.push_back(message.Message);
        _narration.Narrate(texts, 0, Duration(a));
    }

    void Add(const DramaActionShowActor& a) {
        PortraitAt(a.Alignment).Show(a.Actor, Duration(a), a.Animation.value_or(_setting.DefaultAnimation));
    }
    void Add(const DramaActionHideActor& a) {
        PortraitAt(a.Alignment).Hide(Duration(a), a.Animation.value_or(_setting.DefaultAnimation));
    }
    void Add(const DramaActionEffectActor& a) {
        if (a.Actor) PortraitAt(a.Alignment).Display(*a.Actor);
    }

    void Add(const DramaActionEffectDisplay& a) {
        AddEffect(InstructionDisplayEffect{ToEffect(a.Effect.get(), Duration(a))}, a.Effect.get());
    }
    void Add(const DramaActionEffectMessageWindow& a) {
        AddEffect(InstructionEffect{_window.Name, ToEffect(a.Effect.get(), Duration(a))}, a.Effect.get());
    }
    void AddEffect(Instruction instruction, const DramaEffect* effect) {
        _context.Add({std::move(instruction)});
        if (effect->IsWaitReactionAfterEffect.value_or(false)) _context.Add({InstructionWaitReaction{}});
    }
    static Effect ToEffect(const DramaEffect* effect, int32_t duration) {
        if (const auto* shake = dynamic_cast<const DramaEffectShake*>(effect))
            return Shake{float(shake->Distance.value_or(1)), duration};
        const auto* fade = dynamic_cast<const DramaEffectFade*>(effect);
        if (!fade) throw std::invalid_argument("an effect action has no effect");
        if (fade->Mode != FadeMode::In && fade->Mode != FadeMode::Out)
            throw std::invalid_argument(Format("FadeMode \"{0}\" is unknown.", int32_t(fade->Mode)));
        return Fade{float(fade->Mode == FadeMode::In), duration};
    }
    void Add(const DramaActionBackgroundColor& a) {
        _context.Add({InstructionBackgroundColor{ToColor(a.Color), Duration(a)}});
    }
    void Add(const DramaActionBackgroundImage& a) {
        _context.SetBackgroundImage(a.ImageId ? Format("Background/{0:D5}", *a.ImageId) : "", Duration(a));
    }

    // Nobody waits for the end of a sound.
    void AddAudio(Instruction instruction) { _context.Add({Async(std::move(instruction))}); }
    void Add(const DramaActionPlayMusic& a) {
        AddAudio(InstructionPlayBgm{{"Musics/" + a.Name, a.LoopCount, a.Volume, FadeDuration(a)}});
    }
    void Add(const DramaActionPlaySoundEffect& a) {
        AddAudio(InstructionPlaySound{{"SoundEffects/" + a.Name, a.LoopCount, a.Volume, FadeDuration(a)}});
    }
    void Add(const DramaActionStopMusic& a) { AddAudio(InstructionStopBgm{FadeDuration(a)}); }
    void Add(const DramaActionStopSoundEffect& a) {
        AddAudio(InstructionStopSound{"SoundEffects/" + a.Name, FadeDuration(a)});
    }
    void Add(const DramaActionStopAllSoundEffects& a) { AddAudio(InstructionStopAllSounds{FadeDuration(a)}); }

    void Add(const DramaActionExit&) { _context.Add({InstructionExit{}}); }
    void Add(const DramaActionLoadSection& a) {
        const auto& name = a.SectionIdentifier;
        _context.Add({InstructionLoadProcedure{name.empty() ? std::nullopt : std::optional(name)}});
    }
    void Add(const DramaActionBranchSection& a) {
        _branch.Branch(a.Items, {GetFontSize(), Colors::Black, "Message/Choice"}, 1000);
    }

    static int32_t Milliseconds(double seconds) { return int32_t(std::clamp(seconds * 1000, -0x1p31, 0x1p31 - 1)); }
    int32_t Duration(const DramaAction& action) const {
        return Milliseconds(action.Duration.value_or(_setting.DefaultActionDuration));
    }
    static int32_t FadeDuration(const DramaAction& action) { return Milliseconds(action.Duration.value_or(0)); }
    static Color ToColor(const pelmora::Color& color) {
        return {float(color.R) / 255, float(color.G) / 255, float(color.B) / 255, float(color.A.value_or(255)) / 255};
    }
    int32_t GetFontSize(std::optional<FontSizeType> type = {}) const {
        const auto& sizes = _setting.FontSizeSetting;
        switch (type.value_or(_setting.DefaultFontSize)) {
            case FontSizeType::Small:
                return sizes.SmallSize;
            case FontSizeType::Large:
                return sizes.LargeSize;
            case FontSizeType::ExtraLarge:
                return sizes.ExtraLargeSize;
            default:
                return sizes.NormalSize;
        }
    }

    ConceptualPortrait& PortraitAt(PortraitAlignment alignment) { return _portraits.at(size_t(alignment)); }
    ConceptualPortrait CreatePortrait(const std::string& name, PortraitAlignment alignment, double shareToTheLeft) {
        constexpr int32_t kOverlap = 38;  // the window's edge hides where the picture ends
        const int32_t width = _width / 2, height = int32_t(_height * 0.3333);
        const Rectangle place{int32_t((_width - width) * shareToTheLeft), _windowTop + kOverlap - height, width,
                              height};
        return {name, _context, place, alignment, 100};
    }

    const GameSettingMasterDrama& _setting;
    const int32_t _width, _height, _windowTop = _height - int32_t(_height * 0.3);
    InstructionBuildingContext _context;
    ConceptualCaptionedMessageWindow _window{
        "MessageWindow", _context, {0, _windowTop, _width, _height - _windowTop}, 0, 200};
    std::array<ConceptualPortrait, 3> _portraits{CreatePortrait("RightPortrait", PortraitAlignment::Right, 1),
                                                 CreatePortrait("LeftPortrait", PortraitAlignment::Left, 0),
                                                 CreatePortrait("CenterPortrait", PortraitAlignment::Center, 0.5)};
    ConceptualBranch _branch{"Branch", _context, {0, 0, _width, _windowTop}, 20};
    ConceptualNarration _narration{"Narration", _context, {0, 0, _width, _height}, 2000};
};

}  // namespace

Drama ToGeneralDrama(const DramaLibretto& libretto, std::string title, int32_t width, int32_t height,
                     const GameSettingMasterDrama& setting) {
    InstructionGenerator generator(width, height, setting);
    Drama drama{std::move(title), {{"", width, height, generator.InitializationInstruction()}}};
    for (const auto& section : libretto.Sections)
        drama.Procedures.push_back({section.Identifier, width, height, generator.Generate(section)});
    return drama;
}

}  // namespace pelmora::drama
