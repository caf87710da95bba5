#pragma once
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/mini_game.h"
#include "engine/draw/written.h"
#include "locations/market/pipe_board.h"
#include "ui/button_list_popup.h"

class KTCStreetPipeLeak;

// The pipe game. Children turn the pipes so that they lead from the valve to the bathtub, until the water comes.
// At the end a flood covers everything, after a win as well as after a loss.
class KTCStreetPipeGameManager : public KTBehaviour {
    COMPONENT(KTCStreetPipeGameManager, KTBehaviour)
    Vector3 camPos;       // of the camera during a game; (0, 0, 0): in front of this object
    Vector3 camPosBack;   // of the camera after ExitGame; (0, 0, 0): it stays
    float waitTime = 12;  // whole seconds until the water comes
    Ref<IText> timeText;
    Ref<GameObject> waterGo;     // the flood that rises at the end
    Ref<GameObject> exitButton;  // shown at the end, to play again
    Ref<GameObject> prize;       // shown beside that button after a win; may be missing
    Ref<KTCStreetStartTileHandle> startTileHandle;
    Ref<KTCStreetEndTileHandler> endTileHandler;
    Ref<KTCStreetPipeLeak> leakScript;
    Ref<GameObject> gameUI;                                 // all visible parts of the game
    Ref<GameObject> giftBox, charactersButton, dayRewards;  // parts of the interface that are hidden during a game
    Ref<KTButtonListPopup> charButton1, charButton2, charButton3;  // these close when a game begins
    Ref<AudioClip> music, countdownTimerSound, countdownFinishedTimerSound, valveOpeningSound, waterFlowInPipeSound,
        waterOverflowSound;
    Effect inst;                                 // for a win
    Ref<KTClickableObject> machine;              // starts the game; this object, unless set
    Ref<KTClickableObject> again, leave, pause;  // buttons of the game; may be missing
    float floodHeight = 0;                       // how far the flood rises; 0: from below the screen to above it
    float valveHeight = 0.17f;                   // of the valve, above the middle of the first tile

    void StartGame();
    void ExitGame();
    void PauseGame();
    void SetInterfaceShown(bool on);  // the dentist's game hides the same parts

    // Called by the board and its tiles.
    void HandleWaterIn(KTCStreetPipeGameTile* tile, bool again);
    void GameOver();
    void WonGame();

    void Start() override;

  private:
    void HandleEnd();
    void HideGame();
    enum class Result { Won, Lost };
    void LetFloodRise(Result result);
    void ShowEnd(Result result);
    Routine Countdown();

    MiniGame session{"PipeMinigame"};
    RoutineHandle countdown;
    OwnSound musicAC, waterFlowInPipeAC, waterOverflowAC;
    Vector3 dryPosition;  // where the flood is before it rises
};
