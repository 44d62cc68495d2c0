// One run: it owns everything on the floor, advances it tick by tick and answers the queries of acts, skills and views.
// Its operations lie in main_system_<topic>.cpp, under the headings below.
#pragma once
#include <deque>
#include <functional>
#include <memory>

#include "base/format.h"
#include "dungeon/core/adjacent_enemy_checker.h"
#include "dungeon/core/config.h"
#include "dungeon/core/damage_cause.h"
#include "dungeon/core/dungeon.h"
#include "dungeon/core/dungeon_achievement_recorder.h"
#include "dungeon/core/floor.h"
#include "dungeon/core/logger.h"
#include "dungeon/core/master_getter.h"
#include "dungeon/core/play_timer.h"
#include "dungeon/core/run/dungeon_page_model.h"
#include "dungeon/core/run/game_state.h"
#include "dungeon/fwd.h"
#include "dungeon/skills/items/dungeon_item.h"
#include "dungeon/view/map_view.h"
#include "dungeon/view/message_manager.h"
#include "dungeon/view/ui_view.h"
#include "masterdata/game_setting.h"
#include "navigation/common_dialog_mode.h"
#include "savedata/replay_manager.h"
#include "storage/sounds.h"

namespace pelmora {

class DashAndStep;
class DungeonDialogs;
enum class DramaCategory : int32_t;
enum class DungeonMenuType : int32_t;
enum class ItemActionType : int32_t;
struct ExpeditionResult;
struct ExpeditionReward;
struct FloorTransitionTexts;

// What waits for the next turn to begin: the witch, on the floor where a devil fell.
enum class TurnStartEvent : int32_t { None = 0, ZazezEventInDevilFloor = 1, ZazezEventInDevilDragonFloor = 2 };
enum class TurnEndedEvent : int32_t { SaveInterruptionData = 0, SaveBossDeathReplayData = 1 };
enum class ActPriority : int32_t { Normal = 0, Highest = 1 };

struct FloorChange {
    bool IsPlaySe = false;             // the sound of the stairs
    bool IsEnteredEnemyHouse = false;  // on the floor that is left: its music is playing
    bool IsJustArrivedFromHome = false;
};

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
    DungeonAchievementRecorder AchievementRecorder;
    pelmora::Logger Logger;
    pelmora::Dungeon& Dungeon() const { return *_dungeon; }
    pelmora::Player& Player() const { return *_player; }
    pelmora::Floor& Floor() const { return *_floor; }
    bool HasFloor() const { return _floor != nullptr && _player != nullptr; }  // not yet, while a run begins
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
    TimeSpan ElapsedTime() const { return _playTimer.ElapsedTime(); }
    bool IsPlayerInEnemyHouse() const;
    bool IsSuppressPopupEnemy();
    bool IsFire(int32_t percent) const;
    bool IsFirePermyriad(int32_t permyriad) const;
    void Play(SoundEffects sound);
    pelmora::AudioPlayer* AudioPlayer() const override { return Audio; }
    pelmora::AudioPlayer* Audio = nullptr;  // none: silence
    void PlaySeDamage(const CharacterBase& target, bool isCritical);

    // Routines that nobody waits for. A flow runs until it ends or the run does, and the run fails with it, since
    // nobody else would lead it on; a picture lasts only as long as the floor.
    void StartCoroutine(Routine flow);
    void PlayAside(Routine picture);

    // Lines of the log. The arguments fill the term's placeholders: Message(RunTexts::EquipFormat, name).
    template <class... Args>
    void Message(Term term, const Args&... args) {
        _messageManager.Write(term, {FormatArg(args)...});
    }
    template <class... Args>
    Routine MessageWithWait(Term term, const Args&... args) {  // written at once, then held
        Message(term, args...);
        return Hold(0.48f);
    }
    template <class... Args>
    Routine EffectMessage(Term term, const Args&... args) {
        Message(term, args...);
        return Hold(0.8f);
    }

