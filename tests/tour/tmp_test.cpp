/*
 * Drags the food bag onto a room arrow in Pets, drops it and tries to pick it up again. The body
 * asserts nothing; its printed lines are the result.
 */
#include "core/game/room_navigator.h"
#include "tour.h"
struct TmpTour : Tour {};
TEST_F(TmpTour, Bag) {
    auto* bag = GameObject::Find("Pets/Things/Floor/Food bag")->Get<KTDraggableObject>().get();
    Show(bag);
    auto say = [&](const char* what) {
        auto b = bag->Physics()->DraggableCollider()->GetBounds();
        std::cout << what << " room " << Room() << " at " << Where(bag->WorldPosition()) << " box " << Where(b.Min()) << Where(b.Max()) << " moving " << bag->IsMoving() << " path " << bag->Describe() << " touches " << Input::Touches().size() << "\n";
    };
    say("start");
    // Three frames over 0.3 units move the finger 0.1 units upwards per frame.
    Press(*Reach(bag)); Move(*Reach(bag) + Vector2(0, .3f), 3); say("held");
    for (auto* arrow : GameObject::FindAll<KTRoomNavigator>())
        if (arrow->Above<KTRoom>()->RoomTag.RoomName == "Pets") {
            Show(arrow); Move(*Reach(arrow), 8);
            // The finger stays down on the arrow during these frames, so the bag is still held.
            Frame::Advance(33); say("over arrow");
            Release(); Settle(bag); say("dropped");
            Show(bag);
            auto r = Reach(bag); std::cout << "reach " << (r ? Where(*r) : "none") << "\n";
            // Names what the camera finds at the box's centre, even when there is no place to
            // press.
            auto* o = KTCameraManager::Instance()->GetObjectAtPosition(bag->Physics()->DraggableCollider()->GetBounds().center);
            std::cout << (o ? As<Component>(o)->Describe() : "nothing") << "\n";
            if (r) { Press(*r); say("pressed"); Move(*r + Vector2(0, .3f), 3); say("moved"); Release(); }
        }
}
