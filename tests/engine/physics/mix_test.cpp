/*
 * Makes 3000 random changes to a crowd of up to 40 boxes and compares the engine with simple
 * calculations that keep no state between turns. After each change a point query is checked
 * against the transforms. Every 50th turn the scene is first given time to settle, and then each
 * pair of boxes is checked for touching. Diary components meanwhile compare the exits they are
 * told of with the enters before them.
 */
#include <gtest/gtest.h>

#include <random>
#include <set>

#include "engine/physics/colliders.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/frame.h"

namespace {

// Remembers what its object touches, and checks that every enter has one exit.
class Diary : public Component, public IContacts {
    COMPONENT(Diary, Component)
    std::multiset<Collider2D*> touched;
    // One count for all diaries, so that a mistake is still known after its object is destroyed.
    static inline int wrong = 0;

    // A diary on a body also hears of the colliders below it, so the same other collider can be
    // entered more than once. A plain set would lose count.
    void Open(Collider2D* other) { touched.insert(other); }
    void Close(Collider2D* other) {
        // Erasing by the iterator takes out one entry; erasing by value would remove all equal
        // ones. An exit without an entry is counted as wrong.
        auto entry = touched.find(other);
        if (entry == touched.end())
            ++wrong;
        else
            touched.erase(entry);
    }

