/*
 * Runs the game as one endless routine. Loading, taking a tool, letting go of a person and coming
 * into view lead to PlayGame, which ends the old routine and starts a new one if both players are
 * ready. Pressing a person, losing a tool, hiding the room and saving lead to StopPlaying. The
 * routine moves the ball with ThrowBall, counts hits in cicle and cracks the windows; a separate
 * timer mends them, so the cracks can outlast the game.
 */
#include "behaviours/characters/away.h"
#include "locations/school/ball_flight.h"

namespace {

// Two people play baseball in the yard. One has the bat, the other one the glove, and both stand within the width of
// this object's collider. Without a collider it is the width of a yard that always has the same place in the world. The
// third hit goes into a window.
class KTCSchoolBaseballPlay : public KTBehaviour {
    COMPONENT(KTCSchoolBaseballPlay, KTBehaviour)
    RComponent bat, glove;
    RComponent yardWindow, headmasterWindow;  // the cracks in the windows
    Ref<AudioClip> batHitBall, windowBreak;

    void Start() override {
        hitContr = KeepSound(batHitBall);
        breakContr = KeepSound(windowBreak);
        // isBroken begins as false whatever the crack pictures show, so this brings the two into
        // line.
        RepairWindow();
    }

    void WhenLoaded() override {
        batter.tool = bat.GetTarget<KTDraggableObject>();
        catcher.tool = glove.GetTarget<KTDraggableObject>();
        for (auto* player : {&batter, &catcher}) {
            if (!player->tool) continue;
            Listen(player->tool->OnOverSocketRecieve, &Self::HandleTaken);
            Listen(player->tool->OnRemovedFromSocket, &Self::HandleLost);
            // Finds who holds a tool at loading. Both players must be set before PlayGame tests
            // them.
            if (auto hand = player->tool->CurrentSocketParent()) AssignPerson(*player, hand);
        }
        PlayGame();
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (shown)
            PlaySoon();
        else
            StopPlaying();
    }

    void WhenPaused() override { RepairWindow(); }
    // Otherwise the ball could be saved visible and in mid-flight.
    void BeforeSave() override { StopPlaying(); }

  private:
    struct Player {
        Ref<KTDraggableObject> tool, person;  // person: who holds the tool, or null
    };
    static constexpr float kFlight = 1, kPause = 2, kBroken = 60;  // seconds
    static constexpr int kHitsToWindow = 3;

    // Anything but the bat counts as the glove, so pass one of these two tools.
    Player& PlayerWith(Object* tool) { return tool == batter.tool ? batter : catcher; }
    void HandleTaken(Object* tool, KTSocket* socket) {
        if (!IsRoomShown()) return;
        AssignPerson(PlayerWith(tool), socket);
        PlayGame();
    }

    void AssignPerson(Player& player, const KTSocket* hand) {
        using Tag = KTTagsDefinitions::DefaultSocketTags;
        if (!hand->socketTag.IsEqual(Tag::CharLeftHand) && !hand->socketTag.IsEqual(Tag::CharRightHand)) return;
        auto character = hand->Above<KTECharacterController>();
        player.person = character ? character->Draggable() : nullptr;
        if (!player.person) return;
        // A press ends the game, and letting go tests the person's new place.
        Listen(player.person->OnPointerDown, &Self::StopPlaying);
        Listen(player.person->OnPointerUp, &Self::PlayGame);
        Listen(character->OnBecameInvisible, &Self::PlayGame);  // the game stops then, see StandsReady
        Listen(character->OnBecameVisible, &Self::PlaySoon);
    }

    void HandleLost(Object* tool) {
        StopPlaying();
        // Emptied before the comparison, which would otherwise find the same person here and keep
        // the listeners.
        auto person = std::exchange(PlayerWith(tool).person, nullptr);
        if (!person || person == batter.person || person == catcher.person) return;  // still holds the other tool
        Unlisten(person->OnPointerDown, &Self::StopPlaying);
        Unlisten(person->OnPointerUp, &Self::PlayGame);
        auto character = person->Get<KTECharacterController>();
        Unlisten(character->OnBecameInvisible, &Self::PlayGame);
        Unlisten(character->OnBecameVisible, &Self::PlaySoon);
    }

