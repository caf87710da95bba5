#include "behaviours/animation/frame_animation.h"
#include "behaviours/bathroom/sink.h"
#include "behaviours/characters/character.h"
#include "behaviours/food/food_item.h"
#include "behaviours/machines/hob.h"
#include "behaviours/machines/oven.h"
#include "behaviours/toolkit/settle.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/object/kept.h"

// The kitchen and the bathroom.
namespace {

// A stove that a tap lights and puts out.
class KTCGrandparentsStove : public Hob {
    COMPONENT(KTCGrandparentsStove, Hob)
    Ref<KTSocket> stoveSocket;
    Ref<AudioClip> turnOnStoveSound, teapotWhistle;
    Ref<GameObject> onSprite;
    bool isOn = false;

    void Start() override {
        whistle = LoopSound(teapotWhistle);
        UseRing(stoveSocket);
        onSprite->SetActive(isOn);
    }

    void OnPointerDown(Object*, Vector2) override {
        isOn = !isOn;
        PlaySoundHere(turnOnStoveSound);
        onSprite->SetActive(isOn);
        SetBurning(isOn);
    }

  private:
    bool IsBurning() const override { return isOn; }
    void SetSteaming(KTDraggableObject* teapot, bool on) override {
        CancelAfter(&Self::Boil);
        if (on) {
            After(0, &Self::Boil);
            return;
        }
        Super::SetSteaming(teapot, false);
        whistle.Stop();
    }

    void Boil() {
        auto teapot = stoveSocket->FirstChild();
        if (teapot->IsGrowingBack()) {
            After(0.5f, &Self::Boil);
            return;
        }
        Super::SetSteaming(teapot, true);
        whistle.Play();
    }

    OwnSound whistle;
};
DESCRIBE(KTCGrandparentsStove, cookDelay, stoveSocket, turnOnStoveSound, teapotWhistle, onSprite, isOn);

// An oven. It bakes raw food as soon as its door is shut, and stops when the door is opened.
class KTCGrandparentsOven : public Oven {
    COMPONENT(KTCGrandparentsOven, Oven)
    RGameObject RDoor;
    Ref<AudioClip> loopSound, doneSound;
    Ref<SpriteRenderer> indicator;
    Ref<GameObject> heatPipes;
    Ref<Sprite> onSprite, offSprite;
    Ref<KTSocket> socket;
    float cookingSpeed = 6;  // seconds

    void Start() override {
        cooking.signs = {.seen = heatPipes, .sound = LoopSound(loopSound)};
        UsePlace(socket, RDoor.Target()->Get<KTEClickObjectAnimation>());
        Listen(RDoor.Target()->Get<KTClickableObject>()->OnPointerDown, &Self::Interrupt);
    }

  private:
    void HandleShut() override {
        auto food = socket->gameObject->AllBelow<KTEFoodItem>();
        bool isRaw = std::any_of(food.begin(), food.end(), [](auto* item) { return !item->isCooked; });
        if (!isRaw || !Cook(cookingSpeed)) return;
        cooking.lock.Open();
        indicator->SetSprite(onSprite);
    }

    void Interrupt() {
        cooking.Stop();
        indicator->SetSprite(offSprite);
    }

    void HandleCooked() override {
        Super::HandleCooked();
        indicator->SetSprite(offSprite);
        PlaySoundHere(doneSound);
    }
};
DESCRIBE_WITH_KEPT(KTCGrandparentsOven, RDoor, loopSound, doneSound, indicator, heatPipes, onSprite, offSprite, socket,
                   cookingSpeed, KEPT(bool, open));

// A toaster. A slice of bread goes down in it, and comes up again as toast.
class KTCGrandparentsToaster : public KTBehaviour {
    COMPONENT(KTCGrandparentsToaster, KTBehaviour)
    RGameObject lever;
    Ref<AudioClip> startSound, endSound;

    void WhenLoaded() override {  // listens only now: a slice that was saved in it is toasted already
        slot = Below<KTSocket>();
        Listen(slot->OnReceivedObject, &Self::HandleReceived);
        if (lever.IsAssigned()) leverUp = lever.Target()->transform->LocalPosition().y;
    }

    void BeforeSave() override {  // the saved lever and slice are up
        if (lever.IsAssigned()) Settle(lever.Target(), OnlyY(leverUp));
        if (wasDown) Settle(slot->FirstChild(), OnlyY(sliceUp));
    }

  private:
    static constexpr float kDepth = 0.3f, kTravel = 0.1f, kToasting = 2.5f;

    void HandleReceived(Object*, KTDraggableObject* slice) {
        PlaySoundHere(startSound);
        toasting.Begin(this, kToasting, &Self::HandleToasted);
        toasting.lock.CloseAll(slice);
        sliceUp = slice->LocalPosition().y;
        wasDown = true;
        Tween::MoveTo(slice, OnlyY(sliceUp - kDepth), 0.3f).Local().Ease(Ease::Linear);
        if (lever.IsAssigned())
            Tween::MoveTo(lever.Target(), OnlyY(leverUp - kTravel), 0.2f).Local().Ease(Ease::Linear);
    }

    void HandleToasted() {
        PlaySoundHere(endSound);
        if (lever.IsAssigned()) Tween::MoveTo(lever.Target(), OnlyY(leverUp), 0.1f).Local().Ease(Ease::Linear);
        auto slice = slot->FirstChild();
        if (!slice) return;
        if (auto food = slice->Get<KTEFoodItem>()) food->CookFood();
        Tween::MoveTo(slice, OnlyY(sliceUp), 0.15f).Local().Ease(Ease::Linear);
    }