    // ── how a run begins: main_system_entries.cpp. Each task ends with the run, and cancelled with its token.
    Task<> StartDungeonAsync(std::shared_ptr<DungeonPageModel> model, CancellationToken token = {});
    Task<> ContinueDungeonAsync(std::shared_ptr<DungeonPageModel> model, const PackedInterruptionData& record,
                                CancellationToken token = {});
    Task<> ReplayDungeonAsync(std::shared_ptr<DungeonPageModel> model, pelmora::ReplayManager replay,
                              CancellationToken token = {});
    Task<> StartExpeditionAsync(std::shared_ptr<DungeonPageModel> model, ExpeditionResult result,
                                CancellationToken token = {});
    Task<> StartOpeningAsync(std::shared_ptr<DungeonPageModel> model, CancellationToken token = {});
    std::shared_ptr<DungeonPageModel> Model = std::make_shared<DungeonPageModel>();
    CancellationToken NavigationToken;
    // The page's part of the canvas; null when nobody looks. Its views follow the two properties.
    engine::Handle<engine::SceneObject> Screen;
    Property<bool> IsUiVisible{true};
    Property<bool> IsMinimapDisplayed;  // large, while its button is held
    void HideUi() { IsUiVisible = false; }
    void ShowUi() { IsUiVisible = true; }

    // ── states: main_system.cpp
    GameState State() const { return _gameState; }
    void ChangeGameState(GameState next);  // with what entering it does, which may lead on to others
    void Tick();                           // once per tick of the program
    void AddAct(std::unique_ptr<Act> act, ActPriority priority = ActPriority::Normal);
    // Asked at every turn's end, with the floor's turn, until it says that it is done; later jobs wait for it.
    void ReserveJob(std::function<bool(int32_t floorTurn)> job) { _jobQueue.push_back(std::move(job)); }

    // ── the player's commands: main_system_input.cpp
    // The one door: keys, pads, menus and replays all come through here. Ignored unless the run waits for a command.
    void Execute(const PlayerActRecord& command);
    void TurnTo(Dir dir);  // costs no turn

    // ── items that are found, known and dropped: main_system_items.cpp
    void AcquiredItem(const DungeonItem& item);        // an item that is used underfoot counts as acquired, too
    bool AddPlayerItem(ItemRef item);                  // noting the acquisition; false when it does not fit
    bool DropItemToFloor(FieldItemRef item, Loc loc);  // on the nearest free cell; false: it is lost
    bool DropItemToFloor(ItemRef item, Loc loc);
    bool DropItemToFloor(int32_t itemMasterId, int32_t value, Loc loc);

    // ── menus: main_system_menus.cpp
    Routine OnClickItemButton(bool isCrystal);

    // ── turns: main_system_turn.cpp
    bool IsElapseTurn() const;  // false for the second half of a double-speed turn
    void OnPlayerActFinished();

    // ── who and what is where: main_system_occupants.cpp
    void SetPlayer(std::unique_ptr<pelmora::Player> player);
    Enemy& AddEnemy(std::unique_ptr<Enemy> enemy);
    void RemoveEnemy(Enemy& enemy, DeathCauseType cause);  // hidden at once, usable until the floor is left
    Enemy* FindEnemy(Loc loc) const;
    LocatableObjectFinder<Enemy> CreateEnemyFinder() const;  // for many cells at once
    int32_t CountEnemies(const std::function<bool(const Enemy&)>& test) const;
    std::vector<FieldItemRef> FieldItems;
    std::vector<FieldTrapRef> FieldTraps;
    std::vector<FieldTipsRef> FieldTips;
    bool RemoveFieldItem(const FieldItemRef& item);  // whether it was there
    void RemoveFieldTrap(const FieldTrapRef& trap);
    void RemoveFieldTips(const FieldTipsRef& tips) { std::erase(FieldTips, tips); }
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
    bool CanPlaceItem(Loc loc) const;
    std::optional<Loc> ChooseFreeNeighbor(Loc loc) const;  // for somebody who cannot swim

    // ── enemies that come, change and react: main_system_enemies.cpp
    const GuardianEvent* FindLastGuardianEvent() const;  // of this floor: its guardian is the next one to come
    Enemy* PlaceEnemy(int32_t enemyMasterId, Loc loc, Dir dir, bool isActImmediately);
    int32_t GetPlaceableEnemyRemainCount() const;
    std::vector<int32_t> PickUpSummonEnemyIds(int32_t count, bool isFromEverywhere = false);  // else of this floor
    std::optional<int32_t> PickUpEnemyTransformationId(const std::function<bool(const EnemyMaster&)>& exclude,
                                                       bool onlyFloorPopup);
    Routine DivideEnemy(Enemy& enemy, int32_t cloneMasterId, Loc loc, bool isActImmediately);
    void PassiveEnemyActionIf();

