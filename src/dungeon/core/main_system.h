// One run: it owns everything on the floor, advances it tick by tick and answers everybody's questions.
// Its operations lie in main_system_<topic>.cpp, under the headings below.
#pragma once
#include <deque>
#include <functional>
#include <memory>

#include "base/format.h"
#include "dungeon/core/config.h"
#include "dungeon/core/damage_cause.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/replay_manager.h"
#include "dungeon/fwd.h"
#include "dungeon/skills/dungeon_item.h"
#include "dungeon/view/map_view.h"
#include "dungeon/view/message_manager.h"
#include "dungeon/view/ui_view.h"
#include "masterdata/game_setting.h"
#include "storage/sounds.h"

namespace pelmora {

enum class GameState : int32_t {
    WaitInput = 0,
    ReplayWaiting = 1,
    ReplayItemSelecting = 2,
    Act = 3,
    TurnStart = 4,
    TurnEnding = 5,
    TurnEnded = 6,
    PostTurnEnd = 7,
    TurnEnding_WaitForRunningAct = 8,
    ConfirmStairsDialog = 9,
    DevilDied_WaitForRunningAct = 10,
    BossDied_WaitForRunningAct = 11,
    DevilDied = 12,
    BossDied = 13,
    NextFloorTransition = 14,
    FloorEntered = 15,
    ContinueFromInterruptionData = 16,
    DisplayItemWindow = 17,
    DisplayFootItemCommandWindow = 18,
    DisplayFootTrapCommandWindow = 19,
    DisplayDialog = 20,
    DisplayMinimap = 21,
    ChangeInDirection = 22,
    HelpStartPlay = 23,
    HelpPlaying = 24,
    TurnStartEvent = 25,
    None = 26
};
enum class TurnEndedEvent : int32_t { SaveInterruptionData = 0, SaveBossDeathReplayData = 1 };
enum class ActPriority : int32_t { Normal = 0, Highest = 1 };

bool IsMetalBody(const CharacterBase& character);

class MainSystem final : public IAudioConsumer {
public:
    MainSystem(const MasterRepository& masters, std::unique_ptr<pelmora::Dungeon> dungeon, engine::SceneObject& stage);
    ~MainSystem() override;
    MainSystem(const MainSystem&) = delete;

    // ── services
    pelmora::Config Config;
    pelmora::Global Global;
    DungeonItemFactory ItemFactory;
    pelmora::ReplayManager ReplayManager;
    pelmora::Dungeon& Dungeon() const { return *_dungeon; }
    pelmora::Player& Player() const { return *_player; }
    pelmora::Floor& Floor() const { return *_floor; }
    pelmora::MasterGetter& MasterGetter() const { return *_masterGetter; }
    const GameSettingMasterDungeon& DungeonSettingMaster() const {
        return *_masterGetter->Masters.DungeonSettingMaster();
    }
    RandomBase& Random() const { return _dungeon->Random; }
    VisualRandom TemporaryRandom{1};  // for looks: no rule may draw from it
    MessageManager& Msg() { return _messageManager; }
    pelmora::KeyPad& KeyPad() { return *_keyPad; }
    const EnemyList& GetEnemies() const { return _enemies; }
    bool IsReplaying() const { return ReplayManager.IsReplaying(); }
    bool IsPlayerBlindness() const;
    bool IsSuppressPopupEnemy();
    bool IsFire(int32_t percent) const;
    bool IsFirePermyriad(int32_t permyriad) const;
    void Play(SoundEffects sound);
    pelmora::AudioPlayer* AudioPlayer() const override { return Audio; }
    pelmora::AudioPlayer* Audio = nullptr;  // none: silence
    void PlaySeDamage(const CharacterBase& target, bool isCritical);

    // Routines that nobody waits for. A flow runs until it ends or the run does; a picture only as long as the floor.
    void StartCoroutine(Routine flow);
    void PlayAside(Routine picture);

