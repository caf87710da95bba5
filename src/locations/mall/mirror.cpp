#include "core/script.h"

// The mirror, with the things in front of it.
namespace {

// Where the thing with this name lies.
struct FirstReceiveItem {
    RECORD(FirstReceiveItem)
    std::string name;
    Vector2 localPosition;
};
DESCRIBE(FirstReceiveItem, name, localPosition);

// The first things that are put into this socket lie at fixed places, which depend on their names.
class KTCMallFirstReceive : public KTBehaviour {
    COMPONENT(KTCMallFirstReceive, KTBehaviour)
    int receivesToDestroy = 2;  // how many are still to come
    Ref<KTSocket> socket;
    List<FirstReceiveItem> items;

    void WhenLoaded() override {
        if (socket) Listen(socket->OnReceivedObject, &Self::HandleReceived);
    }

  private:
    void HandleReceived(KTDraggableObject* thing) { StartRoutine(PlaceThing(thing)); }
    Routine PlaceThing(Ref<KTDraggableObject> thing) {
        co_await FrameEnd();
        if (receivesToDestroy <= 0) co_return;
        --receivesToDestroy;
        if (!thing || !socket->Contains(thing)) co_return;
        auto place = std::ranges::find(items, thing->GetName(), &FirstReceiveItem::name);
        thing->SetLocalPosition(place == items.end() ? Vector2() : place->localPosition);
    }
};
DESCRIBE(KTCMallFirstReceive, receivesToDestroy, socket, items);

// A picture. Every tap replaces it by the next one.
class KTCMallOnClickSprite : public KTBehaviour {
    COMPONENT(KTCMallOnClickSprite, KTBehaviour)
    Ref<KTClickableObject> clickable;  // its own, unless set
    List<Ref<Sprite>> sprites;
    int currentSprite = 0;
    Ref<SpriteRenderer> spriteRenderer;

    void Start() override {
        if (!clickable) clickable = Get<KTClickableObject>();
        if (!clickable || !spriteRenderer || sprites.empty()) return;
        Listen(clickable->OnPointerDown, &Self::HandlePointerDown);
        SetSprite(currentSprite);
    }

    void SetSprite(int index) {  // does nothing if there is no such sprite
        if (index < 0 || index >= int(sprites.size())) return;
        currentSprite = index;
        if (spriteRenderer) spriteRenderer->SetSprite(sprites[index]);
    }

  private:
    void HandlePointerDown() { SetSprite(Wrap(currentSprite + 1, sprites.size())); }
};
DESCRIBE(KTCMallOnClickSprite, clickable, sprites, currentSprite, spriteRenderer).NotSaved();
METHODS(KTCMallOnClickSprite, SetSprite);

// A picture that taps can change only while something is in the socket. Without a thing it is the first picture again.
class KTCMallOnRemoveResetSprite : public KTBehaviour {
    COMPONENT(KTCMallOnRemoveResetSprite, KTBehaviour)
    RComponent rOnClickSprite;
    Ref<KTSocket> socket;

    void WhenLoaded() override {
        picture = rOnClickSprite.GetTarget<KTCMallOnClickSprite>();
        if (!picture || !socket) return;
        Listen(socket->OnReceivedObject, &Self::UpdatePicture);
        Listen(socket->OnRemovedObject, &Self::UpdatePicture);
        UpdatePicture();
    }

  private:
    void UpdatePicture() {
        bool isFull = socket->Count() > 0;
        picture->SetCollider(isFull);
        if (!isFull) picture->SetSprite(0);
    }

    Ref<KTCMallOnClickSprite> picture;
};
DESCRIBE(KTCMallOnRemoveResetSprite, rOnClickSprite, socket);

}  // namespace
