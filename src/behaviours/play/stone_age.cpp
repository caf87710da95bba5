#include "behaviours/characters/character.h"
#include "behaviours/fire/fire.h"
#include "behaviours/food/food_item.h"
#include "behaviours/sockets/socket_target.h"
#include "behaviours/toolkit/copies.h"
#include "behaviours/toolkit/set_shown.h"
#include "engine/object/unused_fields.h"

// How people lived long ago: they make a fire on a board, chop wood with an axe of their own, and roast a ham.
namespace {

// A board on which two things rubbed together light a fire.
class KTEMuseumMakeFire : public KTBehaviour {
    COMPONENT(KTEMuseumMakeFire, KTBehaviour)
    Ref<KTSocket> sock;
    int nrOfObjects = 2;
    bool isOn = false;
    bool hasBeenDestroyed = false;  // after loading, it is empty and without fire
    Ref<AudioClip> startingFireSound, intoSocketSound;
    SensitiveType socketTag;  // if it names both hands, the board also goes into a fire place without a fire
    Ref<KTEFire> fire;

    void Awake() override { Get<KTDraggableObject>()->socketIgnoreInterogations.Add(this, &Self::FireIsOn); }
    void Start() override {
        Listen(Get<KTDraggableObject>()->OnDestroyEvent, &Self::HandleDestroyed);
        if (sock) {
            Listen(sock->OnReceivedObject, &Self::HandleReceived);
            Listen(sock->OnRemovedObject, &Self::HandleRemoved);
        }
        if (hasBeenDestroyed)
            HandleDestroyed();
        else if (isOn && fire)
            fire->FireUp();
        if (isOn) After(0.5f, [this] { SetThingsTouchable(!isOn); });  // once they lie in their places again
    }

    void Empty() {
        isOn = hasBeenDestroyed = false;
        CancelAfter(&Self::StartingTheFire);
        SetThingsTouchable(true);
        if (sock) sock->DiscardAll();
    }

    // True for a socket that refuses the board: a fire place, while the board has no fire.
    bool FireIsOn(KTSocket* socket) {
        using enum KTTagsDefinitions::DefaultSocketTags;
        std::string bothHands = SensitiveType(CharLeftHand).name + " || " + SensitiveType(CharRightHand).name;
        bool isComplete = sock && sock->Count() == nrOfObjects;
        return socketTag.name != bothHands && socket->GetName() == "FirePlace_Socket" && !isComplete;
    }

  private:
    void HandleReceived() {
        if (sock->Count() != nrOfObjects) return;
        SetThingsTouchable(false);
        isOn = true;
        PlaySoundHere(intoSocketSound);
        After(1, &Self::StartingTheFire);
    }

    void HandleRemoved() { CancelAfter(&Self::StartingTheFire); }
    void HandleDestroyed() {  // it grows back as it was first
        Empty();
        if (!fire || !fire->transform->IsWithin(transform)) return;  // the fire is in a fire place
        fire->fireHealth = 0;
        fire->Extinguish();
    }

    void StartingTheFire() {
        PlaySoundHere(startingFireSound);
        if (fire) fire->FireUp();
    }

    void SetThingsTouchable(bool touchable) {
        if (!sock) return;
        for (auto& thing : sock->DraggablesList()) thing->Physics()->DraggableCollider()->SetEnabled(touchable);
    }
};
DESCRIBE(KTEMuseumMakeFire, sock, nrOfObjects, isOn, hasBeenDestroyed, startingFireSound, intoSocketSound, socketTag,
         fire);

// A fire place with a spit. Its fire comes from the board and burns for a while. The next fire must be lit on the board
// again. But a fire that content puts here burns on.
class KTECookHam : public KTBehaviour {
    COMPONENT(KTECookHam, KTBehaviour)
    Ref<KTSocket> firePlace, hamPlace;
    Ref<GameObject> plank;  // the board

