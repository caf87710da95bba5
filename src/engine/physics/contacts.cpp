#include "engine/physics/effectors.h"
#include "engine/physics/world.h"

namespace {

std::array<uint32_t, 32> apart{};  // for every layer, those that it doesn't touch

std::shared_ptr<Meeting> FindTouch(const Collider2D* a, const Collider2D* b) {
    auto& list = a->form->touches.size() < b->form->touches.size() ? a->form->touches : b->form->touches;
    for (auto& touch : list)
        if ((touch->a == a && touch->b == b) || (touch->a == b && touch->b == a)) return touch;
    return nullptr;
}

void Part(const std::shared_ptr<Meeting>& touch) {
    for (auto* collider : {touch->a, touch->b}) std::erase(collider->form->touches, touch);
    touch->a = touch->b = nullptr;
}

Vector2 VelocityOf(const Collider2D* collider) {
    Actor* actor = collider->form->actor;
    return actor && actor->onStage ? FromLibrary(actor->onStage->GetLinearVelocity()) : Vector2();
}

GameObject* BodyObject(const Collider2D* collider) {
    Rigidbody2D* body = collider->form->body;
    return body ? body->gameObject : nullptr;
}

bool Hears(const Collider2D* collider, const GameObject* above) {
    return collider->gameObject->Hears(HookContacts) || (above && above->Hears(HookContacts));
}

// Visits the library's contacts between two colliders on stage. It also has them for colliders that are only near.
void EachContact(const Collider2D* a, const Collider2D* b, auto&& visit) {
    Actor *actorA = a->form->actor, *actorB = b->form->actor;
    if (!actorA || !actorB || !actorA->onStage || !actorB->onStage) return;
    Actor* actor = actorA->isFixed ? actorB : actorA;  // its list is shorter: a floor has many contacts
    for (auto* edge = actor->onStage->GetContactList(); edge; edge = edge->next) {
        auto* first = Piece::Of(edge->contact->GetFixtureA()).collider;
        auto* second = Piece::Of(edge->contact->GetFixtureB()).collider;
        if ((first == a && second == b) || (first == b && second == a)) visit(*edge->contact, first == a);
    }
}

// True when one of them isn't on stage, so that nobody knows whether they still touch.
bool IsWaiting(const Meeting& touch) {
    Actor *a = touch.a->form->actor, *b = touch.b->form->actor;
    return touch.told && a && b && (!a->onStage || !b->onStage);
}

enum Moment { Enter, Stay, Exit };

// The data for telling of one touch. They are used again for the next touch, because allocating them was most of the
// cost. A listener may end another touch: telling of that one uses the next Words.
struct Words {
    Collision2D seenByA{}, seenByB{};
    std::vector<Component*> listeners;
};
class Borrowed {
  public:
    Borrowed() {
        if (depth == all.size()) all.push_back(std::make_unique<Words>());
        words = all[depth++].get();
        for (auto* seen : {&words->seenByA, &words->seenByB}) {
            seen->points.clear();
            seen->normals.clear();
        }
    }

    ~Borrowed() { --depth; }
    Words* operator->() const { return words; }