    // Also guards YPlay, which uses both "middle" points without a null test. The edges are
    // outside: with the fixed width, x = 230 is ready and x = 233.9 is not.
    bool StandsReady(const Player& player) const {
        if (!player.person || IsAway(player.person) || !PointOf(player.tool, "middle")) return false;
        float left = 225.66f, right = 233.9f;  // in the world, for towns of one large scene
        if (auto strip = Get<Collider2D>()) {
            left = strip->GetBounds().Min().x;
            right = strip->GetBounds().Max().x;
        }
        float x = player.person->WorldPosition().x;
        return x > left && x < right;
    }

    Ref<Transform> Ball() const {
        auto ball = PointOf(catcher.tool, "ball");
        return ball ? ball->transform : nullptr;
    }

    void PlaySoon() { Postpone(0.5f, &Self::PlayGame); }  // when everybody is back from the menu strip
    // Stops first, so that two routines don't move the same ball. This also drops a waiting
    // PlaySoon and restarts the hit count.
    void PlayGame() {
        StopPlaying();
        if (IsRoomShown() && Ball() && StandsReady(batter) && StandsReady(catcher)) playing = StartRoutine(YPlay());
    }

    Routine YPlay() {
        Ref<Transform> ball = Ball();
        Ref<Transform> home = PointOf(catcher.tool, "middle")->transform;
        Ref<Transform> strike = PointOf(batter.tool, "middle")->transform;
        // The pause is in the loop's header so that continue passes through it too. A round takes
        // about 1 + 1 + 2 = 4 seconds: hits come at 1, 5 and 9, and the window cracks at 10.
        for (;; co_await Seconds(kPause)) {
            SetBallVisible(true);
            co_await ThrowBall(ball, home, strike, 1, kFlight);
            hitContr.Play();
            ++cicle;
            // While the window is broken, hits go back to the glove however high the count is.
            if (cicle < kHitsToWindow || isBroken || !yardWindow.IsAssigned()) {
                co_await ThrowBall(ball, strike, home, 1, kFlight);
                continue;
            }
            co_await ThrowBall(ball, strike, yardWindow.target->transform, 1, kFlight);
            SetBallVisible(false);
            SetCracked(true);
            breakContr.Play();
            After(kBroken, &Self::RepairWindow);
        }
    }

    // Leaves isBroken and the mending timer alone.
    void StopPlaying() {
        CancelAfter(&Self::PlayGame);
        playing.Stop();
        if (Ball()) SetBallVisible(false);
        cicle = 0;
    }

    // Needs a ball. Showing and hiding both put it back at its parent's origin.
    void SetBallVisible(bool on) {
        Ball()->SetLocalPosition({});
        if (auto picture = Ball()->Get<SpriteRenderer>()) picture->SetEnabled(on);
    }

    void RepairWindow() {
        // After an early mending, the old timer would cut the next crack's 60 seconds short.
        CancelAfter(&Self::RepairWindow);
        SetCracked(false);
        cicle = 0;
    }

    void SetCracked(bool on) {
        isBroken = on;
        for (auto* window : {&yardWindow, &headmasterWindow})
            if (auto cracks = window->GetTarget<SpriteRenderer>()) cracks->SetEnabled(on);
    }

    Player batter, catcher;
    int cicle = 0;  // hits since the game began, or the window was mended
    bool isBroken = false;
    RoutineHandle playing;
    OwnSound hitContr, breakContr;
};
DESCRIBE(KTCSchoolBaseballPlay, bat, glove, yardWindow, headmasterWindow, batHitBall, windowBreak);
METHODS(KTCSchoolBaseballPlay, PlayGame, StopPlaying, RepairWindow);

}  // namespace
