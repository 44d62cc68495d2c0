#pragma once
#include <cmath>

#include "engine/scroll.h"
#include "ui/selector.h"

namespace pelmora {

// A column or grid of items in a scroll area, which makes views only for those in sight, however long the list is.
// Outside of a scroll area all items have views. Stands on the area (the parts List and Grid) or on its content.
class ListView : public Selector {
public:
    float DefaultContentSize = 100;  // thought to be an item's until the first one has been laid out
    int32_t MarginCount = 1;         // lines beyond both ends of the view that are kept ready
    bool KeepScrollPositionOnItemsUpdated = true;

    engine::ScrollRect* ScrollView() const { return _scroll.Get(); }
    bool IsVertical() const { return _isVertical; }                        // each line lies below the one before
    int32_t ConstraintCount() const;                                       // items side by side in a line
    void BringIntoView(size_t index, TimeSpan duration = {});              // no further than needed
    bool IsInView(size_t index) const { return WayIntoView(index) == 0; }  // all of it
    bool IsPartlyInView(size_t index) const {
        return std::abs(WayIntoView(index)) < LineSize(index / size_t(_lineLength));
    }
    size_t FirstInView() const;

protected:
    void AwakeInternal() override;
    void OnItemsUpdated() override;
    void UpdateItems() override;

private:
    struct Span {
        float from, to;
    };
    Span Window() const;
    void PlaceLines();
    void KeepPlace(const std::vector<float>& places, Span window);
    float WayIntoView(size_t index) const;
    void Measure();
    float LineSize(size_t line) const {
        return _sizes[line] > 0 ? _sizes[line] : _lineSize > 0 ? _lineSize : DefaultContentSize;
    }
    float Along(engine::Vec2 v) const { return _isVertical ? v.y : v.x; }
    void MoveContent(float way) { _scroll->Shift(_isVertical ? engine::Vec2{0, way} : engine::Vec2{-way, 0}); }

    engine::Handle<engine::ScrollRect> _scroll;
    engine::Handle<engine::LayoutGroup> _layout;
    engine::Padding _padding;  // around all items; the layout's own holds the room of those out of sight, too
    bool _isVertical = true;
    bool _isListNew = false;  // the views that are shown belong to what it was before
    int32_t _lineLength = 1;
    float _gap = 0, _lineSize = 0;  // of a line that has not been seen yet
    std::vector<float> _sizes;      // of the lines; 0: not seen yet
    std::vector<float> _places;     // where each line begins, and where one more would
    std::vector<AnyModel> _placed;  // the items that these places belong to
    CancellationTokenSource _scrolling;
    size_t _anchor = 0;  // the line that stays in its place when others turn out to be higher than thought
};

}  // namespace pelmora
