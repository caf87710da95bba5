#pragma once
#include "behaviours/generic/effect.h"
#include "behaviours/generic/mini_game.h"
#include "engine/draw/text_mesh.h"
#include "locations/street/pipe_board.h"

class KTCStreetPipeGameScoreManager;
class KTCStreetPipeLeak;

// The pipe game: pipes are turned until they lead from the valve to the bathtub, and then the water comes. Won or lost,
// everything is flooded in the end.
class KTCStreetPipeGameManager : public KTBehaviour {
    COMPONENT(KTCStreetPipeGameManager, KTBehaviour)
    float waitTime = 12;  // until the water comes; whole seconds
    Ref<TextMesh> timeText;
    Ref<GameObject> waterGo;     // the flood, where it is before it rises
    Ref<GameObject> exitButton;  // seen at the end: once more
    Ref<GameObject> prize;       // beside it, when it was won
    Ref<KTCStreetStartTileHandle> startTileHandle;
    Ref<KTCStreetEndTileHandler> endTileHandler;
    Ref<KTCStreetPipeLeak> leakScript;
    Ref<GameObject> gameUI;  // all that is seen of it
    Ref<AudioClip> music, countdownTimerSound, countdownFinishedTimerSound, valveOpeningSound, waterFlowInPipeSound,
        waterOverflowSound;
    Effect inst;                                          // it was won
    Ref<KTClickableObject> machine, again, leave, pause;  // what begins it, and its buttons
    float floodHeight = 10;                               // how far the flood rises

    void StartGame();
    void ExitGame() { shell.End(); }
    void PauseGame();

    // For the board.
    void HandleWaterIn(KTCStreetPipeGameTile* tile, bool again);
    void GameOver();
    void WonGame();

    void Start() override;

  private:
    void HandleEnd();
    void Rise(bool won);
    Routine YCountdown();

    MiniGame shell{"PipeMinigame"};
    RoutineHandle countdown;
    OwnSound musicAC, waterFlowInPipeAC, waterOverflowAC;
    Vector3 dry;  // where the flood is before it rises
};
