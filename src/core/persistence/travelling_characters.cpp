/*
 * Moves characters between the scene and files that the apps share, and removes copies that would
 * exist twice. Saving writes the scene's travelling characters into this app's files and strikes
 * them from those of other apps. Loading first removes shipped copies of things that are saved or
 * present elsewhere, then takes in the characters that the scene lacks, and last destroys twins of
 * held ones. In between, the hash of the bytes from which a character was read shows whether
 * another app has saved it differently since.
 */
#include "core/game/game_manager.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/persistence/character_files.h"
#include "serialization/runtime_prefab.h"

namespace fs = std::filesystem;
using CharacterFiles::ObjectsFile;
using Travelling::AppChoice;

namespace {

size_t HashOf(std::span<const uint8_t> character) {
    return std::hash<std::string_view>()({reinterpret_cast<const char*>(character.data()), character.size()});
}

// Destroys the things that the character carries, but that the app which wrote the file no longer has, because another
// app has taken them since.
void DestroyThingsTakenSince(KTShareItem* character, const std::optional<ListOfSharedItems>& thingsOfApp) {
    if (!thingsOfApp) return;
    for (Ref<KTShareItem> carried : character->gameObject->AllWithin<KTShareItem>(Inactive::Include))
        if (carried && carried != character && !thingsOfApp->Contains(carried->shareInformations))
            carried->LeaveToOtherApp();
}

// What the character carries may also be elsewhere: content makes the things beside the rooms' saved parts anew at each
// start, and what the driver of a car held was also saved with the car. When the character was in another app, somebody
// may have taken a thing out of their hands here meanwhile, so that one stays.
void DestroyTwinsOfCarriedThings(const KTShareItem& character) {
    for (auto* carried : character.gameObject->AllWithin<KTDraggableObject>(Inactive::Include)) {
        auto& origin = carried->gameObject->sceneOrigin;
        // Only a shipped origin can lead to a twin. If the search finds the carried thing itself,
        // that lies within the character and is spared.
        auto twin = GetFrom<KTDraggableObject>(origin.IsShipped() ? Origin::Find(origin) : nullptr);
        if (!twin || twin->transform->IsWithin(character.transform)) continue;
        if (twin->belongsToRooms && !character.shareInformations.BelongToThisGame()) continue;
        twin->LeaveSocket();
        DestroyNow(twin->gameObject);
    }
}

void TakeInCharacter(const BinaryData& record, const ObjectsFile& objects, Restoration& restoration,
                     const ListOfSharedItems& itemsInScene) {
    auto& file = objects.file;
    auto* home = KTGameManager::Instance()->transform;
    auto bytes = CharacterFiles::ReadCharacter(objects.content, record.position, file);
    auto* object = RuntimePrefab::DeserializeGameObject(bytes, file, restoration, home);
    auto character = GetFrom<ICharacter>(object);
    if (!character) {
        if (object) DestroyNow(object);
        throw std::runtime_error(file.string() + " holds something that is no character");
    }
    if (auto item = object->Get<KTShareItem>()) {
        // The record named another character, or an update has removed this character from its room.
        bool isRemoved = restoration.IsRemovedAndEmpty(*object) && item->shareInformations.BelongToThisGame();
        if (itemsInScene.Contains(item->shareInformations) || isRemoved) {
            // Ends without an exception, so LoadSharableObjects counts the record as present and
            // doesn't try it again from another file.
            DestroyNow(object);
            return;
        }
        // The things that are gone come first. The other way round, such a thing could destroy its
        // twin in the scene and then leave itself, and neither would remain.
        DestroyThingsTakenSince(item, objects.thingsOfApp);
        DestroyTwinsOfCarriedThings(*item);
        item->MarkAsSaved();
        // Made from the bytes as they were read, although the character may have lost things
        // since, because RemoveCharactersSavedElsewhere compares it with the bytes in a file.
        item->importedHash = HashOf(bytes);
    }
    object->transform->SetPosition({0, -10, 0});
    object->transform->SetRotation({});
    if (auto draggable = object->Get<KTDraggableObject>()) draggable->SetCurrentPlacementParent(nullptr);
    if (auto body = object->Get<Rigidbody2D>()) body->SetKinematic(true);
    character->HandleArrival(true);
}

}  // namespace

static void DestroyVisitor(const Ref<KTShareItem>& item) {
    RunGuarded(item, "leaving the menu", [&] { item->Character()->RemoveFromMenu(); });
    LogInfo("Destroy ", item);
    DestroyNow(item->gameObject);
}

List<Ref<KTDraggableObject>> Travelling::Characters() {
    List<Ref<KTDraggableObject>> characters;
    for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include)) {
        auto* character = As<Component>(thing->Get<ICharacter>().get());
        if (!character) continue;
        auto item = thing->Get<KTShareItem>();
        // A character with a record is here until it is done, even when it is inactive. One
        // without a record has to be awake and enabled.
        bool isTraveller = item && item->HasRecord();
        bool isHere = isTraveller ? !item->ImDone() : character->IsAwake() && character->Enabled();
        if (isHere) characters.push_back(thing);
    }
    return characters;
}

