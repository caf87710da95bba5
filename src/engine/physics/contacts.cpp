/*
 * Turns the contacts that the library reports between single pieces into Enter, Stay and Exit
 * calls for whole colliders. All contacts of two colliders share one ColliderTouch, which stands
 * in the lists of both and counts them. BeginContact and EndContact only count and queue;
 * TellListeners later reviews the queue and calls the hooks. Because a listener may disable, move
 * or destroy things, the code copies what it still needs and checks again after each call. The
 * rest decides which pairs ignore each other, and answers questions about touches from what was
 * announced.
 */
#include "engine/physics/effectors.h"
#include "engine/physics/world.h"

namespace {

std::array<uint32_t, Layers::kCount> ignoredLayers{};  // for every layer, a bit for each that it doesn't touch

// Relies on kCount being a power of two. A layer of -1 becomes the last one.
int LayerIndex(int layer) { return layer & (Layers::kCount - 1); }  // also right for a damaged number
bool AreIgnored(int layerA, int layerB) { return ignoredLayers[LayerIndex(layerA)] >> LayerIndex(layerB) & 1; }

std::shared_ptr<ColliderTouch> FindTouch(const Collider2D* a, const Collider2D* b) {
    // A touch stands in the lists of both colliders, so searching the shorter one is enough. This
    // matters for a floor on which many things lie.
    auto& shorterList = a->state->touches.size() < b->state->touches.size() ? a->state->touches : b->state->touches;
    for (auto& touch : shorterList)
        if ((touch->a == a && touch->b == b) || (touch->a == b && touch->b == a)) return touch;
    return nullptr;
}

// Both colliders forget the touch.
void ForgetTouch(const std::shared_ptr<ColliderTouch>& touch) {
    // The pointer passed in must not be an element of these lists, because erasing would change it
    // during the loop. Whoever else still holds the touch, such as the review queue, recognizes by
    // the empty a that it is over.
    for (auto* collider : {touch->a, touch->b}) std::erase(collider->state->touches, touch);
    touch->a = touch->b = nullptr;
}

Vector2 VelocityOf(const Collider2D* collider) {
    Actor* actor = collider->state->actor;
    // A collider that isn't on stage counts as resting. Spin isn't included.
    return actor && actor->onStage ? FromLibrary(actor->onStage->GetLinearVelocity()) : Vector2();
}

GameObject* BodyObject(const Collider2D* collider) {
    Rigidbody2D* body = collider->state->body;
    return body ? body->gameObject : nullptr;
}

// The body's object is passed in, because a touch that ends must ask the object it was announced
// to, not the present one.
bool HearsContacts(const Collider2D* collider, const GameObject* bodyObject) {
    return collider->gameObject->HasHook(HookContacts) || (bodyObject && bodyObject->HasHook(HookContacts));
}

// Visits the library's contacts between two colliders on stage. It also has them for colliders that are only near.
void EachContact(const Collider2D* a, const Collider2D* b, auto&& visit) {
    Actor *actorA = a->state->actor, *actorB = b->state->actor;
    if (!actorA || !actorB || !actorA->onStage || !actorB->onStage) return;
    Actor* actor = actorA->isFixed ? actorB : actorA;  // its list is shorter: a floor has many contacts
    for (auto* edge = actor->onStage->GetContactList(); edge; edge = edge->next) {
        auto* first = Piece::Of(edge->contact->GetFixtureA()).collider;
        auto* second = Piece::Of(edge->contact->GetFixtureB()).collider;
        // The second argument tells whether a is the library's first fixture, on which the
        // direction of the contact normal depends.
        if ((first == a && second == b) || (first == b && second == a)) visit(*edge->contact, first == a);
    }
}

// True when one of them isn't on stage, so that nobody knows whether they still touch.
bool IsOffStage(const ColliderTouch& touch) {
    Actor *a = touch.a->state->actor, *b = touch.b->state->actor;
    // A collider without any actor is a different case: it has left the world, so its touch may
    // end.
    return touch.isAnnounced && a && b && (!a->onStage || !b->onStage);
}

// The order must match the columns of kNames in TellObject.
enum Moment { Enter, Stay, Exit };

// What the listeners of one touch are told.
struct Message {
    Collision2D seenByA{}, seenByB{};
    std::vector<Component*> listeners;
};

// An empty Message. Messages are used again for the next touch, because allocating them was most of the cost. A
// listener may end another touch while it is told of this one: telling of that one takes the next Message.
class ReusedMessage {
  public:
    ReusedMessage() {
        // Messages are held by pointer, so that a longer list doesn't move one that an outer call
        // is still using. While the first touch is told, inUse is 1, and a touch that ends
        // meanwhile takes messages[1].
        if (inUse == messages.size()) messages.push_back(std::make_unique<Message>());
        message = messages[inUse++].get();
        for (auto* seen : {&message->seenByA, &message->seenByB}) {
            // Clearing keeps the memory. The other fields still hold the last touch's values until
            // TellBoth sets them.
            seen->points.clear();
            seen->normals.clear();
        }
    }

