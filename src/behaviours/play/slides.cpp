#include "behaviours/characters/away.h"
#include "behaviours/characters/place_at_end.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/script.h"

// Slides. Some have a gap that first needs a piece, like a ladder.
namespace {

// The pieces for a gap are known by their names.
bool IsLadder(const Object* piece) { return NameContains(piece, "Lather"); }
bool IsSlide(const Object* piece) { return NameContains(piece, "BridgeGreenSlide"); }

// The base of slides. People who are put on top slide along the points below the slide's child "Way". A slide without
// this child has its usual way. Several can slide at once. People in the menu strip wait meanwhile. After a restart a
// ride begins anew at the top.
class Slide : public KTResponse {
    COMPONENT(Slide, KTResponse)
    Ref<AudioClip> sound;
    bool getsOff = false;  // people leave the slide at its end; false: they stay there until a finger takes them

    void Start() override { rushing = KeepSound(sound); }
    void OnReceivedObject(KTDraggableObject* rider) override { StartRoutine(SlideDown(rider)); }

  protected:
    Slide() = default;
    struct Stretch {
        Vector2 end;        // as a local position of the rider
        float seconds = 0;  // 0: as Speed says
    };

    virtual float SecondsOnTop() const { return 0; }
    virtual float Speed(int /*stretch*/) const { return 4; }                                    // units a second
    virtual void ChangeRider(KTDraggableObject* /*rider*/, int /*stretch*/, float /*part*/) {}  // in every frame
    virtual List<Stretch> Way(Vector2 top) {
        auto points = transform->FindChild("Way");
        if (!points) return UsualWay(top);
        List<Stretch> way;
        for (auto* point : points->Children()) way.push_back({top + Vector2(point->LocalPosition())});
        return way;
    }

    virtual List<Stretch> UsualWay(Vector2 /*top*/) const { return {}; }

    OwnSound rushing;

  private:
    bool IsRiding(const Ref<KTDraggableObject>& rider) { return rider && Socket()->Contains(rider); }
    Routine SlideDown(Ref<KTDraggableObject> rider) {
        auto isWaiting = [&] { return IsRiding(rider) && IsAway(rider); };
        co_await Seconds(SecondsOnTop());
        while (isWaiting()) co_await NextFrame();
        if (!IsRiding(rider)) co_return;
        rushing.Play();
        int stretch = 0;
        for (auto [to, duration] : Way(rider->LocalPosition())) {
            Vector2 from = rider->LocalPosition();
            float seconds = duration > 0 ? duration : Distance(from, to) / Speed(stretch);
            for (float time = 0; time < seconds || isWaiting(); co_await NextFrame()) {
                if (!IsRiding(rider)) co_return;
                if (isWaiting()) continue;
                time += Time::Delta();
                rider->SetLocalPosition(Lerp(from, to, time / seconds));
                ChangeRider(rider, stretch, Clamp01(time / seconds));
            }
            if (!IsRiding(rider)) co_return;
            ++stretch;
        }
        if (auto person = rider->Get<KTECharacterController>()) person->ChangeToStanding();
        if (!getsOff) co_return;
        rider->SetWorldPosition(FreePlaceAtEnd(rider.get()));
        Socket()->Discard(rider);
    }
};
DESCRIBE(Slide);

// A short slide. Children sit on top for a moment first.
class KTCPreschoolSlideDown : public Slide {
    COMPONENT(KTCPreschoolSlideDown, Slide)
    Ref<KTSocket> socket;   // the seat on top; null: on its own object
    Ref<Transform> endPos;  // where a straight slide ends, which has no "Way"

    Ref<KTSocket> Socket() override { return socket ? socket : Super::Socket(); }
    void OnGuestSeen(KTDraggableObject* rider) override {  // has arrived meanwhile, and gets off
        if (!endPos) return;
        rider->SetWorldPosition(endPos->Position());
        rider->Get<KTECharacterController>()->ChangeToStanding();
        Socket()->Discard(rider);
    }

  private:
    float SecondsOnTop() const override { return 1; }
    float Speed(int) const override { return 2; }
    List<Stretch> Way(Vector2 top) override {
        if (!endPos) return Super::Way(top);
        return {{Socket()->WorldToLocal(endPos->Position()), 1.5f}};
    }
};
DESCRIBE(KTCPreschoolSlideDown, socket, endPos, sound, getsOff).ContentOnly({"getsOff"});

// A long slide with bends.
class KTCBigSlide : public Slide {
    COMPONENT(KTCBigSlide, Slide)