    // ── what the fallen leave, and who comes along: main_system_drops.cpp
    bool DropItemFromProbability(const EnemyMaster& enemy, Loc loc, int32_t bonus, bool isPromised);
    bool DropCrystalFromProbability(const EnemyMaster& enemy, Loc loc, bool isPromised);
    bool StepEnemyCrystalDropCountdown();
    ItemRef ChooseDropItemOrNull(const EnemyMaster& enemy);
    Routine OnCaptureEnemyIfExists(bool isOwnerDied = false);
    bool IsTamedEnemy(const Enemy& enemy) const;

    // ── bosses, and whoever becomes somebody else: main_system_bosses.cpp
    void OnBossDied(const EnemyMaster& boss);
    Routine AttributeChangerTransformation(Enemy& enemy, bool isActImmediately);

    // ── what the player sees: main_system_visibility.cpp
    void UpdateEnemyVisible(const Room* room, Loc playerLoc);
    void UpdateEnemyVisible();
    bool IsVisibleFromPlayer(Loc target, Loc playerLoc) const;
    bool InScreen(const CharacterBase& target) const;
    bool CanSkipEnemyMoveAnimation(Loc from, Loc to, Loc playerLoc) const;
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
    void OnPassageMoving(Loc playerNextLoc);
    Routine Warp(CharacterBase& target);
    Routine WarpStairsRoom();
    bool IsPlayerStandingOnWater() const;

    // ── floors: main_system_floors.cpp
    void SetFloor(std::unique_ptr<pelmora::Floor> floor);  // with its views
    void MoveNextFloor(int32_t floorNumber, FloorChange how = {});
    void SaveSnapshot(std::optional<int32_t> replayTurnsOnFloorMoved = {});

    std::shared_ptr<DungeonDialogs> Dialogs;  // the page's; a run of its own closes each at once

    // ── boxes that wait for an answer: a text, and which buttons it has. The page shows them; alone, a run
    // agrees.
    std::function<Task<bool>(std::string text, CommonDialogMode mode)> ShowMessageBox;
    Task<bool> ShowBox(std::string text, CommonDialogMode mode = CommonDialogMode::Ok) {
        return ShowMessageBox ? ShowMessageBox(std::move(text), mode) : FromResult(true);
    }
    template <class... Args>
    Task<bool> Ask(Term term, const Args&... args) {
        return ShowBox(_messageManager.Localize(term, {FormatArg(args)...}), CommonDialogMode::OkCancel);
    }
    template <class... Args>
    Task<bool> Tell(Term term, const Args&... args) {
        return ShowBox(_messageManager.Localize(term, {FormatArg(args)...}));
    }

    // ── help and scripted moments: main_system_events.cpp
    bool NeedsPlayHelp(int32_t helpMasterId) const;
    Routine PlayHelpIf(int32_t helpMasterId, std::optional<int32_t> characterMasterId = {});
    void ReserveHelpIf(GameState next, int32_t helpMasterId);
    bool TransferDramaQueue(GameState target) { return _helpQueue.Transfer(target); }
    bool ExistsPlayHelp() const { return _helpQueue.ExistsPlayHelp(); }
    Routine ShowAlarmIterator();
    Routine PlayOpeningDrama(int32_t dramaId);
    Routine PlayEndingDrama(int32_t dramaId);
    Task<> EndingAsync(const std::function<Routine(CancellationToken)>& sequence, CancellationToken token);
    Task<> PlayCredit(CancellationToken token);  // ends when the credits have rolled and closed themselves
    Routine PlayBossDrama(std::optional<int32_t> dramaId);
    Task<> ShowTips(const pelmora::FieldTips& tips);

    // ── the run's ends: main_system_result.cpp
    Task<> RunTask() const { return _executeTcs.Task(); }  // ends with the run
    void GiveUpDungeon();
    void QuitDungeon(bool isSaveInterruptionData);
    const std::optional<DungeonResultData>& Result() const {
        return _result;
    }  // none when the run was suspended or was a replay
    Routine ShowExpeditionResultDialogIterator(std::vector<ExpeditionReward> rewards);

    // ── how it is stored and comes back: main_system_restore.cpp
    DungeonInterruptionData ToInterruptionData() const;

private:
    friend struct DungeonDebugHooks;

    // ── services
    std::vector<int32_t> BestLapRecords() const;  // of a time attack
    bool IsPlayerBlindness() const;

    // ── main_system_items.cpp
    void OnItemIdentifiedDirectly(int32_t itemMasterId);

    // ── main_system_menus.cpp
    Routine OnClickSearchButton();
    Routine ShowOtherMenuDialog();
    RoutineOf<bool> ShowFootCommandWindow();           // whether there was anything
    RoutineOf<ItemRef> SelectedItem(SkillType skill);  // what it is to work on; may be none

