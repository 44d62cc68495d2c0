#pragma once
#include "ui/items_control.h"

namespace pelmora {

enum class ItemsSelectionMode : int32_t { None = 0, Single = 1, Multiple = 2 };

// A list that the player can act on. Items are clicked through whatever elements stand on their views' outermost
// object.
class Selector : public ItemsControl {
public:
    using ItemEvent = Subject<CommonView&, const AnyModel&>;  // the item's view, the item
    ItemsSelectionMode SelectionMode = ItemsSelectionMode::None;
    bool IsHoldEnabled = false;  // then a long press is no click. Set this and SelectionMode before there are items.
    bool IsDoubleClickEnabled = false;

    const ItemEvent& ItemClicked() const { return _itemClicked; }
    const ItemEvent& ItemHeld() const { return _itemHeld; }
    const ItemEvent& ItemDoubleClicked() const { return _itemDoubleClicked; }
    const Subject<engine::SceneObject&>& ViewCreated() const { return _viewCreated; }

    const std::vector<AnyModel>& SelectedItems() const { return _selectedItems; }
    AnyModel SelectedItem() const { return _selectedItems.empty() ? nullptr : _selectedItems.front(); }
    void SetSelectedItem(const AnyModel& item);  // of the list; null selects nothing
    const Subject<const std::vector<AnyModel>&, const std::vector<AnyModel>&>& SelectionChanged()
        const {  // added, removed
        return _selectionChanged;
    }

protected:
    void SetData(const AnyModel& data) override;
    void ClearItemViews() override;
    void OnItemsUpdated() override;
    bool IsItemSelected(const AnyModel& item) const override;
    void OnViewCreated(engine::SceneObject& view) override;

private:
    static constexpr TimeSpan DoubleClickThreshold = TimeSpan::FromMilliseconds(500);
    void OnItemClicked(CommonView& view);
    void RemoveAllSelected();

    std::vector<AnyModel> _selectedItems;
    Subject<const std::vector<AnyModel>&, const std::vector<AnyModel>&> _selectionChanged;
    ItemEvent _itemClicked, _itemHeld, _itemDoubleClicked;
    Subject<engine::SceneObject&> _viewCreated;
    DateTime _lastClickedTime;
    engine::Handle<CommonView> _lastClickedTarget;
};

// For items of one class:  _disposables += Subscribe<ShopRowModel>(_rows->ItemClicked(), [](ShopRowModel& row) {});
template <class T>
Subscription Subscribe(const Selector::ItemEvent& event, std::function<void(T&)> action) {
    return event.Subscribe(
        [action = std::move(action)](CommonView&, const AnyModel& item) { action(dynamic_cast<T&>(*item)); });
}

// ── views that answer a click with more than their model

template <class T>
struct IViewResult {
    virtual T Result() const = 0;

protected:
    ~IViewResult() = default;
};

template <class T>
Subscription SubscribeResult(const Selector& list, std::function<void(const T&)> action) {
    return list.ItemClicked().Subscribe([action = std::move(action)](CommonView& view, const AnyModel&) {
        if (const auto* from = dynamic_cast<IViewResult<T>*>(&view)) action(from->Result());
    });
}
template <class T>
Subscription SubscribeResult(const CommonView& view, std::function<void(const T&)> action) {
    return view.Click().Subscribe([action = std::move(action)](CommonView& sender) {
        if (const auto* from = dynamic_cast<IViewResult<T>*>(&sender)) action(from->Result());
    });
}

// ── pages of a longer list

template <class T>
struct IPagingDataSource {
    virtual std::vector<std::shared_ptr<T>> Items() const = 0;  // of the current page
    virtual int32_t Page() const = 0;                           // from 1
    virtual void SetPage(int32_t page) = 0;
    virtual int32_t Count() const = 0;

protected:
    ~IPagingDataSource() = default;
};

template <class T>
class PagerControl : public CommonView {
public:
    IPagingDataSource<T>* ItemsSource = nullptr;
    void MoveNext(int32_t pages = 1) {
        ItemsSource->SetPage(std::min(ItemsSource->Count(), ItemsSource->Page() + pages));
    }
    void MovePrevious(int32_t pages = 1) { ItemsSource->SetPage(std::max(1, ItemsSource->Page() - pages)); }
};

}  // namespace pelmora
