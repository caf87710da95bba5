#pragma once
#include "engine/animate/curve.h"
#include "engine/draw/renderer.h"

// Drawn anew for every particle. In content one number or colour, or two between which it lies: [0.5, 1].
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
    float time = 0;  // of the round
    int count = 0;
};

// Where they begin, around the system's object. An edge is level; a sprite means its outline.
enum class ParticleShape { Point, Circle, Edge, Box, Sprite };
ENUM(ParticleShape, Point, Circle, Edge, Box, Sprite)

struct Particle {
    Vector3 position, velocity;  // in the world
    float size, rotation, spin;  // when it began, in the world; degrees; degrees a second
    Color color;                 // when it began
    float lifetime, age = 0;     // seconds
};

class ParticleSystem;
enum class SubEmitterMoment { Birth, Death };
ENUM(SubEmitterMoment, Birth, Death)

// Another system, which lets off all its bursts where a particle begins or ends. It doesn't play with the others.
struct SubEmitter {
    RECORD(SubEmitter)
    Ref<ParticleSystem> system;
    SubEmitterMoment moment = SubEmitterMoment::Death;
    bool inheritsColor = true, inheritsSize = false, inheritsRotation = false;
};

// Many small pictures that fly and fade: sparkles, smoke, water. Its settings may change at any time; those that say
// "start" are for particles to come. All measures grow with the object's scale. Without a sprite, and without a texture
// in the material, a particle is a soft dot.
//
//     "ParticleSystem": {"sprite": "effects/smoke", "rate": 8, "spread": 30, "startLifetime": [1, 2],
//                        "sizeOverLifetime": [[0, 0.5], [1, 2]], "colorOverLifetime": ["#ffffff", "#ffffff00"]}
class ParticleSystem : public Renderer {
    COMPONENT(ParticleSystem, Renderer)

    Ref<Sprite> sprite;
    bool playOnAwake = true;  // whenever its object comes to life
    bool loop = true;
    float duration = 5;    // of one round, in seconds
    bool emission = true;  // off: no new ones, while those alive and the clock go on
    float rate = 0;        // particles a second
    std::vector<ParticleBurst> bursts;
    int maxParticles = 1000;

    ParticleShape shape = ParticleShape::Point;
    float radius = 0.5f;  // of a circle; half of an edge
    Vector2 boxSize{1, 1};
    Ref<Sprite> shapeSprite;
    float spread = 360;  // degrees, around the object's upward direction, into which they fly

    FloatRange startLifetime = 1, startSpeed = 1, startSize = 0.3f, startRotation;
    ColorRange startColor;

    float gravity = 0;                // how much faster they fall every second
    Vector2 velocityOverLifetime;     // added to their own, and turned with the object
    FloatRange rotationOverLifetime;  // degrees a second
    Gradient colorOverLifetime;       // times the start colour
    AnimationCurve sizeOverLifetime = AnimationCurve::Constant(1);
    bool follow = false;  // they move along with the object, like foam on a dog
    std::vector<SubEmitter> subEmitters;

    // These work on all systems below the object, too.
    void Play();  // from the beginning, or from where it was paused; changes nothing while it emits
    void Stop();  // no new ones; those alive fly on to their end
    void Pause();
    void Clear();  // takes away those alive

    void Emit(int count);  // at once, whether it plays or not

    // Whether something is flying or still to come, here or below. False from the moment it is stopped or paused.
    bool IsPlaying() const;
    bool IsEmitting() const { return running && !paused && emission; }

    // Those alive, oldest first. They may be changed and taken away.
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
    void Begin();
    void Advance(float seconds);
    void Age(float seconds);
    void RunClock(float seconds);
    void EmitBursts(float from, float until);
    bool HasMoreToCome() const;
    void Add(float age);
    Vector2 PlaceInShape() const;
    void BurstFrom(const Particle& parent, const SubEmitter& how);
    void Tell(SubEmitterMoment moment, const Particle& particle);

    std::vector<Particle> particles;
    bool running = false, stopped = true, paused = false, telling = false;
    float time = 0;  // of the round
    float due = 0;   // the part of the next particle that the rate has brought so far
    Matrix last;     // where the object was in the last frame
};
