#include "core/game/utilities.h"
#include "core/script.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"
#include "engine/scene/frame.h"

namespace {

// A dart. Thrown fast, it flies past sockets, and sticks to a board that it hits. Boards have "Darts" in their name,
// and are on the layer "Water".
class KTEDarts : public KTInteractive {
    COMPONENT(KTEDarts, KTInteractive)

    bool RefusesSocket(KTSocket*) override { return lastStep.Length() > kThrowSpeed * Time::Delta(); }
    void OnPointerDown(Vector2) override {
        placeLastFrame = WorldPosition();
        lastStep = {};
    }

    void OnPointerHold(Vector2) override {
        lastStep = WorldPosition() - placeLastFrame;
        placeLastFrame = WorldPosition();
    }

    void OnAir() override {
        for (auto* board : Physics2D::OverlapPointAll(WorldPosition(), LayerMask::Of("Water"))) {
            if (!IsDartboard(board->gameObject)) continue;
            Draggable()->StopFalling();
            Draggable()->Physics()->SetKinematic(true);
            KTUtilities::SetParent(this, board);
            Draggable()->UpdateSorting(kSortingOrderOnBoard, SpriteLayer::S_INTERACTIVE);
            return;
        }
    }

  private:
    static bool IsDartboard(const GameObject* board) { return NameContains(board, "Darts"); }
    static constexpr float kThrowSpeed = 10.5f;       // units a second
    static constexpr int kSortingOrderOnBoard = 100;  // before all parts of the board
    Vector2 placeLastFrame;
    Vector2 lastStep;  // units
};
DESCRIBE_WITH_UNUSED(KTEDarts, UNUSED_FIELD(KTSocketTag, removeSocket)).Ignores({"socketTagProperties"});

// A catapult. A tap plays its pictures, and throws the rock in its cradle.
class KTECatapult : public KTInteractive {
    COMPONENT(KTECatapult, KTInteractive)
    int throwingState = 0;  // the picture at which it lets go; not the first, which is at rest
    List<Ref<GameObject>> animations;
    List<Ref<Transform>> socketPos;  // of the cradle, for each picture; without a place it stays where it is
    float frameSpeed = 0.1f;
    Ref<KTSocket> rockPos;  // the cradle
    bool isPlaying = false;
    Ref<AudioClip> catapultSound;

    void OnEnable() override { Rest(); }
    void OnPointerDown(Vector2) override {
        if (isPlaying) return;
        PlaySoundHere(catapultSound);
        StartRoutine(MakeAnimations());
    }

  private:
    void Show(int picture) {
        ShowOnly(animations, picture);
        if (rockPos && picture < int(socketPos.size()) && socketPos[picture])
            rockPos->SetWorldPosition(socketPos[picture]->Position());
    }

    void Rest() {
        Show(0);
        SetCollider(true);
        isPlaying = false;
    }

    Routine MakeAnimations() {
        isPlaying = true;
        SetCollider(false);
        for (int i = 1; i < int(animations.size()); ++i) {
            Show(i);
            if (i == throwingState) Throw();
            co_await Seconds(frameSpeed);
        }
        Rest();
    }

    void Throw() {
        auto rock = rockPos ? rockPos->FirstPresent() : nullptr;
        if (!rock) return;
        rockPos->Discard(rock);
        rock->BeginDrop();
        Vector2 impulse(20.f + float(Random::Index(20)), 10.f + float(Random::Index(10)));
        rock->Physics()->AddForce(impulse, ForceMode2D::Impulse);
    }
};
DESCRIBE(KTECatapult, throwingState, animations, socketPos, frameSpeed, rockPos, isPlaying, catapultSound);

}  // namespace