  private:
    static inline std::vector<std::unique_ptr<Words>> all;
    static inline size_t depth = 0;
    Words* words;
};

// Answers the component as an IContacts. The offset of that base is the same for all components of a class.
IContacts& ListenerOf(Component* component) {
    static const Type* type = nullptr;
    static ptrdiff_t offset = 0;
    auto* begin = reinterpret_cast<char*>(component);
    if (auto* own = &component->GetType(); std::exchange(type, own) != own)
        offset = reinterpret_cast<char*>(As<IContacts>(component)) - begin;
    return *reinterpret_cast<IContacts*>(begin + offset);
}

void Tell(GameObject* object, const Collision2D& collision, bool asTrigger, Moment moment,
          std::vector<Component*>& listeners) {
    static constexpr const char* kNames[2][3] = {{"OnCollisionEnter2D", "OnCollisionStay2D", "OnCollisionExit2D"},
                                                 {"OnTriggerEnter2D", "OnTriggerStay2D", "OnTriggerExit2D"}};
    if (!object->Hears(HookContacts)) return;
    listeners.clear();  // a list of its own, because listeners may change the components
    for (auto* component : object->Components())
        if (component->GetType().hooks & HookContacts) listeners.push_back(component);
    for (auto* component : listeners) {
        if (!component->IsAlive()) continue;
        Guarded(component, kNames[asTrigger][moment], [&] {
            auto& listener = ListenerOf(component);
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

// Tells the objects of both colliders, and those of their bodies.
void Tell(Meeting& touch, Moment moment) {
    if (moment == Enter) touch.heardA = touch.heardB = false;
    if (!Hears(touch.a, touch.aboveA) && !Hears(touch.b, touch.aboveB)) return;
    Meeting now = touch;  // a copy, because the first listener may end the touch
    Borrowed words;
    auto &seenByA = words->seenByA, &seenByB = words->seenByB;
    seenByA.collider = seenByB.otherCollider = now.b;
    seenByB.collider = seenByA.otherCollider = now.a;
    seenByA.relativeVelocity = moment == Enter ? now.speed : VelocityOf(now.b) - VelocityOf(now.a);
    seenByB.relativeVelocity = -seenByA.relativeVelocity;
    if (!now.asTrigger && moment != Exit)
        EachContact(now.a, now.b, [&](b2Contact& contact, bool aIsFirst) {
            b2WorldManifold where;
            contact.GetWorldManifold(&where);
            Vector2 fromA = FromLibrary(where.normal) * (aIsFirst ? 1.f : -1.f);
            for (int i = 0; i < contact.GetManifold()->pointCount; ++i) {
                seenByA.points.push_back(FromLibrary(where.points[i]));
                seenByA.normals.push_back(-fromA);
                seenByB.points.push_back(FromLibrary(where.points[i]));
                seenByB.normals.push_back(fromA);
            }
        });
    for (auto [seen, above] : {std::pair(&seenByA, &now.aboveA), {&seenByB, &now.aboveB}}) {
        bool& heard = seen == &seenByA ? touch.heardA : touch.heardB;
        if (moment == Enter ? !touch.told : !heard) continue;
        heard = true;
        auto* own = seen->otherCollider->gameObject;
        auto* others = BodyObject(seen->collider);
        seen->rigidbody = seen->collider->form->body;
        seen->gameObject = others ? others : seen->collider->gameObject;
        Tell(own, *seen, now.asTrigger, moment, words->listeners);
        if (*above && *above != own) Tell(*above, *seen, now.asTrigger, moment, words->listeners);
    }
}

}  // namespace

Contacts& Contacts::Get() {
    static Contacts contacts;
    return contacts;
}

bool Contacts::ShouldCollide(b2Fixture* a, b2Fixture* b) {
    const Piece& first = Piece::Of(a);
    const Piece& second = Piece::Of(b);
    if (Physics2D::IsIgnored(first.collider, second.collider)) return false;
    if (first.collider->IsTrigger() || second.collider->IsTrigger())
        return !first.actor->isFixed || !second.actor->isFixed;
    int layerA = first.collider->gameObject->Layer();
    int layerB = second.collider->gameObject->Layer();
    if (apart[layerA & 31] >> (layerB & 31) & 1) return false;
    auto canBePushed = [](Actor* actor) { return actor->body && actor->body->BodyType() == RigidbodyType2D::Dynamic; };
    return canBePushed(first.actor) || canBePushed(second.actor);
}

void Contacts::Review(const std::shared_ptr<Meeting>& touch) {
    if (!std::exchange(touch->queued, true)) changes.push_back(touch);
    PhysicsWorld::Disturb();
}

void Contacts::BeginContact(b2Contact* contact) {
    const Piece& a = Piece::Of(contact->GetFixtureA());
    const Piece& b = Piece::Of(contact->GetFixtureB());
    auto touch = FindTouch(a.collider, b.collider);
    if (!touch) {
        bool isOlder = a.collider->form->number < b.collider->form->number;  // the older one hears of it first
        touch = isOlder ? std::make_shared<Meeting>(a.collider, b.collider)
                        : std::make_shared<Meeting>(b.collider, a.collider);
        a.collider->form->touches.push_back(touch);
        b.collider->form->touches.push_back(touch);
    }
    if (touch->contacts++ > 0 || touch->told) return;
    touch->speed = VelocityOf(touch->b) - VelocityOf(touch->a);
    if (!a.collider->IsTrigger() && !b.collider->IsTrigger())
        for (Actor* actor : {a.actor, b.actor}) actor->awake = !actor->isFixed;
    Review(touch);
}

void Contacts::EndContact(b2Contact* contact) {
    auto touch = FindTouch(Piece::Of(contact->GetFixtureA()).collider, Piece::Of(contact->GetFixtureB()).collider);
    if (touch && --touch->contacts == 0 && !isQuiet) Review(touch);
}

void Contacts::PreSolve(b2Contact* contact, const b2Manifold*) {
    contact->ResetFriction();
    contact->ResetRestitution();
    contact->SetTangentSpeed(0);  // removes what an effector has set
    if (!Effector2D::active) return;
    const Piece& a = Piece::Of(contact->GetFixtureA());
    const Piece& b = Piece::Of(contact->GetFixtureB());
    for (auto [own, other, sign] : {std::tuple(a.collider, b.collider, 1.f), {b.collider, a.collider, -1.f}}) {
        if (auto* effector = Effector2D::Of(own, other)) {
            b2WorldManifold where;
            contact->GetWorldManifold(&where);
            effector->Meet(*contact, *FindTouch(own, other), own, FromLibrary(where.normal) * sign);
        }
    }
}

void Contacts::Tell(std::span<Actor* const> awake) {
    ++step;
    std::vector<std::shared_ptr<Meeting>> lasting;
    for (auto* actor : awake) {
        for (auto* collider : actor->colliders) {
            bool hears = Hears(collider, actor->body->gameObject);
            for (auto& touch : collider->form->touches) {
                if (!touch->told || touch->step == step) continue;
                touch->step = step;
                auto* other = touch->Other(collider);
                if (hears || Hears(other, BodyObject(other))) lasting.push_back(touch);
            }
        }
    }

    for (auto& touch : std::exchange(changes, {})) {
        touch->queued = false;
        if (!touch->a || IsWaiting(*touch)) continue;
        bool asTrigger = touch->a->IsTrigger() || touch->b->IsTrigger();
        if (touch->told && (!touch->Holds() || asTrigger != touch->asTrigger)) {
            touch->told = false;
            ::Tell(*touch, Exit);
        }
        if (!touch->a || touch->told) continue;
        if (touch->Holds()) {
            touch->told = true;
            touch->asTrigger = asTrigger;
            touch->aboveA = BodyObject(touch->a);
            touch->aboveB = BodyObject(touch->b);
            ::Tell(*touch, Enter);
        } else if (touch->contacts == 0) {
            Part(touch);
        }
    }
    for (auto& touch : lasting)
        if (touch->told) ::Tell(*touch, Stay);
}

void Contacts::Leave(Collider2D* collider) {
    while (!collider->form->touches.empty()) {
        auto touch = collider->form->touches.back();
        Meeting last = *touch;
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
    if (!a || !b || a == b || IsIgnored(a, b) == ignore) return;
    for (auto [collider, other] : {std::pair(a, b), std::pair(b, a)}) {
        auto& ignored = collider->form->ignored;
        auto place = std::lower_bound(ignored.begin(), ignored.end(), other);
        if (ignore)
            ignored.insert(place, other);
        else
            ignored.erase(place);
    }
    auto touch = FindTouch(a, b);
    bool matters = !ignore || touch;
    EachContact(a, b, [&](b2Contact&, bool) { matters = true; });
    if (!matters) return;
    for (auto* collider : {a, b}) {
        Actor* actor = collider->form->actor;
        if (!actor) continue;
        actor->Refilter();
        if (touch && !actor->isFixed) actor->Rouse();  // it may have rested on the other
    }
}

bool Physics2D::IsIgnored(const Collider2D* a, const Collider2D* b) {
    auto &first = a->form->ignored, &second = b->form->ignored;
    return first.size() < second.size() ? std::binary_search(first.begin(), first.end(), b)
                                        : std::binary_search(second.begin(), second.end(), a);
}

void Collider2D::OnLayerChanged() {
    if (apart == decltype(apart){} || !form->actor) return;
    form->actor->Refilter();
    form->actor->Release();
    form->actor->Rouse();
}

void Physics2D::IgnoreLayerCollision(int a, int b, bool ignore) {
    for (auto [layer, other] : {std::pair(a, b), std::pair(b, a)})
        apart[layer & 31] = ignore ? apart[layer & 31] | 1u << (other & 31) : apart[layer & 31] & ~(1u << (other & 31));
}

// ------------------------------------------------------------------------------------------------- touched colliders

bool Collider2D::IsTouching(const Collider2D* other) const {
    auto touch = FindTouch(this, other);
    return touch && touch->told;
}

bool Collider2D::IsTouchingLayers(LayerMask mask) const {
    return std::any_of(form->touches.begin(), form->touches.end(),
                       [&](auto& touch) { return touch->told && mask.Has(touch->Other(this)->gameObject->Layer()); });
}

bool Collider2D::IsTouching(const ContactFilter2D& filter) const {
    return std::any_of(form->touches.begin(), form->touches.end(), [&](auto& touch) {
        auto* other = touch->Other(this);
        float depth = other->transform->Position().z;
        if (!touch->told || (!filter.useTriggers && other->IsTrigger())) return false;
        if (filter.useLayerMask && !filter.layerMask.Has(other->gameObject->Layer())) return false;
        if (filter.useDepth && (depth < filter.minDepth || depth > filter.maxDepth)) return false;
        if (!filter.useNormalAngle) return true;
        Vector2 normal = DistanceTo(other).normal;
        float angle = Repeat(std::atan2(normal.y, normal.x) * kDegrees, 360);
        return angle >= filter.minNormalAngle && angle <= filter.maxNormalAngle;
    });
}
