#include "behaviours/sockets/switching_socket.h"
#include "behaviours/toolkit/names.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

// The stalls, tables and signs of the shops.
namespace {

// Takes only things with one of these names. If there are no names, it takes everything.
class KTCAirportFakeSocketTag : public KTResponse {
    COMPONENT(KTCAirportFakeSocketTag, KTResponse)
    List<std::string> names;

    bool Refuses(KTDraggableObject* thing) override { return !names.empty() && !NameContainsAny(thing, names); }
};
DESCRIBE_WITH_UNUSED(KTCAirportFakeSocketTag,
                     UNUSED_FIELD(std::string, Tooltip, "Make sure to only use lower case names in the 'names' array!"),
                     names);

// A stand that takes only magazines and books.
class KTCAirportMagazineSocket : public KTResponse {
    COMPONENT(KTCAirportMagazineSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override {
        auto picture = thing->Within<SpriteRenderer>();  // an atlas has the picture of a book
        bool isBook = HasNameOfBook(thing) || (picture && HasNameOfBook(picture->GetSprite()));
        return !isBook && !NameContains(thing, "magazine", Letters::AnyCase);
    }

  private:
    static bool HasNameOfBook(const Object* object) { return NameContains(object, "book", Letters::AnyCase); }
};
DESCRIBE(KTCAirportMagazineSocket);

// A stand that takes only glasses.
class KTCAirportGlassesSocket : public KTResponse {
    COMPONENT(KTCAirportGlassesSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return !NameContains(thing, "glasses", Letters::AnyCase); }
};
DESCRIBE(KTCAirportGlassesSocket);

// Things have another size while they are in this socket.
class KTCAirportScaleInSocket : public KTResponse {
    COMPONENT(KTCAirportScaleInSocket, KTResponse)
    Vector2 scale;
    bool beforeReceive = false;  // true: already on the way to the thing's place

    void OnBeforeReceivedObject(KTDraggableObject* thing) override {
        if (beforeReceive) thing->SetScale(scale);
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        if (!beforeReceive) thing->SetScale(scale);
    }

    void OnRemovedObject(KTDraggableObject* thing) override { thing->SetScale({1, 1}); }
};
DESCRIBE(KTCAirportScaleInSocket, scale, beforeReceive);

// The perfume table. The bottle on it gives its colour to the cloud that the pump blows.
class KTCAirportOnReceiveObject : public KTCHomeOnReceiveObject {
    COMPONENT(KTCAirportOnReceiveObject, KTCHomeOnReceiveObject)
};
DESCRIBE(KTCAirportOnReceiveObject);

// Only the newest thing of a spawner stays in its place. The older ones there fall down, and those in them.
class KTCAirportDiscardLast : public KTBehaviour {
    COMPONENT(KTCAirportDiscardLast, KTBehaviour)
    void WhenLoaded() override {
        if (auto spawner = Get<KTSpawnerBase>())
            Listen(spawner->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned);
        else
            LogInfo(Describe() + " spawner not found.");
    }

  private:
    void Spawner_OnDraggableSpawned(KTDraggableObject* newest) {
        auto place = newest->transform->Parent();
        if (!place) return;
        for (Ref<KTDraggableObject> thing : place->gameObject->AllWithin<KTDraggableObject>()) {
            if (!thing || thing->transform->IsWithin(newest->transform)) continue;
            if (auto socket = thing->CurrentSocketParent())
                socket->Discard(thing);
            else
                thing->BeginDrop();
        }
    }
};
DESCRIBE(KTCAirportDiscardLast);

WITHOUT_EFFECT(KTCAirportOnReceiveDiscardFromHands);

// The sign of a shop. After a tap the bag on this sign swings.
class KTCAirportSouvenirShopIcon : public KTInteractive {
    COMPONENT(KTCAirportSouvenirShopIcon, KTInteractive)
    float time = 0.3f;            // seconds for a quarter of a swing
    float rotate = 0;             // degrees
    Vector3 moveLeft, moveRight;  // the bag's places at the ends of the swing, within the sign
    Ref<GameObject> bag;

    void OnPointerDown(Vector2) override {
        if (bag && !swinging) Move();
    }

  private:
    void Move() {
        Vector2 middle = bag->transform->LocalPosition();
        float delay = 0;
        auto swingTo = [&](float angle, Vector2 place) {
            Tween::RotateTo(bag, angle, time).Delay(delay);
            swinging = Tween::MoveTo(bag, place, time).Local().Delay(delay);
            delay += time;
        };
        for (int swing = 0; swing < 2; ++swing) {
            swingTo(rotate, moveLeft);
            swingTo(0, middle);
            swingTo(-rotate, moveRight);
            swingTo(0, middle);
        }
    }

    Tween swinging;
};
DESCRIBE(KTCAirportSouvenirShopIcon, time, rotate, moveLeft, moveRight, bag).NotSaved();

// Shows and hides the lights of a room.
class KTCAiportLightSwitch : public KTInteractive {
    COMPONENT(KTCAiportLightSwitch, KTInteractive)
    Ref<Transform> lightSprites;

    void OnPointerDown(Vector2) override { Switch(); }
    void Switch() {
        if (lightSprites) lightSprites->gameObject->SetActive(!lightSprites->gameObject->ActiveSelf());
    }
};
DESCRIBE(KTCAiportLightSwitch, lightSprites).NotSaved().Ignores({"isOn"});
METHODS(KTCAiportLightSwitch, Switch);

// One more switch for the lights of a KTCAiportLightSwitch.
class KTCAirportIndividualSwitch : public KTInteractive {
    COMPONENT(KTCAirportIndividualSwitch, KTInteractive)
    Ref<KTCAiportLightSwitch> mainSwitch;
    void OnPointerDown(Vector2) override {
        if (mainSwitch) mainSwitch->Switch();
    }
};
DESCRIBE(KTCAirportIndividualSwitch, mainSwitch).NotSaved();

}  // namespace
