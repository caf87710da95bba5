#pragma once
#include "core/persistence/travelling.h"
#include "serialization/stream.h"

// The files in which characters travel between the apps. Each app has pairs of them in the folder SharedObjects.
// NAME.objects contains characters, each one after its length. NAME.objects.meta says where each character begins, and
// to which app it belongs. There may be several hundred characters. So that a change doesn't write all of them, most
// are in more pairs: NAME~1, NAME~2 and so on.

// What a .meta file says of a character.
struct BinaryData {
    Travelling::ShareInformation infos;
    int64_t position = 0;  // in the .objects file
};

namespace CharacterFiles {

constexpr uint32_t kPairs = 32;  // of each app
std::filesystem::path OwnMetaFile(uint32_t pair);
std::filesystem::path ObjectsFileOf(const std::filesystem::path& meta);
List<std::filesystem::path> GetObjectMetas(Travelling::AppChoice apps);
List<std::filesystem::path> OwnMetaFiles();

// The records of a .meta file. From a damaged file, only the records before the damage.
List<BinaryData> ReadMeta(const std::string& content, const std::filesystem::path& meta);
// A character in the content of an .objects file. Throws a StreamError when it isn't there.
std::span<const uint8_t> ReadCharacter(const std::string& objects, int64_t position, const std::filesystem::path& file);

// Builds a pair of files.
class Writer {
  public:
    void Add(const Travelling::ShareInformation& infos, std::span<const uint8_t> character);
    bool IsEmpty() const { return !meta.Length(); }
    void Write(const std::filesystem::path& metaFile, TempFileHolder& files) const;

  private:
    SerializationWriter objects{0}, meta{0};  // without memory at first: most pairs stay empty
};

// An .objects file of an app. It is read only when one of its characters is needed here.
struct ObjectsFile {
    std::filesystem::path file;
    std::string content;
    std::optional<ListOfSharedItems> thingsOfApp;  // none: the app has never saved

    explicit ObjectsFile(const std::filesystem::path& meta) : file(ObjectsFileOf(meta)) {}
    bool Read();  // false when there is no such file
};

}  // namespace CharacterFiles