    // ── main_system_occupants.cpp
    FieldTipsRef FindFieldTips(Loc loc) const;
    bool CanPlaceQuadCharacter(const CharacterBase& character, Loc loc) const;

    // ── main_system_enemies.cpp
    bool PopupEnemyIfNeeded();
    void ReserveBlastEnemy(const EnemyList& primary, bool isBomberSelfDestruction);
    bool PutCountdownEventIf();
    bool IsInvalidFloorSituation() const;  // a record that another version wrote: something is inside a wall

    // ── main_system_drops.cpp
    bool DrawCaptureEnemy(const Enemy& enemy, DeathCauseType cause);

    // ── main_system_visibility.cpp
    void UpdateFieldItemVisible();

    // ── main_system_rooms.cpp
    void OnRoomMoving(Room& room, Loc playerNextLoc);
    void OnEnemyHouseEntered(Room& room);

    // ── main_system_floors.cpp
    void CleanupFloor();
    std::optional<DungeonBgmType> FindDungeonBgmType(int32_t floorNumber) const;
    Routine ConfirmDownStairsIterator(GameState cancelState);

    // ── main_system_events.cpp
    void ReserveItemGuideHelp(const DungeonItem& item, GameState next);

    // ── main_system_result.cpp
    void StartPlayerDeath();
    Routine EscapeDungeonIterator(SkillEscapeDungeonType type);
    Routine CompleteDungeonIterator();
    void GameEnd(DungeonResultType result);
    void ResultAdventure();
    std::string GetAdventureResultContent(DungeonResultType type) const;
    Routine ShowDungeonRewardIterator(int32_t floorNumber);

    // ── main_system_restore.cpp
    void SaveInterruptionData(const DungeonInterruptionData& data);

    // ── the steps of the operations above
    static Routine Hold(float seconds) { co_await Seconds(seconds); }
    void SetDungeon(std::unique_ptr<pelmora::Dungeon> dungeon);
    void Fail(std::exception_ptr error);
    void Update();
    static void DeselectButton();
    void UpdateAct();
    void SysTurnStart();
    void SysTurnEnding();
    void SysTurnEnded();
    FindFrontResult FindFront(Loc src, Dir front, int32_t range, bool isPlayerFound) const;

    Task<> Begin(std::shared_ptr<DungeonPageModel> model, pelmora::ReplayManager replay, Routine start,
                 CancellationToken token);
    Routine InitializeDungeonIterator();
    Routine PresentIterator(Routine scene);
    Routine InitializePlayerIterator(std::vector<ItemRef> items, bool isFromInterruption);
    void SubscribeHelps();
    Routine RestoreFloor(DungeonInterruptionData data);
    void RestoreFloorObjects(const DungeonInterruptionData& data);
    Routine OnContinueFromInterruptionData();

    Routine DownStairsIterator();
    Routine MoveNextFloorInternal(int32_t floorNumber, bool isEnteredEnemyHouse, bool isJustArrivedFromHome);
    FloorTransitionTexts DescribeFloor(int32_t floorNumber) const;
    Routine MoveSceneFloor(int32_t floorNumber, DungeonMapChipType mapChip, std::function<void()> prepare);
    Routine MoveExpeditionFloor(ExpeditionResult result);
    Routine MoveOpeningFloor();
    bool BuildFloor();  // with everybody on it; whether a boss is among them
    void PutFloorToSleep(bool isBossFloor);
    Dir CalcPlayerInitialDir() const;
    void LookAround();  // what the player sees from where it stands

    void CheckInput();
    bool IsWaitingForCommand() const;
    void Command(PlayerActType type, int32_t arg1 = 0, int32_t arg2 = 0);  // Execute, facing as the player does
    void SetupAutoDashMode(bool isEnabled);
    void ExecutePlayerMove(Dir dir);
    void ExecutePlayerAttack();
    void ExecutePlayerSwing();
    void ExecutePlayerStay();
    void ExecutePlayerSleeping();
    void ExecutePlayerStepping();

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
    template <class T, class... Args>
    void Do(Args&&... args);  // an act of the player
    bool ValidateCanUseItem(const DungeonItem& item, bool isFromIdentifyCommand);
    void UseOnTarget(ItemRef item, FieldItemRef foot, ItemRef target);
    Routine SelectTargetAndUse(ItemRef item, FieldItemRef foot);
    void SubscribeMenus();
    void ExecutePlayerItemAction(ItemActionType action, ItemRef item);
    void ExecutePlayerFootItemAction(ItemActionType action, FieldItemRef foot);
    Routine ShowSwapItemDialog(FieldItemRef foot);
    RoutineOf<bool> ShowMenuEntry(DungeonMenuType entry);
    RoutineOf<bool> ConfirmGiveUp();

