/*
 * Plays throws and drops in the test town and prints the positions it samples, without expecting
 * any result, so the output is for reading. Throw flicks a ball at four speeds and follows its
 * flight. Fall carries one cup above a shelf, to the floor and back to the shelf, so each part
 * starts from where the last one ended.
 */
#include "core/town.h"
struct Probe : TownTest {};
TEST_F(Probe, Throw) {
    for (float step : {0.3f, 0.6f, 1.f, 2.f}) {
        auto* ball = Thing("ball", {0, 1});
        Frame::Advance();
        Press(ball->WorldPosition());
        // The path is 4 * step long on the diagonal: a step of 0.3 gives about 0.85 along each
        // axis, 1.2 in all.
        Vector2 from = ball->WorldPosition(), to = from + Vector2(step, step) * 4 * 0.707f;
        Move(from, to, 4);
        Release();
        // Taken after the release, so the printed height leaves out what the finger itself lifted.
        Vector2 start = ball->WorldPosition(); float top = start.y, time = 0;
        for (int i = 0; i < 90; ++i) {
            Frame::Advance();
            top = std::max(top, ball->WorldPosition().y);
            if (i % 6 == 0) printf("(%.2f %.2f) ", ball->WorldPosition().x, ball->WorldPosition().y);
        }
        printf("\nstep %.1f: start %.2f %.2f, %.2f up, ends at %.2f %.2f\n", step, start.x, start.y, top - start.y, ball->WorldPosition().x, ball->Physics()->SupportBottom());
    }
}
TEST_F(Probe, Fall) {
    auto* shelf = Shelf({0, 4}, 4);
    auto* cup = Thing("cup", {0, 1});
    Frame::Advance();
    Drag(cup->WorldPosition(), {0.5f, 8});
    // Printing comes before the frame, so the first number is the height right after the drag.
    for (int i = 0; i < 40; ++i) { printf("%.4f ", cup->Physics()->SupportBottom()); Frame::Advance(); }
    printf("\nparent %s, order %d layer %d kin %d\n", cup->transform->Parent() ? cup->transform->Parent()->gameObject->name.c_str() : "-", cup->SortingOrder(), cup->SortingLayerID(), cup->Physics()->Kinematic());
    (void)shelf;
    Drag(cup->WorldPosition(), {5, 1});
    for (int i = 0; i < 10; ++i) { printf("%.4f ", cup->Physics()->SupportBottom()); Frame::Advance(); }
    printf("\nparent %s, order %d layer %d kin %d\n", cup->transform->Parent() ? cup->transform->Parent()->gameObject->name.c_str() : "-", cup->SortingOrder(), cup->SortingLayerID(), cup->Physics()->Kinematic());
    Drag(cup->WorldPosition(), {0.5f, 4.15f});
    for (int i = 0; i < 20; ++i) { printf("%.4f ", cup->Physics()->SupportBottom()); Frame::Advance(); }
    printf("\nparent %s, order %d layer %d kin %d\n", cup->transform->Parent() ? cup->transform->Parent()->gameObject->name.c_str() : "-", cup->SortingOrder(), cup->SortingLayerID(), cup->Physics()->Kinematic());
}