    // Works like a stack: the message taken last must be given back first, so this object may only
    // live as a local variable.
    ~ReusedMessage() { --inUse; }
    Message* operator->() const { return message; }

  private:
    static inline std::vector<std::unique_ptr<Message>> messages;
    static inline size_t inUse = 0;
    Message* message;
};

void CallTriggerHook(IContacts& listener, Moment moment, Collider2D* other) {
    switch (moment) {
        case Enter: return listener.OnTriggerEnter2D(other);
        case Stay: return listener.OnTriggerStay2D(other);
        case Exit: return listener.OnTriggerExit2D(other);
    }
}

void CallCollisionHook(IContacts& listener, Moment moment, const Collision2D& collision) {
    switch (moment) {
        case Enter: return listener.OnCollisionEnter2D(collision);
        case Stay: return listener.OnCollisionStay2D(collision);
        case Exit: return listener.OnCollisionExit2D(collision);
    }
}

void TellObject(GameObject* object, const Collision2D& collision, bool asTrigger, Moment moment,
                std::vector<Component*>& listeners) {
    static constexpr const char* kNames[2][3] = {{"OnCollisionEnter2D", "OnCollisionStay2D", "OnCollisionExit2D"},
                                                 {"OnTriggerEnter2D", "OnTriggerStay2D", "OnTriggerExit2D"}};
    if (!object->HasHook(HookContacts)) return;
    listeners.clear();  // a list of its own, because listeners may change the components
    // The object's hook only says that some component listens, so each type is asked.
    for (auto* component : object->Components())
        if (component->GetType().hooks & HookContacts) listeners.push_back(component);
    for (auto* component : listeners) {
        // A listener called before may have destroyed this one.
        if (!component->IsAlive()) continue;
        auto& listener = *As<IContacts>(component);
        RunGuarded(component, kNames[asTrigger][moment], [&] {
            if (asTrigger)
                CallTriggerHook(listener, moment, collision.other);
            else
                CallCollisionHook(listener, moment, collision);
        });
    }
}

// Adds the points in which two colliders touch, as each of them sees these.
void AddPoints(const ColliderTouch& touch, Collision2D& seenByA, Collision2D& seenByB) {
    EachContact(touch.a, touch.b, [&](b2Contact& contact, bool aIsFirst) {
        b2WorldManifold inWorld;
        contact.GetWorldManifold(&inWorld);
        // The library's normal points from its first fixture to its second. Turned round where
        // needed, this one points from a to b.
        Vector2 fromA = FromLibrary(inWorld.normal) * (aIsFirst ? 1.f : -1.f);
        // Contacts of colliders that are only near have no points and add nothing.
        for (int i = 0; i < contact.GetManifold()->pointCount; ++i) {
            seenByA.points.push_back(FromLibrary(inWorld.points[i]));
            // Each side gets the normal that points towards itself. For a ball a on a floor b,
            // fromA is (0, -1): the ball sees (0, 1) and the floor (0, -1).
            seenByA.normals.push_back(-fromA);
            seenByB.points.push_back(FromLibrary(inWorld.points[i]));
            seenByB.normals.push_back(fromA);
        }
    });
}

// Tells the objects of both colliders, and those of their bodies.
void TellBoth(ColliderTouch& touch, Moment moment) {
    // Each side hears Stay and Exit only if it has heard Enter. These flags remember that
    // separately for both sides.
    if (moment == Enter) touch.wasToldA = touch.wasToldB = false;
    if (!HearsContacts(touch.a, touch.bodyObjectA) && !HearsContacts(touch.b, touch.bodyObjectB)) return;
    ColliderTouch announced = touch;  // a copy, because the first listener may end the touch
    ReusedMessage message;
    auto &seenByA = message->seenByA, &seenByB = message->seenByB;
    seenByA.other = seenByB.ownCollider = announced.b;
    seenByB.other = seenByA.ownCollider = announced.a;
    seenByA.relativeVelocity =
        moment == Enter ? announced.meetingSpeed : VelocityOf(announced.b) - VelocityOf(announced.a);
    seenByB.relativeVelocity = -seenByA.relativeVelocity;
    // Triggers report no points, and at the end of a touch there is nothing left to measure.
    if (!announced.isAnnouncedAsTrigger && moment != Exit) AddPoints(announced, seenByA, seenByB);
    for (auto [seen, bodyObject] : {std::pair(&seenByA, &announced.bodyObjectA), {&seenByB, &announced.bodyObjectB}}) {
        bool& wasTold = seen == &seenByA ? touch.wasToldA : touch.wasToldB;
        // This asks the live touch, not the copy. If a's listener disables its collider during
        // Enter, the touch is no longer announced: a has already heard Exit from EndTouchesOf, and
        // b hears neither Enter nor Exit.
        if (moment == Enter ? !touch.isAnnounced : !wasTold) continue;
        wasTold = true;
        auto* ownObject = seen->ownCollider->gameObject;
        auto* otherBodyObject = BodyObject(seen->other);
        seen->otherBody = seen->other->state->body;
        seen->otherObject = otherBodyObject ? otherBodyObject : seen->other->gameObject;
        TellObject(ownObject, *seen, announced.isAnnouncedAsTrigger, moment, message->listeners);
        // If the collider sits on the body's own object, that object has just been told and must
        // not hear it twice.
        if (*bodyObject && *bodyObject != ownObject)
            TellObject(*bodyObject, *seen, announced.isAnnouncedAsTrigger, moment, message->listeners);
    }
}

}  // namespace

