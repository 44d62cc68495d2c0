#include "drama/portrait.h"

#include "base/format.h"
#include "base/random.h"
#include "ui/images.h"

namespace pelmora {

std::string GetPortraitPath(const DramaActorDisplay& actor) {
    return Format("Actor/{0:D5}/{1:D3}", actor.ActorId, actor.PortraitId.value_or(1));
}
std::string ToElementStateName(FaceType face) {
    return Format("{0:D2}", int32_t(face));
}

namespace {
constexpr const char *kBlinking = "00", *kNormal = "01";
}

void PortraitView::Show(const std::string& path) {
    if (std::exchange(_path, path) == path) return;
    auto& assets = Engine().Assets();
    SetSprite(*_back, assets.Sprite(path + "/back"), true);
    SetSprite(*_front, assets.Sprite(path + "/front"), true);
    if (!_state.empty()) ShowFace();
}

void PortraitView::SetFaceState(std::string name) {
    if (_state == name) return;
    _state = std::move(name);
    ShowFace();
}

void PortraitView::ShowFace() {
    // Only who got a face last blinks.
    for (auto* other : Engine().Canvas().GetComponentsInChildren<PortraitView>(true))
        if (std::exchange(other->_blink, {})) other->SetFaceSprite(kNormal);
    const bool blinks = _state == kBlinking;
    SetFaceSprite(blinks ? kNormal : _state);
    _blink = blinks ? BlinkAnimationIterator() : Routine();
}

void PortraitView::SetFaceSprite(const std::string& name) {
    SetSprite(*_face, Engine().Assets().Sprite(_path + "/" + name), true);
}

void PortraitView::Step() {
    if (_blink) _blink.Step();
}

Routine PortraitView::BlinkAnimationIterator() {
    const auto shutting = [](int picture) { return Format("{0}_{1}", kNormal, picture); };
    int pictures = 0;
    while (Engine().Assets().Sprite(_path + "/" + shutting(pictures + 1))) pictures++;
    if (pictures == 0) co_return;
    // Seeded by the portrait, so that not everybody blinks alike.
    VisualRandom random(uint32_t(std::hash<std::string>()(_path)));
    for (;;) {
        co_await Seconds(2);
        for (int32_t blinks = random.Range(1, 3); blinks > 0; blinks--) {
            co_await Seconds(.13f);
            for (int i = 1; i <= pictures; i++) {
                SetFaceSprite(shutting(i));
                co_await Seconds(.024f);
            }
            co_await Seconds(.066f);
            SetFaceSprite(kNormal);
        }
    }
}

}  // namespace pelmora
