// Builders of instruction trees. Each owns one or a few named elements of the scene and turns what a script asks for
// (say a line, slide a portrait in) into instructions, which it adds to its context. They know nothing of librettos.
#pragma once
#include "drama/instructions.h"
#include "masterdata/drama_action.h"

namespace pelmora::drama {

struct Rectangle {
    int32_t X, Y, Width, Height;
};

// Collects the instructions of one procedure. What is added between two Submits is one track and plays in order; the
// tracks play side by side.
class InstructionBuildingContext {
public:
    InstructionBuildingContext();  // with the instructions that clear the background

    void Add(Instructions instructions);
    void Submit();
    Instruction Build();  // and the context is empty again

    void SetBackgroundImage(const std::string& image, int32_t duration);

private:
    Instructions _pending, _tracks;
};

class ConceptualWindow {
public:
    void SetFont(int32_t fontSize) { Context.Add({InstructionDialogFont{DialogName, fontSize}}); }
    void SetTextAlignment(HorizontalAlignment horizontal, VerticalAlignment vertical) {
        Context.Add({InstructionDialogAlignment{DialogName, horizontal, vertical}});
    }
    void SetBackground(const std::string& image, std::optional<Color> color) {
        Context.Add(
            {InstructionDialogBackgroundImage{DialogName, image}, InstructionDialogBackgroundColor{DialogName, color}});
    }

    InstructionBuildingContext& Context;
    const std::string DialogName;
};

// A window for talk with a name plate on its upper edge; hidden until somebody speaks.
class ConceptualCaptionedMessageWindow : public ConceptualWindow {
public:
    ConceptualCaptionedMessageWindow(const std::string& name, InstructionBuildingContext& context, Rectangle rectangle,
                                     int32_t margin, int32_t order);
    // One line, until the player taps on; the voice sounds for as long. Without a speaker there is no name plate.
    void Show(const std::string& speaker, const std::string& message, int32_t waitDuration, const std::string& voice);

    const std::string Name;  // of the panel that holds both
    ConceptualWindow Caption;
};

class ConceptualNarration : public ConceptualWindow {
public:
    ConceptualNarration(const std::string& name, InstructionBuildingContext& context, Rectangle scene, int32_t order);
    void Narrate(const std::vector<std::string>& messages, int32_t messageWaitDuration, int32_t fadeDuration);
};

class ConceptualPortrait {
public:
    ConceptualPortrait(const std::string& name, InstructionBuildingContext& context, Rectangle rectangle,
                       PortraitAlignment alignment, int32_t order);
    void Show(const std::optional<DramaActorDisplay>& actor, int32_t duration, ActorAnimation animation);
    void Hide(int32_t duration, ActorAnimation animation);
    void Display(const DramaActorDisplay& actor);  // another picture or face, in place
    void SetFocus(bool isFocused) { _context.Add({InstructionOrder{_imageName, _order + isFocused}}); }

private:
    void Appear(bool appeared, int32_t duration, ActorAnimation animation);
    InstructionBuildingContext& _context;
    const std::string _imageName;
    const Rectangle _rectangle;
    const PortraitAlignment _alignment;
    const int32_t _order;
};

// Choices, one below the other. The chosen one's section plays.
struct ConceptualBranch {
    struct Look {
        int32_t FontSize;
        Color TextColor;
        std::string BackgroundImage;
    };
    void Branch(const std::vector<BranchItem>& items, const Look& look, int32_t order);

    const std::string Name;
    InstructionBuildingContext& Context;
    const drama::Rectangle Rectangle;
    const int32_t Margin;
};

}  // namespace pelmora::drama
