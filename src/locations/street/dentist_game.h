#pragma once
#include "behaviours/generic/mini_game.h"
#include "behaviours/generic/signs.h"
#include "engine/animate/tween.h"

class KTCStreetDentistMiniGameTray;

// What a tool of the dentist does to a tooth.
enum class DentistJob { Scrape, Drill, Brush, Pull };

// One of them, which lies beside the mouth and goes with the finger.
class KTCStreetDentistMiniGameTool : public KTInteractive {
    COMPONENT(KTCStreetDentistMiniGameTool, KTInteractive)
    DentistJob job{};
    float pickedUpRotation = 0;  // degrees
    Ref<Transform> tip;          // that does the work
    Ref<GameObject> tooth;       // the one that the pliers hold
    Ref<Transform> jaw;          // theirs, which shuts on it
    Signs working;               // while it does
    Effect particleInst;
    Ref<AudioClip> sound;
    bool flipOnUpperRow = false;

    void ResetTool();
    void Work(bool on);
    bool HasTooth() const { return tooth && tooth->ActiveSelf(); }

    void Awake() override;
    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerHold(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;

  private:
    Vector3 origin;
    bool isWorking = false;
};

// Something on a tooth that is rubbed away: each counts.
class DentistSpot : public KTBehaviour {
    COMPONENT(DentistSpot, KTBehaviour)
    void Initialize();
    // The points that it gave; -1: not its tool, or not there.
    int Treat(KTCStreetDentistMiniGameTool* tool, bool moved);

  protected:
    DentistSpot() = default;
    virtual DentistJob Job() const = 0;
    virtual int Points() const = 0;
    virtual float Seconds() const = 0;
};

// Good, yellow or dead; the first two may have a hole and dirt, which are below it.
class KTCStreetDentistMiniGameTooth : public KTBehaviour {
    COMPONENT(KTCStreetDentistMiniGameTooth, KTBehaviour)
    enum { Healthy, Yellow, Dead };
    int type = Healthy;
    std::vector<Ref<Sprite>> typeSprites;

    int Spawn();  // draws what is wrong with it, and answers how many points that is
    // Whether the tool does something here; with every point that it gives.
    bool Treat(KTCStreetDentistMiniGameTool* tool, bool moved, int& points);
    void ChangeType(int newType);

  private:
    void GrowBack();
    Ref<SpriteRenderer> Picture() const { return Get<SpriteRenderer>(); }
    float brushed = 0;  // seconds
};

// The dentist's game: scrape, drill, brush and pull until the whole mouth shines.
class KTCStreetDentistMiniGameManager : public KTBehaviour {
    COMPONENT(KTCStreetDentistMiniGameManager, KTBehaviour)
    Ref<Transform> teethParent;
    Ref<GameObject> miniGameBody;  // all that is seen of it
    Ref<KTClickableObject> gameStarterClickable, leave;
    Ref<SpriteRenderer> toothMeter;  // its child is seen when it is full
    std::vector<Ref<Sprite>> toothMeterStates;
    std::vector<Ref<Transform>> toothMeterStatePositions;
    int toothMeterState = 0, badTeeth = 0, fixedTeeth = 0;
    Ref<KTCStreetDentistMiniGameTray> tray;
    Ref<AudioClip> victorySound, pullOutToothSound, dropToothSound, fixedSound;

    void StartGame();
    void RestartGame();
    void EndGame() { shell.End(); }
    void UseTool(KTCStreetDentistMiniGameTool* tool, bool moved);
    void FixedATooth(int points);

    void Start() override;

  private:
    void HandleEnd();
    void ShowMeter(int state);
    MiniGame shell{"DentistMinigame"};
};

// Slides in when a tooth is out, and takes it away.
class KTCStreetDentistMiniGameTray : public KTBehaviour {
    COMPONENT(KTCStreetDentistMiniGameTray, KTBehaviour)
    Ref<Transform> hiddenPos, shownPos;
    Ref<GameObject> tooth;  // that lies on it

    void InstaHide();
    void ShowTray();
    bool Take(KTCStreetDentistMiniGameTool* pliers);  // when they are near enough

  private:
    void HideTray() { Tween::MoveTo(this, hiddenPos->Position(), 0.3f).Ease(Ease::OutSine); }
};
