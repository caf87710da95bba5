#include "behaviours/characters/character.h"
#include "behaviours/characters/visibility.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/script.h"
#include "engine/math/random.h"
#include "engine/particles/particle_system.h"

namespace {

// Armour, a shield or a lance of a knight. A rider holds a lance in another way than a person on foot.
class KTEArmory : public KTInteractive {
    COMPONENT(KTEArmory, KTInteractive)
    enum class ArmoryType { armor, shield, lance };
    ArmoryType itemType{};
    KTSocketTag leftHand, rightHand;  // how a rider holds it; the lance's own first two tags are these hands, too
    bool pointsToRival = false;       // at a joust, whichever hand holds it; leftHand's angle points to the right

    void OnOverSocketHold(KTSocket* socket) override {
        auto character = itemType == ArmoryType::lance ? socket->Above<KTECharacterController>() : nullptr;
        if (character) SetGrip(character, character->charState() == CharState::Sitting);
    }

    void ChangeRotation(bool rides) {  // call it when the holder gets on or off a horse
        auto hand = itemType == ArmoryType::lance ? Above<KTSocket>() : nullptr;
        if (!hand || !hand->Above<KTECharacterController>()) return;
        SetGrip(hand, rides);
        if (!rides)
            SetLocalRotation(kOnFoot);
        else if (hand->socketTag == leftHand.socketTag || hand->socketTag == rightHand.socketTag)
            SetLocalRotation(AngleAhead(hand, hand->socketTag == leftHand.socketTag ? leftHand : rightHand));
    }

  private:
    // A hand holds the lance by these tags, also after a restart.
    void SetGrip(const Component* rider, bool rides) {
        auto& tags = Draggable()->socketTags;
        if (tags.size() < 2) return;
        tags[0].rotate = rides ? AngleAhead(rider, leftHand) : kOnFoot;
        tags[1].rotate = rides ? AngleAhead(rider, rightHand) : kOnFoot;
    }

    float AngleAhead(const Component* rider, const KTSocketTag& hand) const;
    static constexpr float kOnFoot = 90;
};
DESCRIBE(KTEArmory, itemType, leftHand, rightHand, pointsToRival).ContentOnly({"pointsToRival"});
METHOD_AS(KTEArmory, ChangeRotation, [](KTEArmory& item) { item.ChangeRotation(true); });
METHOD_AS(KTEArmory, ChangeRotationBack, [](KTEArmory& item) { item.ChangeRotation(false); });

// Two horses. With a rider on each, a tap lets them charge at each other.
class KTEJoust : public KTBehaviour {
    COMPONENT(KTEJoust, KTBehaviour)
    Ref<AudioClip> horseWhining, horseRun, horseImpact;
    Ref<Transform> leftHorse, rightHorse, leftImpactPlace, rightImpactPlace;
    Ref<KTSocket> leftHorseSocket, rightHorseSocket;
    Ref<KTClickableObject> joust;
    Vector3 endLeftGlobal, endRightGlobal;  // where the horses stand; found when the room is new
    Ref<SpriteRenderer> leftWinner, rightWinner;

    void Start() override {
        Listen(joust->OnPointerDown, &Self::DuelHandler);
        for (auto& saddle : {leftHorseSocket, rightHorseSocket}) {
            Listen(saddle->OnReceivedObject, &Self::HandleReceived);
            Listen(saddle->OnRemovedObject, &Self::HandleRemoved);
        }
        HideWinners();
        for (auto* burst : gameObject->AllOwn<ParticleSystem>()) {
            burst->Stop();
            burst->Clear();
        }
        if (endLeftGlobal == endRightGlobal) RememberHomes();
        leftHorse->SetPosition(endLeftGlobal);
        rightHorse->SetPosition(endRightGlobal);
    }

    int NumbersOfArmory(Component* horse) {  // for partners
        int count = horse ? int(horse->gameObject->AllWithin<KTEArmory>().size()) : 0;
        LogInfo(std::to_string(count), this);
        return count;
    }

