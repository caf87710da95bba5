/*
 * Collects the bodies and colliders that code has changed, and refreshes them together when Sync
 * is called. The awaitsRefresh flag keeps each from being listed twice. The tree of boxes for all
 * pieces is made here on first use.
 */
#include "engine/physics/world.h"

namespace {

std::vector<Ref<Rigidbody2D>> changedBodies;
std::vector<Ref<Collider2D>> changedColliders;

}  // namespace

void PhysicsWorld::NoteChange(Collider2D* collider) {
    if (collider->state->awaitsRefresh) return;
    collider->state->awaitsRefresh = true;
    changedColliders.push_back(collider);
}

void PhysicsWorld::NoteChange(Rigidbody2D* body) {
    if (body->awaitsRefresh) return;
    body->awaitsRefresh = true;
    changedBodies.push_back(body);
}

void PhysicsWorld::NoteCollidersBelow(const GameObject* object) {
    object->AnyWithin<Collider2D>(Inactive::Include, [](Collider2D* collider) {
        NoteChange(collider);
        // False makes the search go on to the next collider.
        return false;
    });
}

void PhysicsWorld::Sync() {
    if (changedBodies.empty() && changedColliders.empty()) return;
    // Goes by index, since a Refresh may note more and lengthen the list. Bodies come first, so
    // colliders they note are still handled in this Sync.
    for (size_t i = 0; i < changedBodies.size(); ++i) {
        if (Rigidbody2D* body = changedBodies[i]) {
            // Lowered before Refresh, so a change noted meanwhile isn't lost.
            body->awaitsRefresh = false;
            body->Refresh();
        }
    }
    changedBodies.clear();
    for (size_t i = 0; i < changedColliders.size(); ++i) {
        if (Collider2D* collider = changedColliders[i]) {
            collider->state->awaitsRefresh = false;
            collider->state->Refresh(*collider);
        }
    }
    changedColliders.clear();
}

b2DynamicTree& PhysicsWorld::Tree() {
    static b2DynamicTree tree;
    return tree;
}
