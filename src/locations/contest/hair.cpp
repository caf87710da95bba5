#include "behaviours/characters/character.h"
#include "behaviours/food/water_filler.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/wearables/head_items.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"

// The hair salon.
namespace {

// A machine for haircuts. Its hood comes down over the person who sits below it. Then two buttons go through the
// haircuts of all people in town. Each haircut has a picture for children, and one for larger people.
class KTCBeautyContestHairChanger : public KTBehaviour {
    COMPONENT(KTCBeautyContestHairChanger, KTBehaviour)
    struct HairStyle {
        RECORD(HairStyle)
        Ref<KTECharacterController> character;  // the person in town with this haircut
        Ref<Sprite> hairFront, hairBack;
    };
    RComponent rMyTransform, rHairTemplate;  // the hood; the picture of the hair on it
    std::vector<HairStyle> hairStyles;
    RComponent rSittingSocket, rLeftButton, rRightButton, rDownButton;
    float moveDuration = 1;
    RComponent part;
    Ref<AudioClip> loop;

    void Start() override { hum = LoopSound(loop); }
    void WhenLoaded() override {
        Listen(rLeftButton.GetTarget<KTClickableObject>()->OnPointerDown, &Self::HandleButtonLeft);
        Listen(rRightButton.GetTarget<KTClickableObject>()->OnPointerDown, &Self::HandleButtonRight);
        Listen(rDownButton.GetTarget<KTClickableObject>()->OnPointerDown, &Self::HandleButtonDown);
        top = Hood()->LocalPosition();
        Preview()->SetEnabled(false);
    }

    void BeforeSave() override { Rise(0); }
    void RoomShown(bool shown) override {
        if (!shown) HandleAway();
    }

  private:
    Transform* Hood() const { return rMyTransform.target->transform; }
    Ref<SpriteRenderer> Preview() const { return rHairTemplate.GetTarget<SpriteRenderer>(); }
    KTECharacterController* Person() const {
        auto sitting = rSittingSocket.GetTarget<KTSocket>()->FirstChild();
        auto person = GetFrom<KTECharacterController>(sitting);
        return person && person->bodyType != CharacterBodyType::Baby ? person.get() : nullptr;
    }

    void HandleAway() {  // a person in the menu strip can't be below the hood
        if (isDown) Rise(0);
    }

    void HandleButtonDown() {
        if (isDown)
            Rise(moveDuration);
        else
            Sink();
    }
    void HandleButtonLeft() { Change(-1); }
    void HandleButtonRight() { Change(1); }

    void Sink() {
        auto* person = Person();
        if (!person) return;
        isDown = true;
        person->removeShampooPS();
        lock.CloseAll(person);
        personBelow = person;
        Listen(personBelow->OnBecameInvisible, &Self::HandleAway);
        FindStyles();
        Tween::MoveTo(Hood(), Along(Vector2(person->visualData.hairRenderer->transform->Position())), moveDuration)
            .Ease(Ease::InOutSine)
            .Then(this, &Self::Arrive);
        Effect(part.GetTarget<KTEInstantiateParticleSystem>()).Play();
        hum.Play();
    }

    void Arrive() {
        auto* person = Person();
        if (!person) {
            Rise(0);
            return;
        }
        auto wig = person->socketData.wig->Below<KTEWig>();
        if (!wig || !wig->actAsHairExtension) person->socketData.wig->DiscardAll();
        person->socketData.hat->DiscardAll();
        auto& hair = person->visualData.hairRenderer;
        auto worn = std::ranges::find(hairStyles, hair->GetSprite(), &HairStyle::hairFront);
        if (worn != hairStyles.end()) current = int(worn - hairStyles.begin());
        Preview()->SetColor(hair->GetColor());
        Preview()->SetEnabled(true);
        hasArrived = true;
        if (!hairStyles.empty()) ShowStyle(*person);
    }

    void Rise(float seconds) {
        isDown = hasArrived = false;
        if (personBelow) Unlisten(personBelow->OnBecameInvisible, &Self::HandleAway);
        personBelow = nullptr;
        Tween::Stop(Hood());
        Preview()->SetEnabled(false);
        Effect(part.GetTarget<KTEInstantiateParticleSystem>()).Stop();
        hum.Stop();
        if (seconds > 0)
            Tween::MoveTo(Hood(), Along(top), seconds).Local().Ease(Ease::InOutSine);
        else
            Hood()->SetLocalPosition(top);
        lock.Open();
    }

    void FindStyles() {
        for (auto* person : KTECharacterController::characters) {
            if (person->bodyType == CharacterBodyType::Baby || !person->visualData.hairRenderer) continue;
            auto front = person->visualData.hairSprite;
            bool isKnown = std::any_of(hairStyles.begin(), hairStyles.end(),
                                       [&](auto& style) { return style.hairFront == front; });
            auto back = person->visualData.hairRenderer2 ? person->visualData.hairRenderer2->GetSprite() : nullptr;
            if (front && !isKnown) hairStyles.push_back({person, front, back});
        }
    }

    void Change(int by) {  // to the next haircut for people of this size
        auto* person = Person();
        int styles = int(hairStyles.size());
        if (!hasArrived || !person || !styles) return;
        const bool isChild = person->bodyType == CharacterBodyType::Child;
        for (int tries = 0; tries < styles; ++tries) {
            current = (current + by + styles) % styles;
            if (hairStyles[size_t(current)].hairFront->name.ends_with("_child") == isChild) break;
        }
        ShowStyle(*person);
    }

    void ShowStyle(KTECharacterController& person) {
        auto& style = hairStyles[size_t(current)];
        auto& looks = person.visualData;
        Preview()->SetSprite(style.hairFront);
        looks.hairSprite = style.hairFront;
        looks.hairRenderer->SetSprite(style.hairFront);
        if (looks.hairRenderer2) looks.hairRenderer2->SetSprite(style.hairBack);
    }