Contacts& Contacts::Get() {
    static Contacts contacts;
    return contacts;
}

// The library asks this before it makes a contact. Ignored pairs never meet. A trigger meets
// everything unless both sides are fixed, whatever their layers. Solid colliders need layers that
// don't ignore each other and at least one dynamic body, because otherwise neither could be pushed
// away.
bool Contacts::ShouldCollide(b2Fixture* a, b2Fixture* b) {
    const Piece& first = Piece::Of(a);
    const Piece& second = Piece::Of(b);
    if (Physics2D::IsIgnored(first.collider, second.collider)) return false;
    if (first.collider->IsTrigger() || second.collider->IsTrigger())
        return !first.actor->isFixed || !second.actor->isFixed;
    int layerA = first.collider->gameObject->Layer();
    int layerB = second.collider->gameObject->Layer();
    if (AreIgnored(layerA, layerB)) return false;
    auto canBePushed = [](Actor* actor) { return actor->body && actor->body->BodyType() == RigidbodyType2D::Dynamic; };
    return canBePushed(first.actor) || canBePushed(second.actor);
}

void Contacts::ReviewLater(const std::shared_ptr<ColliderTouch>& touch) {
    // The flag keeps a touch from standing in the queue twice, however many of its contacts
    // change.
    if (!touch->awaitsReview) touchesToReview.push_back(touch);
    touch->awaitsReview = true;
    PhysicsWorld::RequestStep();
}

void Contacts::BeginContact(b2Contact* contact) {
    const Piece& a = Piece::Of(contact->GetFixtureA());
    const Piece& b = Piece::Of(contact->GetFixtureB());
    auto touch = FindTouch(a.collider, b.collider);
    if (!touch) {
        bool isOlder =
            a.collider->state->creationNumber < b.collider->state->creationNumber;  // the older one hears of it first
        touch = isOlder ? std::make_shared<ColliderTouch>(a.collider, b.collider)
                        : std::make_shared<ColliderTouch>(b.collider, a.collider);
        a.collider->state->touches.push_back(touch);
        b.collider->state->touches.push_back(touch);
    }
    // Only the first contact between two colliders is news: a polygon of three pieces on one box
    // counts to 3 but is queued once. If an announced touch breaks off and returns before its
    // review, the count goes 1, 0, 1, and the review finds nothing to tell.
    if (touch->contactCount++ > 0 || touch->isAnnounced) return;
    // Taken now, before the solver lets the colliders push each other.
    touch->meetingSpeed = VelocityOf(touch->b) - VelocityOf(touch->a);
    if (!a.collider->IsTrigger() && !b.collider->IsTrigger())
        for (Actor* actor : {a.actor, b.actor}) actor->isAwake = !actor->isFixed;
    ReviewLater(touch);
}

void Contacts::EndContact(b2Contact* contact) {
    auto touch = FindTouch(Piece::Of(contact->GetFixtureA()).collider, Piece::Of(contact->GetFixtureB()).collider);
    // The order of the conditions matters: the count must fall even while an actor leaves the
    // stage. Such an actor may return with new pieces and still touch the same things, so this
    // alone isn't an end. The touch is missing if EndTouchesOf has already forgotten it.
    if (touch && --touch->contactCount == 0 && !isActorLeaving) ReviewLater(touch);
}

