#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/set_shown.h"

// Trash cans, and places from which things go back to where they came from.
namespace {

// A trash can. It lifts its lid while a finger holds a thing above it, and for a moment after a tap.
class KTCBakeryTrashOwner : public KTBehaviour {
    COMPONENT(KTCBakeryTrashOwner, KTBehaviour)
    Ref<KTSocket> trashCanSocket;
    Ref<KTClickableObject> trashCanClickable;
    Ref<AudioClip> openedSound, closedSound;
    bool isOpened = false;
    Ref<SpriteRenderer> closedState, opennedState;

    void Start() override { SetOpen(isOpened); }
    void WhenLoaded() override {
        if (trashCanClickable) Listen(trashCanClickable->OnPointerDown, &Self::TrashCanClickable_OnPointerDown);
        if (!trashCanSocket) return;
        Listen(trashCanSocket->OnDraggableEnterOverMe, &Self::Socket_OnDraggableEnterOverMe);
        Listen(trashCanSocket->OnDraggableExitOverMe, &Self::CloseSoon);
        Listen(trashCanSocket->OnReceivedObject, &Self::CloseSoon);
    }

    void BeforeSave() override {
        if (opensForNow) SetOpen(false);
    }

  private:
    void Socket_OnDraggableEnterOverMe() {
        CancelAfter(&Self::CloseCap);
        if (!isOpened) OpenCap();
    }

    void CloseSoon() { CloseAfter(0.5f); }
    void TrashCanClickable_OnPointerDown() {
        if (isOpened) {
            SetOpen(false);
            return;
        }
        OpenCap();
        CloseAfter(1);
    }

    void CloseAfter(float seconds) {
        CancelAfter(&Self::CloseCap);
        if (isOpened) After(seconds, &Self::CloseCap);
    }

    void OpenCap() {
        SetOpen(true);
        opensForNow = true;
        PlaySoundHere(openedSound);
    }

    void CloseCap() {
        if (!isOpened) return;
        SetOpen(false);
        PlaySoundHere(closedSound);
    }

    void SetOpen(bool opened) {
        isOpened = opened;
        opensForNow = false;
        SetPictureShown(closedState, !opened);
        SetPictureShown(opennedState, opened);
    }

    bool opensForNow = false;  // a finger has opened it; false: it's shut, or content has it open
};
DESCRIBE(KTCBakeryTrashOwner, trashCanSocket, trashCanClickable, openedSound, closedSound, isOpened, closedState,
         opennedState);

// A place that sends things back to where they came from. A sign is shown while a finger holds a thing there.
class KTCBakerySellingTrash : public KTBehaviour {
    COMPONENT(KTCBakerySellingTrash, KTBehaviour)
    Ref<KTSocket> sock;
    Ref<SpriteRenderer> trash;  // the sign

    void WhenLoaded() override {
        ShowSign(false);
        if (!sock) return;
        Listen(sock->OnReceivedObject, &Self::Sock_OnReceivedObject);
        Listen(sock->OnDraggableEnterOverMe, &Self::Sock_OnDraggableEnterOverMe);
        Listen(sock->OnDraggableExitOverMe, &Self::Sock_OnDraggableExitOverMe);
    }

  private:
    void Sock_OnReceivedObject(KTDraggableObject* thing) {
        thing->DestroyMe();
        ShowSign(false);
    }

    void Sock_OnDraggableEnterOverMe() { ShowSign(true); }
    void Sock_OnDraggableExitOverMe() { ShowSign(false); }
    void ShowSign(bool on) { SetPictureShown(trash, on); }
};
DESCRIBE(KTCBakerySellingTrash, sock, trash).NotSaved();

// A button that removes the thing in decorSocket.
class KTCBakeryTrash : public KTInteractive {
    COMPONENT(KTCBakeryTrash, KTInteractive)
    Ref<KTSocket> decorSocket;

    void OnPointerDown(Vector2) override {
        auto thing = decorSocket ? decorSocket->FirstChild() : nullptr;
        if (!thing) return;
        decorSocket->Remove(thing);
        thing->DestroyMe();
        Effect(Within<KTEInstantiateParticleSystem>()).Play();
    }
};
DESCRIBE(KTCBakeryTrash, decorSocket).NotSaved();

}  // namespace
