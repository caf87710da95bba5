/*
 * Finds, reads and builds the file pairs that hold shared characters. Writer::Add appends to both
 * files in memory and notes in the meta record where the character begins; ReadMeta returns that
 * position, and ReadCharacter uses it to cut the character out of the content that
 * ObjectsFile::Read has loaded. The fields have no names in the file, so Add and ReadMeta must
 * keep the same order.
 */
#include "core/persistence/character_files.h"

#include "core/game/game_manager.h"

namespace fs = std::filesystem;

// ---- names

static fs::path CharactersFolder() { return KTGameManager::SharedFolder() / "SharedObjects"; }

// Pair 0 has no number in its name: for a game called Park, 0 gives Park.objects.meta and 3 gives
// Park~3.objects.meta.
fs::path CharacterFiles::OwnMetaFile(uint32_t pair) {
    auto name = KTGameManager::Instance()->GameName;
    return CharactersFolder() / (name + (pair ? "~" + std::to_string(pair) : "") + ".objects.meta");
}

fs::path CharacterFiles::ObjectsFileOf(const fs::path& meta) { return fs::path(meta).replace_extension(); }

// Park~3.objects gives Park. Without a "~", rfind finds nothing and the whole name stays.
static std::string AppOfObjectsFile(const fs::path& objects) {
    auto name = objects.stem().string();
    return name.substr(0, name.rfind('~'));
}

static bool IsOwnMetaFile(const fs::path& meta) {
    return AppOfObjectsFile(CharacterFiles::ObjectsFileOf(meta)) == KTGameManager::Instance()->GameName;
}

List<fs::path> CharacterFiles::GetObjectMetas(Travelling::AppChoice apps) {
    List<fs::path> metas;
    for (auto& file : FilesBelow(CharactersFolder())) {
        bool isMeant = apps == Travelling::AppChoice::AllApps || !IsOwnMetaFile(file);
        if (file.string().ends_with(".objects.meta") && isMeant) metas.push_back(file);
    }
    std::sort(metas.begin(), metas.end());
    return metas;
}

List<fs::path> CharacterFiles::OwnMetaFiles() {
    auto metas = GetObjectMetas(Travelling::AppChoice::AllApps);
    std::erase_if(metas, [](auto& meta) { return !IsOwnMetaFile(meta); });
    return metas;
}

// ---- reading

static std::string ReadText(SerializationReader& reader) {
    // The bytes 172 and 2 give 44 + 2 * 128 = 300. The loop ends after five bytes at the latest,
    // even if damaged data never has one below 128.
    size_t length = 0;
    for (int shift = 0; shift < 32; shift += 7) {
        auto group = reader.Read<uint8_t>();
        length |= size_t(group & 127) << shift;
        if (group < 128) break;
    }
    // Checked before the text is allocated, because a damaged length could ask for gigabytes.
    if (length > reader.BytesLeft()) reader.Fail("a text that is longer than the file");
    std::string text(length, 0);
    reader.Read(text.data(), length);
    return text;
}

List<BinaryData> CharacterFiles::ReadMeta(const std::string& content, const fs::path& meta) {
    List<BinaryData> records;
    RunGuarded(nullptr, "reading which characters there are", [&] {
        for (SerializationReader reader(BytesOf(content), meta.native()); reader.InObject();) {
            BinaryData record;
            record.position = reader.Read<int64_t>();
            record.infos.currentGame = ReadText(reader);
            record.infos.originGame = ReadText(reader);
            record.infos.objectID = reader.Read<int32_t>();
            record.infos.staticObjectID = reader.Read<int32_t>();
            // A record is added only when all its fields were read, so damage in the middle of one
            // leaves no half record.
            records.push_back(std::move(record));
        }
    });
    return records;
}

// The answer is a view into objects, so that string must outlive it unchanged. With position 100
// and a length of 50, it covers the bytes 104 to 153.
std::span<const uint8_t> CharacterFiles::ReadCharacter(const std::string& objects, int64_t position,
                                                       const fs::path& file) {
    SerializationReader reader(BytesOf(objects), file.native());
    if (position < 0 || size_t(position) > objects.size()) reader.Fail("there is no byte " + std::to_string(position));
    auto rest = BytesOf(objects).subspan(size_t(position));
    SerializationReader entry(rest, file.native());
    auto length = entry.Read<int32_t>();
    if (length < 0 || size_t(length) > entry.BytesLeft()) entry.Fail("a character that is longer than the file");
    return rest.subspan(sizeof(length), size_t(length));
}

bool CharacterFiles::ObjectsFile::Read() {
    // Content that is already there isn't read again, but a missing or empty file is tried anew at
    // each call.
    if (content.empty()) {
        content = ReadShared(file);
        thingsOfApp = Travelling::SharedListOf(AppOfObjectsFile(file));
    }
    return !content.empty();
}

// ---- writing

// Writes the text's length in groups of seven bits, then the text in UTF-8.
static void WriteText(SerializationWriter& writer, const std::string& text) {
    size_t length = text.size();
    for (; length > 127; length >>= 7) writer.Write(uint8_t(length | 128));
    writer.Write(uint8_t(length));
    writer.WriteBytes(text.data(), text.size());
}

void CharacterFiles::Writer::Add(const Travelling::ShareInformation& infos, std::span<const uint8_t> character) {
    // The position must be taken before objects grows. After a first character of 10 bytes, the
    // second begins at 14, because the length takes 4.
    meta.Write(int64_t(objects.Length()));
    WriteText(meta, infos.currentGame);
    WriteText(meta, infos.originGame);
    meta.Write(infos.objectID);
    meta.Write(infos.staticObjectID);
    objects.Write(int32_t(character.size()));
    objects.WriteBytes(character.data(), character.size());
}

// The positions fit only the objects file from the same Writer, so both files go into one holder.
void CharacterFiles::Writer::Write(const fs::path& metaFile, TempFileHolder& files) const {
    files.Write(metaFile, meta.Bytes());
    files.Write(ObjectsFileOf(metaFile), objects.Bytes());
}