  private:
    float Speed(int) const override { return 5; }
    List<Stretch> UsualWay(Vector2 top) const override {
        return {{{top.x, -0.84f}, 0.2f}, {{0.8f, -1.63f}, 0.3f}, {{0.4f, -2.49f}, 0.3f}, {{1.1f, -3.32f}, 0.3f}};
    }
};
DESCRIBE(KTCBigSlide, sound, getsOff).ContentOnly({"getsOff"});

// A slide with a gap. It can't be used before the gap holds a piece: a ladder to climb down, or a slide.
class KTCDaycareSlide : public Slide {
    COMPONENT(KTCDaycareSlide, Slide)
    Ref<GameObject> socket2;  // the gap

    bool Refuses(KTDraggableObject*) override { return !HasPiece(IsSlide) && !HasPiece(IsLadder); }

  private:
    float Speed(int) const override { return HasPiece(IsLadder) ? 1.5f : 4; }
    List<Stretch> UsualWay(Vector2) const override {
        if (HasPiece(IsLadder)) return {{{0.8f, -0.65f}, 1}};
        return {{{0.43f, 0}, 0.1f}, {{0.734f, -0.6f}, 0.3f}, {{1.17f, -0.6f}, 0.1f}};
    }
    bool HasPiece(bool (*isIt)(const Object*)) const {
        return socket2 && std::ranges::any_of(socket2->transform->Children(), isIt);
    }
};
DESCRIBE(KTCDaycareSlide, sound, socket2, getsOff).NotSaved();

// A slide in a tube. People shrink on the first stretch, stay small on the second, and then grow again. On a slide with
// a "Way" they get too small to be seen.
class KTCDaycareTubeSlide : public Slide {
    COMPONENT(KTCDaycareTubeSlide, Slide)
    Ref<KTSocket> socket;  // the seat on top; null: on its own object
    Ref<AudioClip> slide;  // its sound

    Ref<KTSocket> Socket() override { return socket ? socket : Super::Socket(); }
    void Start() override {
        sound = slide;
        Super::Start();
    }
    void OnRemovedObject(KTDraggableObject* rider) override { SetSize(rider, {1, 1}); }

  private:
    enum { Shrinking, Hidden, Growing };  // the stretches
    float Speed(int stretch) const override { return stretch == Hidden ? 6 : 1.2f; }
    List<Stretch> UsualWay(Vector2 top) const override {
        return {{{1, top.y}, 0.6f}, {{1, top.y}}, {{1, -2.5f}, 0.6f}};
    }

    void ChangeRider(KTDraggableObject* rider, int stretch, float part) override {
        Vector2 full(1, 1), small = transform->FindChild("Way") ? Vector2(0.01f, 0.01f) : Vector2(0.5f, 0.2f);
        Vector2 size = small;
        if (stretch == Shrinking) size = Lerp(full, small, part);
        if (stretch == Growing) size = Lerp(small, full, part);
        SetSize(rider, size);
        if (stretch == Growing && part == 1) rushing.Stop();
    }

    static void SetSize(KTDraggableObject* rider, Vector2 size) {  // the rider keeps looking to the same side
        rider->SetScale({rider->Scale().x < 0 ? -size.x : size.x, size.y});
    }
};
DESCRIBE(KTCDaycareTubeSlide, socket, slide, getsOff).ContentOnly({"getsOff"});

// A gap for a ladder or another piece. People can use socket2 only while the piece is in the gap. Otherwise they fall.
class KTCBridgeControler : public KTResponse {
    COMPONENT(KTCBridgeControler, KTResponse)
    Ref<KTSocket> socket2;
    float lean = -43.2f;  // degrees that a piece turns in the gap; a slide doesn't turn

    void WhenLoaded() override {
        if (socket2) socket2->SetCollider(Socket()->Count() > 0);
    }

    void OnReceivedObject(KTDraggableObject* piece) override {
        if (!IsSlide(piece)) piece->SetLocalRotation(piece->LocalRotation() + lean);
        MakeTouchable(socket2);
    }

    void OnRemovedObject(KTDraggableObject*) override {
        if (!socket2) return;
        socket2->SetCollider(false);
        socket2->DiscardAll();
    }

    void OnDiscardObject(KTDraggableObject* piece) override {  // the old piece makes way for a new one
        constexpr float kAhead = 1.5f;
        piece->SetWorldPosition(piece->WorldPosition() - Vector2(0, kAhead));
        piece->BeginDrop();
    }
};
DESCRIBE(KTCBridgeControler, socket2, lean).NotSaved();

}  // namespace
