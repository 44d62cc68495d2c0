#include "drama/conceptual_elements.h"

#include "base/format.h"
#include "drama/portrait.h"

namespace pelmora::drama {

namespace {

constexpr Thickness kTextMargin{20, 10, 20, 10};

Instructions AddElement(const std::string& name, ElementType type, Rectangle place, int32_t order,
                        const std::string& parent = "") {
    return {InstructionElementAddition{name, type, parent}, InstructionPosition{name, place.X, place.Y},
            InstructionSize{name, place.Width, place.Height}, InstructionOrder{name, order}};
}

}  // namespace

InstructionBuildingContext::InstructionBuildingContext() {
    Add({InstructionBackgroundColor{Color{0, 0, 0, 0}}, InstructionBackgroundImageOpacity{0}});
}
void InstructionBuildingContext::Add(Instructions instructions) {
    std::ranges::move(instructions, std::back_inserter(_pending));
}
void InstructionBuildingContext::Submit() {
    if (!_pending.empty()) _tracks.push_back(Sequential(std::exchange(_pending, {})));
}
Instruction InstructionBuildingContext::Build() {
    Submit();
    return Parallel(std::exchange(_tracks, {}));
}
// The old picture fades out in the first half of the time, the new one fades in in the second.
void InstructionBuildingContext::SetBackgroundImage(const std::string& image, int32_t duration) {
    if (image.empty()) return Add({InstructionBackgroundImageOpacity{0, duration}, InstructionBackgroundImage{}});
    Add({InstructionBackgroundImageOpacity{0, duration / 2}, InstructionBackgroundImage{image},
         InstructionBackgroundImageOpacity{1, duration / 2}});
}

// ── talk

ConceptualCaptionedMessageWindow::ConceptualCaptionedMessageWindow(const std::string& name,
                                                                   InstructionBuildingContext& context,
                                                                   Rectangle rectangle, int32_t margin, int32_t order)
    : ConceptualWindow{context, name + ".Dialog"}, Name(name), Caption{context, name + ".Caption"} {
    constexpr int32_t kCaptionHeight = 50;
    const Rectangle text{rectangle.X + margin, rectangle.Y + margin, rectangle.Width - 2 * margin,
                         rectangle.Height - 2 * margin};
    const Rectangle caption{text.X, text.Y - kCaptionHeight, text.Width / 2, kCaptionHeight};
    context.Add(AddElement(name, ElementType::Panel, {}, order));
    context.Add(AddElement(Caption.DialogName, ElementType::Dialog, caption, 1, name));
    context.Add(AddElement(DialogName, ElementType::Dialog, text, 0, name));
    context.Add({InstructionVisibility{name, false}, InstructionDialogMargin{Caption.DialogName, {20, 5, 5, 0}},
                 InstructionDialogMargin{DialogName, kTextMargin}});
}

void ConceptualCaptionedMessageWindow::Show(const std::string& speaker, const std::string& message,
                                            int32_t waitDuration, const std::string& voice) {
    Instructions line{InstructionVisibility{Name, true}, InstructionVisibility{Caption.DialogName, !speaker.empty()},
                      InstructionDialogMessage{Caption.DialogName, speaker},
                      InstructionDialogMessage{DialogName, message, waitDuration}, InstructionWaitReaction{}};
    if (voice.empty()) return Context.Add(std::move(line));
    line.push_back(InstructionStopSound{voice});
    Context.Add({Parallel({InstructionPlaySound{{voice}}, Sequential(std::move(line))})});
}

// ── narration

ConceptualNarration::ConceptualNarration(const std::string& name, InstructionBuildingContext& context, Rectangle scene,
                                         int32_t order)
    : ConceptualWindow{context, name} {
    context.Add(AddElement(name, ElementType::Dialog, scene, order));
    context.Add({InstructionOpacity{name, 0}});
    SetTextAlignment(HorizontalAlignment::Center, VerticalAlignment::Center);
}

void ConceptualNarration::Narrate(const std::vector<std::string>& messages, int32_t messageWaitDuration,
                                  int32_t fadeDuration) {
    Context.Add({Parallel({InstructionDialogMessage{DialogName, messages.at(0), messageWaitDuration},
                           InstructionOpacity{DialogName, 1, fadeDuration}}),
                 InstructionWaitReaction{}});
    for (size_t i = 1; i < messages.size(); i++)
        Context.Add({InstructionDialogMessage{DialogName, messages[i], messageWaitDuration, fadeDuration},
                     InstructionWaitReaction{}});
    Context.Add({InstructionOpacity{DialogName, 0, fadeDuration}});
}

// ── portraits

ConceptualPortrait::ConceptualPortrait(const std::string& name, InstructionBuildingContext& context,
                                       Rectangle rectangle, PortraitAlignment alignment, int32_t order)
    : _context(context), _imageName(name + ".Image"), _rectangle(rectangle), _alignment(alignment), _order(order) {
    context.Add(AddElement(_imageName, ElementType::Actor, rectangle, order));
    context.Add({InstructionOpacity{_imageName, 0}, InstructionVisibility{_imageName, false}});
}

void ConceptualPortrait::Show(const std::optional<DramaActorDisplay>& actor, int32_t duration,
                              ActorAnimation animation) {
    _context.Add({InstructionVisibility{_imageName, true}});
    if (actor) Display(*actor);
    Appear(true, duration, animation);
}
void ConceptualPortrait::Hide(int32_t duration, ActorAnimation animation) {
    Appear(false, duration, animation);
    _context.Add({InstructionVisibility{_imageName, false}});
}

void ConceptualPortrait::Display(const DramaActorDisplay& actor) {
    const auto effects = actor.SpriteEffects.value_or(SpriteEffects::None);
    const bool isMirrored = HasFlag(effects, SpriteEffects::FlipHorizontally),
               isUpsideDown = HasFlag(effects, SpriteEffects::FlipVertically);
    _context.Add({InstructionActorImage{_imageName, GetPortraitPath(actor)}});
    if (isMirrored && isUpsideDown)
        _context.Add({InstructionRotation{_imageName, 180, 0, 0, -1}});
    else if (isMirrored || isUpsideDown)
        _context.Add({InstructionRotation{_imageName, 180, double(isUpsideDown), double(isMirrored), 0}});
    if (actor.FacialId) _context.Add({InstructionState{_imageName, Format("{0:D2}", *actor.FacialId)}});
}

void ConceptualPortrait::Appear(bool appeared, int32_t duration, ActorAnimation animation) {
    const auto& name = _imageName;
    const auto [x, y, width, height] = _rectangle;
    const int32_t beside = _alignment == PortraitAlignment::Left ? x - width : x + width;
    if (animation != ActorAnimation::Slide)
        _context.Add({InstructionOpacity{name, float(appeared), animation == ActorAnimation::Fade ? duration : 0}});
    else if (appeared)
        _context.Add({InstructionPosition{name, beside, y}, InstructionOpacity{name, 1},
                      InstructionPosition{name, x, y, duration}});
    else
        _context.Add({InstructionPosition{name, beside, y, duration}, InstructionOpacity{name, 0},
                      InstructionPosition{name, x, y}});
}

// ── choices

void ConceptualBranch::Branch(const std::vector<BranchItem>& items, const Look& look, int32_t order) {
    InstructionWaitReaction reaction;
    for (int32_t i = 0; const auto& item : items) {
        const drama::Rectangle place{Rectangle.X + Margin, Rectangle.Y + Margin + i * (look.FontSize + 3 * Margin),
                                     Rectangle.Width - 2 * Margin, look.FontSize + 2 * Margin};
        ConceptualWindow choice{Context, Name + std::to_string(++i)};
        const auto& name = choice.DialogName;
        Context.Add(AddElement(name, ElementType::Dialog, place, order));
        choice.SetBackground(look.BackgroundImage, Colors::White);
        choice.SetFont(look.FontSize);
        Context.Add({InstructionDialogTextColor{name, look.TextColor}, InstructionDialogMargin{name, kTextMargin},
                     InstructionDialogMessage{name, item.Description}});
        reaction.Items.push_back({name, item.SectionIdentifier});
    }
    Context.Add({reaction});
    for (const auto& item : reaction.Items) Context.Add({InstructionElementRemoves{item.ElementName}});
    Context.Add({InstructionLoadProcedure{}});
}

}  // namespace pelmora::drama
