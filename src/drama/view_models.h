// The view models of a drama. DramaPlayer writes them; the views follow them and never write. They have a namespace of
// their own since the engine has an Image and a Panel, too. Coordinates are units of the scene's view, from its upper
// left corner, y DOWNWARD.
#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/geometry.h"
#include "tasks/bindable.h"

namespace pelmora::drama {

using engine::Vec2;

enum class HorizontalAlignment : int32_t { Left = 0, Center = 1, Right = 2 };
enum class VerticalAlignment : int32_t { Top = 0, Center = 1, Bottom = 2 };

// A rotation in space. On the screen it comes to a rotation of the picture and a mirroring.
struct Quaternion {
    double X = 0, Y = 0, Z = 0, W = 1;
    bool operator==(const Quaternion&) const = default;
    static Quaternion Turn(double degrees, double axisX, double axisY, double axisZ);
    Quaternion Lerp(const Quaternion& to, double progress) const;  // the shorter way
    float Degrees() const;                                         // of the picture, counter-clockwise
    Vec2 Mirror() const;                                           // (-1, 1): left and right are swapped
};

struct Background {
    Property<std::optional<engine::Color>> Color;
    Property<std::string> Image;  // a path below the scenes' resources; empty: none
    Property<float> Opacity;      // of the picture
};

struct Thickness {
    float Left = 0, Top = 0, Right = 0, Bottom = 0;
    bool operator==(const Thickness&) const = default;
};

struct Element : BindableBase {
    Property<Vec2> Position, Scale{Vec2{1, 1}};
    Property<std::optional<Vec2>> Size;  // none: its template's
    Property<Quaternion> Rotation;       // the identity: its template's
    // What it is scaled and turned about, from its upper left corner; none: its middle.
    Property<std::optional<Vec2>> Center;
    Property<int32_t> ZIndex;  // the higher one is in front
    Property<float> Opacity{1};
    Property<bool> IsVisible{true};
    Property<std::string> State;  // a person's face, "00" to "09"; of a choice, see below
};
// A choice is in this state while it can be taken, and "Selected" or "Unselected" afterwards.
inline constexpr const char* kSelectionState = "Selection ";
using ElementRef = std::shared_ptr<Element>;

struct Panel final : Element {
    RangeObservableCollection<ElementRef> Children;
};

struct Image final : Element {           // a portrait, or a plain picture
    Property<std::string> Source, Mask;  // paths as above
};

struct Message final : Element {  // a text: what is said, the name plate, a choice, a narration
    Property<std::string> Text;
    Property<bool> IsTyping;
    Property<float> FontSize{20};
    Property<engine::Color> TextColor;
    Property<Thickness> Margin;
    Property<HorizontalAlignment> HorizontalTextAlignment;
    Property<VerticalAlignment> VerticalTextAlignment;
    drama::Background Background;
    Subject<> Click;  // raised by the view when this choice is taken
};

using MessageRef = std::shared_ptr<Message>;

struct Scene final : BindableBase {
    Property<std::string> Name;  // of the section that plays
    Property<Vec2> Position, Size;
    drama::Background Background;
    Property<std::shared_ptr<Panel>> Root;  // everything else is in it
};

}  // namespace pelmora::drama