    Ref<KTECharacterController> personBelow;  // the person below the hood
    bool isDown = false, hasArrived = false;
    int current = 0;
    Vector3 top;
    OwnSound hum;
    TouchLock lock;
};
DESCRIBE(KTCBeautyContestHairChanger::HairStyle, character, hairFront, hairBack);
DESCRIBE(KTCBeautyContestHairChanger, rMyTransform, rHairTemplate, hairStyles, rSittingSocket, rLeftButton,
         rRightButton, rDownButton, moveDuration, part, loop);

// A hair washer. While its water runs, it rinses the foam off the person who sits there.
class KTCBeautyContestHairWasher : public KTBehaviour {
    COMPONENT(KTCBeautyContestHairWasher, KTBehaviour)
    Ref<KTSocket> sittingSocket;
    float destroyDelay = 2;  // seconds

    void Start() override { Every(kLook, kLook, &Self::Wash); }

  private:
    static constexpr float kLook = 0.5f;
    void Wash() {
        auto sitting = sittingSocket->FirstChild();
        auto person = GetFrom<KTECharacterController>(sitting);
        bool isWashed = person && person->hasShampooPS() && Effect(Get<KTEInstantiateParticleSystem>()).IsPlaying();
        washed = isWashed ? washed + kLook : 0;
        if (washed >= destroyDelay) person->removeShampooPS();
    }

    float washed = 0;  // seconds
};
DESCRIBE(KTCBeautyContestHairWasher, sittingSocket, destroyDelay);

// A seat for pets. Each kind of pet has its own place on it.
class KTCBeautyContestPetsSocketPosition : public KTResponse {
    COMPONENT(KTCBeautyContestPetsSocketPosition, KTResponse)
    Vector3 dogPosition, catPosition, hamsterPosition, birdsPosition, lizardPosition, slothPosition, bunnyPosition;

    void WhenLoaded() override {
        if (auto pet = Socket()->FirstChild()) OnReceivedObject(nullptr, pet);
    }

    void OnReceivedObject(Object*, KTDraggableObject* thing) override {
        auto pet = thing->Get<KTEPetController>();
        if (!pet) return;
        const Vector3* places[] = {&dogPosition,    &catPosition,   &hamsterPosition, &birdsPosition,
                                   &lizardPosition, &slothPosition, &bunnyPosition};
        auto kind = size_t(pet->bodyType);
        if (kind < std::size(places)) pet->transform->SetLocalPosition(*places[kind]);
    }
};
DESCRIBE(KTCBeautyContestPetsSocketPosition, dogPosition, catPosition, hamsterPosition, birdsPosition, lizardPosition,
         slothPosition, bunnyPosition);

// ------------------------------------------------------------------------------------------------- the water dispenser

// The dispenser. Its buttons work only while a cup stands in it.
class KTCBeautyContestWaterFiller : public KTBehaviour {
    COMPONENT(KTCBeautyContestWaterFiller, KTBehaviour)
    RComponent rJuiceMachine, rCupSocket;

    void WhenLoaded() override {
        auto cups = rCupSocket.GetTarget<KTSocket>();
        if (!cups) return;
        Listen(cups->OnReceivedObject, &Self::Show);
        Listen(cups->OnRemovedObject, &Self::Show);
        Show();
    }

  private:
    void Show() {
        const bool hasCup = rCupSocket.GetTarget<KTSocket>()->Count();
        if (auto button = rJuiceMachine.GetTarget<Collider2D>()) button->SetEnabled(hasCup);
        buttonLock.Open();
        if (auto machine = Get<KTEWaterFiller>(); machine && !hasCup)
            for (auto& drink : machine->buttons) buttonLock.Close(drink.button.get());
    }

    TouchLock buttonLock;
};
DESCRIBE(KTCBeautyContestWaterFiller, rJuiceMachine, rCupSocket);

class KTCBeautyContestWaterFillerBubbles : public KTBehaviour {
    COMPONENT(KTCBeautyContestWaterFillerBubbles, KTBehaviour)
    Ref<KTEWaterFiller> waterFiller;

    void Start() override {
        Listen(waterFiller->OnStartFill, &Self::Bubble);
        Listen(waterFiller->OnStopFill, &Self::Rest);
    }

  private:
    void Bubble() { Below<ParticleSystem>()->Play(); }
    void Rest() { Below<ParticleSystem>()->Stop(); }
};
DESCRIBE(KTCBeautyContestWaterFillerBubbles, waterFiller)
.NotSaved();

class KTCBeautyContestFlipSpriteX : public KTBehaviour {
    COMPONENT(KTCBeautyContestFlipSpriteX, KTBehaviour)
    bool disabledFlipState = false;  // how the picture is flipped while no water runs
    RComponent rWaterFillerComponent, rSpriteToFlip;

    void WhenLoaded() override {
        auto filler = rWaterFillerComponent.GetTarget<KTEWaterFiller>();
        if (!filler) return;
        Listen(filler->OnStartParticle, &Self::Flip);
        Listen(filler->OnStopParticle, &Self::FlipBack);
    }

  private:
    void Flip() { SetFlipped(!disabledFlipState); }
    void FlipBack() { SetFlipped(disabledFlipState); }
    void SetFlipped(bool flipped) {
        if (auto picture = rSpriteToFlip.GetTarget<SpriteRenderer>()) picture->SetFlip(flipped, picture->FlipY());
    }
};
DESCRIBE(KTCBeautyContestFlipSpriteX, disabledFlipState, rWaterFillerComponent, rSpriteToFlip);

}  // namespace
