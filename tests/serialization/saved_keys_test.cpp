#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/object/type.h"
#include "serialization/serialization_mappings.h"
#include "setting.h"

namespace {

// saved_keys/PLACE.txt lists the fields of rooms that were saved once, with their keys and in their order. Both stay
// the same for ever. A renamed field, or one of another type, needs .Key("name", number) behind its class's DESCRIBE. A
// renamed class needs .Formerly("OldName"). A field that nothing needs any more becomes an UNUSED_FIELD, see
// engine/object/unused_fields.h. "?" marks classes that are still to come.
TEST(SavedKeys, FieldsKeepTheirKeys) {
    int count = 0;
    for (auto& file : std::filesystem::directory_iterator(SourceFolder() / "tests/serialization/saved_keys")) {
        SCOPED_TRACE(file.path());
        std::ifstream words(file.path());
        const Type* type = nullptr;
        const SerializationMappings::SavedField* previous = nullptr;
        for (std::string word, name; words >> word; ++count) {
            if (word.ends_with(':')) {
                bool isThere = word[0] != '?';
                name = word.substr(!isThere, word.size() - 1 - !isThere);
                type = Type::Find(name);
                EXPECT_EQ(type != nullptr, isThere) << name;
                previous = nullptr;
            } else if (type) {
                size_t sign = word.find('=');
                int32_t key = std::stoi(word.substr(sign + 1));
                auto* field = type->FindField(word.substr(0, sign));
                auto* saved = SerializationMappings::Find(*type);
                size_t next = 0;
                auto* savedField = saved ? saved->Find(key, next) : nullptr;
                EXPECT_TRUE(field && field->key == key && savedField) << name << " doesn't save " << word;
                EXPECT_LT(previous, savedField) << name << " saves " << word << " too early";
                previous = savedField;
            }
        }
    }
    EXPECT_GT(count, 500);
}

TEST(SavedKeys, NoTwoClassesShareANumber) {
    LogCapture log;
    SerializationMappings::Initialize();
    EXPECT_EQ(log.All(), "");
    EXPECT_EQ(Hash(""), 23);
    EXPECT_EQ(Hash("abc"), 781547);
    EXPECT_EQ(Hash("enabledBoolean"), 509938046);
}

}  // namespace
