#include "navigation/main_scene_base.h"

#include "engine/assets.h"
#include "navigation/page_navigator.h"
#include "tasks/combinators.h"
#include "ui/view_registry.h"

namespace pelmora {

Task<> MainSceneBase::StartAsync(CancellationToken) {
    Disposables() += GroupNavigator.PageNavigatorCreated.Subscribe([this](IPageNavigatorBase& created) {
        if (auto* navigator = dynamic_cast<PageNavigatorBase*>(&created)) navigator->MainScene = *this;
    });
    Disposables() += SetDataBagValue(*this, &GroupNavigator);
    InitializeNavigator(GroupNavigator);
    if (DebugSceneName.empty()) return GroupNavigator.Start(CancelOnDestroy()), CompletedTask();
    const auto* item = GroupNavigator.FindItem(DebugSceneName);
    if (!item)
        throw std::invalid_argument("ナビゲーターに登録されていないシーンから実行しようとしました key:" +
                                    DebugSceneName);
    GroupNavigator.Start(*item, DebugPageState, CancelOnDestroy());
    return CompletedTask();
}

Task<engine::Handle<PageViewBase>> MainSceneBase::NavigateAsync(PageType type, std::function<Task<>()> onDestroying) {
    _navigating.OnNext(type);
    const auto page = co_await CreatePageAsync(std::move(type), std::move(onDestroying));
    OnNewSceneInitialized();
    co_return page;
}

void MainSceneBase::OnNewSceneInitialized() {
    OnSuccess(DelayFrame(1), [self = engine::Handle(*this)] {
        if (self) self->Engine().Assets().UnloadUnusedAssets();
    }).FireAndForget();
}

Task<engine::Handle<PageViewBase>> MainSceneBase::CreatePageAsync(PageType type, std::function<Task<>()> onDestroying) {
    const int request = ++_pageRequests;
    engine::Handle<PageViewBase> page = _pagePanel->GetComponentInChildren<PageViewBase>();
    if (page && type.Fits(*page) && (type.IsCacheable || !type.IsNonrecyclable)) {
        co_await onDestroying();
        if (page) ClearDataContextRecursive(page->Object());
        co_return page;
    }
    page = _cachedPages[type.Name];
    const bool isCached = bool(page);
    if (!isCached) {
        auto& object = CreateView("Pages/" + type.Name, *_pagePanel);
        page = object.GetComponent<PageViewBase>();
        if (!page || !type.Fits(*page)) {
            object.Destroy();
            throw NavigationUnrecoverableException("Pages/" + type.Name + " is registered for another class");
        }
    }
    const auto ready = onDestroying();
    co_await ready.NoThrow();
    if (ready.Exception() || request != _pageRequests) {  // the old one stays, or a later request has its place
        if (!isCached && page) page->Object().Destroy();
        ready.Result();
        throw Cancelled{};
    }
    for (auto* other : _pagePanel->GetComponentsInChildren<PageViewBase>())
        if (other != page.Get()) PutAway(*other);
    if (isCached) {
        page->Object().SetParent(*_pagePanel);
        page->Object().SetActive(true);
        dynamic_cast<ICacheablePage&>(*page).OnRecycled();
    }
    co_return page;
}

void MainSceneBase::PutAway(PageViewBase& page) {
    auto* cacheable = dynamic_cast<ICacheablePage*>(&page);
    if (!cacheable) return page.Object().Destroy();
    try {
        cacheable->OnCaching();
        ClearDataContextRecursive(page.Object());
        page.Object().SetActive(false);
        page.Object().SetParent(*_pageCachePanel);
        cacheable->OnCached();
        _cachedPages[ShortName(typeid(page))] = page;
    } catch (...) {
        Engine().ReportUnhandledException(std::current_exception());
        page.Object().Destroy();
    }
}

// ── what a page tells its state

void PageViewBase::NavigateTo(TransitionKey key) {
    if (_navigatedTo.HasObservers())
        _navigatedTo.OnNext(key);
    else
        _transitionKey = std::move(key);
}

Task<TransitionKey> PageViewBase::AwaitNavigatedTo(CancellationToken token) {
    if (const auto key = std::exchange(_transitionKey, std::nullopt)) return FromResult(*key);
    return ToFirstTask(_navigatedTo, token);
}

}  // namespace pelmora