void Travelling::DestroyVisitors() {
    for (auto& item : KTShareItem::shareItems())
        if (item && item->Character() && !item->shareInformations.BelongToThisGame()) DestroyVisitor(item);
}

// A character in somebody's arms was saved twice, alone and with that person, so it came twice. Keeps the one in the
// arms.
static void DestroyTwinsOfHeldCharacters() {
    auto items = KTShareItem::shareItems();
    for (auto& held : items) {
        auto arms = held && held->Character() ? held->transform->Parent() : nullptr;
        if (!arms || !arms->Above<ICharacter>()) continue;
        auto& heldRecord = held->shareInformations;
        for (auto& alone : items) {
            if (!alone || alone == held) continue;
            auto& record = alone->shareInformations;
            if (!(record == heldRecord) || record.currentGame != heldRecord.currentGame) continue;
            held->importedHash = alone->importedHash;  // otherwise it would seem that the other app has changed it
            DestroyVisitor(alone);
        }
    }
}

void Travelling::RemoveCharactersSavedElsewhere() {
    TempFileHolder::FinishMove(KTGameManager::SharedFolder());
    auto items = KTShareItem::shareItems();
    for (auto& meta : CharacterFiles::GetObjectMetas(AppChoice::OtherApps)) {
        ObjectsFile objects(meta);
        for (auto& record : CharacterFiles::ReadMeta(ReadShared(meta), meta)) {
            auto item = std::ranges::find_if(items, [&](auto& candidate) {
                return candidate && !candidate->ImDone() && candidate->shareInformations == record.infos;
            });
            if (item == items.end()) continue;
            RunGuarded(*item, "being compared with another app's", [&] {
                // If the app's list no longer has the character, another app, perhaps this one,
                // has taken it since, and the file proves nothing. The character also stays when
                // the objects can't be read or the app has no list.
                if (!objects.Read() || !objects.thingsOfApp || !objects.thingsOfApp->Contains(record.infos)) return;
                auto character = CharacterFiles::ReadCharacter(objects.content, record.position, objects.file);
                // Equal hashes mean that the file still holds what was read here, so the character
                // stays, with all that happened to it here. Other bytes mean that the app has
                // saved it since.
                if ((*item)->importedHash != HashOf(character)) (*item)->LeaveToOtherApp();
            });
        }
    }
}

// Reads times and contents once, so Contains answers from the files as they were at this moment
// and doesn't see later saves.
Travelling::ThingsElsewhere::ThingsElsewhere() : listedThings(SharedListOfOtherApps()) {
    std::error_code error;  // of a missing file, which is read as an empty one
    auto add = [&](const fs::path& file) {
        savedFiles.push_back({fs::last_write_time(file, error), ReadShared(file)});
    };
    for (auto& meta : CharacterFiles::GetObjectMetas(AppChoice::OtherApps)) add(CharacterFiles::ObjectsFileOf(meta));
    for (auto& game : GetOtherGamesPath()) {
        for (auto& entry : fs::directory_iterator(game, error))
            if (auto kind = entry.path().extension(); kind == ".roominfo" || kind == ".data") add(entry.path());
    }
}

bool Travelling::ThingsElsewhere::Contains(const GameObject& thing, fs::file_time_type wasHere) const {
    if (auto item = thing.Get<KTShareItem>(); item && listedThings.Contains(item->shareInformations)) return true;
    // A thing that was shipped elsewhere is saved with its origin, so look for the bytes of the origin.
    auto origin = std::bit_cast<std::array<char, sizeof(Origin)>>(thing.sceneOrigin);
    // This works only as long as an origin is written as the bytes that it has in memory. A file
    // counts only if it is newer: one from 10:00 says nothing about a thing that was here at
    // 10:05. An origin without a file isn't searched for.
    return thing.sceneOrigin.file && std::ranges::any_of(savedFiles, [&](auto& file) {
               return file.time > wasHere && file.content.find({origin.data(), origin.size()}) != file.content.npos;
           });
}

