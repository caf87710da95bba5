/*
 * Builds a small town out of content files and plays in it with one finger. Open writes the files,
 * remembers the first room's name as the beginning of paths, and loads the town, so it has to come
 * before anything that looks up a path. Take remembers the held thing, which CarryTo, GoThrough
 * and Drop then use, so they need a Take before them. Time passes by advancing frames, and a step
 * that gets no frames shows no effect.
 */
#include "visit.h"

#include <fstream>
#include <set>

#include "behaviours/characters/character.h"
#include "core/game/audio_controller.h"
#include "core/objects/placement.h"
#include "engine/device/device.h"
#include "engine/draw/text_mesh.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "engine/ui/canvas.h"
#include "shell/panels.h"

namespace fs = std::filesystem;

// Set by Open: "Street/" for a named room, "Small room/Things/" for things given as JSON.
std::string Visit::inRoom;
// Set by Take and not cleared by Drop.
Ref<KTDraggableObject> Visit::held;

// A file stream makes no folders, so they are made first. An older file of the same name is
// replaced.
static void Write(const fs::path& file, const std::string& text) {
    fs::create_directories(file.parent_path());
    std::ofstream(file) << text;
}

// The rooms whose names stand in a file of content between the texts `before` and `after`.
static std::set<std::string> RoomsNamedIn(const std::string& file, const std::string& before, char after) {
    static const auto allRooms = Content::NamesIn("scenes/rooms", ".json");
    std::string text = ReadFile(Content::Find(file + ".json"));
    std::set<std::string> rooms;
    for (size_t position = text.find(before); position != text.npos; position = text.find(before, position)) {
        position += before.size();
        auto name = text.substr(position, text.find(after, position) - position);
        if (std::find(allRooms.begin(), allRooms.end(), name) != allRooms.end()) rooms.insert(name);
    }
    return rooms;
}

std::vector<std::string> Visit::RoomsOf(const std::string& place) {
    auto rooms = RoomsNamedIn("data/places/" + place, "\"room\": \"", '"');
    // Sorted by name and without doubles, because they come out of a set.
    return {rooms.begin(), rooms.end()};
}

// The list may not be empty, as its first room is the one that opens. Arrows are followed just one
// step, from the rooms asked for, or the town would grow from door to door.
void Visit::OpenRooms(const std::vector<std::string>& rooms) {
    std::set<std::string> needed(rooms.begin(), rooms.end());
    for (auto& room : rooms) needed.merge(RoomsNamedIn("scenes/rooms/" + room, "\"to\": \"", '"'));
    // Repeats until a round adds nothing. If A names B and B names C, the first round adds B, the
    // second C, and the third ends it.
    for (size_t neededBefore = 0; neededBefore < needed.size();) {
        neededBefore = needed.size();
        // Goes through a copy, because the set grows meanwhile.
        for (auto& room : std::set(needed)) needed.merge(RoomsNamedIn("scenes/rooms/" + room, "\"/", '/'));
    }
    needed.insert("Start");  // the home button leads there
    // Open puts the first room in by itself; here it would be in the town twice.
    needed.erase(rooms[0]);
    Open(rooms[0], {needed.begin(), needed.end()});
}

void Visit::OpenFirst(const std::string& first, std::vector<std::string> rooms) {
    std::erase(rooms, first);
    Open(first, rooms);
}