    // Lines of the log. The first argument is a term below "DungeonPage.", the others fill its placeholders.
    template <class... Args>
    void Message(std::string_view term, const Args&... args) {
        _messageManager.Write(term, {FormatArg(args)...});
    }
    template <class... Args>
    Routine MessageWithWait(std::string_view term, const Args&... args) {  // written at once, then held
        Message(term, args...);
        return Hold(0.48f);
    }
    template <class... Args>
    Routine EffectMessage(std::string_view term, const Args&... args) {
        Message(term, args...);
        return Hold(0.8f);
    }

    // The page's part of the canvas; null when nobody looks. Its views follow the two properties.
    engine::Handle<engine::SceneObject> Screen;
    Property<bool> IsUiVisible{true};
    Property<bool> IsMinimapDisplayed;  // large, while its button is held
    TimeSpan ElapsedTime() const { return {}; }

    // ── states: main_system.cpp
    GameState State() const { return _gameState; }
    void ChangeGameState(GameState next);  // with what entering it does, which may lead on to others
    void SetGameState(GameState state) { _gameState = state; }
    void Tick();  // once per tick of the program
    void AddAct(std::unique_ptr<Act> act, ActPriority priority = ActPriority::Normal);

    // ── the player's commands: main_system_input.cpp
    // THE door: keys, pads, menus and replays all come through here. Only in WaitInput and ReplayWaiting.
    void Execute(const PlayerActRecord& command);
    void TurnTo(Dir dir);  // costs no turn
    void CheckInput();
    void ExecutePlayerMove(Dir dir, bool isAIDash = false, bool isStopDashAfterMove = false);
    void ExecutePlayerAttack();
    void ExecutePlayerSwing();
    void ExecutePlayerStay();
    void ExecutePlayerSleeping();
    void ExecutePlayerStepping();
    void StopPlayerStepping();

    // ── commands with items: main_system_items.cpp
    void ExecutePlayerUseItem(ItemRef item, ItemRef target);
    void ExecutePlayerUseFootItem(FieldItemRef item, ItemRef target);
    void ExecutePlayerIdentifyItem(ItemRef used, ItemRef target, FieldItemRef usedFootItem);
    void ExecutePlayerIdentifyFootItem(ItemRef used, FieldItemRef target);
    void ExecutePlayerThrowItem(ItemRef item, bool isHitFeedInReplay);
    void ExecutePlayerThrowFootItem(FieldItemRef item, bool isHitFeedInReplay);
    void ExecutePlayerShoot();
    void ExecutePlayerPutItem(ItemRef item);
    void ExecutePlayerSwapItem(ItemRef item, FieldItemRef footItem);
    void ExecutePlayerTakeFootItem(FieldItemRef item);
    void ExecutePlayerFireTrapByFootCommand(FieldTrapRef trap);
    void ExecutePlayerEncounterMimic(FieldItemRef item);
    void OnItemIdentifiedDirectly(int32_t itemMasterId);
    bool AddPlayerItem(ItemRef item);  // noting the acquisition; false when it does not fit
    bool DropItemToFloor(FieldItemRef item, Loc loc);
    bool DropItemToFloor(int32_t itemMasterId, int32_t value, Loc loc);

    // ── turns: main_system_turn.cpp
    bool IsElapseTurn() const;  // false for the second half of a double-speed turn
    void OnPlayerActFinished();

