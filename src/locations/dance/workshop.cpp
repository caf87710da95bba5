#include "behaviours/characters/character.h"
#include "behaviours/play/trampoline.h"
#include "behaviours/things/standing.h"
#include "behaviours/toolkit/work.h"
#include "core/game/utilities.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"
#include "engine/math/random.h"

// The sewing machine, and small things of the dance school.
namespace {

// A sewing machine. With a reel of thread it sews a new decoration on the clothes in it: one of the children of their
// object "Decorations". A dress has such an object for each of its pictures.
class KTCFashionShowSewingMachine : public KTResponse {
    COMPONENT(KTCFashionShowSewingMachine, KTResponse)
    Ref<AudioClip> sound;
    Effect ps;
    Ref<Animator> anim;  // with the states "sewingMachine" and "Default"
    Ref<KTSocket> threadSocket;

    void WhenLoaded() override { Listen(threadSocket->OnReceivedObject, &Self::OnReceivedObject); }
    void OnReceivedObject(Object*, KTDraggableObject*) override {
        if (!KTSocket::isQuiet) Begin();  // after a restart the decoration is there already
    }

    void OnRemovedObject(Object*, KTDraggableObject*) override {
        sewing.Stop();
        Rest();
    }

  private:
    static constexpr float kSews = 1;  // seconds

    void Begin() {
        auto clothes = Socket()->FirstChild();
        auto thread = threadSocket->FirstChild();
        if (!clothes || !thread || thread->IsGrowingBack()) return;
        anim->Play("sewingMachine");
        ps.Play();
        PlaySoundHere(sound);
        sewing.Begin(this, kSews, &Self::AddDecorToHat);
        sewing.lock.CloseAll(clothes);
        sewing.lock.CloseAll(thread);
    }

    void Rest() {
        anim->Play("Default");
        ps.Stop();
    }

    void AddDecorToHat() {
        Rest();
        auto clothes = Socket()->FirstChild();
        if (!clothes) return;
        int chosen = -1;
        for (auto* each : clothes->gameObject->AllBelow<Transform>(Inactive::Include)) {
            if (each->GetName() != "Decorations") continue;
            if (chosen < 0) chosen = Another(each);
            ShowOnlyChild(each, chosen);
            if (each->Parent()->ChildCount() > 2) each->Parent()->Child(2)->gameObject->SetActive(true);  // its seam
        }
    }

    static int Another(const Transform* decorations) {
        int count = decorations->ChildCount();
        int worn = 0;
        while (worn < count && !decorations->Child(worn)->gameObject->ActiveSelf()) ++worn;
        return worn == count ? Random::Below(count) : (worn + 1 + Random::Below(count - 1)) % count;
    }

    Work sewing;
};
DESCRIBE(KTCFashionShowSewingMachine, sound, ps, anim, threadSocket);

// A phone charger. It sends "Open" to the phone's state machine when the phone is laid there, and "True" when the phone
// is taken away.
class KTCDanceSchoolIphoneCharger : public KTResponse {
    COMPONENT(KTCDanceSchoolIphoneCharger, KTResponse)
    void OnReceivedObject(Object*, KTDraggableObject* phone) override { phone->TellMachine("Open"); }
    void OnRemovedObject(Object*, KTDraggableObject* phone) override { phone->TellMachine("True"); }
};
DESCRIBE(KTCDanceSchoolIphoneCharger);

// A thing that changes to a random colour with every tap.
class KTCDanceSchoolColorChanger : public KTInteractive {
    COMPONENT(KTCDanceSchoolColorChanger, KTInteractive)
    Ref<SpriteRenderer> toBeColored;
    float coloringDuration = 1;  // seconds

    void Start() override {
        if (!toBeColored) toBeColored = Below<SpriteRenderer>();
    }

    void WhenLoaded() override {
        if (toBeColored->GetColor() == kWhite) Blend();  // it has no colour yet
    }

    void OnPointerDown(Object*, Vector2) override {
        LockFor(coloringDuration);
        Blend();
    }

  private:
    void Blend() {
        Color next{Random::Value(), Random::Value(), Random::Value(), 1};
        next = (next * (1 / std::max({next.r, next.g, next.b, 0.1f}))).WithAlpha(1);  // never dark
        Tween::Value(toBeColored, toBeColored->GetColor(), next, coloringDuration, [this](Color now) {
            toBeColored->SetColor(now);
        }).Ease(Ease::Linear);
    }
};
DESCRIBE(KTCDanceSchoolColorChanger, toBeColored, coloringDuration)
.NotSaved();

// A trampoline that can be carried away. People who jump on it get off first.
class KTCDanceSchoolTrampoline : public KTInteractive {
    COMPONENT(KTCDanceSchoolTrampoline, KTInteractive)
    Ref<GameObject> col;  // the cloth, with its KTCHomeJump

    void OnPointerDown(Object*, Vector2) override {
        CancelAfter(&Self::OpenWhenStanding);
        lock.Close(col->transform);
        if (auto jump = col->Get<KTCHomeJump>())
            for (auto jumpers = jump->items; auto& who : jumpers) jump->RemoveItem(who);
        for (auto* person : col->AllBelow<KTECharacterController>()) {
            KTUtilities::FreeTransform(person);
            person->Get<KTDraggableObject>()->BeginDrop();
        }
    }

    void OnPointerUp(Object*, Vector2) override { Every(0.1f, 0.1f, &Self::OpenWhenStanding); }

  private:
    void OpenWhenStanding() {
        if (!SettleIfStanding(Get<KTDraggableObject>())) return;
        CancelAfter(&Self::OpenWhenStanding);
        lock.Open();
    }

    TouchLock lock;
};
DESCRIBE(KTCDanceSchoolTrampoline, col);

}  // namespace
