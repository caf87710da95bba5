#include "behaviours/toolkit/copies.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"
#include "ui/gifts.h"

// Machines that dress toy bears. A bear's first picture is the bear itself; each other picture is a piece of clothing.
namespace {

// A machine with two arrows that change a bear's clothes. If it also has an OK button, a bear that is taken out without
// a tap on OK gets its old clothes back.
class KTCMallBearMachine : public KTBehaviour {
    COMPONENT(KTCMallBearMachine, KTBehaviour)
    struct Set {
        RECORD(Set)
        RGameObject image;  // on the machine
        Ref<Sprite> cloth;  // on the bear
    };
    RComponent rLeft, rRight, rOk;
    Ref<KTSocket> socket;
    Effect ips;
    Ref<AudioClip> sound;
    int index = 0;
    Ref<Sprite> originalCloth, currentCloth;
    List<Set> set;
    RComponent dummy;  // a figure that is shown while no bear is there

    void WhenLoaded() override {
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        Listen(socket->OnRemovedObject, &Self::HandleRemoved);
        if (auto arrow = rLeft.GetTarget<KTClickableObject>()) Listen(arrow->OnPointerDown, &Self::HandleLeftArrow);
        if (auto arrow = rRight.GetTarget<KTClickableObject>()) Listen(arrow->OnPointerDown, &Self::HandleRightArrow);
        if (auto ok = rOk.GetTarget<KTClickableObject>()) Listen(ok->OnPointerDown, &Self::HandleOk);
        auto bear = socket->FirstChild();
        bool isKnown = originalCloth || currentCloth;  // it goes on trying on clothes
        if (bear && !isKnown)
            HandleReceived(bear);
        else
            ShowImage();
    }

  private:
    bool IsClothing(const Ref<Sprite>& look) const {
        return look && std::ranges::any_of(set, [&](auto& piece) { return piece.cloth == look; });
    }

    void Dress(KTDraggableObject* bear, const Ref<Sprite>& cloth) const {
        for (auto* part : bear->gameObject->AllWithin<SpriteRenderer>(Inactive::Include))
            if (IsClothing(part->GetSprite())) SetPictureShown(part->gameObject, part->GetSprite() == cloth);
    }

    void ShowImage() {
        bool isFull = socket->Count() > 0;
        for (size_t i = 0; i < set.size(); ++i) SetShown(set[i].image, isFull && int(i) == index);
        if (auto figure = dummy.GetTarget<SpriteRenderer>()) SetPictureShown(figure->gameObject, !isFull);
    }

    void HandleReceived(KTDraggableObject* bear) {
        originalCloth = nullptr;
        for (auto* part : bear->gameObject->AllWithin<SpriteRenderer>())
            if (!originalCloth && part->Enabled() && IsClothing(part->GetSprite())) originalCloth = part->GetSprite();
        for (size_t i = set.size(); i-- > 0;)
            if (set[i].cloth == originalCloth) index = int(i);
        currentCloth = originalCloth;
        if (originalCloth) Dress(bear, originalCloth);  // only one piece at a time
        ShowImage();
    }

    void HandleRemoved(KTDraggableObject* bear) {
        if (rOk.IsAssigned()) Dress(bear, originalCloth);
        originalCloth = currentCloth = nullptr;
        ShowImage();
    }

    void HandleLeftArrow() { ChangeClothes(-1); }
    void HandleRightArrow() { ChangeClothes(1); }
    void ChangeClothes(int by) {
        auto bear = socket->FirstChild();
        int count = int(set.size());
        if (!bear || count == 0) return;
        index = Wrap(index + by, count);
        currentCloth = set[index].cloth;
        Dress(bear, currentCloth);
        ShowImage();
        if (!rOk.IsAssigned()) Cheer();
    }

    void HandleOk() {
        if (socket->Count() == 0) return;
        originalCloth = currentCloth;
        Cheer();
    }

    void Cheer() {
        ips.Play();
        PlaySound(sound);
    }
};
DESCRIBE(KTCMallBearMachine::Set, image, cloth);
DESCRIBE(KTCMallBearMachine, rLeft, rRight, rOk, socket, ips, sound, index, originalCloth, currentCloth, set, dummy);

// A costume for bears.
struct Costume {
    RECORD(Costume)
    Ref<Sprite> costumeSprite;  // also the picture of the gift that unlocks it
    bool _isUnlocked = false;
};
DESCRIBE(Costume, costumeSprite, _isUnlocked);

// A machine with arrows that change a bear's costume. The last four costumes must be won as gifts first, and then stay.
class KTCMallBearMachineFixed : public KTBehaviour {
    COMPONENT(KTCMallBearMachineFixed, KTBehaviour)
    List<Costume> costumes;      // the first one means no costume
    RGameObject rScreensParent;  // has a picture for each costume
    RComponent rLeftButton, rRightButton;
    Ref<KTSocket> socket;
    Effect psInst;
    Ref<AudioClip> sound;