void Contacts::PreSolve(b2Contact* contact, const b2Manifold*) {
    contact->ResetFriction();
    contact->ResetRestitution();
    contact->SetTangentSpeed(0);  // removes what an effector has set
    if (!Effector2D::activeCount) return;
    const Piece& a = Piece::Of(contact->GetFixtureA());
    const Piece& b = Piece::Of(contact->GetFixtureB());
    // Either collider may have an effector. The sign turns the normal so that it points from the
    // effector's own collider to the other.
    for (auto [own, other, sign] : {std::tuple(a.collider, b.collider, 1.f), {b.collider, a.collider, -1.f}}) {
        auto* effector = Effector2D::Of(own, other);
        if (!effector) continue;
        b2WorldManifold inWorld;
        contact->GetWorldManifold(&inWorld);
        // FindTouch finds one here, because BeginContact comes before PreSolve and creates it.
        effector->AdjustContact(*contact, *FindTouch(own, other), own, FromLibrary(inWorld.normal) * sign);
    }
}

// Touches of awake colliders that go on, and that somebody wants to hear of in every step.
std::vector<std::shared_ptr<ColliderTouch>> Contacts::LastingTouches(std::span<Actor* const> awakeActors) {
    // Two awake colliders both list their touch. The step number marks it as seen, so it is
    // collected only once.
    ++stepCount;
    std::vector<std::shared_ptr<ColliderTouch>> lasting;
    for (auto* actor : awakeActors) {
        for (auto* collider : actor->colliders) {
            // Expects every awake actor to have a body, so fixed actors must not be in the list.
            bool ownSideHears = HearsContacts(collider, actor->body->gameObject);
            for (auto& touch : collider->state->touches) {
                if (!touch->isAnnounced || touch->lastCheckedStep == stepCount) continue;
                touch->lastCheckedStep = stepCount;
                auto* other = touch->OtherThan(collider);
                if (ownSideHears || HearsContacts(other, BodyObject(other))) lasting.push_back(touch);
            }
        }
    }
    return lasting;
}

// Tells that the touch has begun or ended, if it has.
static void Review(const std::shared_ptr<ColliderTouch>& touch) {
    // Reset first, so that a listener can queue the same touch again.
    touch->awaitsReview = false;
    // The touch was forgotten while it waited, or its state can't be known at the moment and stays
    // as announced.
    if (!touch->a || IsOffStage(*touch)) return;
    bool asTrigger = touch->a->IsTrigger() || touch->b->IsTrigger();
    // A collider that becomes a trigger while it touches ends one touch and begins another: its
    // listeners hear OnCollisionExit2D, then OnTriggerEnter2D. The Exit still uses the old
    // isAnnouncedAsTrigger, which changes only below.
    if (touch->isAnnounced && (!touch->CountsAsTouch() || asTrigger != touch->isAnnouncedAsTrigger)) {
        // Set before the listeners are told: if one of them disables a collider, EndTouchesOf must
        // not tell the Exit again.
        touch->isAnnounced = false;
        TellBoth(*touch, Exit);
    }
    // Asked again, because a listener of the Exit may have ended the touch for good.
    if (!touch->a || touch->isAnnounced) return;
    if (touch->CountsAsTouch()) {
        // Must be set before TellBoth, which skips an Enter whose touch isn't announced.
        touch->isAnnounced = true;
        touch->isAnnouncedAsTrigger = asTrigger;
        // Remembered for the Exit, which must reach the same objects even if a collider has
        // another body by then.
        touch->bodyObjectA = BodyObject(touch->a);
        touch->bodyObjectB = BodyObject(touch->b);
        TellBoth(*touch, Enter);
    } else if (touch->contactCount == 0) {
        // A touch that doesn't count but still has contacts is kept, because EndContact has to
        // find it.
        ForgetTouch(touch);
    }
}

void Contacts::TellListeners(std::span<Actor* const> awakeActors) {
    // Collected before the reviews, so that a touch that begins now gets its Enter but no Stay in
    // the same step.
    auto lasting = LastingTouches(awakeActors);
    // The queue is taken out whole. What listeners add meanwhile goes into a new one for the next
    // call, and the loop's list doesn't change under it.
    for (auto& touch : std::exchange(touchesToReview, {})) Review(touch);
    // Some of these may have ended in the reviews or through an earlier listener.
    for (auto& touch : lasting)
        if (touch->isAnnounced) TellBoth(*touch, Stay);
}

