#include "core/persistence/shipped_town.h"

#include "core/game/game_manager.h"
#include "core/game/identifier.h"
#include "core/game/rooms.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/share_item.h"
#include "core/objects/socket.h"
#include "core/persistence/failed_starts.h"
#include "core/persistence/travelling.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "serialization/content_record.h"

namespace fs = std::filesystem;

namespace {

fs::path RecordFile() { return Travelling::OwnFolder() / "Content.data"; }

// The record of the content from when the rooms were saved; "" when no room is saved. The first build saved no record,
// so the one that belongs to it is part of the data. It can go once nobody has a town from before 24 December 2026.
std::string SavedRecord(const std::string& version) {
    std::string record;
    auto tryToRead = [&] {
        return RunGuarded(nullptr, "reading what content was", [&] { record = ReadShared(RecordFile()); });
    };
    if (!tryToRead()) tryToRead();  // a disk that refuses one read may allow the next
    if (!ContentRecord::IsValid(record, version)) record = ReadFile(FailedStarts::GoodCopyOf(RecordFile()));
    auto files = FilesBelow(Travelling::OwnFolder());
    auto isRoom = [](auto& file) { return file.extension() == ".roominfo"; };
    if (std::ranges::none_of(files, isRoom)) return "";
    return ContentRecord::IsValid(record, version) ? record : ReadFile(Content::Find("data/first_build.record"));
}

// The saved parts of the rooms, and all things outside of them, because those may be carried into a saved part.
List<GameObject*> SavedParts() {
    List<GameObject*> parts;
    for (auto* room : GameObject::FindAll<KTRoom>(Inactive::Include))
        if (room->SaveHierarchy) parts.push_back(room->SaveHierarchy);
    for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include)) {
        auto room = thing->Above<KTRoom>();
        auto holder = thing->transform->Parent();
        bool isInSavedPart = room && room->SaveHierarchy && thing->transform->IsWithin(room->SaveHierarchy->transform);
        if (!isInSavedPart && !(holder && holder->Above<KTDraggableObject>())) parts.push_back(thing->gameObject);
    }
    return parts;
}

// The socket that holds the thing; null when the thing stands on something else.
Ref<KTSocket> SocketOf(const GameObject& thing) {
    auto holder = thing.transform->Parent();
    auto socket = GetAbove<KTSocket>(holder);
    bool isOnAnother = socket && socket->DraggableParent() != holder->Above<KTDraggableObject>();
    return isOnAnother ? nullptr : socket;
}

// The identifier of the socket to which the thing belongs, or -1. Content may say that the thing belongs to none.
int HomeSocketOf(const KTDraggableObject& thing) {
    if (thing.startSocket) return thing.startSocket;
    auto socket = SocketOf(*thing.gameObject);
    int id = socket ? socket->IdentifierID() : 0;
    return id ? id : -1;
}

bool IsInSingleSocket(const GameObject& object) {
    if (!object.Get<KTDraggableObject>()) return false;
    auto socket = SocketOf(object);
    return socket && socket->maxAcceptedItems == 1;
}

const ObjectTraits kTraits = {
    .isCharacter = [](const GameObject& object) { return bool(object.Get<ICharacter>()); },
    .isVisitor =
        [](const GameObject& object) {
            auto item = object.Get<KTShareItem>();
            return item && item->HasRecord() && !item->shareInformations.IsFromThisGame();
        },
    .isThing = [](const GameObject& object) { return bool(object.Get<KTDraggableObject>()); },
    .isInSingleSocket = IsInSingleSocket,
};

}  // namespace

// Only the room's own file has its saved part.
static bool HasSavedPart(const std::string& content, const KTRoom& room) {
    auto part = std::bit_cast<std::array<char, sizeof(Origin)>>(room.SaveHierarchy->sceneOrigin);
    return content.find({part.data(), part.size()}) != content.npos;
}

// Lets rooms that have new names find their saved files, or the good copies of these. Another room may have had such a
// name. Files and copies are renamed separately, because a room may have lost its file.
static void RenameFiles(bool areCopies) {
    auto placeOf = [&](const fs::path& file) { return areCopies ? FailedStarts::GoodCopyOf(file) : file; };
    auto files = Travelling::FilesOfRemovedRooms();
    List<KTRoom*> rooms;  // those that don't find their own file
    for (auto* room : KTRoom::All()) {
        auto file = Travelling::FileOf(*room);
        if (!room->SaveHierarchy || HasSavedPart(ReadShared(placeOf(file)), *room)) continue;
        files.insert(file);
        rooms.push_back(room);
    }
    List<std::pair<fs::path, KTRoom*>> moves;  // each file with its room
    for (auto& file : files) {
        auto content = ReadShared(placeOf(file));
        auto room = std::ranges::find_if(rooms, [&](auto* candidate) { return HasSavedPart(content, *candidate); });
        if (room != rooms.end()) moves.emplace_back(placeOf(file), *room);
    }
    // First, the files get names that no room has, because rooms may have swapped theirs. If the app ends in between,
    // the next start finds the files there.
    auto setAside = [](const fs::path& file) {
        auto aside = file;
        while (fs::exists(aside)) aside.replace_extension(".old.roominfo");
        fs::rename(file, aside);
        return aside;
    };
    for (auto& [file, room] : moves) file = setAside(file);
    for (auto& [file, room] : moves) {
        auto newName = Travelling::FileOf(*room);
        // The room of another file there is gone, but what lay in it comes home.
        for (auto& taken : {newName, FailedStarts::GoodCopyOf(newName)})
            if (fs::exists(taken) && !HasSavedPart(ReadShared(taken), *room)) setAside(taken);
        fs::rename(file, placeOf(newName));
    }
}

