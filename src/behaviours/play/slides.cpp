#include "behaviours/characters/away.h"
#include "behaviours/characters/place_at_end.h"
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
    virtual float SecondsOnTop() const { return 0; }
    virtual float Speed(int /*stretch*/) const { return 4; }                                    // units a second
    virtual void ChangeRider(KTDraggableObject* /*rider*/, int /*stretch*/, float /*part*/) {}  // in every frame
    virtual List<Vector2> Way(Vector2 top) {  // where each stretch ends, as a local position of the rider
        auto points = transform->FindChild("Way");
        if (!points) return UsualWay(top);
        List<Vector2> way;
        for (auto* point : points->Children()) way.push_back(top + Vector2(point->LocalPosition()));
        return way;
    }

    virtual List<Vector2> UsualWay(Vector2 /*top*/) const { return {}; }

    OwnSound rushing;

  private:
    bool IsRiding(const Ref<KTDraggableObject>& rider) { return rider && Socket()->Contains(rider); }
    Routine SlideDown(Ref<KTDraggableObject> rider) {
        co_await Seconds(SecondsOnTop());
        while (IsRiding(rider) && IsAway(rider)) co_await NextFrame();
        if (!IsRiding(rider)) co_return;
        rushing.Play();
        int stretch = 0;
        for (Vector2 to : Way(rider->LocalPosition())) {
            Vector2 from = rider->LocalPosition();
            float seconds = Distance(from, to) / Speed(stretch);
            for (float time = 0; time < seconds; co_await NextFrame()) {
                if (!IsRiding(rider)) co_return;
                if (IsAway(rider)) continue;
                time += Time::Delta();
                rider->SetLocalPosition(Lerp(from, to, time / seconds));
                ChangeRider(rider, stretch, Clamp01(time / seconds));
            }
            ++stretch;
        }
        if (!IsRiding(rider)) co_return;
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

  private:
    float SecondsOnTop() const override { return 1; }
    float Speed(int) const override { return speed; }
    List<Vector2> Way(Vector2 top) override {
        if (!endPos) return Super::Way(top);
        constexpr float kSlides = 1.5f;  // seconds, however long the slide is
        Vector2 end = Socket()->WorldToLocal(endPos->Position());
        speed = Distance(top, end) / kSlides;
        return {end};
    }

    float speed = 2;
};
DESCRIBE(KTCPreschoolSlideDown, socket, endPos, sound, getsOff).ContentOnly({"getsOff"});

// A long slide with bends.
class KTCBigSlide : public Slide {
    COMPONENT(KTCBigSlide, Slide)

  private:
    float Speed(int) const override { return 5; }
    List<Vector2> UsualWay(Vector2 top) const override {
        return {{top.x, -0.84f}, {0.8f, -1.63f}, {0.4f, -2.49f}, {1.1f, -3.32f}};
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
    List<Vector2> UsualWay(Vector2) const override {
        if (HasPiece(IsLadder)) return {{0.8f, -0.65f}};
        return {{0.43f, 0}, {0.734f, -0.6f}, {1.17f, -0.6f}};
    }
    bool HasPiece(bool (*isIt)(const Object*)) const {
        return std::ranges::any_of(socket2->transform->Children(), isIt);
    }
};
DESCRIBE(KTCDaycareSlide, sound, socket2, getsOff).NotSaved();

// A slide in a tube. People shrink on the first stretch, are too small to be seen on the second, and then grow again.
class KTCDaycareTubeSlide : public Slide {
    COMPONENT(KTCDaycareTubeSlide, Slide)
    Ref<KTSocket> socket;  // the seat on top; null: on its own object
    Ref<AudioClip> slide;  // its sound

    Ref<KTSocket> Socket() override { return socket ? socket : Super::Socket(); }
    void Start() override {
        sound = slide;
        Super::Start();
    }
    void OnRemovedObject(KTDraggableObject* rider) override { SetSize(rider, 1); }

  private:
    enum Stretch { Shrinking, Hidden, Growing };
    float Speed(int stretch) const override { return stretch == Hidden ? 6 : 1.2f; }
    List<Vector2> UsualWay(Vector2 top) const override { return {{1, top.y}, {1, top.y}, {1, -2.5f}}; }
    void ChangeRider(KTDraggableObject* rider, int stretch, float part) override {
        constexpr float kSmall = 0.01f;
        float size = kSmall;
        if (stretch == Shrinking) size = Lerp(1, kSmall, part);
        if (stretch == Growing) size = Lerp(kSmall, 1, part);
        SetSize(rider, size);
        if (stretch == Growing && part == 1) rushing.Stop();
    }

    static void SetSize(KTDraggableObject* rider, float size) {  // the rider keeps looking to the same side
        rider->SetScale({rider->Scale().x < 0 ? -size : size, size});
    }
};
DESCRIBE(KTCDaycareTubeSlide, socket, slide, getsOff).ContentOnly({"getsOff"});

// A gap for a ladder or another piece. People can use socket2 only while the piece is in the gap. Otherwise they fall.
class KTCBridgeControler : public KTResponse {
    COMPONENT(KTCBridgeControler, KTResponse)
    Ref<KTSocket> socket2;
    float lean = -43.2f;  // degrees that a piece turns in the gap; a slide doesn't turn

    void WhenLoaded() override { socket2->SetCollider(Socket()->Count() > 0); }
    void OnReceivedObject(KTDraggableObject* piece) override {
        if (!IsSlide(piece)) piece->SetLocalRotation(piece->LocalRotation() + lean);
        socket2->SetEnabled(true);  // content may have it switched off until then
        socket2->SetCollider(true);
    }

    void OnRemovedObject(KTDraggableObject*) override {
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
