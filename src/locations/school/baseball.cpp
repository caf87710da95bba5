#include "behaviours/characters/character.h"
#include "locations/school/flight.h"

namespace {

// Two people play baseball in the yard. One has the bat, the other one the glove, and both stand within the width of
// this object's collider. The third hit goes into a window.
class KTCSchoolBaseballPlay : public KTBehaviour {
    COMPONENT(KTCSchoolBaseballPlay, KTBehaviour)
    RComponent bat, glove;
    RComponent yardWindow, headmasterWindow;  // the cracks in the windows
    Ref<AudioClip> batHitBall, windowBreak;

    void Start() override {
        hitContr = KeepSound(batHitBall);
        breakContr = KeepSound(windowBreak);
    }

    void WhenLoaded() override {
        for (auto* tool : {&batter, &catcher}) {
            tool->thing = (tool == &batter ? bat : glove).GetTarget<KTDraggableObject>();
            if (!tool->thing) continue;
            Listen(tool->thing->OnOverSocketRecieve, &Self::HandleTaken);
            Listen(tool->thing->OnRemovedFromSocket, &Self::HandleLost);
            if (auto hand = tool->thing->CurrentSocketParent()) GiveTo(*tool, hand);
        }
        Mend();
        PlayGame();
    }

    void RoomShown(bool shown) override {
        if (!shown)
            StopPlaying();
        else
            After(0.5f, &Self::PlayGame);  // when everybody is back from the menu strip
    }

    void BeforeSave() override {
        CancelAfter(&Self::RepairWindow);
        StopPlaying();
        Mend();
        After(0, &Self::PlayGame);
    }

  private:
    struct Player {
        Ref<KTDraggableObject> thing, who;
    };
    static constexpr float kFlight = 1, kPause = 2, kBroken = 60;  // seconds

    Player& Of(Object* thing) { return thing == batter.thing ? batter : catcher; }
    void HandleTaken(Object* thing, KTSocket* socket) {
        if (!IsRoomShown()) return;
        GiveTo(Of(thing), socket);
        PlayGame();
    }

    void GiveTo(Player& player, const KTSocket* hand) {
        if (hand->socketTag.name != "Default\\CharLeftHand" && hand->socketTag.name != "Default\\CharRightHand") return;
        auto who = hand->Above<KTECharacterController>();
        player.who = who ? who->Draggable() : nullptr;
        if (!player.who) return;
        Listen(player.who->OnPointerDown, &Self::StopPlaying);
        Listen(player.who->OnPointerUp, &Self::PlayGame);
    }

    void HandleLost(Object* thing, KTSocket*) {
        StopPlaying();
        auto who = std::exchange(Of(thing).who, nullptr);
        if (!who || who == batter.who || who == catcher.who) return;
        Unlisten(who->OnPointerDown, &Self::StopPlaying);
        Unlisten(who->OnPointerUp, &Self::PlayGame);
    }

    bool StandsReady(const Player& player) const {
        if (!player.who) return false;
        auto strip = Get<Collider2D>()->GetBounds();
        float x = player.who->WorldPosition().x;
        return x > strip.Min().x && x < strip.Max().x;
    }

    Ref<Transform> Ball() const {
        auto ball = PointOf(catcher.thing, "ball");
        return ball ? ball->transform : nullptr;
    }

    void PlayGame() {
        StopPlaying();
        if (IsRoomShown() && Ball() && StandsReady(batter) && StandsReady(catcher)) playing = StartRoutine(YPlay());
    }

    Routine YPlay() {
        auto ball = Ball(), home = PointOf(catcher.thing, "middle")->transform->Get<Transform>();
        auto strike = PointOf(batter.thing, "middle")->transform->Get<Transform>();
        for (;; co_await Seconds(kPause)) {
            ShowBall(true);
            co_await Bounce(ball, home, strike, 1, kFlight);
            hitContr.Play();
            if (++cicle < 3 || isBroken) {
                co_await Bounce(ball, strike, home, 1, kFlight);
                continue;
            }
            co_await Bounce(ball, strike, yardWindow.target->transform, 1, kFlight);
            ShowBall(false);
            Crack(true);
            breakContr.Play();
            After(kBroken, &Self::RepairWindow);
        }
    }

    void StopPlaying() {
        playing.Stop();
        if (Ball()) ShowBall(false);
        cicle = 0;
    }

    void ShowBall(bool on) {
        Ball()->SetLocalPosition({});
        Ball()->Get<SpriteRenderer>()->SetEnabled(on);
    }

    void RepairWindow() { Mend(); }
    void Mend() {
        Crack(false);
        cicle = 0;
    }

    void Crack(bool on) {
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

}  // namespace
