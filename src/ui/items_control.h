#pragma once
#include "ui/bindable_list.h"
#include "ui/content_control.h"

namespace pelmora {

enum class ItemRecyclingMode : int32_t {
    Recycling = 0,
    ClearWhenEmpty = 1,
    Clear = 2
};  // what becomes of unused views
enum class CollectionResetMode : int32_t { ResetAll = 0, ResetIfDataContextChanged = 1 };

// For item views with a look that a list can take back.
struct IReusableView {
    virtual void Reset() = 0;

protected:
    ~IReusableView() = default;
};

// For item views that show whether they are selected.
struct IToggleContent {
    virtual bool IsOn() const = 0;
    virtual void SetIsOn(bool on) = 0;

protected:
    ~IToggleContent() = default;
};

// Shows a view for every item of a list, in the list's order. Its data context is a BindableList.
class ItemsControl : public CommonPanel, public ContentFactory {
public:
    ItemRecyclingMode RecyclingMode = ItemRecyclingMode::Recycling;
    CollectionResetMode ResetMode = CollectionResetMode::ResetAll;

    void SetDataContext(AnyModel list) override;  // also the same one again: all views are filled anew
    const std::vector<AnyModel>& ItemsSource() const;
    const Subject<>& ItemsSourceChanged() const {
        return _itemsSourceChanged;
    }  // another list, and its views are there

    std::vector<engine::SceneObject*> Items() const;       // the views that are shown, in order
    engine::SceneObject* GetCellView(size_t index) const;  // null when the item has none now
    engine::SceneObject* GetViewByViewModel(const AnyModel& item) const;
    size_t FirstShown() const { return _first; }  // of the items that have views
    size_t ShownCount() const { return _rows.size(); }
    // Where the views are: the content of a scroll area, else the control's own object.
    engine::SceneObject& ItemsContainer() const;
    void Reset();

protected:
    void SetData(const AnyModel& data) override;
    virtual void OnViewCreated(engine::SceneObject&) {}
    virtual void ClearItemViews() { PoolViews(); }
    virtual void OnItemsUpdated() { UpdateItems(); }                    // the list has changed
    virtual void UpdateItems() { ShowItems(0, ItemsSource().size()); }  // gives views to the items that need one
    virtual bool IsItemSelected(const AnyModel& item) const;
    // Exactly these get views. Items that have one keep it, the others take one that is free before a new one is made.
    void ShowItems(size_t first, size_t last);

private:
    struct Row {
        AnyModel item;
        engine::Handle<engine::SceneObject> view;
    };
    engine::Handle<engine::SceneObject> TakeView(const AnyModel& item);
    void PoolViews();
    void OnSelectionChanged(const AnyModel& selected);
    void TrimExcess();

    std::shared_ptr<BindableList> _list;
    std::shared_ptr<ISelectableCollection> _selectable;
    Scope _listEvents;
    std::vector<Row> _rows;  // of the items from _first on
    size_t _first = 0;
    std::vector<engine::Handle<engine::SceneObject>> _pool;
    Subject<> _itemsSourceChanged;
};

// What Show does with a list, whatever it is kept in.
template <class T>
void Put(ItemsControl& control, const std::vector<std::shared_ptr<T>>& items) {
    control.SetDataContext(std::make_shared<BindableList>(items));
}
template <class T>
void Put(ItemsControl& control, const RangeObservableCollection<std::shared_ptr<T>>& items) {
    control.SetDataContext(std::make_shared<BindableList>(items));
}

}  // namespace pelmora
