#include "core/game/game_manager.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/persistence/travelling.h"
#include "engine/device/device.h"
#include "serialization/runtime_prefab.h"

// Each app has pairs of files in the folder SharedObjects. NAME.objects contains characters, each one after its length.
// NAME.objects.meta says where each character begins, and to which app it belongs. There may be several hundred
// characters. So that a change doesn't write all of them, most are in more pairs: NAME~1, NAME~2 and so on.

namespace fs = std::filesystem;
using Travelling::AppChoice;
using Travelling::ShareInformation;

namespace {

struct BinaryData {
    ShareInformation infos;
    int64_t position = 0;  // in the .objects file
};

fs::path CharactersFolder() { return KTGameManager::SharedFolder() / "SharedObjects"; }
constexpr uint32_t kPairs = 32;
fs::path OwnMetaFile(uint32_t pair) {
    auto name = KTGameManager::Instance()->GameName;
    return CharactersFolder() / (name + (pair ? "~" + std::to_string(pair) : "") + ".objects.meta");
}
fs::path ObjectsFileOf(const fs::path& meta) { return fs::path(meta).replace_extension(); }
std::string AppOf(const fs::path& objects) {
    auto name = objects.stem().string();
    return name.substr(0, name.rfind('~'));
}
bool IsOwnFile(const fs::path& meta) { return AppOf(ObjectsFileOf(meta)) == KTGameManager::Instance()->GameName; }

std::vector<fs::path> MetaFilesOf(AppChoice apps) {
    std::vector<fs::path> metas;
    for (auto& file : FilesBelow(CharactersFolder())) {
        bool isMeant = apps == AppChoice::AllApps || !IsOwnFile(file);
        if (file.string().ends_with(".objects.meta") && isMeant) metas.push_back(file);
    }
    std::sort(metas.begin(), metas.end());
    return metas;
}

// Writes the text's length in groups of seven bits, then the text in UTF-8.
void WriteText(SerializationWriter& writer, const std::string& text) {
    size_t length = text.size();
    for (; length > 127; length >>= 7) writer.Write(uint8_t(length | 128));
    writer.Write(uint8_t(length));
    writer.WriteBytes(text.data(), text.size());
}

std::string ReadText(SerializationReader& reader) {
    size_t length = 0;
    for (int shift = 0; shift < 32; shift += 7) {
        auto group = reader.Read<uint8_t>();
        length |= size_t(group & 127) << shift;
        if (group < 128) break;
    }
    if (length > reader.BytesLeft()) reader.Fail("a text that is longer than the file");
    std::string text(length, 0);
    reader.Read(text.data(), length);
    return text;
}

// The records of a .meta file. From a damaged file, only the records before the damage.
std::vector<BinaryData> ReadMeta(const std::string& content, const fs::path& meta) {
    std::vector<BinaryData> records;
    RunGuarded(nullptr, "reading which characters there are", [&] {
        for (SerializationReader reader(BytesOf(content), meta.native()); reader.InObject();) {
            BinaryData record;
            record.position = reader.Read<int64_t>();
            record.infos.currentGame = ReadText(reader);
            record.infos.originGame = ReadText(reader);
            record.infos.objectID = reader.Read<int32_t>();
            record.infos.staticObjectID = reader.Read<int32_t>();
            records.push_back(std::move(record));
        }
    });
    return records;
}

std::span<const uint8_t> ReadCharacter(const std::string& objects, int64_t position, const fs::path& file) {
    SerializationReader reader(BytesOf(objects), file.native());
    if (position < 0 || size_t(position) > objects.size()) reader.Fail("there is no byte " + std::to_string(position));
    auto behind = BytesOf(objects).subspan(size_t(position));
    SerializationReader entry(behind, file.native());
    auto length = entry.Read<int32_t>();
    if (length < 0 || size_t(length) > entry.BytesLeft()) entry.Fail("a character that is longer than the file");
    return behind.subspan(sizeof(length), size_t(length));
}

size_t HashOf(std::span<const uint8_t> character) {
    return std::hash<std::string_view>()({reinterpret_cast<const char*>(character.data()), character.size()});
}

// Builds a pair of files: .objects and .objects.meta.
class CharactersWriter {
  public:
    void Add(const ShareInformation& infos, std::span<const uint8_t> character) {
        meta.Write(int64_t(objects.Length()));
        WriteText(meta, infos.currentGame);
        WriteText(meta, infos.originGame);
        meta.Write(infos.objectID);
        meta.Write(infos.staticObjectID);
        objects.Write(int32_t(character.size()));
        objects.WriteBytes(character.data(), character.size());
    }

