#pragma once
#include "engine/animate/tween.h"

// The course of a tween, from its request to its end. For the files of this folder, and for saves.
struct Tween::Running {
    using Numbers = std::array<float, 4>;  // a place, angles, a scale, a colour, or one number
    enum class Motion { To, From, By, Punch, Shake };
    enum class Space { World, Local };

    // What the caller asked for. Two tweens of one object with equal requests are the same.
    struct Request {
        TweenKind kind;
        Motion motion;
        Numbers goal, start;  // start: only for Tween::Value
        std::array<bool, 4> changesNumber;
        float seconds, speed = 0, delay = 0;
        ::Ease ease = ::Ease::OutExpo;
        LoopType loop = LoopType::None;
        Space space = Space::World;
        bool fullWay = false, unscaled = false;
        std::string name;
        std::array<Callback, 3> callsByMoment;
        size_t setterNumber = 0;  // identifies the function of Tween::Value
        bool operator==(const Request&) const = default;
    };

    // One value that changes: the object's place, or the colour of one component.
    struct Part {
        Ref<IColored> colored;
        Numbers from, to;
        Numbers requestedEnd;  // a turn may go to -90, and end as 270
    };

    static inline List<std::shared_ptr<Running>> all;
    static void AdvanceAll(int frames);  // in one step

    Request request;
    Ref<GameObject> object;
    std::function<void(const Numbers&)> setValue;  // only for Tween::Value
    List<Part> parts;
    float roundSeconds = 0;
    double passedSeconds = 0;
    enum class State { Waiting, Moving, Arrived, Stopped } state = State::Waiting;
    bool goesBack = false, isPaused = false;
    Vector3 swayOffset;                           // added to the place only while drawing
    Vector3 placeWithoutOffset, placeWithOffset;  // both local, while drawing

    bool Sways() const { return request.motion == Motion::Punch || request.motion == Motion::Shake; }
    bool IsOver() const { return state == State::Arrived || state == State::Stopped; }
    bool IsResting() const { return isPaused || !object || !object->ActiveInHierarchy(); }
    void Advance(int frames);
    void Stop() {
        if (state != State::Arrived) state = State::Stopped;
    }

    void ShowOffset();
    void HideOffset();
    void DropFunctions();

  private:
    bool Begin();
    void ReadParts();
    void Apply(float partOfRound);
    void Sway(float partOfRound);
    void Notify(Moment moment) const;

    Numbers Read(const Part& part) const;
    void Write(const Part& part, const Numbers& value) const;
    Vector3 ReadVector(Space space) const;
    void WriteVector(Vector3 place, Space space) const;
};

inline Tween::Running::Numbers ToNumbers(Vector3 v) { return {v.x, v.y, v.z, 0}; }
inline Tween::Running::Numbers ToNumbers(Color c) { return {c.r, c.g, c.b, c.a}; }
inline Vector3 ToVector(const Tween::Running::Numbers& v) { return {v[0], v[1], v[2]}; }
inline Color ToColor(const Tween::Running::Numbers& v) { return {v[0], v[1], v[2], v[3]}; }
