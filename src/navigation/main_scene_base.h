// The root of everything on screen. It owns the navigation and makes the pages.
#pragma once
#include "navigation/page_group_navigator.h"

namespace pelmora {

// A class of pages, as far as the factory needs to know it.
struct PageType {
    std::string Name;  // its template is Pages/NAME
    bool (*Fits)(const PageViewBase&);
    bool IsCacheable, IsNonrecyclable;

    template <std::derived_from<PageViewBase> T>
    static PageType Of() {
        return {ShortName(typeid(T)), [](const PageViewBase& page) { return dynamic_cast<const T*>(&page) != nullptr; },
                std::derived_from<T, ICacheablePage>, std::derived_from<T, INonrecyclablePage>};
    }
};

class MainSceneBase : public FrameworkRootElement {
public:
    PageGroupNavigator GroupNavigator;
    // To look at one group of pages alone: the game begins there. Set before the first tick.
    std::string DebugSceneName;
    std::optional<int> DebugPageState;

    // The page that was shown stays when it is of this type, without its data contexts. Otherwise it goes, as soon as
    // the new one is there and onDestroying has ended.
    Task<engine::Handle<PageViewBase>> NavigateAsync(PageType type, std::function<Task<>()> onDestroying);
    const Subject<const PageType&>& Navigating() const { return _navigating; }  // before the page is made

protected:
    virtual void InitializeNavigator(PageGroupNavigator& navigator) = 0;  // adds the groups and their services
    Task<> StartAsync(CancellationToken token) override;
    virtual void OnNewSceneInitialized();  // a tick later, it releases the atlas pages that nothing shows any more
    engine::SceneObject& PagePanel() const { return *_pagePanel; }

private:
    Task<engine::Handle<PageViewBase>> CreatePageAsync(PageType type, std::function<Task<>()> onDestroying);
    void PutAway(PageViewBase& page);
    Part<> _pagePanel{this, "pages"}, _pageCachePanel{this, "cached-pages"};
    std::map<std::string, engine::Handle<PageViewBase>> _cachedPages;
    int _pageRequests = 0;
    Subject<const PageType&> _navigating;
};

}  // namespace pelmora