    std::optional<int32_t> ChoicePopupEnemyId();  // of this floor's lottery
    const EnemyMaster* FindPopupEnemy();
    bool PopupEnemy(const EnemyMaster& master, Loc loc);  // false when there is no place for a disguise
    Enemy& CreateEnemy(const EnemyMaster& master, Loc loc, Dir dir, bool isActImmediately);
    Routine DivideEnemyInternal(Enemy& enemy, const EnemyMaster& cloneMaster, Loc loc, bool isActImmediately);
    EnemyList CollectFrontEnemyThrough(Loc loc, Dir front, bool isStoppedByWall) const;
    void DiscoverItemsAround(Loc playerLoc);
    void VisitAround(Loc playerLoc);  // notes it on the minimap
    void OnBlindnessChanged();

    Loc CalcWarpLoc(const CharacterBase& target);
    Routine WarpInternal(CharacterBase& target, Loc loc);

    Routine SysFloorEnteredIterator();
    Routine PlayHelps();
    Routine TurnStartEventIterator();
    Routine PlayDungeonDrama(DramaCategory category, int32_t dramaId);
    bool NeedsPlayOpeningEvent(bool isContinueFromInterruptionData) const;
    void SetupOpeningEvent();
    Routine PlayOpeningEvent();
    Routine ShowTipsUnderfoot();
    Enemy& FindFallenBoss() const;
    Routine RunEventDevilDied();
    Routine RunEventBossDied();
    Routine FollowersDie();
    Routine AppearStairs();

    Routine DieAction(bool isEnemyHouseVisited);
    Routine PlayerDieIterator(bool isPlayDieAnimation);
    Routine PlayerDieAndReviveInTutorial();
    Routine PlayerDieAndReviveByPotion(ItemRef potion);
    Routine PlayerDieAndRetryInPuzzle();
    Routine PlayerDieAndContinueConfirmation();
    Routine ReviveInternal();

    // Playing back: main_system_replay.cpp.
    void ExecuteReplay();
    Routine ExecuteReplay(PlayerActRecord record, ItemRef used);
    ItemRef FindReplayedItem(const PlayerActRecord& record) const;
    Task<> ShowItemsInReplay(ItemRef used);
    Routine PlayerDieAndContinueConfirmationInReplay();
    Routine TerminateReplay();

    std::unique_ptr<pelmora::Dungeon> _dungeon;
    std::unique_ptr<pelmora::MasterGetter> _masterGetter;
    std::unique_ptr<AliasMaker> _aliasMaker;
    MessageManager _messageManager;
    std::unique_ptr<pelmora::KeyPad> _keyPad;
    std::unique_ptr<UIView> _uiView;
    LayerManager _layers;
    std::unique_ptr<pelmora::Floor> _floor;
    std::unique_ptr<MapView> _mapView;
    std::unique_ptr<pelmora::Player> _player;
    std::vector<std::unique_ptr<Enemy>> _everybody;  // owns every enemy that has been on this floor
    EnemyList _enemies;                              // the living; planning sorts them
    EnemyList _removedOnTurn, _capturedEnemiesOnTurn;
    int32_t _enemyCrystalDropCountdownCounter = 0;  // deaths on this floor: some of them leave a crystal for sure
    std::unique_ptr<ActUpdater> _actUpdater;
    std::unique_ptr<Strategy> _strategy;
    std::deque<TurnEndedEvent> _turnEndedEventQueue;
    std::deque<std::function<bool(int32_t floorTurn)>> _jobQueue;
    HelpQueue _helpQueue;
    AdjacentEnemyChecker _adjacentEnemyChecker;
    GameState _gameState = GameState::None;
    TurnStartEvent _turnStartEvent = TurnStartEvent::None;
    PlayTimer _playTimer;
    std::unique_ptr<DashAndStep> _dashAndStep;

    std::optional<DungeonResultData> _result;
    TaskSource<> _executeTcs;
    Scope _subscriptions, _menuSubscriptions;
    RoutineRunner _flows;
    std::unique_ptr<RoutineRunner> _pictures = std::make_unique<RoutineRunner>();
};

}  // namespace pelmora