void Contacts::EndTouchesOf(Collider2D* collider) {
    // Starts afresh from the back each time, because listeners may change the list. The touch
    // leaves it before anyone is told, so the loop comes to an end even if a listener disables the
    // collider again.
    while (!collider->state->touches.empty()) {
        auto touch = collider->state->touches.back();
        // ForgetTouch empties a and b, which the Exit still needs.
        ColliderTouch ended = *touch;
        touch->isAnnounced = false;
        ForgetTouch(touch);
        if (ended.isAnnounced) TellBoth(ended, Exit);
    }
}

void Contacts::Clear() {
    touchesToReview.clear();
    ignoredLayers = {};
}

// ---- ignored

void Physics2D::IgnoreCollision(const Collider2D* a, const Collider2D* b, bool ignore) {
    // The check for the present state also guarantees that the entry to erase below exists.
    if (!a || !b || a == b || IsIgnored(a, b) == ignore) return;
    for (auto [collider, other] : {std::pair(a, b), std::pair(b, a)}) {
        auto& ignored = collider->state->ignoredColliders;
        // The lists stay sorted by address, which the binary search in IsIgnored needs.
        auto place = std::lower_bound(ignored.begin(), ignored.end(), other);
        if (ignore)
            ignored.insert(place, other);
        else
            ignored.erase(place);
    }
    auto touch = FindTouch(a, b);
    // Ignored colliders have no contact, so the library must look again whenever ignoring ends.
    // When it begins, that is only needed if they touch or are near each other.
    bool matters = !ignore || touch;
    EachContact(a, b, [&](b2Contact&, bool) { matters = true; });
    if (!matters) return;
    for (auto* collider : {a, b}) {
        Actor* actor = collider->state->actor;
        if (!actor) continue;
        // Makes the library ask ShouldCollide again for the contacts of this actor.
        actor->Refilter();
        if (touch && !actor->isFixed) actor->WakeUp();  // it may have rested on the other
    }
}

bool Physics2D::IsIgnored(const Collider2D* a, const Collider2D* b) {
    // Each knows of the other. The shorter list is searched.
    if (a->state->ignoredColliders.size() > b->state->ignoredColliders.size()) std::swap(a, b);
    return std::binary_search(a->state->ignoredColliders.begin(), a->state->ignoredColliders.end(), b);
}

void Collider2D::OnLayerChanged() {
    // While no layer ignores another, a new layer changes nothing about what touches.
    if (ignoredLayers == decltype(ignoredLayers){} || !state->actor) return;
    state->actor->Refilter();
    state->actor->WakeTouching();
    state->actor->WakeUp();
}

void Physics2D::IgnoreLayerCollision(int a, int b, bool ignore) {
    // Both directions are stored, so AreIgnored needs only one look. For layers 3 and 5, this sets
    // bit 5 in entry 3 and bit 3 in entry 5.
    for (auto [layer, other] : {std::pair(a, b), std::pair(b, a)}) {
        uint32_t& ignored = ignoredLayers[LayerIndex(layer)];
        uint32_t bit = 1u << LayerIndex(other);
        ignored = ignore ? ignored | bit : ignored & ~bit;
    }
}

// ---- touched colliders

bool Collider2D::IsTouching(const Collider2D* other) const {
    auto touch = FindTouch(this, other);
    // Goes by what was announced, so the answer agrees with what the listeners have heard. A touch
    // that still awaits its Enter doesn't count.
    return touch && touch->isAnnounced;
}

bool Collider2D::IsTouchingLayers(LayerMask mask) const {
    return std::ranges::any_of(state->touches, [&](auto& touch) {
        return touch->isAnnounced && mask.Has(touch->OtherThan(this)->gameObject->Layer());
    });
}

bool Collider2D::IsTouching(const ContactFilter2D& filter) const {
    return std::ranges::any_of(state->touches, [&](auto& touch) {
        auto* other = touch->OtherThan(this);
        float depth = other->transform->Position().z;
        if (!touch->isAnnounced || (!filter.useTriggers && other->IsTrigger())) return false;
        if (filter.useLayerMask && !filter.layerMask.Has(other->gameObject->Layer())) return false;
        if (filter.useDepth && (depth < filter.minDepth || depth > filter.maxDepth)) return false;
        if (!filter.useNormalAngle) return true;
        // Comes last, because measuring the distance costs far more than the tests above.
        Vector2 normal = DistanceTo(other).normal;
        // atan2 gives -180 to 180 degrees, while the filter is compared with 0 to 360: a normal
        // straight down is 270, not -90. Both limits are included, and a range that runs past 360
        // matches only if it is split.
        float angle = Repeat(std::atan2(normal.y, normal.x) * kDegrees, 360);
        return angle >= filter.minNormalAngle && angle <= filter.maxNormalAngle;
    });
}
