// The portraits of dramas. In a template: <Portrait name="portrait"/>
#pragma once
#include <cstdint>
#include <string>

#include "engine/graphic.h"
#include "masterdata/drama_actor.h"
#include "tasks/routine.h"
#include "ui/element.h"

namespace pelmora {

enum class FaceType : int32_t {
    None = 0,  // the normal one, blinking
    Normal = 1,
    Smile = 2,
    Anger = 3,
    Gag = 4,
    Cry = 5,
    Surprise = 6,
    Pain = 7,
    Puzzle = 8,
    Happiness = 9
};

std::string GetPortraitPath(const DramaActorDisplay& actor);  // "Actor/00001/001", below "Drama/"
std::string ToElementStateName(FaceType face);                // "02", as pictures of faces and scenes call it

// Three layers: the body, the face, and what hangs in front of the face.
class PortraitView final : public AsyncFrameworkElement {
public:
    void Show(const std::string& path);  // an unknown path shows nothing
    void SetFaceState(std::string name);
    void SetFaceType(FaceType face) { SetFaceState(ToElementStateName(face)); }

protected:
    void Step() override;

private:
    void ShowFace();
    void SetFaceSprite(const std::string& name);
    Routine BlinkAnimationIterator();
    Part<engine::Image> _back{this, "back"}, _face{this, "face"}, _front{this, "front"};
    std::string _path, _state;
    Routine _blink;
};

}  // namespace pelmora