    void WhenLoaded() override {
        if (!duel) SetDuel(false);  // one that was saved halfway is over
    }

  private:
    static Ref<KTECharacterController> Rider(const Ref<KTSocket>& saddle) {
        return saddle->Within<KTECharacterController>();
    }

    void HandleReceived(KTDraggableObject* rider) { SetLancesAhead(rider, true); }
    void HandleRemoved(KTDraggableObject* rider) { SetLancesAhead(rider, false); }
    static void SetLancesAhead(const KTDraggableObject* rider, bool ahead) {
        for (auto* item : rider->gameObject->AllWithin<KTEArmory>()) item->ChangeRotation(ahead);
    }

    void RememberHomes() {
        endLeftGlobal = leftHorse->Position();
        endRightGlobal = rightHorse->Position();
    }

    void HideWinners() {
        for (auto& winner : {leftWinner, rightWinner}) {
            if (!winner) continue;
            winner->SetEnabled(false);
            winner->SetAlpha(1);
        }
    }

    void DuelHandler() {
        if (!Rider(leftHorseSocket) || !Rider(rightHorseSocket)) return;
        StopAllRoutines();
        HideWinners();
        PlaySound(horseWhining);
        duel = StartRoutine(Moving());
    }

    // During a duel fingers can't take the riders, and the riders don't go to the menu strip.
    void SetDuel(bool on) {
        joust->Get<BoxCollider2D>()->SetEnabled(!on);
        for (auto& saddle : {leftHorseSocket, rightHorseSocket}) {
            auto rider = Rider(saddle);
            if (!rider) continue;
            rider->addToMenu = !on;
            rider->Draggable()->Physics()->DraggableCollider()->SetEnabled(!on);
            if (!on && rider->Visibility())
                rider->Visibility()->isVisibleStatus = KTEVisibility::VisibleStatus::Visible;
        }
    }

    Routine Moving() {
        SetDuel(true);
        RememberHomes();
        PlaySound(horseRun);
        co_await RideOut(0.5f);
        for (auto* burst : gameObject->AllOwn<ParticleSystem>()) burst->Play();
        StartRoutine(FadeOut(Random::Index(100) < 51 ? rightWinner : leftWinner));
        PlaySound(horseImpact);
        co_await RideHome(3);
        SetDuel(false);
    }

    Routine RideOut(float seconds) {
        return Over(seconds, [this](float part) { PutHorses(part); });
    }

    Routine RideHome(float seconds) {
        return Over(seconds, [this](float part) { PutHorses(1 - part); });
    }

    void PutHorses(float part) {  // 0: at home, 1: where they meet
        leftHorse->SetPosition(Lerp(endLeftGlobal, leftImpactPlace->Position(), part));
        rightHorse->SetPosition(Lerp(endRightGlobal, rightImpactPlace->Position(), part));
    }

    Routine FadeOut(Ref<SpriteRenderer> winner) {
        if (!winner) co_return;
        SetPictureShown(winner, true);
        co_await Over(5, [=](float part) { winner->SetAlpha(1 - part); });
        winner->SetEnabled(false);
        winner->SetAlpha(1);
    }

    RoutineHandle duel;
};
DESCRIBE(KTEJoust, horseWhining, horseRun, horseImpact, leftHorse, leftImpactPlace, leftHorseSocket, rightHorse,
         rightImpactPlace, rightHorseSocket, joust, endLeftGlobal, endRightGlobal, leftWinner, rightWinner);
METHODS(KTEJoust, NumbersOfArmory);

float KTEArmory::AngleAhead(const Component* rider, const KTSocketTag& hand) const {
    auto joust = pointsToRival ? rider->Above<KTEJoust>() : nullptr;
    if (!joust) return hand.rotate;
    return rider->transform->IsWithin(joust->leftHorse) ? leftHand.rotate : rightHand.rotate;
}

OPEN_ENUM(KTEArmory::ArmoryType)

}  // namespace
