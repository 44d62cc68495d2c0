// The root of the running game, through which texts and services are found from anywhere.
#pragma once
#include "engine/engine.h"
#include "gamemodels/game_model.h"
#include "texts/localization_manager.h"

namespace pelmora {

class MainScene {
public:
    explicit MainScene(engine::Engine& engine);
    ~MainScene();
    MainScene(const MainScene&) = delete;

    static MainScene* Current();  // the last one made; null before there is any
    void MakeCurrent();           // for tests that hold two

    pelmora::GameModel GameModel;
    pelmora::LocalizationManager LocalizationManager;
};

}  // namespace pelmora