    // ── who and what is where: main_system_occupants.cpp
    void SetPlayer(std::unique_ptr<pelmora::Player> player);
    Enemy& AddEnemy(std::unique_ptr<Enemy> enemy);
    void RemoveEnemy(Enemy& enemy, DeathCauseType cause);  // hidden at once, usable until the floor is left
    Enemy* FindEnemy(Loc loc) const;
    int32_t CountEnemies(const std::function<bool(const Enemy&)>& test) const;
    std::vector<FieldItemRef> FieldItems;
    std::vector<FieldTrapRef> FieldTraps;
    std::vector<FieldTipsRef> FieldTips;
    void RemoveFieldItem(const FieldItemRef& item);
    void RemoveFieldTrap(const FieldTrapRef& trap);
    FieldItemRef FindFieldItem(Loc loc) const;
    FieldItemRef FindFieldItemById(int32_t itemId) const;
    FieldTrapRef FindFieldTrap(Loc loc) const;
    FindFrontResult FindFrontEnemy(Loc src, Dir front, int32_t range) const;
    FindFrontResult FindFrontCharacter(Loc src, Dir front, int32_t range) const;  // the player, too
    Loc FindFrontWall(Loc src, Dir front) const;
    EnemyList CollectFrontEnemyThroughToWall(Loc src, Dir front) const;
    EnemyList CollectFrontEnemyThroughToEdge(Loc src, Dir front) const;
    EnemyList CollectNeighborEnemies(Loc loc) const;
    EnemyList CollectEnemyInRoom(const Room& room, bool isIncludingOuterEntrance = false) const;
    bool CanPlaceCharacter(Loc loc, bool disallowWater) const;
    bool CanPlaceQuadCharacter(const CharacterBase& character, Loc loc) const;
    bool CanPlaceItem(Loc loc) const;

    // ── enemies that come, change and react: main_system_enemies.cpp
    bool PopupEnemyIfNeeded();
    Enemy* PlaceEnemy(int32_t enemyMasterId, Loc loc, Dir dir, bool isActImmediately);
    int32_t GetPlaceableEnemyRemainCount() const;
    std::vector<int32_t> PickUpSummonEnemyIds(int32_t count);
    std::optional<int32_t> PickUpEnemyTransformationId(const std::function<bool(const EnemyMaster&)>& exclude,
                                                       bool onlyFloorPopup);
    Routine DivideEnemy(Enemy& enemy, int32_t cloneMasterId, Loc loc, bool isActImmediately);
    void PassiveEnemyActionIf();
    void ReserveBlastEnemy(const EnemyList& primary, bool isBomberSelfDestruction);
    bool PutCountdownEventIf();
    bool DropItemFromProbability(const EnemyMaster& enemy, Loc loc, int32_t bonus, bool isPromised);
    bool DropCrystalFromProbability(const EnemyMaster& enemy, Loc loc, bool isPromised);
    bool StepEnemyCrystalDropCountdown();
    ItemRef ChooseDropItemOrNull(const EnemyMaster& enemy);
    bool DrawCaptureEnemy(const Enemy& enemy, DeathCauseType cause);
    Routine OnCaptureEnemyIfExists(bool isOwnerDied = false);
    void IncreaseEnemyKilledCount(int32_t enemyId);
    void OnBossDied(const EnemyMaster& boss);

    // ── what the player sees: main_system_visibility.cpp
    void UpdateEnemyVisible(const Room* room, Loc playerLoc);
    void UpdateEnemyVisible();
    bool IsVisibleFromPlayer(Loc target, Loc playerLoc) const;
    bool InScreen(const CharacterBase& target) const;
    bool CanSkipEnemyMoveAnimation(Loc from, Loc to, Loc playerLoc) const;
    void UpdateFieldItemVisible();
    void UpdateFieldTrapVisible();
    void UpdateMinimap();
    void ForgetMinimap();
    void RevealFloorEnemyAll();
    void RevealFloorItemAll();
    void UpdateSpotlight(Loc loc);
    void UpdatePassageSpotlightPosition(Vec3 position);
    void OnPlayerStatusAdded(StatusType type);
    void OnPlayerStatusRemoved(StatusType type);
    Routine PostPlayerStatusAdded(StatusType type);
    void TurnAroundTargetIfNeeded(CharacterBase& target, const CharacterBase& actor);

    // ── rooms and warps: main_system_rooms.cpp
    void OnPlayerMoving(Loc from, Loc to);  // before a step, with the hook of the rooms that it joins
    bool OnPlayerMoved(Loc from, Loc to);   // after it; whether a room was entered or left
    void OnRoomEntering(Room& room, Loc playerNextLoc, bool isRestoreFromInterruption = false);
    void OnRoomEntered(Room& room, Loc playerLoc, bool isRestoreFromInterruption = false);
    Routine Warp(CharacterBase& target);
    Routine WarpPlayer();
    Routine WarpStairsRoom();
    bool IsPlayerStandingOnWater() const;

