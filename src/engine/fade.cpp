#include "engine/fade.h"

#include "tasks/routine.h"

namespace pelmora::engine {

namespace {

// Sits beside the graphic and sleeps between two fades.
class Fader final : public Component {
public:
    explicit Fader(Graphic& graphic) : _graphic(graphic) {}
    const Graphic* Target() const { return _graphic.Get(); }
    void Begin(Color to, float seconds) {
        _from = _graphic->State;
        _to = to;
        _ticks = int(seconds * kTicksPerSecond + 0.5f);
        _done = 0;
        if (_ticks <= 0) _graphic->State = to;
        SetEnabled(_ticks > 0);
    }
    Color Goal() const { return IsEnabled() ? _to : _graphic->State; }

protected:
    void Step() override {
        if (!_graphic) return SetEnabled(false);
        const float t = float(++_done) / float(_ticks);
        _graphic->State = {Lerp(_from.r, _to.r, t), Lerp(_from.g, _to.g, t), Lerp(_from.b, _to.b, t),
                           Lerp(_from.a, _to.a, t)};
        if (_done >= _ticks) SetEnabled(false);
    }

private:
    Handle<Graphic> _graphic;
    Color _from, _to;
    int _ticks = 0, _done = 0;
};

Fader& FaderOf(Graphic& graphic) {
    for (auto* fader : graphic.Object().GetComponents<Fader>())
        if (fader->Target() == &graphic) return *fader;
    auto& fader = graphic.Object().AddComponent<Fader>(graphic);
    fader.SetEnabled(false);
    return fader;
}

}  // namespace

void CrossFadeColor(Graphic& graphic, Color to, float seconds) {
    if (seconds <= 0 && graphic.State == to && !graphic.GetComponent<Fader>()) return;
    FaderOf(graphic).Begin(to, seconds);
}

void CrossFadeAlpha(Graphic& graphic, float alpha, float seconds) {
    CrossFadeColor(graphic, FaderOf(graphic).Goal().WithAlpha(alpha), seconds);
}

}  // namespace pelmora::engine
