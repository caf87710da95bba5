/*
 * Drives two salon machines that work on whoever sits in their chair. The first lowers a hood: the
 * press starts a tween, its end takes off headwear and shows the haircut, and only then do the
 * side buttons change the hair. RaiseHood undoes all this from any stage, either with a tween or
 * at once. Because the chair can be emptied while the hood moves, each step asks Person() again
 * instead of keeping the pointer. The second machine works on its own and just counts washing time
 * frame by frame.
 */
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/wearables/head_items.h"
#include "core/basics/touch_lock.h"
#include "core/game/rooms.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"

// The machines of the hair salon.
namespace {

// A machine for haircuts. Its hood comes down over the person who sits below it. Then two buttons go through the
// haircuts of all people in town.
class KTCBeautyContestHairChanger : public KTBehaviour {
    COMPONENT(KTCBeautyContestHairChanger, KTBehaviour)
    struct HairStyle {
        RECORD(HairStyle)
        Ref<KTECharacterController> character;  // the person in town with this haircut
        // In entries that FindStyles adds, hairFront is set, but hairBack is null for a person
        // without a second hair renderer.
        Ref<Sprite> hairFront, hairBack;
    };
    RComponent rMyTransform, rHairTemplate;  // the hood; the picture of the hair on it
    List<HairStyle> hairStyles;
    RComponent rSittingSocket, rLeftButton, rRightButton, rDownButton;
    float moveDuration = 1;
    RComponent part;
    Ref<AudioClip> loop;
    std::string childrensEnding;  // of the names of pictures for children; "": all people get all pictures
    bool givesBackHair = false;   // false: people have hair behind their heads only with haircuts of their own

    void Start() override { hum = LoopSound(loop); }
    void WhenLoaded() override {
        ListenTo(rLeftButton, &Self::HandleButtonLeft);
        ListenTo(rRightButton, &Self::HandleButtonRight);
        ListenTo(rDownButton, &Self::HandleButtonDown);
        if (auto& cameras = KTCameraManager::Instance()) Listen(cameras->onRoomChanged, &Self::HandleRoomChanged);
        if (auto chair = rSittingSocket.GetTarget<KTSocket>()) Listen(chair->OnGuestHidden, &Self::HandleAway);
        // Taken before the hood first moves. It is a local position, so the way up is a local
        // tween, while the way down aims at the world position of the hair.
        if (Hood()) top = Hood()->LocalPosition();
        ShowPreview(false);
    }

    // With 0 seconds the hood is back at its top within this call, and the lock is open again, so
    // no half-finished descent is left.
    void WhenPaused() override { RaiseHood(0); }

  private:
    void ListenTo(const RComponent& button, void (Self::*handler)()) {
        if (auto clickable = button.GetTarget<KTClickableObject>()) Listen(clickable->OnPointerDown, handler);
    }

    Ref<Transform> Hood() const { return rMyTransform.GetTarget<Transform>(); }
    Ref<SpriteRenderer> Preview() const { return rHairTemplate.GetTarget<SpriteRenderer>(); }
    void ShowPreview(bool on) {
        if (auto picture = Preview()) SetPictureShown(picture->gameObject, on);
    }

    // Gives null for an empty chair, a thing that is no character, a baby or a person without a
    // hair renderer. Callers therefore use hairRenderer without a test of their own.
    KTECharacterController* Person() const {
        auto chair = rSittingSocket.GetTarget<KTSocket>();
        auto sitting = chair ? chair->FirstChild() : nullptr;
        auto person = GetFrom<KTECharacterController>(sitting);
        bool hasHair = person && person->bodyType != CharacterBodyType::Baby && person->visualData.hairRenderer;
        return hasHair ? person.get() : nullptr;
    }

    void HandleRoomChanged(RoomInformations* room) {  // a salon may have several rooms
        auto* next = room ? room->room.get() : nullptr;
        if (next != Above<KTRoom>() && !NameContains(next, "salon", Letters::AnyCase)) HandleAway();
    }