    void OnCollisionEnter2D(const Collision2D& c) override { Open(c.other); }
    void OnCollisionExit2D(const Collision2D& c) override { Close(c.other); }
    void OnTriggerEnter2D(Collider2D* other) override { Open(other); }
    void OnTriggerExit2D(Collider2D* other) override { Close(other); }
};
DESCRIBE(Diary);

// Whether a query for the point should find the box, calculated from the transforms alone. -1: the point is too near to
// the border to say.
int IsSeenAt(const BoxCollider2D* box, Vector2 point) {
    auto body = box->Body();
    if (!box->ActiveAndEnabled() || (body && !body->Simulated())) return 0;
    Vector3 scale = box->transform->LossyScale();
    Vector3 local = box->transform->InverseTransformPoint(point);
    // How far the point is inside the nearer side on each axis, negative if outside. Just the x
    // offset counts, as the test below leaves the y offset at 0.
    Vector2 inside = box->Size() / 2 - Vector2(std::abs(local.x - box->Offset().x), std::abs(local.y));
    // Scaled back to world units, without the sign, as boxes may be mirrored. With a size of 2, a
    // local x of 0.9 and a scale of 0.5, the border is 0.05 away on that axis.
    float border = std::min(inside.x * std::abs(scale.x), inside.y * std::abs(scale.y));
    return std::abs(border) < 0.02f ? -1 : border > 0;
}

// Whether two boxes should touch. -1: they are too near to each other to say, or one of them may still move.
int AreTouching(const BoxCollider2D* a, const BoxCollider2D* b) {
    for (auto* box : {a, b}) {
        // All bodies above count, not just the box's own, because a moving parent carries its
        // children along.
        for (auto* body : box->gameObject->AllAbove<Rigidbody2D>())
            if (body->IsAwake()) return -1;
    }
    auto kind = [](auto* box) { return box->Body() ? box->Body()->BodyType() : RigidbodyType2D::Static; };
    auto is = [&](RigidbodyType2D type) { return kind(a) == type || kind(b) == type; };
    auto apart = a->DistanceTo(b);
    if (!apart.valid || Physics2D::IsIgnored(a, b) || (a->Body() && a->Body() == b->Body())) return 0;
    bool isTrigger = a->IsTrigger() || b->IsTrigger();
    // With a trigger, one of the two must be other than static. Two solid boxes need a dynamic
    // one, so a kinematic box resting in a static one doesn't count as touching.
    if (isTrigger ? kind(a) == kind(b) && is(RigidbodyType2D::Static) : !is(RigidbodyType2D::Dynamic)) return 0;
    return std::abs(apart.distance) < 0.05f ? -1 : apart.distance < 0;
}

// Changes anything at random. The queries and the contacts must still say what a player sees.
TEST(PhysicsMixTest, NoMixOfChangesLeavesAnythingBehind) {
    // The seed is fixed, so a failure comes back at the same turn, which the messages print.
    std::minstd_rand random(5);
    auto any = [&](int n) { return int(random() / 7 % n); };
    auto some = [&](float lo, float hi) { return lo + (hi - lo) * any(1000) / 1000.f; };
    std::vector<Ref<GameObject>> objects;
    Diary::wrong = 0;
    // Without gravity, and with drag on the bodies, things come to rest and can be judged.
    Physics2D::gravity = {0, 0};
    for (int turn = 0; turn < 3000; ++turn) {
        if (objects.size() < 40) {
            auto* object = GameObject::Create("thing");
            object->Add<Diary>();
            object->Add<BoxCollider2D>()->SetSize({some(0.2f, 2), some(0.2f, 2)});
            object->transform->SetPosition({some(-5, 5), some(-5, 5), 0});
            objects.push_back(object);
        }
        GameObject* object = objects[any(objects.size())];
        GameObject* other = objects[any(objects.size())];
        auto box = object->Get<BoxCollider2D>();
        auto body = object->Get<Rigidbody2D>();
        auto* transform = object->transform;
        // The variable body keeps its old value, so a body added here is first picked for the
        // changes that need one in a later turn.
        if (!body && any(2)) object->Add<Rigidbody2D>()->SetDrag(5);
        const std::function<void()> changes[] = {
            [&] {
                transform->SetPosition({some(-5, 5), some(-5, 5), 0});
            },
            [&] {
                transform->SetEuler({0, 0, some(0, 360)});
            },
            [&] {
                transform->SetLocalScale({some(0.5f, 1.5f) * (any(2) ? 1 : -1), some(0.5f, 1.5f), 1});
            },
            [&] { transform->SetParent(other->transform->IsWithin(transform) ? nullptr : other->transform); },
            [&] { transform->SetParent(nullptr); },
            [&] { object->SetActive(any(3)); },
            [&] { box->SetEnabled(any(3)); },
            [&] { box->SetTrigger(any(2)); },
            [&] {
                box->SetOffset({some(-1, 1), 0});
            },
            [&] { Physics2D::IgnoreCollision(box, other->Get<BoxCollider2D>(), any(2)); },
            [&] { Destroy(any(4) ? nullptr : object); },
            [&] { Frame::Advance(any(4)); },
            [&] { Frame::Advance(any(4)); },
            [&] { body->SetSimulated(any(3)); },  // this change and the following ones need a body
            [&] { body->SetBodyType(RigidbodyType2D(any(3))); },
            [&] {
                body->AddForce({some(-5, 5), 5}, ForceMode2D::Impulse);
            },
            [&] { DestroyNow(body); },
        };
        // The first 13 changes suit any object. The last 4 use the body and are drawn only if
        // there was one.
        changes[any(body ? 17 : 13)]();
        // Contacts are compared on these turns alone, and AreTouching gives no verdict on boxes
        // that may still move.
        if (turn % 50 == 0) Frame::Advance(45);
        // The checks below use the components of each object without asking whether it still
        // exists, so destroyed ones have to go first.
        std::erase_if(objects, [](auto& gone) { return !gone; });

        Vector2 point(some(-6, 6), some(-6, 6));
        auto found = Physics2D::OverlapPointAll(point);
        for (auto& one : objects) {
            auto here = one->Get<BoxCollider2D>();
            int isSeen = IsSeenAt(here, point);
            // The count must equal 0 or 1, so a box that is found twice fails as well.
            ASSERT_TRUE(isSeen < 0 || std::count(found.begin(), found.end(), here) == isSeen) << turn;
            for (auto& two : objects) {
                // Each pair comes up in both orders, so IsTouching must also agree with itself
                // from either side.
                if (turn % 50 || one == two) continue;
                auto there = two->Get<BoxCollider2D>();
                int isTouching = AreTouching(here, there);
                ASSERT_TRUE(isTouching < 0 || here->IsTouching(there) == isTouching) << turn;
            }
        }
        ASSERT_EQ(Diary::wrong, 0) << turn;
    }
}

}  // namespace