void Travelling::SaveSharableObjects(TempFileHolder& files, AssetDatabase& assets) {
    auto items = KTShareItem::shareItems();
    // Comes before any writing, because the records go into the files below and have to name this
    // app.
    for (auto& item : items) item->shareInformations.currentGame = KTGameManager::Instance()->GameName;
    std::array<CharacterFiles::Writer, CharacterFiles::kPairs> pairs;
    ListOfSharedItems travellers;
    SerializationWriter writer;
    for (auto& item : items) {
        auto character = item->Character();
        if (!character || character->StaysInThisApp()) continue;
        writer.Clear();
        RuntimePrefab::SerializeGameObject(item->gameObject, writer, assets);
        // The number decides the pair, so a character with the same number stays in the same pair
        // from save to save. The cast keeps the index from being negative: with 8 pairs, 19 would
        // go to pair 3 and -1 to pair 7.
        pairs[uint32_t(item->shareInformations.Number()) % CharacterFiles::kPairs].Add(item->shareInformations,
                                                                                       writer.Bytes());
        travellers.data.push_back(item->shareInformations);
    }
    auto itemsInScene = ListOfSharedItems::OfScene();
    DeleteItemsFromSharable([&](auto& record) { return travellers.Contains(record); }, AppChoice::OtherApps, files);
    DeleteItemFromLists([&](auto& record) { return itemsInScene.Contains(record); }, AppChoice::OtherApps, files);
    for (uint32_t i = 0; i < CharacterFiles::kPairs; ++i) {
        auto meta = CharacterFiles::OwnMetaFile(i);
        // Pair 0 is written even when it is empty. Any other empty pair loses its files from the
        // last save, otherwise characters that are gone would still be in them.
        if (!i || !pairs[i].IsEmpty()) {
            pairs[i].Write(meta, files);
        } else if (fs::exists(meta)) {
            files.Remove(meta);
            files.Remove(CharacterFiles::ObjectsFileOf(meta));
        }
    }
}

void Travelling::DeleteItemsFromSharable(const Predicate& shouldDelete, AppChoice apps, TempFileHolder& files) {
    for (auto& meta : CharacterFiles::GetObjectMetas(apps)) {
        auto records = CharacterFiles::ReadMeta(files.Read(meta), meta);
        if (!std::erase_if(records, [&](auto& record) { return shouldDelete(record.infos); })) continue;
        auto objects = files.Read(CharacterFiles::ObjectsFileOf(meta));
        // record.position points into the old objects file, so the remaining characters are read
        // from there and packed anew. One that can't be read is left out, and the others are kept.
        CharacterFiles::Writer remaining;
        for (auto& record : records)
            RunGuarded(nullptr, "keeping a character", [&] {
                remaining.Add(record.infos, CharacterFiles::ReadCharacter(objects, record.position,
                                                                          CharacterFiles::ObjectsFileOf(meta)));
            });
        remaining.Write(meta, files);
    }
}

// Destroys shipped things, in a room or alone, that were saved elsewhere, because they would exist twice.
static void DestroyShippedCopies(const GameObject* top, const Restoration& restoration) {
    List<BinaryData> savedRecords;
    for (auto& meta : CharacterFiles::OwnMetaFiles())
        std::ranges::copy(CharacterFiles::ReadMeta(ReadShared(meta), meta), std::back_inserter(savedRecords));
    auto items = KTShareItem::shareItems();
    for (Ref<KTShareItem> item : top->AllWithin<KTShareItem>(Inactive::Include)) {
        if (!item || restoration.IsRecognised(*item->gameObject)) continue;
        auto& infos = item->shareInformations;
        bool isSaved = std::ranges::any_of(savedRecords, [&](auto& record) { return record.infos == infos; });
        // A match within top doesn't count, because that could be the item itself.
        bool isElsewhere = std::ranges::any_of(items, [&](auto& other) {
            return other && !other->ImDone() && other->shareInformations == infos &&
                   !other->transform->IsWithin(top->transform);
        });
        if (isSaved || isElsewhere) item->LeaveToOtherApp();
    }
}

void Travelling::LoadSharableObjects(AppChoice apps, Restoration& restoration,
                                     const List<Ref<GameObject>>& roomsAsShipped) {
    // Shipped copies have to go before the scene's items are listed. Otherwise a copy would pass
    // for the character, and the saved one would be skipped.
    for (auto* shipped : {&roomsAsShipped, &restoration.ThingsNewInCopies()})
        for (auto& top : *shipped)
            if (top) DestroyShippedCopies(top, restoration);
    auto itemsInScene = ListOfSharedItems::OfScene();
    for (auto& meta : CharacterFiles::GetObjectMetas(apps)) {
        ObjectsFile objects(meta);
        for (auto& record : CharacterFiles::ReadMeta(ReadShared(meta), meta)) {
            if (itemsInScene.Contains(record.infos)) continue;
            if (!objects.Read()) {
                LogError("Invalid target file, this should never happen. Aborting");
                break;
            }
            // A record that fails isn't added, so the same character can still come from another
            // file.
            if (RunGuarded(nullptr, "taking in a character",
                           [&] { TakeInCharacter(record, objects, restoration, itemsInScene); }))
                itemsInScene.data.push_back(record.infos);
        }
    }
    // Runs when all files are read, because either copy can come first. itemsInScene gets the
    // record of the character taken in, but not those of others in its arms, so a held one can
    // come again alone.
    DestroyTwinsOfHeldCharacters();
}
