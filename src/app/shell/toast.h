#pragma once
#include "engine/graphic.h"
#include "ui/element.h"

namespace pelmora {

// A short message that disappears by itself.
class Toast final : public TypedBehaviour {
public:
    void Show(const std::string& text);

protected:
    void LateStep() override;

private:
    int _ticks = 0;  // left until it disappears
};

}  // namespace pelmora
