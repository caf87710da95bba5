#include "behaviours/motion/floating.h"

#include "behaviours/characters/away.h"
#include "core/game/camera_manager.h"
#include "core/game/utilities.h"
#include "engine/animate/ease.h"
#include "engine/math/random.h"

DESCRIBE(Floating);

static constexpr float kDip = 0.15f, kSpring = 2;  // seconds

float Floating::WaveAt(float x) {
    float now = Time::Now();
    return 0.05f * std::sin(1.1f * x - 1.7f * now) + 0.03f * std::sin(2.3f * x + 2.3f * now);
}

float Floating::SlopeAt(float x) { return 4 * std::cos(1.1f * x - 1.7f * Time::Now()); }

void Floating::Start() { Listen(Get<KTPlacementCollider>()->OnCollision, &Self::HandleCollision); }

void Floating::WhenLoaded() {
    for (auto* child : transform->Children()) {
        auto thing = child->Get<KTDraggableObject>();
        if (!thing || Carries(thing)) continue;
        // A thing whose home is this water must come back above the surface, or it would sink through to the ground.
        bool isAtHome = Distance(thing->WorldPosition(), {thing->startXPos, thing->startYPos}) < 0.1f;
        if (isAtHome) thing->startYPos += std::max(Surface() + 0.1f - thing->Physics()->SupportBottom(), 0.f);
        Float(thing, thing->LocalPosition());
    }
}

void Floating::HandleCollision(Object*, const Collision2D& collision) {
    Ref<KTDraggableObject> thing = collision.gameObject->Get<KTDraggableObject>();
    if (thing && !thing->IsMoving() && thing->DoNotHaveASocketParent() && !Carries(thing)) Catch(thing);
}

bool Floating::Carries(const KTDraggableObject* thing) const {
    return std::any_of(floaters.begin(), floaters.end(), [&](auto& one) { return one.thing == thing && IsHere(one); });
}

bool Floating::IsHere(const Floater& one) const {
    return one.thing && one.thing->transform->Parent() == transform && !one.thing->IsMoving();
}

// People stand in the water up to the waist, or less deep with a swimming ring. Of other things, a quarter is below.
float Floating::Depth(KTDraggableObject* thing) const {
    if (auto person = thing->Get<KTECharacterController>()) {
        auto ring = person->socketData.accesory ? person->socketData.accesory->FirstChild() : nullptr;
        bool isSmall = person->bodyType == CharacterBodyType::Child || person->bodyType == CharacterBodyType::Baby;
        float body =
            KTUtilities::CalculateBoundsFromRenderers(person->gameObject, person->visualData.bodyRenderer).height;
        return body / 2 + (isSmall ? 0 : ring && ring->gameObject->tag == "floater" ? 0.15f : 0.3f);
    }
    auto pictures = thing->Sprites();
    return KTUtilities::CalculateBoundsFromRenderers(thing->gameObject,
                                                     pictures ? pictures->MainSprite().get() : nullptr)
               .height /
           4;
}

Floating::Floater& Floating::Add(KTDraggableObject* thing) {
    thing->StopFalling();
    thing->Physics()->SetKinematic(true);
    // Static bodies never touch each other, however many things lie in one place.
    if (!thing->Get<ICharacter>()) thing->Physics()->Body2D()->SetBodyType(RigidbodyType2D::Static);
    KTUtilities::SetParent(thing, this);
    auto surface = Get<KTPlacementCollider>();
    thing->SetCurrentPlacementParent(surface);
    surface->UpdateOrdering();
    for (auto& one : floaters)
        if (one.thing == thing) Leave(one);
    std::erase_if(floaters, [&](auto& one) { return one.thing == thing; });
    floaters.push_back({.thing = thing, .own = Random::Value()});
    return floaters.back();
}