    void WhenLoaded() override {
        constexpr size_t kGifts = 4;
        for (size_t i = 0; i + kGifts < costumes.size(); ++i) costumes[i]._isUnlocked = true;
        if (!socket) return;
        if (auto arrow = rLeftButton.GetTarget<KTClickableObject>())
            Listen(arrow->OnPointerDown, &Self::HandleButtonLeft);
        if (auto arrow = rRightButton.GetTarget<KTClickableObject>())
            Listen(arrow->OnPointerDown, &Self::HandleButtonRight);
        Listen(socket->OnReceivedObject, &Self::ShowScreen);
        Listen(socket->OnRemovedObject, &Self::ShowScreen);
        ShowScreen();
    }

    void Unlock(const Ref<Sprite>& shown) {
        for (auto& costume : costumes)
            if (costume.costumeSprite && costume.costumeSprite == shown) costume._isUnlocked = true;
    }

  private:
    static int GetCurrentCostumeIndex(KTDraggableObject* bear) {
        auto* looks = bear->Sprites()->transform;
        for (int i = 1; i < looks->ChildCount(); ++i)
            if (looks->Child(i)->gameObject->ActiveSelf()) return i;
        return 0;
    }

    void ShowScreen() {
        auto bear = socket->FirstChild();
        if (rScreensParent.IsAssigned())
            ShowOnlyChild(rScreensParent.Target()->transform, bear ? GetCurrentCostumeIndex(bear) : 0);
    }

    static void PutOn(KTDraggableObject* bear, int costume) {
        auto* looks = bear->Sprites()->transform;
        for (int i = 1; i < looks->ChildCount(); ++i) looks->Child(i)->gameObject->SetActive(i == costume);
    }

    void HandleButtonLeft() { SwitchCostume(-1); }
    void HandleButtonRight() { SwitchCostume(1); }
    void SwitchCostume(int by) {
        auto bear = socket->FirstChild();
        int count = int(costumes.size());
        if (!bear || count == 0) return;
        int nextCostume = GetCurrentCostumeIndex(bear);
        for (int tries = 0; tries < count; ++tries) {
            nextCostume = Wrap(nextCostume + by, count);
            if (costumes[nextCostume]._isUnlocked) break;
        }
        PutOn(bear, nextCostume);
        ShowScreen();
        psInst.Play();
        PlaySound(sound);
    }
};
DESCRIBE(KTCMallBearMachineFixed, costumes, rScreensParent, rLeftButton, rRightButton, socket, psInst, sound);

// A gift that unlocks a costume. When it is won, it appears at the machine, blinks a few times and disappears.
class KTCMallGiftCostume : public KTBehaviour {
    COMPONENT(KTCMallGiftCostume, KTBehaviour)
    Ref<Transform> parent;  // where the gift appears
    Ref<KTCMallBearMachineFixed> machine;
    RGameObject image;  // a copy of this is shown beside the gift
    RoomInformations room;
    float location = 0;  // of the camera, in this room
    bool vibrate = true, vibrateImage = true;
    Vector2 vibrateImageLocalPosition;

    void Awake() override {  // two fingers win a gift in the frame in which it wakes up
        auto gift = Get<KTGiftItem>();
        if (!gift) return;
        Listen(gift->onGiftAllocated, &Self::GiftAllocated);
        burst = gift->particleSystemPrefab;
    }

  private:
    void GiftAllocated() {
        gameObject->hideFlags |= GameObject::DontSave;
        auto shown = Within<SpriteRenderer>();
        if (machine && shown) machine->Unlock(shown->GetSprite());
        if (parent) SetWorldPosition(parent->Position());
        Gifts::SetSortingLayer(gameObject, SpriteLayer::S_DRAGGABLE);  // in front of the machine
        if (!room.RoomName.empty()) KTCameraManager::Instance()->GoToRoom(room, location);
        Gifts::PlayEffect(burst, WorldPosition3(), 4);
        if (!vibrate) {
            Destroy(gameObject);
            return;
        }
        if (vibrateImage && image.IsAssigned()) {
            auto* copy = Instantiate(image.Target(), transform);
            copy->transform->SetLocalPosition(Vector3(vibrateImageLocalPosition, 0));
            copy->SetActive(true);
        }
        StartRoutine(Blink());
    }