    void HandleAway() {  // a person in the menu strip can't be below the hood
        // isDown is set when the descent begins, so this also turns back a hood that is still on
        // its way.
        if (isDown) RaiseHood(0);
    }

    void HandleButtonDown() {
        if (hoodMotion) return;
        if (isDown)
            RaiseHood(moveDuration);
        else
            LowerHood();
    }

    void HandleButtonLeft() { ChangeHaircut(-1); }
    void HandleButtonRight() { ChangeHaircut(1); }

    // The lock closed here stays closed until HandleRaised. The haircuts are collected before
    // ShowStyle can change the sitter's hair, so the one they came with can get into the list.
    void LowerHood() {
        auto* person = Person();
        if (!person || !Hood()) return;
        isDown = true;
        person->removeShampooPS();
        lock.CloseAll(person);
        FindStyles();
        Vector2 hair = person->visualData.hairRenderer->transform->Position();
        hoodMotion = Tween::MoveTo(Hood(), TweenGoal(hair), moveDuration).Ease(Ease::InOutSine);
        hoodMotion.Then(this, &Self::HandleArrived);
        Effect(part.GetTarget<KTEInstantiateParticleSystem>()).Play();
        hum.Play();
    }

    void HandleArrived() {
        auto* person = Person();
        if (!person) {
            RaiseHood(0);
            return;
        }
        auto& worn = person->socketData;
        auto wig = GetWithin<KTEWig>(worn.wig);
        // A wig that acts as a hair extension stays on; anything else in that place would cover
        // the new haircut.
        if (worn.wig && (!wig || !wig->actAsHairExtension)) worn.wig->DiscardAll();
        if (worn.hat) worn.hat->DiscardAll();
        auto& hair = person->visualData.hairRenderer;
        // Must come before ShowStyle, which puts hairStyles[current] on the person: current may
        // still point to the haircut of the last visitor.
        FindWornStyle(*person);
        if (auto picture = Preview()) picture->SetColor(hair->GetColor());
        ShowPreview(true);
        hasArrived = true;
        if (!hairStyles.empty()) ShowStyle(*person);
    }

    void RaiseHood(float seconds) {
        isDown = hasArrived = false;
        ShowPreview(false);
        Effect(part.GetTarget<KTEInstantiateParticleSystem>()).Stop();
        hum.Stop();
        hoodMotion.Stop();
        if (Hood() && seconds > 0) {
            hoodMotion = Tween::MoveTo(Hood(), TweenGoal(top), seconds).Local().Ease(Ease::InOutSine);
            hoodMotion.Then(this, &Self::HandleRaised);
            return;
        }
        if (Hood()) Hood()->SetLocalPosition(top);
        HandleRaised();
    }

    void HandleRaised() {
        // Comes before the test for a person, so the lock also opens when the chair is empty by
        // now.
        lock.Open();
        auto* person = Person();
        if (!person) return;
        person->Draggable()->Physics()->DraggableCollider()->SetEnabled(true);  // content may have switched these off
        for (auto& place : {person->socketData.wig, person->socketData.hat})
            if (place) place->SetEnabled(true);
    }

    void FindStyles() {
        if (hasFoundStyles && !givesBackHair) return;  // only once: hair that was cut here isn't added
        hasFoundStyles = true;
        for (auto* person : KTECharacterController::characters) {
            if (person->bodyType == CharacterBodyType::Baby || !person->visualData.hairRenderer) continue;
            auto front = person->visualData.hairSprite;
            auto back = person->visualData.hairRenderer2 ? person->visualData.hairRenderer2->GetSprite() : nullptr;
            // If two people share a front picture, givesBackHair makes them one entry. Otherwise
            // each gets an entry, because ShowStyle gives the back hair only to the entry's own
            // character.
            bool isKnown = std::ranges::any_of(hairStyles, [&](auto& style) {
                bool isSame = givesBackHair || (style.character == person && style.hairBack == back);
                return isSame && style.hairFront == front;
            });
            if (front && !isKnown) hairStyles.push_back({person, front, back});
        }
    }