// Writes a town that has only these rooms, and opens it.
void Visit::Open(const std::string& roomOrThings, const std::vector<std::string>& others) {
    fs::path content = Folders::Data() / "content";
    // A brace tells things in JSON from the name of a room.
    bool isSmall = roomOrThings.find('{') != roomOrThings.npos;
    std::string room = isSmall ? "Small room" : roomOrThings, rooms = "\"rooms/" + room + '"';
    for (auto& otherRoom : others) rooms += ", \"rooms/" + otherRoom + '"';
    if (isSmall)
        Write(content / "scenes/rooms/Small room.json",
              R"({"objects": [{"use": "Room", "picture": "hall/plain", "below": {
                  "Wall": {"SpriteRenderer": {"drawMode": "Tiled", "size": [24, 10]}},
                  "Things": {"children": [)" +
                  roomOrThings + "]}}}]}");
    // Open("Street", {"GPS"}) gives "Game", "Interface", "rooms/Street", "rooms/GPS".
    Write(content / "scenes/Town.json", R"({"objects": ["Game", "Interface", )" + rooms + "]}");
    Write(content / "data/Rooms.json",
          R"({"type": "KTGeneralGameManager", "rooms": ["Start", ")" + room + R"("], "startRoom": ")" + room + "\"}");
    Content::AddRoot(content);
    inRoom = room + (isSmall ? "/Things/" : "/");
    Tour::Open("Town");
    if (isSecondDay) OpenAgain();
}

void Visit::OpenAgain() {
    Device::ReportPause(true);
    // Looks at the log before the reset, so that an error is reported as one of saving and not of
    // the start after it.
    CheckLog("saving the town");
    Frame::Reset();
    Tour::Open("Town");
}

// ---- things

GameObject* Visit::At(const std::string& path) {
    // The room comes first, so a thing in it wins over another room of the same name. After
    // Open("Street"), "GPS/Things" is tried as "Street/GPS/Things" and then as it stands.
    auto object = GameObject::Find(inRoom + path);
    if (!object) object = GameObject::Find(path);
    if (!object) throw std::runtime_error("there is no " + path);
    return object;
}

bool Visit::IsThere(const std::string& path) { return GameObject::Find(inRoom + path) || GameObject::Find(path); }

std::string Visit::PictureOf(const std::string& path) {
    auto picture = At(path)->Within<SpriteRenderer>();
    if (!picture) throw std::runtime_error(path + " has no picture");
    return picture->Enabled() && picture->GetSprite() ? picture->GetSprite()->GetName() : "";
}

// Names are joined, so two children switched on by mistake give a text that matches neither.
// Children that only carry sound don't count.
std::string Visit::ShownChild(const std::string& path) {
    std::string shown;
    for (auto* child : At(path)->transform->Children())
        if (child->gameObject->ActiveSelf() && !child->Get<KTAudioController>()) shown += child->GetName();
    return shown;
}

std::string Visit::TextOf(const std::string& path) { return At<TextMesh>(path)->GetText(); }

KTDraggableObject* Visit::FindThing(const std::string& name) {
    auto things = GameObject::FindAll<KTDraggableObject>();
    std::erase_if(things, [&](auto* thing) { return thing->GetName() != name; });
    if (things.size() != 1) throw std::runtime_error("there are " + std::to_string(things.size()) + " of " + name);
    return things[0];
}

Vector2 Visit::Place(const std::string& path) { return At(path)->transform->Position(); }

Vector2 Visit::Middle(const std::string& path) {
    auto collider = At(path)->Get<Collider2D>();
    return collider ? Vector2(collider->GetBounds().center) : Place(path);
}

Vector2 Visit::OnFloor(float x, float y) { return Place("Things/Floor") + Vector2(x, y); }

// Passes on the caller's file and line, so that a failure points into the test.
void Visit::WaitUntilThere(const std::string& path, float seconds, const char* file, int line) {
    WaitUntil([&] { return IsThere(path); }, seconds, file, line);
}

void Visit::WaitUntilGone(const std::string& path, float seconds, const char* file, int line) {
    WaitUntil([&] { return !IsThere(path); }, seconds, file, line);
}

// ---- finger

// A place where a finger touches the thing. Something else may cover the thing's middle.
Vector2 Visit::BringIntoReach(const std::string& path) {
    // What has no such component is touched at its middle, without being brought into view.
    auto* thing = At(path)->Get<IRequireOrderAndLayerUpdate>().get();
    if (!thing) return Middle(path);
    Show(thing);
    if (auto place = TouchPlaceOf(thing)) return *place;
    auto* over = As<Component>(KTCameraManager::Instance()->GetObjectAtPosition(Middle(path)));
    throw std::runtime_error(path + " can't be touched, but " + (over ? over->Describe() : "nothing") + " there");
}