    Routine Blink() {
        auto looks = gameObject->AllWithin<SpriteRenderer>();
        List<Ref<SpriteRenderer>> parts(looks.begin(), looks.end());
        for (int blink = 0; blink < 8; ++blink) {
            for (auto& part : parts)
                if (part) part->SetEnabled(blink % 2);
            co_await Seconds(0.5f);
        }
        Destroy(gameObject);
    }

    Ref<GameObject> burst;
};
DESCRIBE(KTCMallGiftCostume, parent, machine, image, room, location, vibrate, vibrateImage, vibrateImageLocalPosition);

// A bear, and the picture that marks its place.
struct BearsAndPreviews {
    RECORD(BearsAndPreviews)
    RComponent bear;
    Ref<Sprite> previewSprite;
};
DESCRIBE(BearsAndPreviews, bear, previewSprite);

// Shows the place of a bear while a finger holds this bear, or another one from the same box.
class KTCMallDummy : public KTBehaviour {
    COMPONENT(KTCMallDummy, KTBehaviour)
    Ref<GameObject> dummy;
    List<BearsAndPreviews> bearsAndPreviews;

    void Update() override {
        if (!dummy || !IsRoomShown()) return;
        const BearsAndPreviews* bear = nullptr;
        for (auto* held : KTCameraManager::Instance()->GetCurrentObjects())
            if (!bear) bear = FindBear(As<KTDraggableObject>(held));
        if (bool(bear) == dummy->ActiveSelf()) return;
        dummy->SetActive(bear);
        auto picture = dummy->Within<SpriteRenderer>();
        if (picture && bear && bear->previewSprite) picture->SetSprite(bear->previewSprite);
    }

  private:
    const BearsAndPreviews* FindBear(const KTDraggableObject* held) const {
        for (auto& entry : bearsAndPreviews) {
            if (IsSameOrCopy(held, entry.bear.GetTarget<KTDraggableObject>().get())) return &entry;
        }
        return nullptr;
    }
};
DESCRIBE(KTCMallDummy, dummy, bearsAndPreviews).NotSaved();

// An angle to which a thing turns.
struct State {
    RECORD(State)
    Vector3 angle;
    float time = 0;  // seconds to get there
};
DESCRIBE(State, angle, time);

// After a tap, the target turns to one angle after the other.
class KTCMallClickRotate : public KTBehaviour {
    COMPONENT(KTCMallClickRotate, KTBehaviour)
    Ref<KTClickableObject> clickable;
    Ref<GameObject> target;
    List<State> state;

    void Start() override {
        if (clickable) Listen(clickable->OnPointerDown, &Self::StartRotate);
    }

    void StartRotate() {
        if (target && !rotating) rotating = StartRoutine(Rotate());
    }

    void BeforeSave() override {
        if (!rotating) return;
        rotating.Stop();
        Tween::Stop(target);
        target->transform->SetEuler(state.back().angle);
    }

  private:
    Routine Rotate() {
        for (auto& pose : state) {
            Tween::RotateTo(target, pose.angle, pose.time);
            co_await Seconds(pose.time);
        }
    }

    RoutineHandle rotating;
};
DESCRIBE(KTCMallClickRotate, clickable, target, state).NotSaved();
METHODS(KTCMallClickRotate, StartRotate);

// A mask that covers the thing in the socket. It is drawn among the thing's pictures, just in front of the lowest one.
class KTCMallMaskOrder : public KTBehaviour {
    COMPONENT(KTCMallMaskOrder, KTBehaviour)
    enum class Position : int32_t { behind, between, front };
    Ref<KTSocket> socket;
    Ref<SpriteRenderer> mask;
    Ref<Transform> maskDefaultParent;

    void WhenLoaded() override {
        if (!socket || !mask) return;
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        if (auto thing = socket->FirstChild()) HandleReceived(thing);
    }

  private:
    static constexpr int kHighestOrder = 32000;

    void HandleReceived(KTDraggableObject* thing) {
        int lowest = kHighestOrder;
        for (auto* part : thing->Sprites()->gameObject->AllWithin<SpriteRenderer>())
            if (part != mask) lowest = std::min(lowest, part->SortingOrder());
        mask->transform->SetParent(thing->Sprites()->transform);
        mask->SetSortingOrder(lowest + 1);
        Listen(thing->OnRemovedFromSocket, &Self::HandleRemoved);  // also before a load destroys the thing
    }

    void HandleRemoved(KTSocket* place) {
        if (place == socket) KTUtilities::SetParent(mask.get(), maskDefaultParent.get());
    }
};
DESCRIBE_WITH_UNUSED(KTCMallMaskOrder, socket, mask, maskDefaultParent, UNUSED_FIELD(Position, position));

}  // namespace
