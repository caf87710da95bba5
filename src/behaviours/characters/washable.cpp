/*
 * Finds the washable surface for a touched collider, and wears its dirt off while something rubs
 * it. MoveWashParticle takes one frame's share from _cleanTime; when nothing is left,
 * ShowCleanParticle plays the effect for the pose and turns the foam off. ResetWashParticle brings
 * foam and dirt back 3.5 seconds later. Apart from that, DestroyParticle limits the life of an
 * effect object to that of its longest particle system.
 */
#include "behaviours/characters/washable.h"

#include "behaviours/characters/character.h"

DESCRIBE(KTEPolygon, cleanTime, polyDefault, washParticle, cleanParticle).NotSaved();
METHODS(KTEPolygon, StopWashParticle, ShowCleanParticle);
DESCRIBE(WashableSurface, polySitting, cleanSitParticle).NotSaved();
DESCRIBE(KTEPolygonCharacter).NotSaved();
DESCRIBE(KTEPolygonParent).NotSaved();

Ref<KTEPolygon> KTEPolygonParent::Poly() {
    if (!_poly) _poly = Within<KTEPolygon>(Inactive::Include);
    return _poly;
}

Ref<KTEPolygon> KTEPolygon::Of(const Collider2D* touched) {
    if (auto surface = touched->Get<KTEPolygon>()) return surface;
    auto parent = touched->Above<KTEPolygonParent>();
    return parent ? parent->Poly() : nullptr;
}

// Counts the edges to the right of the point; an odd number means inside. In a square from (0, 0)
// to (2, 2), the point (1, 1) has just the edge at x = 2 on its right. Each edge includes its
// lower end but not its upper one, so a shared corner isn't counted twice and level edges never
// reach the division. An empty outline gives false.
static bool IsInside(const List<Vector2>& outline, Vector2 p) {
    bool isInside = false;
    for (size_t i = 0, j = outline.size() - 1; i < outline.size(); j = i++) {
        Vector2 a = outline[i], b = outline[j];
        bool isBeside = (a.y <= p.y && p.y < b.y) || (b.y <= p.y && p.y < a.y);
        if (isBeside && p.x < a.x + (p.y - a.y) * (b.x - a.x) / (b.y - a.y)) isInside = !isInside;
    }
    return isInside;
}

CharState WashableSurface::Pose() const {
    auto figure = Get<Figure>();
    return figure ? figure->charState() : CharState::Standing;
}

bool WashableSurface::IsInArea(Vector2 point) const {
    CharState pose = Pose();
    if (pose != CharState::Standing && pose != CharState::Sitting) return false;
    auto figure = Get<Figure>();
    auto& outline = pose == CharState::Sitting ? polySitting : polyDefault;
    // One outline for either pose is enough to turn off the fallback to the finger collider; the
    // pose without an outline then has no area.
    bool hasOutline = !polyDefault.empty() || !polySitting.empty();
    if (!hasOutline && figure) return figure->DraggableObject()->Physics()->DraggableCollider()->Contains(point);
    return IsInside(outline, point - Vector2(transform->Position()));
}

void WashableSurface::ShowFoam(bool on) {
    if (auto* foam = washParticle.System()) foam->gameObject->SetActive(on);
}

bool WashableSurface::MoveWashParticle(Vector2 point) {
    auto* foam = washParticle.System();
    bool foams = foam && foam->gameObject->ActiveInHierarchy();
    if ((!foams && NeedsFoam()) || !IsInArea(point)) return false;
    if (foams) {
        foam->transform->SetPosition({point, foam->transform->Position().z});
        foam->Emit(Bubbles());
    }
    _cleanTime -= Rub();
    // Surfaces that need no foam still get here during the pause after cleaning. Without this
    // check they would become clean again in every frame.
    if (hasJustBecomeClean) return false;
    if (_cleanTime <= 0) ShowCleanParticle();
    return true;
}

void WashableSurface::ShowCleanParticle() {
    hasJustBecomeClean = true;
    StopWashParticle();
    if (Pose() == CharState::Standing) cleanParticle.Play();
    if (Pose() == CharState::Sitting) cleanSitParticle.Play();
}

void WashableSurface::StopWashParticle() {
    ShowFoam(false);
    // Until the reset, the hidden foam keeps surfaces that need it from being washed. The reset
    // also restores the full cleanTime, so half-finished washing starts over.
    Postpone(3.5f, &Self::ResetWashParticle);
}

void WashableSurface::ResetWashParticle() {
    ShowFoam(true);
    hasJustBecomeClean = false;
    _cleanTime = cleanTime;
}

namespace {

// An effect on a person. It is destroyed at its end, and stops when the person falls asleep.
class DestroyParticle : public KTBehaviour {
    COMPONENT(DestroyParticle, KTBehaviour)
    Ref<AudioClip> sound;
    bool loop = false;

    void OnEnable() override {
        // Stays at -1 if there is no particle system; such an object would have nothing to show
        // and goes at once.
        float duration = -1;
        for (auto* system : gameObject->AllWithin<ParticleSystem>()) duration = std::max(duration, system->duration);
        if (duration < 0) {
            Destroy(gameObject);
            return;
        }
        // OnEnable can run again on the same object, so the flag keeps it from listening twice.
        auto person = isListeningToPose ? nullptr : Above<KTECharacterController>();
        if (person) Listen(person->OnStateChanged, &Self::HandleState);
        isListeningToPose = isListeningToPose || person;
        if (!noise) noise = loop ? LoopSound(sound) : KeepSound(sound);
        noise.Play();
        After(duration, &Self::DestroyThis);
    }

    void DestroyThis() { Destroy(gameObject); }
    void DestoryMe() {  // lets the last particles fade; partners know the misspelt name
        // The older timer could otherwise cut the fading short.
        CancelAfter(&Self::DestroyThis);
        for (auto* system : gameObject->AllWithin<ParticleSystem>()) system->Stop();
        After(0.5f, &Self::DestroyThis);
    }

  private:
    void HandleState(CharState state) {
        if (state == CharState::Sleeping) DestoryMe();
    }

    OwnSound noise;
    bool isListeningToPose = false;
};
DESCRIBE(DestroyParticle, sound, loop).NotSaved();
METHODS(DestroyParticle, DestroyThis, DestoryMe);

}  // namespace