    // ── floors: main_system_floors.cpp
    void SetFloor(std::unique_ptr<pelmora::Floor> floor);  // with its views
    void MoveNextFloor(int32_t floorNumber, bool isPlaySe, bool isEnteredEnemyHouse, bool isJustArrivedFromHome);
    void CleanupFloor();
    Routine ConfirmDownStairsIterator(GameState cancelState);

    // ── boxes that wait for an answer: a term, and whether it can be refused. The page shows them; alone, a run
    // agrees.
    std::function<Task<bool>(std::string text, bool isQuestion)> ShowMessageBox;
    template <class... Args>
    Task<bool> Ask(std::string_view term, const Args&... args) {
        return ShowMessageBox ? ShowMessageBox(_messageManager.Localize(term, {FormatArg(args)...}), true)
                              : FromResult(true);
    }
    template <class... Args>
    Task<bool> Tell(std::string_view term, const Args&... args) {
        return ShowMessageBox ? ShowMessageBox(_messageManager.Localize(term, {FormatArg(args)...}), false)
                              : FromResult(true);
    }

    // ── help and scripted moments: main_system_events.cpp
    Routine PlayHelpIf(int32_t helpMasterId);
    void ReserveHelpIf(GameState next, int32_t helpMasterId);
    bool TransferDramaQueue(GameState target);
    bool ExistsPlayHelp() const;
    Routine ShowAlarmIterator();
    Routine AttributeChangerTransformation(Enemy& enemy, bool isActImmediately);

    // ── the run's ends and its records: main_system_result.cpp
    Task<> RunTask() const { return _executeTcs.Task(); }  // ends with the run
    void StartPlayerDeath();
    Routine EscapeDungeonIterator(SkillEscapeDungeonType type);
    Routine CompleteDungeonIterator();
    void GameEnd(DungeonResultType result);
    void ResultAdventure();
    DungeonInterruptionData ToInterruptionData() const;
    void SaveInterruptionData(const DungeonInterruptionData& data);

private:
    static Routine Hold(float seconds) { co_await Seconds(seconds); }
    void UpdateAct();
    void SysTurnStart();
    void SysTurnEnding();
    void SysTurnEnded();
    FindFrontResult FindFront(Loc src, Dir front, int32_t range, bool isPlayerFound) const;

    std::unique_ptr<pelmora::Dungeon> _dungeon;
    std::unique_ptr<pelmora::MasterGetter> _masterGetter;
    MessageManager _messageManager;
    std::unique_ptr<pelmora::KeyPad> _keyPad;
    std::unique_ptr<UIView> _uiView;
    LayerManager _layers;
    std::unique_ptr<pelmora::Floor> _floor;
    std::unique_ptr<MapView> _mapView;
    std::unique_ptr<pelmora::Player> _player;
    std::vector<std::unique_ptr<Enemy>> _everybody;  // that this floor has seen
    EnemyList _enemies;                              // the living; planning sorts them
    EnemyList _removedOnTurn, _capturedEnemiesOnTurn;
    std::unique_ptr<ActUpdater> _actUpdater;
    std::unique_ptr<Strategy> _strategy;
    std::deque<TurnEndedEvent> _turnEndedEventQueue;
    std::deque<std::function<bool(int32_t floorTurn)>>
        _jobQueue;  // done at turn ends, one after another, until each says yes
    GameState _gameState = GameState::None;
    bool _isStopDash = false, _isPlayerStepping = false, _isStopPlayerStepping = false;
    TaskSource<> _executeTcs;
    RoutineRunner _flows;
    std::unique_ptr<RoutineRunner> _pictures = std::make_unique<RoutineRunner>();
};

}  // namespace pelmora