    bool IsEmpty() const { return !meta.Length(); }
    void Write(const fs::path& metaFile, TempFileHolder& files) const {
        files.Write(metaFile, meta.Bytes());
        files.Write(ObjectsFileOf(metaFile), objects.Bytes());
    }

  private:
    SerializationWriter objects, meta;
};

// An .objects file of an app. It is read only when one of its characters is needed here.
struct ObjectsFile {
    fs::path file;
    std::string content;
    std::optional<ListOfSharedItems> owned;  // the things that this app has now

    bool Read() {
        if (content.empty()) {
            content = ReadShared(file);
            owned = Travelling::SharedListOf(AppOf(file));
        }
        return !content.empty();
    }
};

// Destroys the things that the character carries, but that the app which wrote the file no longer has, because another
// app has taken them since.
void DestroyThingsTakenSince(KTShareItem* character, const std::optional<ListOfSharedItems>& owned) {
    if (!owned) return;
    for (Ref<KTShareItem> carried : character->gameObject->AllBelow<KTShareItem>(Inactive::Include))
        if (carried && carried != character && !owned->Contains(carried->shareInformations)) carried->ProperDestroy();
}

void TakeInCharacter(const BinaryData& record, const ObjectsFile& objects, Restoration& restoration,
                     const ListOfSharedItems& present) {
    auto& file = objects.file;
    auto* home = KTGameManager::Instance()->transform;
    auto* object = RuntimePrefab::DeserializeGameObject(ReadCharacter(objects.content, record.position, file), file,
                                                        restoration, home);
    auto character = GetFrom<ICharacter>(object);
    if (!character) {
        if (object) DestroyNow(object);
        throw std::runtime_error(file.string() + " holds something that is no character");
    }
    if (auto item = object->Get<KTShareItem>()) {
        // The record named another character, or an update has removed this character from its room.
        bool isRemoved = restoration.IsRemovedAndEmpty(*object) && item->shareInformations.BelongToThisGame();
        if (present.Contains(item->shareInformations) || isRemoved) {
            DestroyNow(object);
            return;
        }
        DestroyThingsTakenSince(item, objects.owned);
        item->MarkAsSaved();
        item->importedHash = HashOf(ReadCharacter(objects.content, record.position, file));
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

void Travelling::DestroyVisitors() {
    for (auto& item : KTShareItem::shareItems())
        if (item && item->Character() && !item->shareInformations.BelongToThisGame()) DestroyVisitor(item);
}

// A character in somebody's arms was saved twice, alone and with that person, so it came twice. Keeps the one in the
// arms.
static void DestroyTwinsOfHeldCharacters() {
    auto items = KTShareItem::shareItems();
    for (auto& held : items) {
        auto* arms = held && held->Character() ? held->transform->Parent() : nullptr;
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
    for (auto& meta : MetaFilesOf(AppChoice::OtherApps)) {
        ObjectsFile objects{ObjectsFileOf(meta), {}, {}};
        for (auto& record : ReadMeta(ReadShared(meta), meta)) {
            auto item = std::ranges::find_if(items, [&](auto& candidate) {
                return candidate && !candidate->ImDone() && candidate->shareInformations == record.infos;
            });
            if (item == items.end()) continue;
            RunGuarded(*item, "being compared with another app's", [&] {
                if (!objects.Read() || !objects.owned || !objects.owned->Contains(record.infos)) return;
                auto character = ReadCharacter(objects.content, record.position, objects.file);
                if ((*item)->importedHash != HashOf(character)) (*item)->ProperDestroy();
            });
        }
    }
}

Travelling::ThingsElsewhere::ThingsElsewhere() : listed(SharedListOfOtherApps()) {
    for (auto& meta : MetaFilesOf(AppChoice::OtherApps)) saved += ReadShared(ObjectsFileOf(meta));
    std::error_code error;
    for (auto& game : FoldersOfOtherApps()) {
        for (auto& entry : fs::directory_iterator(game, error)) {
            if (auto kind = entry.path().extension(); kind == ".roominfo" || kind == ".data")
                saved += ReadShared(entry.path());
        }
    }
}

bool Travelling::ThingsElsewhere::Contains(const GameObject& thing) const {
    if (auto item = thing.Get<KTShareItem>(); item && listed.Contains(item->shareInformations)) return true;
    // A thing that was shipped elsewhere is saved with its origin, so look for the bytes of the origin.
    auto origin = std::bit_cast<std::array<char, sizeof(Origin)>>(thing.sceneOrigin);
    return thing.sceneOrigin.file && saved.find({origin.data(), origin.size()}) != saved.npos;
}

void Travelling::SaveCharacters(TempFileHolder& files, AssetDatabase& assets) {
    auto items = KTShareItem::shareItems();
    for (auto& item : items) item->shareInformations.currentGame = KTGameManager::Instance()->GameName;
    std::array<CharactersWriter, kPairs> pairs;
    ListOfSharedItems travellers;
    SerializationWriter writer;
    for (auto& item : items) {
        auto character = item->Character();
        if (!character || character->StaysInThisApp()) continue;
        writer.Clear();
        RuntimePrefab::SerializeGameObject(item->gameObject, writer, assets);
        pairs[uint32_t(item->shareInformations.Number()) % kPairs].Add(item->shareInformations, writer.Bytes());
        travellers.data.push_back(item->shareInformations);
    }
    auto present = ListOfSharedItems::OfScene();
    DeleteCharacters([&](auto& record) { return travellers.Contains(record); }, AppChoice::OtherApps, files);
    DeleteFromSharedLists([&](auto& record) { return present.Contains(record); }, AppChoice::OtherApps, files);
    for (uint32_t i = 0; i < kPairs; ++i) {
        auto meta = OwnMetaFile(i);
        if (!i || !pairs[i].IsEmpty()) {
            pairs[i].Write(meta, files);
        } else if (fs::exists(meta)) {
            files.Remove(meta);
            files.Remove(ObjectsFileOf(meta));
        }
    }
}

void Travelling::DeleteCharacters(const Predicate& shouldDelete, AppChoice apps, TempFileHolder& files) {
    for (auto& meta : MetaFilesOf(apps)) {
        auto records = ReadMeta(files.Read(meta), meta);
        if (!std::erase_if(records, [&](auto& record) { return shouldDelete(record.infos); })) continue;
        auto objects = files.Read(ObjectsFileOf(meta));
        CharactersWriter remaining;
        for (auto& record : records)
            RunGuarded(nullptr, "keeping a character", [&] {
                remaining.Add(record.infos, ReadCharacter(objects, record.position, ObjectsFileOf(meta)));
            });
        remaining.Write(meta, files);
    }
}

// Destroys shipped things, in a room or alone, that were saved elsewhere, because they would exist twice.
static void DestroyShippedCopies(const GameObject* top, const Restoration& restoration) {
    std::vector<BinaryData> saved;
    for (auto& meta : MetaFilesOf(AppChoice::AllApps))
        if (IsOwnFile(meta)) std::ranges::copy(ReadMeta(ReadShared(meta), meta), std::back_inserter(saved));
    auto items = KTShareItem::shareItems();
    for (Ref<KTShareItem> item : top->AllBelow<KTShareItem>(Inactive::Include)) {
        if (!item || restoration.IsRecognised(*item->gameObject)) continue;
        auto& infos = item->shareInformations;
        bool isSaved = std::ranges::any_of(saved, [&](auto& record) { return record.infos == infos; });
        bool isElsewhere = std::ranges::any_of(items, [&](auto& other) {
            return other && !other->ImDone() && other->shareInformations == infos &&
                   !other->transform->IsBelow(top->transform);
        });
        if (isSaved || isElsewhere) item->ProperDestroy();
    }
}

void Travelling::LoadCharacters(Restoration& restoration, const std::vector<Ref<GameObject>>& asShipped) {
    for (auto* shipped : {&asShipped, &restoration.ThingsNewInCopies()})
        for (auto& top : *shipped)
            if (top) DestroyShippedCopies(top, restoration);
    auto present = ListOfSharedItems::OfScene();
    for (auto& meta : MetaFilesOf(AppChoice::AllApps)) {
        ObjectsFile objects{ObjectsFileOf(meta), {}, {}};
        for (auto& record : ReadMeta(ReadShared(meta), meta)) {
            if (present.Contains(record.infos)) continue;
            if (!objects.Read()) {
                LogError("Invalid target file, this should never happen. Aborting");
                break;
            }
            if (RunGuarded(nullptr, "taking in a character",
                           [&] { TakeInCharacter(record, objects, restoration, present); }))
                present.data.push_back(record.infos);
        }
    }
    DestroyTwinsOfHeldCharacters();
}