static void FollowRenamedRooms() {
    for (bool areCopies : {false, true}) {
        auto tryToRename = [&] {
            return RunGuarded(nullptr, "following renamed rooms", [&] { RenameFiles(areCopies); });
        };
        // The disk may refuse one call and allow the next. ReadShared leaves out a file that it refuses each time.
        for (int tries = 3; tries > 0 && !tryToRename(); --tries) {}
    }
}

// A saved part is replaced by the one from the file. So it can't contain its room.
static void CheckSavedParts() {
    for (auto* room : GameObject::FindAll<KTRoom>(Inactive::Include)) {
        auto& things = room->SaveHierarchy;
        if (!things || !room->transform->IsWithin(things->transform)) continue;
        LogError("the room isn't saved, because its SaveHierarchy contains the room", room);
        things = nullptr;
    }
}

ShippedTown::ShippedTown(AssetDatabase& assets) : assets(assets) {
    CheckSavedParts();
    for (auto* identifier : GameObject::FindAll<KTIdentifier>(Inactive::Include))
        if (auto& origin = identifier->gameObject->sceneOrigin; origin.IsInScene())
            idsInContent[origin] = identifier->ID;
    RunGuarded(nullptr, "looking for what is new", [&] { CompareContent(); });
    if (!KTGameManager::Instance()->listenToFocusUnfocus) return;  // this scene reads no saved rooms
    std::error_code error;
    for (auto* room : GameObject::FindAll<KTRoom>(Inactive::Include)) {
        auto& things = room->SaveHierarchy;
        auto file = Travelling::FileOf(*room);
        if (things && things->ActiveSelf() && (fs::exists(file, error) || FailedStarts::HasGoodCopy(file))) {
            things->SetActive(false);
            waitingParts.push_back(things);
        }
    }
}

void ShippedTown::CompareContent() {
    auto parts = SavedParts();
    originals = std::make_unique<Originals>(parts);
    auto version = Content::Version();
    auto savedRecord = SavedRecord(version);
    bool isContentSame = ContentRecord::IsCurrent(savedRecord, version);
    if (isContentSame) {  // but the copy of a damaged room may be older than the last update
        savedRecord = ReadFile(FailedStarts::GoodCopyOf(RecordFile()));
    } else {
        FollowRenamedRooms();
        nextRecord = std::make_unique<ContentRecord>(parts);
        for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include)) {
            homesInContent[thing->gameObject->sceneOrigin] = {thing->WorldPosition(), HomeSocketOf(*thing)};
        }
    }
    restoration = std::make_unique<Restoration>(assets, originals.get(), nextRecord.get());
    if (savedRecord.empty() || ContentRecord::IsCurrent(savedRecord, version)) return;
    RunGuarded(nullptr, "reading what content was", [&] {
        auto edits = std::make_unique<Edits>(*originals, parts, savedRecord, kTraits);
        if (isContentSame)
            restoration->SetEditsSinceCopies(std::move(edits));
        else
            restoration->SetEditsSinceSave(std::move(edits));
    });
}

Restoration& ShippedTown::CurrentRestoration() {
    if (!restoration) restoration = std::make_unique<Restoration>(assets, originals.get());
    return *restoration;
}

void ShippedTown::WriteRecord(TempFileHolder& files) const {
    if (nextRecord) files.Write(RecordFile(), nextRecord->Bytes());
}

void ShippedTown::MoveHomes() const {
    if (homesInContent.empty()) return;
    auto identifiers = KTIdentifier::GetIdentifierDictionary();
    for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include)) {
        auto home = homesInContent.find(thing->gameObject->sceneOrigin);
        bool hasHome = thing->startXPos != 0 || thing->startYPos != 0;  // otherwise it gets one when it wakes up
        if (!hasHome || home == homesInContent.end()) continue;
        auto& [position, socketID] = home->second;
        thing->startXPos = position.x;
        thing->startYPos = position.y;
        if (socketID == -1 || identifiers.contains(socketID)) thing->startSocket = socketID;
    }
}

void ShippedTown::AddNewNumbers(KTIdentifier::Dictionary& identifiers) const {
    List<KTIdentifier*> identifiersBefore;
    for (auto& [number, identifier] : identifiers) identifiersBefore.push_back(identifier);
    for (auto* identifier : identifiersBefore) {
        auto entry = idsInContent.find(identifier->gameObject->sceneOrigin);
        if (entry != idsInContent.end() && entry->second) identifiers.emplace(entry->second, identifier);
    }
}

void ShippedTown::ActivateWaitingParts() {
    for (auto& things : std::exchange(waitingParts, {}))
        if (things) things->SetActive(true);
}
