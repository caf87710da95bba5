/*
 * Simulates particles in world space and draws them as quads. Starting or emitting puts a system
 * on ParticleClock's list; the clock then advances it frame by frame until it neither runs nor has
 * particles. A step carries the particles along if they follow the system, then ages and moves
 * them, then emits new ones. Births and deaths can set off bursts in other systems, which add to
 * those systems' own lists. isRunning tells whether emission goes on, isPaused halts the steps,
 * and isStopped makes IsPlaying false while the last particles still fly.
 */
#include "engine/particles/particle_system.h"

#include "engine/draw/painter.h"
#include "engine/math/random.h"
#include "engine/scene/frame.h"

DESCRIBE(ParticleSystem, sprite, playOnAwake, loop, duration, emission, rate, bursts, maxParticles, shape, radius,
         boxSize, shapeSprite, spread, startLifetime, startSpeed, startSize, startRotation, startColor, gravity,
         velocityOverLifetime, rotationOverLifetime, colorOverLifetime, sizeOverLifetime, follow, subEmitters);
METHODS(ParticleSystem, Play, Stop, Pause, Clear, Emit);

// Advances only the systems that have something to do.
struct ParticleClock {
    static inline std::vector<ParticleSystem*> awakeSystems;

    // A system already on the list keeps its lastToWorld, which Advance needs to find the movement
    // since the last step. A newly woken one starts from its present place, so movement during its
    // sleep doesn't drag particles along.
    static void Wake(ParticleSystem* system) {
        if (std::find(awakeSystems.begin(), awakeSystems.end(), system) != awakeSystems.end()) return;
        awakeSystems.push_back(system);
        system->lastToWorld = system->transform->ToWorld();
    }

    static void Advance() {
        if (Time::IsStopped()) return;
        for (size_t i = 0; i < awakeSystems.size(); ++i)  // bursts may add systems
            if (!awakeSystems[i]->isPaused) awakeSystems[i]->Advance(Time::kFrame);
        // Removal waits until the loop is over, so that the indices above stay valid. A stopped
        // system stays until its last particle has died.
        std::erase_if(awakeSystems, [](auto* system) { return !system->isRunning && system->particles.empty(); });
    }

    // Runs after everything that moves objects, and before the cameras draw.
    static const AtFrame clock;
};
const AtFrame ParticleClock::clock(Frame::AdvanceParticles, Advance);

// ---- play and stop

