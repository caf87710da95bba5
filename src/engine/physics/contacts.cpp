#include "engine/physics/world.h"

namespace {

std::array<uint32_t, 32> apart{};  // for every layer, those that it doesn't push

std::shared_ptr<Touch> FindTouch(const Collider2D* a, const Collider2D* b) {
    auto& list = a->form->touches.size() < b->form->touches.size() ? a->form->touches : b->form->touches;
    for (auto& touch : list)
        if ((touch->a == a && touch->b == b) || (touch->a == b && touch->b == a)) return touch;
    return nullptr;
}

void Part(const std::shared_ptr<Touch>& touch) {
    for (auto* collider : {touch->a, touch->b}) std::erase(collider->form->touches, touch);
    touch->a = touch->b = nullptr;
}

Vector2 VelocityOf(const Collider2D* collider) {
    return collider->form->host ? FromLibrary(collider->form->host->GetLinearVelocity()) : Vector2();
}

bool Hears(const Collider2D* collider) {
    auto* body = collider->form->body;
    return collider->gameObject->Hears(HookContacts) || (body && body->gameObject->Hears(HookContacts));
}

// Where they touch, and which way a's surface pushes b there.
void EachPoint(const Collider2D* a, const Collider2D* b, auto&& visit) {
    b2Body *hostA = a->form->host, *hostB = b->form->host;
    if (!hostA || !hostB) return;
    b2Body* host = hostA->GetType() == b2_staticBody ? hostB : hostA;  // a floor has many contacts
    for (auto* edge = host->GetContactList(); edge; edge = edge->next) {
        auto* first = Piece::Of(edge->contact->GetFixtureA()).collider;
        auto* second = Piece::Of(edge->contact->GetFixtureB()).collider;
        if (!edge->contact->IsTouching() || !((first == a && second == b) || (first == b && second == a))) continue;
        b2WorldManifold where;
        edge->contact->GetWorldManifold(&where);
        for (int i = 0; i < edge->contact->GetManifold()->pointCount; ++i)
            visit(FromLibrary(where.points[i]), FromLibrary(where.normal) * (first == a ? 1.f : -1.f));
    }
}

enum Moment { Enter, Stay, Exit };

void Tell(GameObject* object, const Collision2D& collision, bool asTrigger, Moment moment) {
    static constexpr const char* kNames[2][3] = {{"OnCollisionEnter2D", "OnCollisionStay2D", "OnCollisionExit2D"},
                                                 {"OnTriggerEnter2D", "OnTriggerStay2D", "OnTriggerExit2D"}};
    if (!object->Hears(HookContacts) || !object->ActiveInHierarchy()) return;
    auto components = object->Components();  // hearing it may change them
    for (auto* component : components) {
        if (!(component->GetType().hooks & HookContacts) || !component->IsAlive()) continue;
        Guarded(component, kNames[asTrigger][moment], [&] {
            auto& listener = *As<IContacts>(component);
            if (asTrigger)
                moment == Enter  ? listener.OnTriggerEnter2D(collision.collider)
                : moment == Stay ? listener.OnTriggerStay2D(collision.collider)
                                 : listener.OnTriggerExit2D(collision.collider);
            else
                moment == Enter  ? listener.OnCollisionEnter2D(collision)
                : moment == Stay ? listener.OnCollisionStay2D(collision)
                                 : listener.OnCollisionExit2D(collision);
        });
    }
}

// Tells the collider's object, and its body's when that is another one.
void Tell(Collider2D* mine, Collider2D* other, Vector2 speed, bool asTrigger, Moment moment) {
    if (!Hears(mine)) return;
    Rigidbody2D *body = mine->form->body, *others = other->form->body;
    Collision2D collision{other, mine, others, others ? others->gameObject : other->gameObject, speed, {}, {}};
    if (!asTrigger && moment != Exit)
        EachPoint(other, mine, [&](Vector2 point, Vector2 normal) {
            collision.points.push_back(point), collision.normals.push_back(normal);
        });
    Tell(mine->gameObject, collision, asTrigger, moment);
    if (body && body->gameObject != mine->gameObject) Tell(body->gameObject, collision, asTrigger, moment);
}

void Tell(const Touch& touch, Moment moment) {
    Touch now = touch;  // it may end while the first one hears of it
    Tell(now.a, now.b, now.speed, now.asTrigger, moment);
    Tell(now.b, now.a, -now.speed, now.asTrigger, moment);
}

}  // namespace

Contacts& Contacts::Get() {
    static Contacts contacts;
    return contacts;
}

bool Contacts::ShouldCollide(b2Fixture* a, b2Fixture* b) {
    auto *first = Piece::Of(a).collider, *second = Piece::Of(b).collider;
    if (Physics2D::IsIgnored(first, second)) return false;
    Rigidbody2D *bodyA = first->form->body, *bodyB = second->form->body;
    if (bodyA && bodyA == bodyB) return false;
    auto is = [](Rigidbody2D* body, RigidbodyType2D type) {
        return (body ? body->BodyType() : RigidbodyType2D::Static) == type;
    };
    if (first->IsTrigger() || second->IsTrigger())
        return !is(bodyA, RigidbodyType2D::Static) || !is(bodyB, RigidbodyType2D::Static);
    if (apart[first->gameObject->Layer() & 31] >> (second->gameObject->Layer() & 31) & 1) return false;
    return is(bodyA, RigidbodyType2D::Dynamic) || is(bodyB, RigidbodyType2D::Dynamic);
}

