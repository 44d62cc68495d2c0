// Shows what the engine can do, until there is a game to show.
#pragma once
#include <string_view>

#include "engine/engine.h"

namespace pelmora {

class TestScene {
public:
    explicit TestScene(engine::Engine& engine);
    bool SetLanguage(std::string_view code);

private:
    void Open();
    engine::Engine& _engine;
    int _language = 0;
    engine::Handle<engine::SceneObject> _view;
    Scope _subscriptions;
};

}  // namespace pelmora
