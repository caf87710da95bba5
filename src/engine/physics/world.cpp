#include "engine/physics/world.h"

namespace {

std::vector<Ref<Rigidbody2D>> bodies;  // noted
std::vector<Ref<Collider2D>> colliders;

}  // namespace

void PhysicsWorld::NoteChange(Collider2D* collider) {
    if (collider->form->noted) return;
    collider->form->noted = true;
    colliders.push_back(collider);
}

void PhysicsWorld::NoteChange(Rigidbody2D* body) {
    if (body->noted) return;
    body->noted = true;
    bodies.push_back(body);
}

void PhysicsWorld::NoteCollidersBelow(const GameObject* object) {
    object->EachBelow<Collider2D>(Inactive::Include, [](Collider2D* collider) {
        NoteChange(collider);
        return false;
    });
}

void PhysicsWorld::Sync() {
    if (bodies.empty() && colliders.empty()) return;
    for (size_t i = 0; i < bodies.size(); ++i) {
        if (Rigidbody2D* body = bodies[i]) {
            body->noted = false;
            body->Refresh();
        }
    }
    bodies.clear();
    for (size_t i = 0; i < colliders.size(); ++i) {
        if (Collider2D* collider = colliders[i]) {
            collider->form->noted = false;
            collider->form->Refresh(*collider);
        }
    }
    colliders.clear();
}

b2DynamicTree& PhysicsWorld::Tree() {
    static b2DynamicTree tree;
    return tree;
}