void ParticleSystem::OnFieldsRead() {
    Super::OnFieldsRead();
    maxParticles = Clamp(maxParticles, 0, 100'000);  // a damaged room mustn't fill the memory
}

void ParticleSystem::OnEnable() {
    Super::OnEnable();
    // Applies whenever the component is enabled, not just the first time. A sub-emitter waits for
    // BurstFrom instead.
    if (playOnAwake && !IsSubEmitter()) StartEmitting();
}

void ParticleSystem::OnDisable() {
    Super::OnDisable();
    particles.clear();
    isRunning = isPaused = false;
    isStopped = true;
    // The clock holds plain pointers, so a disabled system must leave its list.
    std::erase(ParticleClock::awakeSystems, this);
}

bool ParticleSystem::IsSubEmitter() const {
    for (auto* above : gameObject->AllAbove<ParticleSystem>()) {
        for (auto& sub : above->subEmitters)
            if (sub.system == this) return true;
    }
    return false;
}

void ParticleSystem::StartEmitting() {
    if (!ActiveAndEnabled()) return;
    isStopped = false;
    ParticleClock::Wake(this);
    // A running or paused system carries on in its round. Only a fresh start sets the round and
    // the due particles back to 0.
    bool continues = isRunning || isPaused;
    isPaused = false;
    if (continues) return;
    isRunning = true;
    roundSeconds = dueParticles = 0;
}

void ParticleSystem::Play() {
    // Sub-emitters further down are left out, but one on which Play is called itself does start.
    for (auto* system : gameObject->AllWithin<ParticleSystem>())
        if (system == this || !system->IsSubEmitter()) system->StartEmitting();
}

// Ends emission but keeps the particles: they live out their time, even if the system was paused.
// Clear does the reverse.
void ParticleSystem::Stop() {
    for (auto* system : gameObject->AllWithin<ParticleSystem>()) {
        system->isRunning = system->isPaused = false;
        system->isStopped = true;
    }
}

void ParticleSystem::Pause() {
    for (auto* system : gameObject->AllWithin<ParticleSystem>()) system->isPaused = true;
}

void ParticleSystem::Clear() {
    for (auto* system : gameObject->AllWithin<ParticleSystem>()) {
        system->particles.clear();
        system->Changed();
    }
}

// Emit resets isStopped, so a burst without a running round also counts as playing until its
// particles are gone.
bool ParticleSystem::IsPlaying() const {
    return gameObject->AnyWithin<ParticleSystem>(Inactive::Skip, [](auto* system) {
        return !system->isPaused && !system->isStopped && (system->isRunning || !system->particles.empty());
    });
}

// ---- a frame

void ParticleSystem::Advance(float seconds) {
    Matrix toWorld = transform->ToWorld();
    if (follow && !particles.empty()) {
        // Takes a position back into the system's old local space and out again through the new
        // matrix. If the system went from x = 2 to x = 5, a particle at x = 3 goes to x = 6.
        Matrix movement = toWorld * lastToWorld.Inverse();
        for (auto& particle : particles) {
            particle.position = movement.Point(particle.position);
            particle.velocity = movement.Direction(particle.velocity);
        }
    }
    // Must be set before MoveParticles, which takes scale and direction from it.
    lastToWorld = toWorld;
    bool hadParticles = !particles.empty();
    MoveParticles(seconds);
    if (isRunning) EmitFor(seconds);
    // hadParticles covers the frame in which the last particle dies: the list is empty by now, but
    // the picture has changed.
    if (hadParticles || !particles.empty()) Changed();
}

void ParticleSystem::MoveParticles(float seconds) {
    // Gravity grows with the system's scale: gravity 10, a step of 0.02 seconds and scale 2 take
    // 0.4 from velocity.y.
    float fall = gravity * seconds * lastToWorld.y.Length();
    // Drift is added to the position and never to the velocity, so it doesn't build up over time.
    Vector3 drift = lastToWorld.Direction(Vector3(velocityOverLifetime)) * seconds;
    size_t alive = 0;
    // Survivors move forward over the dead and keep their order. The loop uses indices and reads
    // the size anew, because a death can append to this list through another system's
    // sub-emitters.
    for (size_t i = 0; i < particles.size(); ++i) {
        auto& particle = particles[i];
        particle.age += seconds;
        if (particle.age >= particle.lifetime) {
            RunSubEmitters(SubEmitterMoment::Death, Particle(particle));  // a copy: they may change the list
            continue;
        }
        particle.velocity.y -= fall;
        particle.position += particle.velocity * seconds + drift;
        particles[alive++] = particle;
    }
    particles.resize(alive);
}

void ParticleSystem::EmitFor(float seconds) {
    float secondsBefore = roundSeconds;
    roundSeconds += seconds;
    // With duration 1, a step from 0.9 to 1.1 emits the bursts in 0.9 to 1, then those in 0 to
    // 0.1. The test for duration 0 keeps fmod from returning NaN.
    if (loop && roundSeconds >= duration) {
        EmitBursts(secondsBefore, duration);
        roundSeconds = duration > 0 ? std::fmod(roundSeconds, duration) : 0;
        EmitBursts(0, roundSeconds);
    } else {
        EmitBursts(secondsBefore, std::min(roundSeconds, duration));
        isRunning = HasMoreToCome();
    }
    // Particles from rate begin one after the other, also within a frame.
    if (emission) dueParticles = std::min(dueParticles + rate * seconds, float(maxParticles));
    // With 2.5 due at rate 100, two particles begin, aged 0.015 and 0.005 seconds, and 0.5 is
    // carried over. Less than 1 always remains, so rate 0 never gets to the division.
    for (; dueParticles >= 1; dueParticles -= 1) AddParticle((dueParticles - 1) / rate);
}

// from is included and until is not, so a burst on the border of two steps fires once.
void ParticleSystem::EmitBursts(float from, float until) {
    for (auto& burst : bursts)
        if (emission && burst.time >= from && burst.time < until) Emit(burst.count);
}

bool ParticleSystem::HasMoreToCome() const {
    if (loop) return true;
    // A burst exactly at roundSeconds is still to come, because EmitBursts leaves out the end of
    // its span.
    return roundSeconds < duration &&
           (rate > 0 || std::ranges::any_of(bursts, [&](auto& burst) { return burst.time >= roundSeconds; }));
}

void ParticleSystem::Emit(int count) {
    if (!ActiveAndEnabled()) return;
    isStopped = false;
    ParticleClock::Wake(this);
    // Fills only the free places; a full list or a negative count adds nothing.
    for (count = std::min(count, maxParticles - int(particles.size())); count > 0; --count) AddParticle(0);
}

// age: seconds since the particle began, within this frame.
void ParticleSystem::AddParticle(float age) {
    if (int(particles.size()) >= maxParticles) return;
    auto& world = transform->ToWorld();
    // 90 degrees is the system's own upward direction. Spread 30 gives angles from 75 to 105.
    float angle = (90 + Random::Range(-spread, spread) / 2) / kDegrees;
    float scale = world.y.Length();
    Particle particle{.position = world.Point(PlaceInShape()),
                      .velocity = world.Direction(Vector3(std::cos(angle), std::sin(angle)) * startSpeed.Pick()),
                      .size = startSize.Pick() * scale,
                      .rotation = startRotation.Pick(),
                      .spin = rotationOverLifetime.Pick(),
                      .color = startColor.Pick(),
                      .lifetime = std::max(startLifetime.Pick(), Time::kFrame),
                      .age = age};
    particle.position += particle.velocity * age;
    particles.push_back(particle);
    // Passes the local particle, not the list's element, which could move if a sub-emitter made
    // the list grow.
    RunSubEmitters(SubEmitterMoment::Birth, particle);
}

// An outline is convex, so it is a fan of triangles around its first point. Larger triangles are chosen more often.
static Vector2 PlaceWithin(std::span<const Vector2> outline) {
    if (outline.size() < 3) return {};
    // Twice the triangle's area. The factor doesn't matter, since the areas are only compared with
    // each other.
    auto area = [&](size_t i) { return (outline[i] - outline[0]).Cross(outline[i + 1] - outline[0]); };
    float wholeArea = 0;
    for (size_t i = 1; i + 1 < outline.size(); ++i) wholeArea += area(i);
    float remaining = Random::Value() * wholeArea;
    size_t i = 1;
    // With areas 1 and 3 and a random 0.5, remaining is 2, so the second triangle is taken with 1
    // left. The last triangle needs no test, so rounding can't lead past the end.
    for (; i + 2 < outline.size() && remaining > area(i); ++i) remaining -= area(i);
    // Without the root, places would crowd around the first point. The three weights below add up
    // to 1.
    float a = std::sqrt(Random::Value());
    float b = Random::Value();
    return outline[0] * (1 - a) + outline[i] * a * (1 - b) + outline[i + 1] * a * b;
}

Vector2 ParticleSystem::PlaceInShape() const {
    auto anywhere = [] { return Random::Range(-1, 1); };
    switch (shape) {
        case ParticleShape::Point: break;
        case ParticleShape::Circle: {
            float angle = Random::Range(0, 2 * kPi);
            // The root spreads places evenly over the area: a quarter of them fall within half the
            // radius.
            return Vector2(std::cos(angle), std::sin(angle)) * radius * std::sqrt(Random::Value());
        }
        case ParticleShape::Edge: return {anywhere() * radius, 0};
        case ParticleShape::Box: return Vector2(anywhere(), anywhere()) * boxSize / 2;
        case ParticleShape::Sprite: return shapeSprite ? PlaceWithin(shapeSprite->Outline()) : Vector2();
    }
    return {};
}

// ---- sub-emitters

void ParticleSystem::RunSubEmitters(SubEmitterMoment moment, const Particle& particle) {
    // The flag belongs to one system. If A starts B and B starts A, A still gets the new
    // particles, but they set off nothing further.
    if (runsSubEmitters) return;  // two systems that start each other would never end
    runsSubEmitters = true;
    for (auto& sub : subEmitters)
        if (sub.moment == moment && sub.system && sub.system != this) sub.system->BurstFrom(particle, sub);
    runsSubEmitters = false;
}

void ParticleSystem::BurstFrom(const Particle& parent, const SubEmitter& settings) {
    size_t oldCount = particles.size();
    // Burst times are ignored here: all bursts come at once. Emit appends, so the new particles
    // begin at oldCount.
    for (auto& burst : bursts)
        if (emission) Emit(burst.count);
    Vector3 offset = parent.position - transform->Position();
    for (size_t i = oldCount; i < particles.size(); ++i) {
        auto& particle = particles[i];
        particle.position += offset;
        if (settings.inheritsColor) particle.color = particle.color * parent.color;
        if (settings.inheritsSize) particle.size *= parent.size;
        // Takes the parent's present angle: rotation 10, spin 90 and age 0.5 add 55 degrees.
        if (settings.inheritsRotation) particle.rotation += parent.rotation + parent.spin * parent.age;
    }
}

// ---- drawing

float ParticleSystem::CurrentSize(const Particle& particle) const {
    return particle.size * sizeOverLifetime.Evaluate(particle.age / particle.lifetime);
}

Bounds ParticleSystem::GetBounds() const {
    if (particles.empty()) return Super::GetBounds();
    Bounds bounds{particles[0].position, {}};
    float largest = 0;
    for (auto& particle : particles) {
        bounds.Encapsulate(particle.position);
        largest = std::max(largest, CurrentSize(particle));
    }
    bounds.extents += Vector3(largest, largest) * 0.71f;  // half of the diagonal, because a particle may be turned
    return bounds;
}

// A soft white dot, for particles without a picture.
static Texture2D* Dot() {
    // Made on first use and never deleted.
    static auto& dot = *new Ref<Texture2D>([] {
        constexpr int kSize = 32;
        std::vector<uint8_t> pixels;
        for (int y = 0; y < kSize; ++y) {
            for (int x = 0; x < kSize; ++x) {
                float distance = Distance({x + 0.5f, y + 0.5f}, Vector2(kSize, kSize) / 2) / (kSize / 2);
                // Opaque up to half the radius, then fading to 0 at the rim: distance 0.75 gives
                // alpha 127. Clamping keeps the corners, beyond distance 1, at 0.
                pixels.insert(pixels.end(), {255, 255, 255, uint8_t(255 * Clamp01((1 - distance) * 2))});
            }
        }
        return Texture2D::FromPixels(kSize, kSize, pixels, "dot");
    }());
    return dot;
}

void ParticleSystem::Draw(Painter& painter) const {
    Texture2D* texture = sprite ? sprite->texture : nullptr;
    if (!texture && !(sharedMaterial && sharedMaterial->GetTexture())) texture = Dot();
    Rect uv{0, 0, 1, 1};
    Vector2 proportions(1, 1);  // width and height, as parts of the longer side
    if (sprite && texture) {
        Vector2 pixel(1.f / texture->width, 1.f / texture->height);
        // Turns pixels into parts of the texture: 32 to 64 in a width of 128 becomes 0.25 to 0.5.
        uv = Rect::MinMax(sprite->rect.Min() * pixel, sprite->rect.Max() * pixel);
        // The longer side gets the particle's full size: a 64 by 32 sprite has proportions 1 and
        // 0.5.
        proportions = sprite->rect.Size() / std::max(sprite->rect.width, sprite->rect.height);
    }
    auto* corner = painter.AddQuads(texture, particles.size());
    for (auto& particle : particles) {
        float life = particle.age / particle.lifetime;
        float angle = (particle.rotation + particle.spin * particle.age) / kDegrees;
        Vector2 toRight = Vector2(std::cos(angle), std::sin(angle)) * (CurrentSize(particle) / 2);
        // Must be taken before toRight is scaled, or the width's proportion would also shrink the
        // height.
        Vector2 toTop(-toRight.y, toRight.x);
        toRight *= proportions.x;
        toTop *= proportions.y;
        Color32 color(particle.color * colorOverLifetime.Evaluate(life));
        // The corners go bottom left, bottom right, top left, top right.
        for (int i = 0; i < 4; ++i) {
            Vector2 side(i % 2, i / 2);  // 0: left or bottom, 1: right or top
            Vector2 offset = toRight * (side.x * 2 - 1) + toTop * (side.y * 2 - 1);
            *corner++ = {particle.position + Vector3(offset), uv.Min() + uv.Size() * side, color};
        }
    }
}
