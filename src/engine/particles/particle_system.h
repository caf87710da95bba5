#pragma once
#include "engine/draw/renderer.h"
#include "engine/draw/sprite.h"
#include "engine/scene/curve.h"

// A range from which each particle gets its own random value. In content one number or colour, or both ends: [0.5, 1].
struct FloatRange {
    RECORD(FloatRange)
    float min = 0, max = 0;

    FloatRange(float both = 0) : min(both), max(both) {}
    FloatRange(float min, float max) : min(min), max(max) {}
    float Pick() const;
    FloatRange& operator*=(float factor) {
        min *= factor;
        max *= factor;
        return *this;
    }
};
struct ColorRange {
    RECORD(ColorRange)
    Color min = kWhite, max = kWhite;

    ColorRange(Color both = kWhite) : min(both), max(both) {}
    ColorRange(Color min, Color max) : min(min), max(max) {}
    Color Pick() const;
};

// In content [time, count], or the count alone.
struct ParticleBurst {
    RECORD(ParticleBurst)
    float time = 0;  // seconds since the round began
    int count = 0;
};

// The area around the object in which particles begin. Edge is a horizontal line, Sprite the inside of an outline.
enum class ParticleShape { Point, Circle, Edge, Box, Sprite };

struct Particle {
    Vector3 position, velocity;  // in the world
    float size, rotation, spin;  // size when it began, in world units; degrees; degrees per second
    Color color;                 // when it began
    float lifetime, age = 0;     // seconds
};

class ParticleSystem;
enum class SubEmitterMoment { Birth, Death };

// Another system, which emits all its bursts where a particle begins or ends. Play() doesn't start it.
struct SubEmitter {
    RECORD(SubEmitter)
    Ref<ParticleSystem> system;
    SubEmitterMoment moment = SubEmitterMoment::Death;
    bool inheritsColor = true, inheritsSize = false, inheritsRotation = false;
};

// Many small pictures that fly and fade: sparkles, smoke, water. Its settings may change at any time, but those that
// begin with "start" are only for new particles. Sizes and speeds grow with the object's scale. Without a sprite, and
// without a texture in the material, a particle is a soft dot.
//
//     "ParticleSystem": {"sprite": "effects/smoke", "rate": 8, "spread": 30, "startLifetime": [1, 2],
//                        "sizeOverLifetime": [[0, 0.5], [1, 2]], "colorOverLifetime": ["#ffffff", "#ffffff00"]}
class ParticleSystem : public Renderer {
    COMPONENT(ParticleSystem, Renderer)

    Ref<Sprite> sprite;
    bool playOnAwake = true;  // whenever the component is enabled
    bool loop = true;
    float duration = 5;    // of one round, in seconds
    bool emission = true;  // false: no new particles; the others and the clock go on
    float rate = 0;        // particles a second
    std::vector<ParticleBurst> bursts;
    int maxParticles = 1000;

    ParticleShape shape = ParticleShape::Point;
    float radius = 0.5f;  // of Circle; half the length of Edge
    Vector2 boxSize{1, 1};
    Ref<Sprite> shapeSprite;
    float spread = 360;  // degrees: they fly up from the object, up to half of this to each side

    FloatRange startLifetime = 1, startSpeed = 1, startSize = 0.3f, startRotation;
    ColorRange startColor;

    float gravity = 0;                // how much their falling speed grows per second
    Vector2 velocityOverLifetime;     // added to their own, in the object's coordinates
    FloatRange rotationOverLifetime;  // degrees a second
    Gradient colorOverLifetime;       // multiplied with startColor
    AnimationCurve sizeOverLifetime = AnimationCurve::Constant(1);
    bool follow = false;  // the particles move along with the object, like foam on a dog
    std::vector<SubEmitter> subEmitters;

    // These work on all systems below the object, too.
    void Play();  // from the beginning, or from where it was paused; changes nothing while it emits
    void Stop();  // no new particles; the others live to their end
    void Pause();
    void Clear();  // removes all particles

    void Emit(int count);  // at once, whether it plays or not

    // Whether this system or one below has particles or will emit some. False as soon as it is stopped or paused.
    bool IsPlaying() const;
    bool IsEmitting() const { return isRunning && !isPaused && emission; }

    // All living particles, the oldest first. The caller may change and remove them.
    std::vector<Particle>& Particles() {
        Changed();
        return particles;
    }

    float CurrentSize(const Particle& particle) const;

    void OnFieldsRead() override;
    void OnEnable() override;
    void OnDisable() override;
    Bounds GetBounds() const override;
    void Draw(Painter& painter) const override;

  private:
    friend struct ParticleClock;
    bool IsSubEmitter() const;
    void StartEmitting();  // goes on if it was paused
    void Advance(float seconds);
    void MoveParticles(float seconds);  // and removes those that are too old
    void EmitFor(float seconds);
    void EmitBursts(float from, float until);
    bool HasMoreToCome() const;
    void AddParticle(float age);
    Vector2 PlaceInShape() const;
    void RunSubEmitters(SubEmitterMoment moment, const Particle& particle);
    void BurstFrom(const Particle& parent, const SubEmitter& settings);

    std::vector<Particle> particles;
    bool isRunning = false, isStopped = true, isPaused = false;
    bool runsSubEmitters = false;
    float roundSeconds = 0;  // since the round began
    float dueParticles = 0;  // particles that rate has produced but not yet emitted; below 1
    Matrix lastToWorld;      // of the object, in the last frame
};