    void Start() override {
        if (firePlace) Listen(firePlace->OnReceivedObject, &Self::FirePlaceReiceve);
        if (hamPlace) {
            Listen(hamPlace->OnReceivedObject, &Self::HamPlaceReiceve);
            Listen(hamPlace->OnRemovedObject, &Self::HamPlaceRemoved);
        }
        for (auto* burning : gameObject->AllWithin<KTEFire>())
            (burning->gameObject->HasOriginalParent() ? ownFire : fire) = burning;
        if (ownFire) Light(ownFire);
        if (fire) Burn();
    }

    bool IsBurning() const { return (fire && fire->fireHealth > 0) || (ownFire && ownFire->fireHealth > 0); }

  private:
    void FirePlaceReiceve(KTDraggableObject* received) {
        auto board = received->Get<KTEMuseumMakeFire>();
        if (!board) return;
        plank = received->gameObject;  // it may have been in another room when the town was saved
        fire = board->fire;
        fire->transform->SetParent(firePlace->transform);
        fire->SetLocalPosition({});
        board->Empty();
        received->DestroyMe();
        Burn();
    }

    void Light(KTEFire* burning) {
        burning->FireUp();
        if (auto flames = burning->Within<ParticleSystem>(); flames && firePlace) {
            for (auto* sorted : flames->gameObject->GetAll<Sorted>()) {
                sorted->SetSortingLayer("S_INTERACTIVE");
                sorted->SetSortingOrder(firePlace->SortingOrder());
            }
        }
        HamPlaceReiceve();
    }

    void Burn() {
        Light(fire);
        Postpone(15, &Self::KillFire);
    }

    void HamPlaceReiceve() {
        if (IsBurning() && hamPlace && hamPlace->FirstChild()) After(1.5f, &Self::CookHam);
    }

    void HamPlaceRemoved() { CancelAfter(&Self::CookHam); }
    void CookHam() {
        auto ham = hamPlace->Within<KTEFoodItem>();
        auto thing = hamPlace->FirstChild();
        if (thing && thing->IsGrowingBack())
            HamPlaceReiceve();
        else if (ham && !ham->isCooked)
            ham->CookFood(false);
    }

    void KillFire() {
        if (!fire) return;
        fire->StopFire(1);
        if (plank)
            fire->transform->SetParent(plank->Within<KTSprites>(Inactive::Include)->transform, KeepPlace::InParent);
        fire = nullptr;
    }

    Ref<KTEFire> fire;     // from the board; null while it isn't here
    Ref<KTEFire> ownFire;  // null: content has none here
};
DESCRIBE_WITH_UNUSED(KTECookHam, firePlace, hamPlace, UNUSED_FIELD(Ref<KTDraggableObject>, globalKTO), plank);
METHODS(KTECookHam, KillFire);

// A piece of wood. It is hidden in its log until the log is chopped. Then it can feed a burning fire.
class KTEChoppingWood : public KTInteractive {
    COMPONENT(KTEChoppingWood, KTInteractive)
    SensitiveType fireSocket;  // it burns in such a socket, if that has a KTESimpleSensitiveTargetLists
    bool burnsAnyway = false;  // also in such a socket without one
    bool hasBeenChoppped = false;
    RGameObject particle;  // shows that it burns

    void Start() override {
        if (!hasBeenChoppped) SetActive(false);
    }

    bool RefusesSocket(KTSocket* socket) override {
        auto fire = BurnsIn(socket) ? socket->Above<KTECookHam>() : nullptr;
        return fire && !fire->IsBurning();
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        if (!BurnsIn(socket)) return;
        if (auto sparks = GetWithin<ParticleSystem>(particle.Target())) sparks->Play();
        Draggable()->DestroyMe();
    }

  private:
    bool BurnsIn(const KTSocket* socket) const {
        return socket->HasTag(fireSocket) && (burnsAnyway || socket->Within<KTESimpleSensitiveTargetLists>());
    }
};
DESCRIBE(KTEChoppingWood, fireSocket, burnsAnyway, hasBeenChoppped, particle).ContentOnly({"burnsAnyway"});

// An axe that is put together from parts. When a finger holds the blade of the finished axe over a log, the axe chops
// the log into its pieces.
class KTEMakeAxe : public KTBehaviour {
    COMPONENT(KTEMakeAxe, KTBehaviour)
    Ref<Transform> targetPosition;  // the blade
    Ref<AudioClip> axeOneShot;
    int nrOfComponents = 0;
    Ref<KTSocket> sock;  // for the parts
    Ref<Sprite> axe;     // the look of the finished axe
    Ref<SpriteRenderer> axeSprite;
    bool axeHasBeenMade = false;
    bool hasBeenCalled = false;  // it is chopping
    bool logsGrowBack = false;   // a chopped log is back in its place later