// How far a thing must move sideways so that a finger can reach it, and no ladder or bin hides it. 0 when there is no
// such place nearby.
static float WayIntoSight(KTDraggableObject* thing, float depth, float first, float last) {
    constexpr int kPlaces = 16;
    constexpr float kStep = 0.4f;
    const Vector2 from = thing->WorldPosition();
    const Rectangle seen = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject);
    auto isFree = [&](float right, float up) {  // from its middle, in parts of its size
        const Vector2 part(right * seen.width, up * seen.height);
        const Vector2 place = thing->WorldPosition() - from + seen.Center();
        auto* met = As<Component>(KTCameraManager::Instance()->GetObjectAtPosition(place + part));
        return !met || met->transform->IsBelow(thing->transform);
    };
    float found = 0;
    for (int i = 1, most = 0; i <= kPlaces && most < 6; ++i) {
        const float way = kStep * float(i / 2) * (i % 2 ? -1.f : 1.f);
        if (from.x + way < first || from.x + way > last) continue;
        thing->SetWorldPosition(from + Vector2(way, -depth));
        int free = 0;
        for (float right : {-0.5f, 0.f, 0.5f}) free += isFree(right, 0) + isFree(right, -0.5f);
        if (free > most) {
            most = free;
            found = way;
        }
    }
    thing->SetWorldPosition(from);
    return found;
}

void Floating::Catch(KTDraggableObject* thing) {
    auto& one = Add(thing);
    // The whole thing is between the ends of the water, with its feet on the surface.
    float half = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject).width / 2;
    float first = LeftEnd() + half;
    float last = RightEnd() - half;
    thing->SetWorldPosition({first < last ? std::clamp(thing->WorldPosition().x, first, last) : (first + last) / 2,
                             thing->WorldPosition().y + Surface() - thing->Physics()->SupportBottom()});
    one.from = thing->LocalPosition().y;
    if (!thing->Get<ICharacter>() && !thing->IsGrowingBack()) one.way = WayIntoSight(thing, Depth(thing), first, last);
    one.rest = thing->LocalPosition() + Vector2(one.way, -Depth(thing));
    one.since = Time::Now();
    one.wavelet = Wavelet(thing);
    HandleCatch(thing);
}

void Floating::LetRise(KTDraggableObject* thing) {
    Vector2 below = thing->WorldPosition();
    Catch(thing);
    if (!Carries(thing)) return;
    constexpr float kRise = 5;
    auto& one = floaters.back();
    one.from = WorldToLocal(below).y;
    one.speed = kRise;
    thing->SetLocalPositionY(one.from);
}

void Floating::Float(KTDraggableObject* thing, Vector2 rest) {
    auto& one = Add(thing);
    one.rest = rest;
    one.from = rest.y;  // no splash
    one.since = Time::Now();
    one.wavelet = Wavelet(thing);
}

float Floating::Height(const Floater& one) const {
    float past = Time::Now() - one.since;
    if (one.speed > 0) return std::min(one.from + one.speed * past, one.rest.y);
    float lowest = one.rest.y - 2 * (one.from - one.rest.y);
    if (past < kDip) return Lerp(one.from, lowest, past / kDip);
    if (past < kDip + kSpring) return Lerp(lowest, one.rest.y, Eased(Ease::OutElastic, (past - kDip) / kSpring));
    return one.rest.y;
}

void Floating::Update() {
    if (floaters.empty() || !IsRoomShown()) return;
    constexpr float kDrift = 0.3f;  // units to each side
    for (auto& one : floaters) {
        if (!IsHere(one)) {
            if (!one.thing || !IsAway(one.thing.get())) Leave(one);  // people who are only out of sight come back
            continue;
        }
        float phase = 6.28f * one.own;
        float drift = std::min((Time::Now() - one.since) / 4, 1.f) * kDrift;
        float x = one.rest.x + drift * std::sin((0.2f + 0.2f * one.own) * (Time::Now() - one.since));
        x -= one.way * std::max(1 - (Time::Now() - one.since) / kSpring, 0.f);
        float place = transform->Position().x + x + phase;  // so that no two things move on the same wave
        one.thing->SetLocalPosition({x, Height(one) + WaveAt(place)});
        one.thing->SetLocalRotation(SlopeAt(place));
        if (one.wavelet) one.wavelet->transform->SetPosition({transform->Position().x + x, Surface() + WaveAt(place)});
    }
    std::erase_if(floaters, [](auto& one) { return !one.thing; });
}

void Floating::Leave(Floater& one) {
    if (one.wavelet) Destroy(one.wavelet);
    if (one.thing && one.thing->DoNotHaveASocketParent()) one.thing->SetLocalRotation(0);
    if (one.thing && one.thing->Physics()->Body2D()->BodyType() == RigidbodyType2D::Static)
        one.thing->Physics()->SetKinematic(true);
    one.thing = nullptr;
}

void Floating::BeforeSave() {
    for (auto& one : floaters) {
        if (!IsHere(one)) continue;
        one.thing->SetLocalPosition(one.rest);
        one.thing->SetLocalRotation(0);
    }
}
