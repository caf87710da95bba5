#pragma once
#include "behaviours/toolkit/mini_game.h"
#include "behaviours/toolkit/signs.h"
#include "engine/animate/tween.h"

class KTCStreetDentistMiniGameManager;
class KTCStreetDentistMiniGameTray;

// What a tool of the dentist does to a tooth.
enum class DentistJob { Scrape, Drill, Brush, Pull };

// A tool of the dentist. It lies beside the mouth, and follows the finger that takes it.
class KTCStreetDentistMiniGameTool : public KTInteractive {
    COMPONENT(KTCStreetDentistMiniGameTool, KTInteractive)
    DentistJob job{};
    Vector3 origin;                             // where it rests, in the world; (0, 0, 0): where it stands
    float pickedUpRotation = 0, oRotation = 0;  // degrees, in a finger and at rest
    Ref<Transform> tip;                         // the point that works on a tooth; this object's middle, unless set
    Ref<GameObject> tooth;                      // a pulled one in the pliers; null: another tool
    Ref<Transform> jaw;                         // of the pliers, closes around a tooth
    float openJaw = 0;                          // degrees of the jaw until then; 0: it closes as it comes nearer
    float reach = 0.25f;                        // how near the pliers must get to the middle of a tooth
    Signs working;                              // shown while the tool works
    Effect particleInst;
    Ref<ParticleSystem> particle;  // played instead, if there is no particleInst
    Ref<AudioClip> sound;
    bool flipOnUpperRow = false;
    Ref<KTCStreetDentistMiniGameManager> game;  // the running one

    void ResetTool();
    void SetWorking(bool on);
    void SetHoldSound(bool on);  // the sound of its button while a finger moves it
    Vector2 Tip() const { return (tip ? tip.get() : transform)->Position(); }
    bool HasTooth() const { return tooth && tooth->ActiveSelf(); }

    void Awake() override;
    void OnPointerDown(Vector2 position) override;
    void OnPointerHold(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;

  private:
    Ref<Sorted> Picture() const;
    Vector3 restingPlace;  // within its parent
    int restingLayer = 0;  // its sorting layer there
    bool isWorking = false;
};

// What a tool does in one frame.
struct DentistWork {
    bool isWorking = false;  // it is the right tool at the right place
    int points = 0;          // for problems that it has just solved
    float grip = 0;          // degrees of the jaw of pliers near a dead tooth

    DentistWork& operator+=(const DentistWork& other) {
        isWorking |= other.isWorking;
        points += other.points;
        grip += other.grip;
        return *this;
    }
};

// A spot on a tooth, either dirt or a hole. The right tool removes it, and that gives points.
class DentistSpot : public KTBehaviour {
    COMPONENT(DentistSpot, KTBehaviour)
    virtual DentistJob Job() const = 0;
    virtual int Points() const = 0;
    virtual float Seconds() const = 0;  // until it is gone

    void Initialize();
    DentistWork Treat(const KTCStreetDentistMiniGameTool& tool, bool moved);

  protected:
    DentistSpot() = default;
};

// A tooth: healthy, yellow or dead. Healthy and yellow ones may have dirt and a hole, which are child objects.
class KTCStreetDentistMiniGameTooth : public KTBehaviour {
    COMPONENT(KTCStreetDentistMiniGameTooth, KTBehaviour)
    enum { Healthy, Yellow, Dead };
    int type = Healthy;
    List<Ref<Sprite>> typeSprites;

    int Spawn();  // gives the tooth random problems, and returns the points for solving them
    DentistWork Treat(const KTCStreetDentistMiniGameTool& tool, bool moved);
    void ChangeType(int newType);

  private:
    static constexpr int kPoints[] = {0, 3, 6};  // for mending a tooth of each type