void Contacts::Queue(const std::shared_ptr<Touch>& touch) {
    if (!std::exchange(touch->queued, true)) changes.push_back(touch);
    PhysicsWorld::Disturb();
}

void Contacts::BeginContact(b2Contact* contact) {
    auto *a = Piece::Of(contact->GetFixtureA()).collider, *b = Piece::Of(contact->GetFixtureB()).collider;
    auto touch = FindTouch(a, b);
    if (!touch) {
        touch = std::make_shared<Touch>(a, b);
        a->form->touches.push_back(touch), b->form->touches.push_back(touch);
    }
    if (touch->contacts++ == 0) touch->speed = VelocityOf(touch->b) - VelocityOf(touch->a);
    Queue(touch);
}

void Contacts::EndContact(b2Contact* contact) {
    auto touch = FindTouch(Piece::Of(contact->GetFixtureA()).collider, Piece::Of(contact->GetFixtureB()).collider);
    if (!touch) return;
    --touch->contacts;
    Queue(touch);
}

void Contacts::Tell(std::span<Rigidbody2D* const> awake) {
    ++step;
    std::vector<std::shared_ptr<Touch>> lasting;
    for (auto* body : awake)
        for (auto* fixture = body->library->GetFixtureList(); fixture; fixture = fixture->GetNext()) {
            auto* collider = Piece::Of(fixture).collider;
            bool hears = Hears(collider);
            for (auto& touch : collider->form->touches) {
                if (!touch->told || touch->step == step) continue;
                touch->step = step;
                if (hears || Hears(touch->a == collider ? touch->b : touch->a)) lasting.push_back(touch);
            }
        }

    for (auto& touch : std::exchange(changes, {})) {
        touch->queued = false;
        if (!touch->a) continue;
        bool asTrigger = touch->a->IsTrigger() || touch->b->IsTrigger();
        if (touch->told && (touch->contacts == 0 || asTrigger != touch->asTrigger)) {
            touch->told = false;
            ::Tell(*touch, Exit);
        }
        if (!touch->a || touch->told) continue;
        if (touch->contacts > 0) {
            touch->told = true, touch->asTrigger = asTrigger;
            ::Tell(*touch, Enter);
        } else {
            Part(touch);
        }
    }
    for (auto& touch : lasting)
        if (touch->told) ::Tell(*touch, Stay);
}

void Contacts::Leave(Collider2D* collider) {
    while (!collider->form->touches.empty()) {
        auto touch = collider->form->touches.back();
        Touch last = *touch;
        touch->told = false;
        Part(touch);
        if (last.told) ::Tell(last, Exit);
    }
}

void Contacts::Clear() {
    changes.clear();
    apart = {};
}

// ---------------------------------------------------------------------------------------------------------- ignored

void Physics2D::IgnoreCollision(const Collider2D* a, const Collider2D* b, bool ignore) {
    if (a == b || IsIgnored(a, b) == ignore) return;
    for (auto [collider, other] : {std::pair(a, b), std::pair(b, a)}) {
        auto& ignored = collider->form->ignored;
        auto place = std::lower_bound(ignored.begin(), ignored.end(), other);
        if (ignore)
            ignored.insert(place, other);
        else
            ignored.erase(place);
    }
    for (auto& piece : a->form->pieces) piece.fixture->Refilter();
    PhysicsWorld::Disturb();
}

bool Physics2D::IsIgnored(const Collider2D* a, const Collider2D* b) {
    auto &first = a->form->ignored, &second = b->form->ignored;
    return first.size() < second.size() ? std::binary_search(first.begin(), first.end(), b)
                                        : std::binary_search(second.begin(), second.end(), a);
}

void Physics2D::IgnoreLayerCollision(int a, int b, bool ignore) {
    for (auto [layer, other] : {std::pair(a, b), std::pair(b, a)})
        apart[layer & 31] = ignore ? apart[layer & 31] | 1u << (other & 31) : apart[layer & 31] & ~(1u << (other & 31));
}

// ------------------------------------------------------------------------------------------------- touched colliders

bool Collider2D::IsTouching(const Collider2D* other) const {
    PhysicsWorld::Sync();
    auto touch = FindTouch(this, other);
    return touch && touch->contacts > 0;
}

bool Collider2D::IsTouchingLayers(LayerMask mask) const {
    PhysicsWorld::Sync();
    return std::any_of(form->touches.begin(), form->touches.end(), [&](auto& touch) {
        return touch->contacts > 0 && mask.Has((touch->a == this ? touch->b : touch->a)->gameObject->Layer());
    });
}

bool Collider2D::IsTouching(const ContactFilter2D& filter) const {
    PhysicsWorld::Sync();
    return std::any_of(form->touches.begin(), form->touches.end(), [&](auto& touch) {
        auto* other = touch->a == this ? touch->b : touch->a;
        float depth = other->transform->Position().z;
        if (touch->contacts == 0 || (!filter.useTriggers && other->IsTrigger())) return false;
        if (filter.useLayerMask && !filter.layerMask.Has(other->gameObject->Layer())) return false;
        if (filter.useDepth && (depth < filter.minDepth || depth > filter.maxDepth)) return false;
        if (!filter.useNormalAngle) return true;
        bool fits = false;
        EachPoint(other, this, [&](Vector2, Vector2 normal) {
            float angle = Repeat(std::atan2(normal.y, normal.x) * kDegrees, 360);
            fits |= angle >= filter.minNormalAngle && angle <= filter.maxNormalAngle;
        });
        return fits;
    });
}