    void Start() override {
        hasBeenCalled = false;
        if (sock) Listen(sock->OnReceivedObject, &Self::HandleReceive);  // content may begin with a finished axe
        auto thing = Get<KTDraggableObject>();
        Listen(thing->OnPointerHold, &Self::HoweringOver);
        Listen(thing->OnPointerUp, &Self::HandlePointerUp);
    }

  private:
    void HandleReceive(KTDraggableObject* part) {
        part->Physics()->DraggableCollider()->SetEnabled(false);
        if (sock->Count() < nrOfComponents) return;
        if (axeSprite) {
            if (axe) axeSprite->SetSprite(axe);
            SetPictureShown(axeSprite, true);
        }
        axeHasBeenMade = true;
        for (auto& usedPart : std::vector(sock->DraggablesList())) usedPart->SetActive(false);
    }

    void HoweringOver() {
        if (!axeHasBeenMade) return;
        auto log = LogUnderBlade();
        if (!log) {
            HandlePointerUp();
            if (!Above<KTSocket>()) SetLocalRotation(0);
        } else if (!hasBeenCalled) {
            hasBeenCalled = true;
            StartRoutine(ChoppingWood(log));
        }
    }

    void HandlePointerUp() {
        if (!hasBeenCalled) return;
        hasBeenCalled = false;
        StopAllRoutines();
        Blade()->SetLocalEuler({});
    }

    Ref<GameObject> LogUnderBlade() const {
        for (auto* touched : Physics2D::OverlapPointAll(targetPosition->Position(), LayerMask::Of("L_INTERACTIVE"))) {
            auto piece = touched->Within<KTEChoppingWood>(Inactive::Include);
            if (!piece || piece->hasBeenChoppped || touched->Above<KTECharacterController>()) continue;
            if (piece->transform->Parent()->Above<KTDraggableObject>() == touched->Get<KTDraggableObject>())
                return touched->gameObject;  // this log, not a thing that carries it
        }
        return nullptr;
    }

    Transform* Blade() const { return transform->Child(0); }
    Routine ChoppingWood(Ref<GameObject> log) {
        for (int swing = 0; swing < 3; ++swing) {
            for (float time = 0; time < 0.4f; co_await NextFrame()) {
                bool wasUp = time < 0.2f;
                time += Time::Delta();
                if (wasUp && time >= 0.2f) PlaySound(axeOneShot);
                Blade()->SetLocalEuler({0, 0, -90 * Clamp01(1 - std::abs(time / 0.2f - 1))});
            }
        }
        hasBeenCalled = false;
        if (!log) co_return;
        auto ground = log->transform->Parent();
        for (auto* piece : log->AllWithin<KTEChoppingWood>(Inactive::Include)) {
            auto wood = GiveCopy(piece->Draggable(), ground ? ground->Parent() : nullptr);
            Vector2 beforeNextLog(0, logsGrowBack ? -0.35f : 0);
            wood->SetWorldPosition(piece->WorldPosition() + beforeNextLog);
            wood->Get<KTEChoppingWood>()->hasBeenChoppped = true;
            wood->SetActive(true);
            wood->BeginDrop();
        }
        auto thing = log->Get<KTDraggableObject>();
        if (thing && logsGrowBack)
            thing->DestroyMe();
        else
            log->SetActive(false);
    }
};
DESCRIBE(KTEMakeAxe, targetPosition, axeOneShot, nrOfComponents, sock, axe, axeSprite, axeHasBeenMade, hasBeenCalled,
         logsGrowBack)
    .ContentOnly({"logsGrowBack"});

}  // namespace
