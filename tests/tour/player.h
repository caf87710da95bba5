#pragma once
#include <deque>
#include <random>

#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "setting.h"
#include "tour.h"

// The whole piece of furniture to which this part belongs, or in or on which it lies.
inline const Transform* FurnitureOf(const Component* part) {
    auto isPlace = [](const Transform* t) {
        return t->GetName() == "Things" || t->GetName() == "Floor" || t->Get<KTRoom>();
    };
    const Transform* furniture = part->transform;
    while (furniture->Parent() && !isPlace(furniture->Parent())) furniture = furniture->Parent();
    return furniture;
}

// Whether the object has a script of this class, or of a derived one. For classes that only their own file knows.
inline bool HasScript(const GameObject* object, std::string_view name) {
    for (auto* script : object->Components()) {
        for (auto* type = &script->GetType(); type; type = type->base)
            if (type->name == name) return true;
    }
    return false;
}

// Whether a tap on this button takes the player out of the town.
inline bool DrivesAway(const Component* button) {
    return button->GetName() == "Taxi button" || button->GetName() == "Go";
}

// Whether the socket takes the thing now from a finger that reaches it. Callers check by themselves whether the thing's
// tags fit.
inline bool TakesNow(KTSocket* socket, KTDraggableObject* thing) {
    if (!socket->gameObject->ActiveInHierarchy() || !socket->Collider()->Enabled() || socket->Collider()->IsLocked())
        return false;
    auto owner = socket->DraggableParent();
    bool isShut = owner && !owner->Physics()->DraggableCollider()->Enabled();  // nobody reaches through a shut door
    return !isShut && !socket->transform->IsWithin(thing->transform) && !RoomOf(socket).empty() &&
           socket->CanRecieve(thing) && !socket->Refuses(thing, socket->WorldPosition());
}

// A small child with two fingers, who taps, drags, throws and swipes the things in sight at random. The same seed plays
// the same game, and TOWN_SEED plays another one. TOWN_FINGERS says how many fingers.
class Player {
  public:
    explicit Player(int seed) : dice(uint32_t(NumberFromEnvironment("TOWN_SEED", seed))) {}

    void Play() {
        if (!IsInTown()) {
            LetGo();
            AwaitTown();
        }
        for (int finger = 0; finger < fingers; ++finger) MoveFinger(finger);
        Frame::Advance();
    }

    void LetGo() {
        for (int finger = 0; finger < fingers; ++finger) {
            Input::Release(finger);
            strokes[finger] = {};
        }
    }

    std::string Story() const {
        std::string story;
        for (auto& stroke : lastStrokes) story += "\n    " + stroke;
        return story;
    }

  private:
    struct Stroke {  // one touch of a finger; places in pixels, times in frames
        int pause = 0;
        Vector2 from, to;
        int frames = 0, rest = 0, elapsed = 0;
    };

    int RandomBelow(int bound) { return int(dice() % uint32_t(bound)); }

    void MoveFinger(int finger) {
        auto& stroke = strokes[finger];
        if (stroke.pause-- > 0) return;
        if (stroke.elapsed == 0) {
            stroke = PlanStroke(finger);
            Input::Press(finger, stroke.from);
        } else if (stroke.elapsed <= stroke.frames) {
            Input::Move(finger, Lerp(stroke.from, stroke.to, float(stroke.elapsed) / stroke.frames));
        } else if (stroke.elapsed > stroke.frames + stroke.rest) {
            Input::Release(finger);
            stroke = {.pause = RandomBelow(15)};
            return;
        }
        ++stroke.elapsed;
    }

    Stroke PlanStroke(int finger) {
        std::string what;
        Stroke stroke{.from = Aim(what), .frames = 2 + RandomBelow(20), .rest = RandomBelow(3) ? 0 : RandomBelow(45)};
        if (RandomBelow(3)) {
            what += " to ";
            stroke.to = Aim(what);
        } else {
            stroke.to = stroke.from;
        }
        lastStrokes.push_back(std::to_string(Time::FrameCount()) + ": finger " + std::to_string(finger) + " from " +
                              what + " in " + std::to_string(stroke.frames) + "+" + std::to_string(stroke.rest) +
                              " frames");
        if (lastStrokes.size() > 6) lastStrokes.pop_front();
        return stroke;
    }

    // Where a touch begins or ends: mostly at a thing, sometimes anywhere. Adds a description to `what`.
    Vector2 Aim(std::string& what) {
        auto screen = Device::ScreenSize();
        auto room = KTCameraManager::Instance()->CurrentRoom();
        auto things = room->room->gameObject->AllWithin<IRequireOrderAndLayerUpdate>();
        for (int tries = things.empty() ? 0 : RandomBelow(4) * 10; tries > 0; --tries) {
            auto* thing = things[RandomBelow(int(things.size()))];
            Vector2 pixel = KTCameraManager::Instance()->GameCamera()->WorldToScreen(thing->WorldPosition());
            pixel.y += 15;  // a thing's position is at its feet
            if (pixel.x < 0 || pixel.y < 0 || pixel.x >= screen.x || pixel.y >= screen.y) continue;
            what += thing->Describe();
            return pixel;
        }
        Vector2 pixel(RandomBelow(screen.x), RandomBelow(screen.y));
        what +=
            DescribePlace(KTCameraManager::Instance()->GameCamera()->ScreenToWorld(pixel)) + " in " + room->RoomName;
        return pixel;
    }

    std::mt19937 dice;
    int fingers = NumberFromEnvironment("TOWN_FINGERS", 2);
    std::vector<Stroke> strokes = std::vector<Stroke>(size_t(fingers));
    std::deque<std::string> lastStrokes;
};
