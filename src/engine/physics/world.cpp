#include "engine/physics/world.h"

#include "engine/scene/frame.h"

namespace {

std::unique_ptr<b2World> library;
std::vector<Ref<Rigidbody2D>> bodies;  // noted
std::vector<Ref<Collider2D>> colliders;
std::vector<Ref<Rigidbody2D>> unweighed;
bool disturbed = false;

int Depth(const Transform* transform) {
    int depth = 0;
    while ((transform = transform->Parent())) ++depth;
    return depth;
}

void Step() {
    PhysicsWorld::Sync();
    if (!disturbed) return;
    disturbed = false;
    auto& world = PhysicsWorld::Library();
    world.SetGravity(ToLibrary(Physics2D::gravity));
    world.Step(Time::kStep, 8, 3);

    std::vector<std::pair<int, Rigidbody2D*>> moving;
    for (b2Body* b = world.GetBodyList(); b; b = b->GetNext()) {
        if (b->GetType() == b2_staticBody || !b->IsAwake() || !b->IsEnabled()) continue;
        if (auto* body = reinterpret_cast<Rigidbody2D*>(b->GetUserData().pointer))
            moving.push_back({Depth(body->transform), body});
        else
            b->SetAwake(false);  // a fixed trigger: by now it has found what it touches
    }
    // A body that hangs below another one goes its own way: it is placed after that one.
    auto isHigher = [](auto& a, auto& b) { return a.first < b.first; };
    if (!std::is_sorted(moving.begin(), moving.end(), isHigher))
        std::stable_sort(moving.begin(), moving.end(), isHigher);
    std::vector<Rigidbody2D*> awake;
    for (auto& [_, body] : moving) awake.push_back(body), body->Follow();
    disturbed = !awake.empty();
    Contacts::Get().Tell(awake);
}
const AtFrame physics(Frame::Physics, 0, Step);

const bool resets = (Frame::OnReset([] {
                         bodies.clear(), colliders.clear(), unweighed.clear();
                         Contacts::Get().Clear();
                         library = nullptr;
                         disturbed = false;
                     }),
                     true);

}  // namespace

b2World& PhysicsWorld::Library() {
    if (!library) {
        library = std::make_unique<b2World>(b2Vec2(0, 0));
        library->SetContactListener(&Contacts::Get());
        library->SetContactFilter(&Contacts::Get());
    }
    return *library;
}

void PhysicsWorld::Note(Collider2D* collider) {
    if (std::exchange(collider->form->noted, true)) return;
    colliders.push_back(collider);
}

void PhysicsWorld::Note(Rigidbody2D* body) {
    if (std::exchange(body->noted, true)) return;
    bodies.push_back(body);
}

void PhysicsWorld::NoteBelow(const GameObject* object) {
    object->EachBelow<Collider2D>(Inactive::Include, [](Collider2D* collider) { return Note(collider), false; });
}

void PhysicsWorld::Weigh(Rigidbody2D* body) {
    if (!std::exchange(body->unweighed, true)) unweighed.push_back(body);
}

void PhysicsWorld::Sync() {
    if (bodies.empty() && colliders.empty()) return;
    for (size_t i = 0; i < bodies.size(); ++i)
        if (Rigidbody2D* body = bodies[i]) body->noted = false, body->Lead();
    bodies.clear();
    for (size_t i = 0; i < colliders.size(); ++i)
        if (Collider2D* collider = colliders[i]) collider->form->noted = false, collider->form->Refresh(*collider);
    colliders.clear();
    for (auto& body : unweighed)
        if (body) body->Weigh();
    unweighed.clear();
}

void PhysicsWorld::Disturb() { disturbed = true; }

void PhysicsWorld::Rouse(b2Body* body) {
    body->SetAwake(true);
    if (body->GetType() == b2_staticBody)
        for (auto* edge = body->GetContactList(); edge; edge = edge->next) edge->other->SetAwake(true);
    Disturb();
}