    float leverUp = 0, sliceUp = 0;  // heights of the lever and the slice at rest
    bool wasDown = false;            // whether sliceUp is set
    Ref<KTSocket> slot;
    Work toasting;
};
DESCRIBE(KTCGrandparentsToaster, lever, startSound, endSound);

// The place where a toy duck swims, while there is water in one of the tubs.
class KTEDuckSwimmingArea : public KTBehaviour {
    COMPONENT(KTEDuckSwimmingArea, KTBehaviour)
    std::vector<RComponent> bathtub;

    void WhenLoaded() override {
        bool isFull = false;
        for (auto& tub : bathtub) {
            if (auto water = tub.GetTarget<KTEGrandparentsSinkController>()) {
                Listen(water->onFull, &Self::HandleFull);
                Listen(water->onEmptyingTub, &Self::HandleEmptyingTub);
                isFull |= water->scaleThis && water->scaleThis->LocalScale().y >= 1;  // the tub was saved full
            }
        }
        Get<KTSocket>()->SetCollider(isFull || Get<KTSocket>()->Count() > 0);
    }

  private:
    void HandleFull() { Get<KTSocket>()->SetCollider(true); }
    void HandleEmptyingTub() {
        Get<KTSocket>()->DiscardAll();
        Get<KTSocket>()->SetCollider(false);
    }
};
DESCRIBE(KTEDuckSwimmingArea, bathtub)
.NotSaved();

// A scale. Its needle jumps to the weight of the person on it.
class KTCBathroomScale : public KTResponse {
    COMPONENT(KTCBathroomScale, KTResponse)
    RComponent rRotateThis;
    // The weight comes from the identifier, so that everybody keeps the same weight, also after a restart.
    void OnReceivedObject(Object*, KTDraggableObject* who) override {
        Turn(std::abs(who->IdentifierID()) % 8 * 10 - 25);
    }

    void OnRemovedObject(Object*, KTDraggableObject*) override { Turn(0); }

  private:
    void Turn(float angle) {
        if (rRotateThis.IsAssigned()) Tween::RotateTo(rRotateThis.target, angle, 0.4f).Local().Ease(Ease::OutBack);
    }
};
DESCRIBE(KTCBathroomScale, rRotateThis);

// A toilet. While its lid is open it takes a person, trash or a brush, but only one of these at a time.
class KTCGrandparentsToilet : public KTInteractive {
    COMPONENT(KTCGrandparentsToilet, KTInteractive)
    RComponent rSittingSocket, rTrashSocket, rBrushSocket;
    std::string brushAnimation;

    void WhenLoaded() override {
        lid = Below<KTEClickObjectAnimation>();
        Listen(lid->onStartAnimReached, &Self::Show);
        Listen(lid->onEndAnimReached, &Self::Show);
        for (auto* place : {&rSittingSocket, &rTrashSocket, &rBrushSocket}) {
            auto socket = place->GetTarget<KTSocket>();
            Listen(socket->OnReceivedObject, &Self::HandleReceived);
            Listen(socket->OnRemovedObject, &Self::Show);
        }
        rTrashSocket.GetTarget<KTSocket>()->draggableIgnoreInterogations.Add(this, &Self::IgnoreFigures);
        Show();
    }

  private:
    bool IgnoreFigures(KTDraggableObject* guest, Vector2) { return bool(guest->Get<Figure>()); }  // they sit down
    void HandleReceived(Object* sender, KTDraggableObject*) {
        auto brushes = rBrushSocket.GetTarget<KTSocket>();
        auto animator = brushes->Get<Animator>();
        if (sender == brushes && animator) animator->Play(brushAnimation);
        Show();
    }

    void Show() {
        bool isOpen = lid->objects.back()->ActiveSelf();
        Ref<KTSocket> sockets[] = {rSittingSocket.GetTarget<KTSocket>(), rTrashSocket.GetTarget<KTSocket>(),
                                   rBrushSocket.GetTarget<KTSocket>()};
        bool isUsed = sockets[0]->Count() || sockets[2]->Count();
        for (auto& socket : sockets) {
            if (!isOpen && socket->Count()) socket->DiscardAll();
            socket->SetCollider(isOpen && (!isUsed || socket->Count()));
        }
    }

    Ref<KTEClickObjectAnimation> lid;
};
DESCRIBE(KTCGrandparentsToilet, rSittingSocket, rTrashSocket, rBrushSocket, brushAnimation)
.NotSaved();

// The lid of a toilet. A tap opens and closes it while nobody sits there.
class KTCGrandparentsToiletCap : public KTInteractive {
    COMPONENT(KTCGrandparentsToiletCap, KTInteractive)
    Ref<KTSocket> sittingSocket;
    std::string open, close;  // the animator's states
    Ref<AudioClip> openSound, closeSound;

    void Start() override {  // the saved picture tells whether the lid was left open
        if (transform->ChildCount() == 0 || transform->Child(0)->LocalScale().y < 0.9f) return;
        isOpen = true;
        Get<Animator>()->Play(open);
    }

    void OnPointerDown(Object*, Vector2) override {
        if (sittingSocket->Count()) return;
        isOpen = !isOpen;
        Get<Animator>()->Play(isOpen ? open : close);
        PlaySound(isOpen ? openSound : closeSound);
    }

  private:
    bool isOpen = false;
};
DESCRIBE(KTCGrandparentsToiletCap, sittingSocket, open, close, openSound, closeSound)
.NotSaved();

}  // namespace
