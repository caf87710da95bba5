#include "behaviours/motion/floating.h"

#include "behaviours/characters/away.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/ease.h"
#include "engine/math/random.h"

DESCRIBE(Floating);

static constexpr float kSpring = 2;  // seconds

float Floating::WaveAt(float x) {
    double now = Time::Now();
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
        if (isAtHome) thing->startYPos += std::max(SurfaceHeight() + 0.1f - thing->Physics()->SupportBottom(), 0.f);
        bool isFalling = thing->Physics()->Body2D()->BodyType() == RigidbodyType2D::Dynamic &&
                         thing->Physics()->SupportBottom() > SurfaceHeight();
        if (!isFalling) Float(thing, thing->LocalPosition());
    }
}

void Floating::HandleCollision(const Collision2D& collision) {
    Ref<KTDraggableObject> thing = collision.otherObject->Get<KTDraggableObject>();
    if (thing && !thing->IsMoving() && thing->DoNotHaveASocketParent() && !Carries(thing)) Catch(thing);
}

bool Floating::Carries(const KTDraggableObject* thing) const {
    return std::ranges::any_of(floaters, [&](auto& floater) { return floater.thing == thing && IsHere(floater); });
}

bool Floating::IsHere(const Floater& floater) const {
    return floater.thing && floater.thing->transform->Parent() == transform && !floater.thing->IsMoving();
}

static Rectangle FloatingPart(const KTDraggableObject* thing, const SpriteRenderer* picture) {
    return KTUtilities::CalculateBoundsFromRenderers(thing->gameObject, picture);
}

// People stand in the water up to the waist, or less deep with a swimming ring. Of another thing's main picture, a
// quarter is below.
float Floating::Depth(KTDraggableObject* thing) const {
    auto person = thing->Get<KTECharacterController>();
    if (!person) {
        auto pictures = thing->Sprites();
        Rectangle part = FloatingPart(thing, pictures ? pictures->MainSprite().get() : nullptr);
        return part.height / 4 + part.yMin() - thing->Physics()->SupportBottom();
    }
    float waist = FloatingPart(thing, person->visualData.bodyRenderer).height / 2;
    if (person->bodyType == CharacterBodyType::Child || person->bodyType == CharacterBodyType::Baby) return waist;
    auto ring = person->socketData.accesory ? person->socketData.accesory->FirstChild() : nullptr;
    bool isHeld = ring && ring->gameObject->tag == "floater";
    return waist + (isHeld ? 0.15f : 0.3f);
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
    for (auto& floater : floaters)
        if (floater.thing == thing) Leave(floater);
    std::erase_if(floaters, [&](auto& floater) { return floater.thing == thing; });
    floaters.push_back({.thing = thing, .randomness = Random::Value()});
    return floaters.back();
}

// How far a thing must move sideways so that a finger can reach it, and no ladder or bin hides it. 0 when there is no
// such place nearby.
static float WayIntoSight(KTDraggableObject* thing, float depth, float leftEnd, float rightEnd) {
    constexpr int kPlaces = 16;
    constexpr int kWhole = 6;  // all points of the thing that are looked at
    constexpr float kStep = 0.4f;
    Vector2 arrival = thing->WorldPosition();
    Rectangle seen = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject);
    auto isFree = [&](float right, float up) {  // from its middle, in parts of its size
        Vector2 part(right * seen.width, up * seen.height);
        Vector2 position = thing->WorldPosition() - arrival + seen.Center();
        auto* touched = As<Component>(KTCameraManager::Instance()->GetObjectAtPosition(position + part));
        return !touched || touched->transform->IsWithin(thing->transform);
    };
    float best = 0;
    int mostFree = 0;
    for (int i = 1; i <= kPlaces && mostFree < kWhole; ++i) {
        float sideways = kStep * float(i / 2) * (i % 2 ? -1.f : 1.f);  // near places first, on both sides in turn
        if (arrival.x + sideways < leftEnd || arrival.x + sideways > rightEnd) continue;
        thing->SetWorldPosition(arrival + Vector2(sideways, -depth));
        int free = 0;
        for (float right : {-0.5f, 0.f, 0.5f}) free += isFree(right, 0) + isFree(right, -0.5f);
        if (free <= mostFree) continue;
        mostFree = free;
        best = sideways;
    }
    thing->SetWorldPosition(arrival);
    return best;
}

// Three quarters of a person's body or of a thing go under at first, but not far below where it comes to rest.
static float DipOf(const KTDraggableObject* thing, float depth) {
    auto person = thing->Get<KTECharacterController>();
    float height = FloatingPart(thing, person ? person->visualData.bodyRenderer.get() : nullptr).height;
    return std::min(height * 3 / 4, depth * 3);
}

