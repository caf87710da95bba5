// Is a toy seen wherever a child lets it go, and can a finger take it again? Small children let go of things
// anywhere, and look for them where they see them, so each room gets a toy on dozens of points.

#include "engine/scene/content.h"
#include "visit.h"

namespace {

struct TourOfAnywhere : Visit, testing::WithParamInterface<std::string> {
    TourOfAnywhere() { isSecondDay = false; }
    void SetUp() override { OpenRooms(RoomsOf(GetParam())); }
};

// A visible point of the thing where a finger takes it; none when the thing is covered.
std::optional<Vector2> SeenAt(KTDraggableObject* thing) {
    auto picture = thing->Sprites()->Get<SpriteRenderer>();
    Bounds bounds = picture->GetBounds();
    constexpr int kSteps = 12;
    for (int i = 0; i < kSteps * kSteps; ++i) {
        Vector2 part((i % kSteps + 0.5f) / kSteps - 0.5f, (i / kSteps + 0.5f) / kSteps - 0.5f);
        Vector2 place = bounds.center + part * Vector2(bounds.Size());
        if (picture->IsSolidAt(place) && KTCameraManager::Instance()->GetObjectAtPosition(place) == thing) return place;
    }
    return {};
}

TEST_P(TourOfAnywhere, WhatIsLetGoIsSeenAndCanBeTakenAgain) {
    constexpr float kSide = 7;  // world units in view on each side of the room's middle
    for (auto& room : RoomsOf(GetParam())) {
        GoTo(room, 0);
        float middle = KTCameraManager::Instance()->CameraTransform()->Position().x;
        Ref<KTDraggableObject> toy;
        std::optional<Vector2> grip;
        for (float x = -kSide; x < kSide; x += 0.8f) {
            for (float height : {3.f, 5.f, 8.f}) {
                if (!grip) {
                    if (toy) Destroy(toy->gameObject);
                    toy = Content::Build(R"({"use": "Toy", "picture": "toys/crayon"})")->Get<KTDraggableObject>();
                    toy->SetWorldPosition({middle, 0.1f});
                    toy->BeginDrop();
                    Frame::Advance(2);
                    grip = SeenAt(toy);
                }
                if (!grip) continue;
                Press(*grip);
                Frame::Advance(9);
                Move(Vector2(middle + x, height), 3);
                Frame::Advance(3);
                Release();
                WaitUntilStill(toy);
                grip.reset();
                if (!toy || toy->HaveASocketParent() || !toy->Sprites()->Active()) continue;  // a chest or a bin has it
                Frame::Advance(10);
                grip = SeenAt(toy);
                if (!grip) {  // in the sea the toy soon drifts out from behind other things
                    Wait(2);
                    grip = SeenAt(toy);
                }
                EXPECT_TRUE(grip) << room << ": a toy that was let go at " << DescribePlace({x, height})
                                  << " is lost on " << toy->transform->Parent()->gameObject->Path();
            }
        }
        if (toy) Destroy(toy->gameObject);
    }
}

INSTANTIATE_TEST_SUITE_P(Places, TourOfAnywhere, testing::ValuesIn(Content::NamesIn("data/places", ".json")),
                         [](auto& place) { return place.param; });

}  // namespace