    DentistWork Brush(bool moved);
    DentistWork PullOut(const KTCStreetDentistMiniGameTool& pliers);
    void GrowBack();
    Ref<SpriteRenderer> Picture() const { return Get<SpriteRenderer>(); }
    float brushedSeconds = 0;
};

// The dentist's game: scrape, drill, brush and pull until the whole mouth shines.
class KTCStreetDentistMiniGameManager : public KTBehaviour {
    COMPONENT(KTCStreetDentistMiniGameManager, KTBehaviour)
    Ref<Transform> teethParent;    // this object, unless set
    Vector3 camPos;                // of the camera during a game; (0, 0, 0): in front of this object
    Ref<GameObject> miniGameBody;  // all visible parts of the game
    Ref<GameObject> gameUI;        // shown over the game; may be missing
    Ref<KTClickableObject> gameStarterClickable;
    Ref<KTClickableObject> leave;  // ends the game; may be missing
    // The tools, and the tip of each. A tool that knows its job and its tip needn't stand here.
    Ref<KTCStreetDentistMiniGameTool> cavityRemover, holeRemover, toothBrush, pliers;
    Ref<Transform> cavityRemoverTrigger, holeRemoverTrigger, toothbrushTrigger, pliersTrigger;
    Ref<SpriteRenderer> toothMeter;  // its child is shown when the meter is full
    List<Ref<Sprite>> toothMeterStates;
    List<Vector3> toothMeterStatePositions;  // within its parent
    int toothMeterState = 0, badTeeth = 0, fixedTeeth = 0;
    Ref<KTCStreetDentistMiniGameTray> tray;
    Ref<AudioClip> victorySound, pullOutToothSound, dropToothSound, fixedSound;
    Ref<AudioClip> drillSound;  // of the holeRemover

    void StartGame();
    void RestartGame();
    void EndGame() { session.End(); }
    void UseTool(KTCStreetDentistMiniGameTool* tool, bool moved);
    float MiddleOfTeeth() const;  // the height between the upper and the lower row, in the world
    void FixedATooth(int points);
    // Content calls these by name.
    void PlayDrillSound() { holeRemover->working.sound.SetPlaying(true); }
    void StopDrillSound() { holeRemover->working.sound.Stop(); }
    void PlayScrubSound() { cavityRemover->SetHoldSound(true); }
    void StopScrubSound() { cavityRemover->SetHoldSound(false); }
    void PlayBrushSound() { toothBrush->SetHoldSound(true); }
    void StopBrushSound() { toothBrush->SetHoldSound(false); }

    void Start() override;

  private:
    void HandleEnd();
    void GiveJobs();
    auto Tools() const {
        return (miniGameBody ? miniGameBody.get() : gameObject)->AllWithin<KTCStreetDentistMiniGameTool>();
    }
    void ShowMeter(int state);
    void SetMeterShining(bool on);
    Routine DelayedEndGame();
    MiniGame session{"DentistMinigame"};
};

// The dentist's tray. It slides in when a tooth was pulled, and carries the tooth away.
class KTCStreetDentistMiniGameTray : public KTBehaviour {
    COMPONENT(KTCStreetDentistMiniGameTray, KTBehaviour)
    Ref<Transform> hiddenPos, shownPos;
    float hiddenXPos = 0, hiddenYPos = 0, shownXPos = 0, shownYPos = 0;  // in the world, instead of these two
    Ref<GameObject> tooth;     // the pulled one on the tray; the first child, unless set
    float leavesAfter = 0.1f;  // seconds after it took a tooth
    float reach = 0.5f;        // how near the pliers must come

    void Awake() override;
    void InstaHide();
    void ShowTray();
    void Show() { ShowTray(); }
    bool TakeTooth(KTCStreetDentistMiniGameTool* pliers);  // if they are near enough; returns whether it did

  private:
    void HideTray() { Tween::MoveTo(this, Hidden(), 0.3f).Ease(Ease::OutSine); }
    Vector2 Hidden() const { return hiddenPos ? Vector2(hiddenPos->Position()) : Vector2(hiddenXPos, hiddenYPos); }
    Vector2 Shown() const { return shownPos ? Vector2(shownPos->Position()) : Vector2(shownXPos, shownYPos); }
};