    // The last match wins, and the second pass overrules the first. If entries 1 and 4 show the
    // worn picture and the person owns 1, the first pass ends at 4 and the second sets 1. Without
    // a match current keeps its value.
    void FindWornStyle(const KTECharacterController& person) {  // rather the person's own one
        auto worn = person.visualData.hairRenderer->GetSprite();
        for (bool own : {false, true})
            for (size_t i = 0; i < hairStyles.size(); ++i)
                if (hairStyles[i].hairFront == worn && (!own || hairStyles[i].character == &person)) current = int(i);
    }

    // The ending divides the pictures both ways: children get only those with it, everybody else
    // only those without it.
    bool Suits(const HairStyle& style, const KTECharacterController& person) const {
        bool isChild = person.bodyType == CharacterBodyType::Child;
        return childrensEnding.empty() || style.hairFront->name.ends_with(childrensEnding) == isChild;
    }

    void ChangeHaircut(int by) {
        auto* person = Person();
        int styles = int(hairStyles.size());
        if (!hasArrived || !person || !styles) return;
        // With 5 styles, a left press at 0 goes on to 4. If none suits, 5 steps lead back to the
        // start, and the same haircut is shown again.
        for (int tries = 0; tries < styles; ++tries) {
            current = Wrap(current + by, styles);
            if (Suits(hairStyles[current], *person)) break;
        }
        ShowStyle(*person);
    }

    void ShowStyle(KTECharacterController& person) {
        auto& style = hairStyles[current];
        auto& looks = person.visualData;
        if (auto picture = Preview()) picture->SetSprite(style.hairFront);
        // FindStyles reads hairSprite and FindWornStyle reads the renderer, so both must get the
        // same picture.
        looks.hairSprite = style.hairFront;
        looks.hairRenderer->SetSprite(style.hairFront);
        bool hasBack = givesBackHair || style.character == &person;
        if (looks.hairRenderer2) looks.hairRenderer2->SetSprite(hasBack ? style.hairBack : nullptr);
    }

    bool isDown = false, hasArrived = false, hasFoundStyles = false;
    Tween hoodMotion;
    int current = 0;
    Vector3 top;
    OwnSound hum;
    TouchLock lock;
};
DESCRIBE(KTCBeautyContestHairChanger::HairStyle, character, hairFront, hairBack);
DESCRIBE(KTCBeautyContestHairChanger, rMyTransform, rHairTemplate, hairStyles, rSittingSocket, rLeftButton,
         rRightButton, rDownButton, moveDuration, part, loop, childrensEnding, givesBackHair)
    .ContentOnly({"childrensEnding", "givesBackHair"});

// A hair washer. While its water runs, it rinses the foam off the person who sits there.
class KTCBeautyContestHairWasher : public KTBehaviour {
    COMPONENT(KTCBeautyContestHairWasher, KTBehaviour)
    Ref<KTSocket> sittingSocket;
    float destroyDelay = 2;  // seconds

    void Update() override {
        auto sitting = sittingSocket ? sittingSocket->FirstChild() : nullptr;
        auto person = GetFrom<KTECharacterController>(sitting);
        bool isWashed = person && person->hasShampooPS() && Effect(Get<KTEInstantiateParticleSystem>()).IsPlaying();
        // Only washing without a break counts. With a delay of 2, somebody rinsed for 1.5 seconds
        // starts again from 0 if the water stops or they leave the chair for one frame.
        washedSeconds = isWashed ? washedSeconds + Time::Delta() : 0;
        if (isWashed && washedSeconds >= destroyDelay) person->removeShampooPS();
    }

  private:
    float washedSeconds = 0;
};
DESCRIBE(KTCBeautyContestHairWasher, sittingSocket, destroyDelay);

}  // namespace
