#pragma once
#include "app/home/home_view.h"
#include "navigation/page_view.h"

namespace pelmora {

// The hub's page. It counts as loaded when the arrival sequence has ended.
class HomePage final : public View<HomePageModel, PageViewBase>, public INonrecyclablePage {
public:
    const HomeViewBase& HubView() const { return *_view; }

private:
    void Bind(HomePageModel&) override { Show(_view, DataContext()); }
    Routine LoadedIterator() override;
    Routine ArrivalIterator();
    Routine ShowGiftsIterator();
    Routine RequestReviewIterator(int32_t dungeonMasterId);

    Part<HomeView> _view{this, "view"};
};

}  // namespace pelmora
