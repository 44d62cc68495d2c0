#pragma once
#include "engine/graphic.h"
#include "ui/element.h"

namespace pelmora {

// A word in passing, that nobody has to answer.
class Toast final : public TypedBehaviour {
public:
    void Show(const std::string& text);

protected:
    void LateStep() override;

private:
    int _ticks = 0;  // for which it still shows
};

}  // namespace pelmora
