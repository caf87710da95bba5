#include "core/script.h"
#include "locations/amusement/riders.h"

// Pictures and places that depend on how many things are in some sockets.
namespace {

// The base of components that react to the number of things in several sockets together.
class SocketCount : public KTBehaviour {
    COMPONENT(SocketCount, KTBehaviour)
    List<Ref<KTSocket>> sockets;

    void WhenLoaded() override {
        for (auto& socket : sockets) {
            if (!socket) continue;
            Listen(socket->OnReceivedObject, &Self::Recount);
            Listen(socket->OnRemovedObject, &Self::Recount);
            Listen(socket->OnDiscardObject, &Self::Recount);
        }
        Recount();
    }

  protected:
    SocketCount() = default;
    virtual void ShowCount(int count) = 0;

  private:
    void Recount() {
        int count = 0;
        for (auto& socket : sockets) count += socket ? socket->Count() : 0;
        ShowCount(count);
    }
};
DESCRIBE(SocketCount, sockets);

// Shows an object when the first thing comes into the sockets, and hides it when the last one has left.
class KTCVimble1ActiveBySocket : public SocketCount {
    COMPONENT(KTCVimble1ActiveBySocket, SocketCount)
    Ref<GameObject> target;

  protected:
    void ShowCount(int count) override {
        bool isChanged = std::exchange(holdsSomething, count > 0) != (count > 0);
        if (isChanged && target) target->SetActive(count > 0);
    }

  private:
    bool holdsSomething = false;
};
DESCRIBE(KTCVimble1ActiveBySocket, target).NotSaved();

// Shows another picture for each number of things. If a number has no picture, the last picture stays.
class KTCVimble1SocketCountSprite : public SocketCount {
    COMPONENT(KTCVimble1SocketCountSprite, SocketCount)
    struct SocketCountSpriteItem {
        RECORD(SocketCountSpriteItem)
        int count = 0;
        Ref<Sprite> sprite;
    };
    Delegate OnSpriteChange;  // the sender is the new picture
    Ref<SpriteRenderer> spriteRenderer;
    List<SocketCountSpriteItem> items;

  protected:
    void ShowCount(int count) override {
        auto item = std::ranges::find_if(items, [=](auto& entry) { return entry.count == count; });
        if (item == items.end() || !item->sprite || !spriteRenderer) return;
        spriteRenderer->SetSprite(item->sprite);
        OnSpriteChange(item->sprite);
    }
};
DESCRIBE(KTCVimble1SocketCountSprite::SocketCountSpriteItem, count, sprite);
EVENTS(KTCVimble1SocketCountSprite, OnSpriteChange);
DESCRIBE(KTCVimble1SocketCountSprite, spriteRenderer, items).NotSaved();

// Closes a socket, and sends away the people there, while socketCountSprite shows a certain picture.
class KTCVimble1OnSpriteSetSocket : public KTBehaviour {
    COMPONENT(KTCVimble1OnSpriteSetSocket, KTBehaviour)
    Ref<KTCVimble1SocketCountSprite> socketCountSprite;
    Ref<Sprite> spriteToDisable;
    Ref<KTSocket> socket;

    void WhenLoaded() override {
        if (!socketCountSprite) return;
        Listen(socketCountSprite->OnSpriteChange, &Self::HandleChange);
        auto& shown = socketCountSprite->spriteRenderer;  // since the load, or already since the save
        if (shown && spriteToDisable && shown->GetSprite() == spriteToDisable) HandleChange(spriteToDisable.get());
    }

    void DiscardAllCharacters(KTSocket* seat) {
        if (!seat) return;
        EachRider(seat->gameObject, [](KTECharacterController* waiting) { waiting->ChangeToStanding(); });
        seat->DiscardAll();
    }

  private:
    void HandleChange(Object* picture) {
        if (!socket) return;
        bool isOpen = picture != spriteToDisable;
        socket->SetColliders(isOpen);
        if (!isOpen) DiscardAllCharacters(socket);
    }
};
DESCRIBE(KTCVimble1OnSpriteSetSocket, socketCountSprite, spriteToDisable, socket).NotSaved();
METHODS(KTCVimble1OnSpriteSetSocket, DiscardAllCharacters);

// Shows by a picture whether a socket is empty, holds something or is full.
class KTCVimble1ReceiveSprite : public KTBehaviour {
    COMPONENT(KTCVimble1ReceiveSprite, KTBehaviour)
    RComponent rSocket, rSpriteRenderer;
    Ref<Sprite> empty, hasItem, full;

    void WhenLoaded() override {
        auto socket = rSocket.GetTarget<KTSocket>();
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::ShowFillLevel);
        Listen(socket->OnRemovedObject, &Self::ShowFillLevel);
        Listen(socket->OnDiscardObject, &Self::ShowFillLevel);
        ShowFillLevel();
    }

  private:
    void ShowFillLevel() {
        auto socket = rSocket.GetTarget<KTSocket>();
        auto picture = rSpriteRenderer.GetTarget<SpriteRenderer>();
        if (!socket || !picture) return;
        if (auto& look = LookOf(*socket)) picture->SetSprite(look);
    }

    const Ref<Sprite>& LookOf(const KTSocket& socket) const {
        if (socket.Count() == 0) return empty;
        return socket.Count() == socket.maxAcceptedItems ? full : hasItem;
    }
};
DESCRIBE(KTCVimble1ReceiveSprite, rSocket, rSpriteRenderer, empty, hasItem, full).NotSaved();

}  // namespace