void Visit::Touch(const std::string& path, float seconds) { Touch(BringIntoReach(path), seconds); }

void Visit::Touch(Vector2 place, float seconds) {
    GoTo(Room(), place.x);
    Press(place);
    // The usual 0.07 seconds are two frames, at 30 to the second.
    Wait(seconds);
    Release();
    Frame::Advance(2);
}

void Visit::TapWidget(const std::string& path) {
    // The path has to lead to a part of the interface, as the cast isn't checked.
    auto* widget = static_cast<RectTransform*>(At(path)->transform);
    Input::Press(0, Canvas::Of(widget)->ShowingCamera()->WorldToScreen(widget->WorldRect().Center()));
    Frame::Advance(2);
    Input::Release(0);
    Wait(0.5f);
}

void Visit::AnswerGrownUps() {
    std::string board = "App canvas/Grown-ups/Board";
    auto buttons = At(board)->AllWithin<UITextButton>();
    // Goes on until the board is gone, as one answer may not be enough. The right button is looked
    // up anew each time, and there has to be one while the board is shown.
    while (IsThere(board)) {
        auto right = std::ranges::find_if(buttons, [](auto* button) { return button->isCorrect; });
        TapWidget(board + "/" + (*right)->GetName());
    }
}

void Visit::BuyGift() {
    Tap(Place("Camera/Hearts bar/Button"));
    Wait(0.7f);
    for (int tap = 0; tap < 2; ++tap) TapWidget("Gift canvas/Shade/Bubble(Clone)");  // first to see it, then to take it
}

bool Visit::CanTouch(const std::string& path) {
    auto collider = At<Collider2D>(path);
    return collider->Enabled() && !collider->IsLocked();
}

Ref<KTDraggableObject> Visit::Take(const std::string& path, std::optional<Vector2> grip) {
    held = At<KTDraggableObject>(path);
    Show(held);
    Press(grip ? Place(path) + *grip : BringIntoReach(path));
    // The thing needs some frames to begin to follow the finger.
    Frame::Advance(9);
    EXPECT_TRUE(held->IsMoving()) << path << " doesn't follow the finger";
    return held;
}

void Visit::CarryTo(Vector2 place) {
    GoTo(Room(), place.x);
    // Moves the finger by what the thing still lacks, which keeps the grip. With the finger at
    // 2.2, the thing at 2 and the goal at 5, the finger goes to 5.2. If the thing stops at 4.8,
    // the next round adds the missing 0.2.
    for (int frames : {10, 6, 3}) Move(Finger() + place - held->WorldPosition(), frames);
    Frame::Advance(3);
}

void Visit::CarryTo(const std::string& where) {
    auto* target = At(where);
    Show(target->transform);
    if (!target->Get<KTPlacementCollider>())
        CarryTo(Middle(where) - Tour::Middle(held) + held->WorldPosition());
    else
        CarryTo(target->Get<BoxCollider2D>() ? Place(where) : Middle(where));  // the place of a board, a floor's middle
}

void Visit::Drop() {
    Release();
    WaitUntilStill(held);
}

void Visit::GoThrough(const std::string& arrow, const std::string& room) {
    CarryTo(arrow);
    Wait(1.2f);
    EXPECT_EQ(Room(), room);
}

void Visit::SlideOutOfView(const Ref<KTECharacterController>& person) { person->VisibilityStatusChanged(false); }
void Visit::SlideIntoView(const Ref<KTECharacterController>& person) { person->VisibilityStatusChanged(true); }

// Doesn't use Take, since the next thing can't be named by a path beforehand. `held` stays as it
// was, so this lets go by itself and waits a fixed second instead of calling Drop.
void Visit::PutNext(const std::string& stock, Vector2 place) {
    Press(Middle(stock));
    Frame::Advance(9);
    Move(place, 12);
    Frame::Advance(6);
    Release();
    Wait(1);
}
