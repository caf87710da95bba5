#include "core/objects/animate.h"
#include "engine/animate/tween.h"
#include "locations/garage/car.h"
#include "ui/gifts.h"

// Stickers and other decorations for cars.
namespace {

// A decoration for a car. While a finger holds it, the car at carSpot shows how it would look.
class KTCGarageCarDecor : public KTInteractive {
    COMPONENT(KTCGarageCarDecor, KTInteractive)
    int placeOfSocketInSprites = 0;  // which of the car's pictures shows it
    Ref<Sprite> decSprite;
    RGameObject carSpot;

    void OnPointerHold(Vector2) override { ShowOnCar(decSprite, 0.4f); }
    void OnPointerUp(Vector2) override { ShowOnCar(nullptr, 1); }

  private:
    void ShowOnCar(const Ref<Sprite>& picture, float alpha) {
        auto* car = KTCGarageCarTire::FindAt(carSpot.Target());
        auto* pictures = car ? car->transform->Child(0) : nullptr;
        auto decoration = pictures ? pictures->Child(placeOfSocketInSprites)->Get<SpriteRenderer>() : nullptr;
        if (shown && shown != decoration) SetPicture(shown, nullptr, 1);  // that car has left meanwhile
        shown = picture ? decoration : nullptr;
        if (decoration) SetPicture(decoration, picture, alpha);
    }

    static void SetPicture(const Ref<SpriteRenderer>& decoration, const Ref<Sprite>& picture, float alpha) {
        decoration->SetSprite(picture);
        decoration->SetColor(kWhite.WithAlpha(alpha));
    }

    Ref<SpriteRenderer> shown;
};
DESCRIBE(KTCGarageCarDecor, placeOfSocketInSprites, decSprite, carSpot);

// A place on a car's door for a sticker.
class KTCGarageStickerSocket : public KTBehaviour {
    COMPONENT(KTCGarageStickerSocket, KTBehaviour)
    Ref<SpriteRenderer> stickerClosed, stickerOpen;  // on the door, shut and open
};
DESCRIBE(KTCGarageStickerSocket, stickerClosed, stickerOpen);

// A sticker. On a car it becomes a picture of the car's door, and the same sticker grows back on the shelf.
class KTCGarageSticker : public KTInteractive {
    COMPONENT(KTCGarageSticker, KTInteractive)
    Ref<Sprite> stickerClosedSprite, stickerOpenSprite;

    void OnOverSocketRecieve(KTSocket* socket) override {
        auto stickerSocket = socket->Get<KTCGarageStickerSocket>();
        if (!stickerSocket) return;
        if (auto& picture = stickerSocket->stickerClosed) picture->SetSprite(stickerClosedSprite);
        if (auto& picture = stickerSocket->stickerOpen) picture->SetSprite(stickerOpenSprite);
        Draggable()->DestroyMe();
    }
};
DESCRIBE(KTCGarageSticker, stickerClosedSprite, stickerOpenSprite);

// The shelf with all stickers: a long strip, of which only a part is seen. Each sticker has its own place on the strip.
class KTCGarageStickerScroller : public KTResponse {
    COMPONENT(KTCGarageStickerScroller, KTResponse)
    static constexpr int kLastStep = 5;
    static constexpr float kStep = 1.3f;

    List<Vector3> pos;
    List<std::string> names;
    Ref<Transform> scroller;  // the strip
    int scrollPos = 0;
    float window = 0;  // units of the strip that are seen, from its start; 0: content covers the rest by itself

    void Start() override {
        Listen(Socket()->OnGrownBack, &Self::ShowWindow);  // it can be outside of the seen part
        Every(1, 1, &Self::ShowWindow);                    // a new sticker can be touched only later
    }

    bool Refuses(KTDraggableObject* thing) override {
        return std::ranges::none_of(names, [&](auto& name) { return NameContains(thing, name); });
    }

    void WhenLoaded() override {
        if (!scroller) return;
        // The socket finds only its own children, and not those of the strip.
        for (auto* sticker : scroller->gameObject->AllWithin<KTDraggableObject>())
            if (!Socket()->Contains(sticker)) Socket()->Receive(sticker, KTSocket::Entrance::Silent);
        for (auto& sticker : Socket()->DraggablesList()) OnReceivedObject(sticker);
        ScrollTo(scrollPos, 0);
    }