void Floating::Catch(KTDraggableObject* thing) {
    auto& floater = Add(thing);
    // The whole thing is between the ends of the water, with its feet on the surface.
    float half = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject).width / 2;
    float left = LeftEnd() + half;
    float right = RightEnd() - half - Shore();
    float x = left < right ? Clamp(thing->WorldPosition().x, left, right) : (left + right) / 2;
    thing->SetWorldPosition({x, thing->WorldPosition().y + SurfaceHeight() - thing->Physics()->SupportBottom()});
    floater.arrivalHeight = thing->LocalPosition().y;
    if (!thing->Get<ICharacter>() && !thing->IsGrowingBack())
        floater.wayIntoReach = WayIntoSight(thing, Depth(thing), left, right);
    floater.restPlace = thing->LocalPosition() + Vector2(floater.wayIntoReach, -Depth(thing));
    floater.dipDepth = DipOf(thing, Depth(thing));
    floater.arrivalTime = Time::Now();
    floater.wavelet = Wavelet(thing);
    HandleCatch(thing);
}

void Floating::LetRise(KTDraggableObject* thing) {
    Vector2 below = thing->WorldPosition();
    Catch(thing);
    if (!Carries(thing)) return;
    constexpr float kRise = 5;
    auto& floater = floaters.back();
    floater.arrivalHeight = WorldToLocal(below).y;
    floater.risingSpeed = kRise;
    thing->SetLocalPositionY(floater.arrivalHeight);
}

void Floating::Float(KTDraggableObject* thing, Vector2 restPlace) {
    auto& floater = Add(thing);
    floater.restPlace = restPlace;
    floater.arrivalHeight = restPlace.y;  // no splash
    floater.arrivalTime = Time::Now();
    floater.wavelet = Wavelet(thing);
}

float Floating::Height(const Floater& floater) const {
    float elapsed = Time::Now() - floater.arrivalTime;  // seconds
    if (floater.risingSpeed > 0)
        return std::min(floater.arrivalHeight + floater.risingSpeed * elapsed, floater.restPlace.y);
    float lowest = floater.arrivalHeight - floater.dipDepth;
    float dipTime = DipTime();
    if (elapsed < dipTime) return Lerp(floater.arrivalHeight, lowest, elapsed / dipTime);
    if (elapsed < dipTime + kSpring)
        return Lerp(lowest, floater.restPlace.y, Eased(Ease::OutElastic, (elapsed - dipTime) / kSpring));
    return floater.restPlace.y;
}

void Floating::Update() {
    if (floaters.empty() || !IsRoomShown()) return;
    constexpr float kDrift = 0.3f;  // units to each side
    for (auto& floater : floaters) {
        if (!IsHere(floater)) {
            bool comesBack = floater.thing && IsAway(floater.thing.get());  // somebody who is only out of sight
            if (!comesBack) Leave(floater);
            continue;
        }
        double elapsed = Time::Now() - floater.arrivalTime;  // seconds
        float phase = 6.28f * floater.randomness;
        float drift = std::min(float(elapsed) / 4, 1.f) * kDrift;
        float x = floater.restPlace.x + drift * std::sin((0.2f + 0.2f * floater.randomness) * elapsed);
        x -= floater.wayIntoReach * std::max(1 - float(elapsed) / kSpring, 0.f);
        float wave = transform->Position().x + x + phase;  // so that no two things move on the same wave
        floater.thing->SetLocalPosition({x, Height(floater) + WaveAt(wave)});
        floater.thing->SetLocalRotation(SlopeAt(wave));
        if (floater.wavelet)
            floater.wavelet->transform->SetPosition({transform->Position().x + x, SurfaceHeight() + WaveAt(wave)});
    }
    std::erase_if(floaters, [](auto& floater) { return !floater.thing; });
}

void Floating::Leave(Floater& floater) {
    if (floater.wavelet) Destroy(floater.wavelet);
    if (floater.thing && floater.thing->DoNotHaveASocketParent()) floater.thing->SetLocalRotation(0);
    if (floater.thing && floater.thing->Physics()->Body2D()->BodyType() == RigidbodyType2D::Static)
        floater.thing->Physics()->SetKinematic(true);
    floater.thing = nullptr;
}

void Floating::BeforeSave() {
    for (auto& floater : floaters) {
        if (!IsHere(floater)) continue;
        floater.thing->SetLocalPosition(floater.restPlace);
        floater.thing->SetLocalRotation(0);
    }
}
