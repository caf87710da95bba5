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
    static inline std::vector<ParticleSystem*> awake;

    static void Wake(ParticleSystem* system) {
        if (std::find(awake.begin(), awake.end(), system) != awake.end()) return;
        awake.push_back(system);
        system->last = system->transform->ToWorld();
    }

    static void Advance() {
        if (Time::IsStopped()) return;
        for (size_t i = 0; i < awake.size(); ++i)  // bursts may add systems
            if (!awake[i]->paused) awake[i]->Advance(Time::kFrame);
        std::erase_if(awake, [](auto* system) { return !system->running && system->particles.empty(); });
    }

    // Runs after everything that moves objects, and before the cameras draw.
    static const AtFrame clock;
};
const AtFrame ParticleClock::clock(Frame::Draw, -10, Advance);

// ------------------------------------------------------------------------------------------------- play and stop

void ParticleSystem::OnFieldsRead() {
    Super::OnFieldsRead();
    maxParticles = std::clamp(maxParticles, 0, 100'000);  // a damaged room mustn't fill the memory
}

void ParticleSystem::OnEnable() {
    Super::OnEnable();
    if (playOnAwake && !IsSubEmitter()) Begin();
}

void ParticleSystem::OnDisable() {
    Super::OnDisable();
    particles.clear();
    running = paused = false;
    stopped = true;
    std::erase(ParticleClock::awake, this);
}

bool ParticleSystem::IsSubEmitter() const {
    for (auto* above : gameObject->AllAbove<ParticleSystem>()) {
        for (auto& sub : above->subEmitters)
            if (sub.system == this) return true;
    }
    return false;
}

void ParticleSystem::Begin() {
    if (!ActiveAndEnabled()) return;
    stopped = false;
    ParticleClock::Wake(this);
    if (std::exchange(paused, false) || running) return;
    running = true;
    time = due = 0;
}

void ParticleSystem::Play() {
    for (auto* system : gameObject->AllBelow<ParticleSystem>())
        if (system == this || !system->IsSubEmitter()) system->Begin();
}

void ParticleSystem::Stop() {
    for (auto* system : gameObject->AllBelow<ParticleSystem>()) {
        system->running = system->paused = false;
        system->stopped = true;
    }
}

void ParticleSystem::Pause() {
    for (auto* system : gameObject->AllBelow<ParticleSystem>()) system->paused = true;
}

void ParticleSystem::Clear() {
    for (auto* system : gameObject->AllBelow<ParticleSystem>()) {
        system->particles.clear();
        system->Changed();
    }
}

bool ParticleSystem::IsPlaying() const {
    return gameObject->EachBelow<ParticleSystem>(Inactive::Skip, [](auto* system) {
        return !system->paused && !system->stopped && (system->running || !system->particles.empty());
    });
}

// ------------------------------------------------------------------------------------------------------- a frame

void ParticleSystem::Advance(float seconds) {
    Matrix now = transform->ToWorld();
    if (follow && !particles.empty()) {
        Matrix way = now * last.Inverse();
        for (auto& particle : particles) {
            particle.position = way.Point(particle.position);
            particle.velocity = way.Direction(particle.velocity);
        }
    }
    last = now;
    bool seen = !particles.empty();
    Age(seconds);
    if (running) RunClock(seconds);
    if (seen || !particles.empty()) Changed();
}

void ParticleSystem::Age(float seconds) {
    float fall = gravity * seconds * last.y.Length();
    Vector3 drift = last.Direction(Vector3(velocityOverLifetime)) * seconds;
    size_t alive = 0;
    for (size_t i = 0; i < particles.size(); ++i) {
        auto& particle = particles[i];
        particle.age += seconds;
        if (particle.age >= particle.lifetime) {
            Tell(SubEmitterMoment::Death, Particle(particle));  // a copy: sub-emitters may change the list
            continue;
        }
        particle.velocity.y -= fall;
        particle.position += particle.velocity * seconds + drift;
        particles[alive++] = particle;
    }
    particles.resize(alive);
}

void ParticleSystem::RunClock(float seconds) {
    float before = time;
    time += seconds;
    if (loop && time >= duration) {
        EmitBursts(before, duration);
        time = duration > 0 ? std::fmod(time, duration) : 0;
        EmitBursts(0, time);
    } else {
        EmitBursts(before, std::min(time, duration));
        running = HasMoreToCome();
    }
    // Particles from rate begin one after the other, also within a frame.
    if (emission) due = std::min(due + rate * seconds, float(maxParticles));
    for (; due >= 1; due -= 1) Add((due - 1) / rate);
}

void ParticleSystem::EmitBursts(float from, float until) {
    for (auto& burst : bursts)
        if (emission && burst.time >= from && burst.time < until) Emit(burst.count);
}

bool ParticleSystem::HasMoreToCome() const {
    if (loop) return true;
    return time < duration &&
           (rate > 0 || std::any_of(bursts.begin(), bursts.end(), [&](auto& burst) { return burst.time >= time; }));
}

void ParticleSystem::Emit(int count) {
    if (!ActiveAndEnabled()) return;
    stopped = false;
    ParticleClock::Wake(this);
    for (count = std::min(count, maxParticles - int(particles.size())); count > 0; --count) Add(0);
}

// age: seconds since the particle began, within this frame.
void ParticleSystem::Add(float age) {
    if (int(particles.size()) >= maxParticles) return;
    auto& world = transform->ToWorld();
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
    Tell(SubEmitterMoment::Birth, particle);
}

Vector2 ParticleSystem::PlaceInShape() const {
    auto within = [] { return Random::Range(-1, 1); };
    switch (shape) {
        case ParticleShape::Point: break;
        case ParticleShape::Circle: {
            float angle = Random::Range(0, 2 * kPi);
            return Vector2(std::cos(angle), std::sin(angle)) * radius * std::sqrt(Random::Value());
        }
        case ParticleShape::Edge: return {within() * radius, 0};
        case ParticleShape::Box: return Vector2(within(), within()) * boxSize / 2;
        case ParticleShape::Sprite: {
            if (!shapeSprite || shapeSprite->Outline().size() < 3) break;
            // The outline is convex, so it is a fan of triangles. Larger triangles are chosen more often.
            auto& outline = shapeSprite->Outline();
            auto area = [&](size_t i) { return (outline[i] - outline[0]).Cross(outline[i + 1] - outline[0]); };
            float whole = 0;
            for (size_t i = 1; i + 1 < outline.size(); ++i) whole += area(i);
            float rest = Random::Value() * whole;
            size_t i = 1;
            for (; i + 2 < outline.size() && rest > area(i); ++i) rest -= area(i);
            float a = std::sqrt(Random::Value());
            float b = Random::Value();
            return outline[0] * (1 - a) + outline[i] * a * (1 - b) + outline[i + 1] * a * b;
        }
    }
    return {};
}

// ------------------------------------------------------------------------------------------------- sub-emitters

void ParticleSystem::Tell(SubEmitterMoment moment, const Particle& particle) {
    if (std::exchange(telling, true)) return;  // two systems that start each other would never end
    for (auto& sub : subEmitters)
        if (sub.moment == moment && sub.system && sub.system != this) sub.system->BurstFrom(particle, sub);
    telling = false;
}

void ParticleSystem::BurstFrom(const Particle& parent, const SubEmitter& how) {
    size_t before = particles.size();
    for (auto& burst : bursts)
        if (emission) Emit(burst.count);
    Vector3 way = parent.position - transform->Position();
    for (size_t i = before; i < particles.size(); ++i) {
        auto& particle = particles[i];
        particle.position += way;
        if (how.inheritsColor) particle.color = particle.color * parent.color;
        if (how.inheritsSize) particle.size *= parent.size;
        if (how.inheritsRotation) particle.rotation += parent.rotation + parent.spin * parent.age;
    }
}

// ------------------------------------------------------------------------------------------------------- drawing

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

namespace {

Texture2D* Dot() {
    static auto& dot = *new Ref<Texture2D>([] {
        constexpr int kSize = 32;
        std::vector<uint8_t> pixels;
        for (int y = 0; y < kSize; ++y) {
            for (int x = 0; x < kSize; ++x) {
                float away = Distance({x + 0.5f, y + 0.5f}, Vector2(kSize, kSize) / 2) / (kSize / 2);
                pixels.insert(pixels.end(), {255, 255, 255, uint8_t(255 * Clamp01((1 - away) * 2))});
            }
        }
        return Texture2D::FromPixels(kSize, kSize, pixels, "dot");
    }());
    return dot;
}

}  // namespace

void ParticleSystem::Draw(Painter& painter) const {
    Texture2D* texture = sprite ? sprite->texture : nullptr;
    if (!texture && !(sharedMaterial && sharedMaterial->GetTexture())) texture = Dot();
    Rect uv{0, 0, 1, 1};
    Vector2 part(1, 1);  // width and height, as parts of the longer side
    if (sprite && texture) {
        Vector2 pixel(1.f / texture->width, 1.f / texture->height);
        uv = Rect::MinMax(sprite->rect.Min() * pixel, sprite->rect.Max() * pixel);
        part = sprite->rect.Size() / std::max(sprite->rect.width, sprite->rect.height);
    }
    auto* corner = painter.Quads(texture, particles.size());
    for (auto& particle : particles) {
        float life = particle.age / particle.lifetime;
        float angle = (particle.rotation + particle.spin * particle.age) / kDegrees;
        Vector2 x = Vector2(std::cos(angle), std::sin(angle)) * (CurrentSize(particle) / 2);
        Vector2 y(-x.y, x.x);
        x *= part.x;
        y *= part.y;
        Color32 color(particle.color * colorOverLifetime.Evaluate(life));
        for (int i = 0; i < 4; ++i) {
            Vector2 side(i % 2, i / 2);
            *corner++ = {particle.position + Vector3(x * (side.x * 2 - 1) + y * (side.y * 2 - 1)),
                         uv.Min() + uv.Size() * side, color};
        }
    }
}