    void OnReceivedObject(KTDraggableObject* sticker) override {
        if (!scroller) return;
        sticker->transform->SetParent(scroller);
        for (size_t i = 0; i < std::min(names.size(), pos.size()); ++i)
            if (names[i] == sticker->GetName()) sticker->SetLocalPosition(pos[i]);
        ShowWindow();
    }

    void HangUp(KTDraggableObject* sticker) {
        if (!Socket()->Contains(sticker)) Socket()->Receive(sticker);
        OnReceivedObject(sticker);
    }

    void ScrollTo(int step, float seconds) {
        scrollPos = Clamp(step, 0, kLastStep);
        if (!scroller) return;
        if (seconds == 0) {
            Tween::Stop(scroller);
            scroller->SetLocalPosition({StripX(), scroller->LocalPosition().y, 0});
            ShowWindow();
            return;
        }
        Tween::MoveTo(scroller, OnlyX(StripX()), seconds).Local().Ease(Ease::Linear).EachFrame(this, &Self::ShowWindow);
    }

  private:
    TouchLock hidden;
    float StripX() const { return -kStep * float(scrollPos); }
    void ShowWindow() {
        if (window == 0 || !scroller) return;
        hidden.Open();
        for (auto& sticker : Socket()->DraggablesList()) {
            float x = scroller->LocalPosition().x + sticker->LocalPosition().x;
            bool isHere = sticker->gameObject->ActiveSelf() && sticker->transform->IsWithin(scroller);
            bool isSeen = !isHere || (x > -0.2f && x < window);  // a gift is shown elsewhere until it is won
            for (auto* part : sticker->gameObject->AllWithin<Renderer>()) part->SetEnabled(isSeen);
            if (!isSeen) hidden.Close(sticker->Physics()->DraggableCollider());
        }
    }
};
DESCRIBE(KTCGarageStickerScroller, pos, names, scroller, scrollPos, window).ContentOnly({"window"});

// One of the two arrows that move the strip.
class KTCGarageScroller : public KTInteractive {
    COMPONENT(KTCGarageScroller, KTInteractive)
    Ref<GameObject> arrow;  // lights up while the strip moves
    Ref<GameObject> scroller;
    bool right = false;

    void OnPointerDown(Vector2) override {
        constexpr float kScroll = 0.5f;
        auto shelf = scroller ? scroller->Above<KTCGarageStickerScroller>() : nullptr;
        if (!shelf) return;
        int to = shelf->scrollPos + (right ? -1 : 1);
        if (moving || to < 0 || to > KTCGarageStickerScroller::kLastStep) return;
        shelf->ScrollTo(to, kScroll);
        moving.signs.seen = arrow;
        moving.Begin(this, kScroll, [] {});
    }

  private:
    TimedWork moving;
};
DESCRIBE(KTCGarageScroller, arrow, scroller, right);

// The last sticker is a gift. When somebody wins it, the shelf shows the sticker's place.
class KTCGarageStickerGiftFixer : public KTBehaviour {
    COMPONENT(KTCGarageStickerGiftFixer, KTBehaviour)
    Ref<GameObject> giftItem;
    Ref<Transform> scroller;

    void Start() override {
        auto gift = GetFrom<KTGiftItem>(giftItem);
        if (!gift || !scroller) return;
        Listen(gift->onGiftAllocated, &Self::HandleGiftWon);
        After(0.5f, &Self::DeactivateOnStart);
    }

    void DeactivateOnStart() {
        if (GetFrom<KTGiftItem>(giftItem)) giftItem->SetActive(false);
    }

  private:
    Ref<KTCGarageStickerScroller> Shelf() const { return scroller->Above<KTCGarageStickerScroller>(); }
    void HandleGiftWon() {
        Shelf()->ScrollTo(KTCGarageStickerScroller::kLastStep, 0);
        float shift = scroller->LocalPosition().x;  // startPositon is for a strip that hasn't moved
        giftItem->Get<KTGiftItem>()->startPositon.x += shift;
        if (auto flight = giftItem->Get<KTAnimate>()) flight->targetPositon2D.x += shift;
        StartRoutine(HangUpLater());
    }

    Routine HangUpLater() {  // the sticker flies to its place first
        while (giftItem && giftItem->Get<KTGiftItem>()) co_await NextFrame();
        if (auto sticker = GetFrom<KTDraggableObject>(giftItem)) Shelf()->HangUp(sticker);
    }
};
DESCRIBE(KTCGarageStickerGiftFixer, giftItem, scroller);
METHODS(KTCGarageStickerGiftFixer, DeactivateOnStart);

}  // namespace
