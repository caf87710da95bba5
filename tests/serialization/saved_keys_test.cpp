#include <gtest/gtest.h>

#include <sstream>

#include "engine/object/type.h"
#include "serialization/serialization_mappings.h"

namespace {

// The keys under which rooms that were saved once hold their fields: they stand for ever. A renamed field, or one of
// another type, needs .Key("name", number) behind its class's DESCRIBE; a renamed class needs .Formerly("OldName").
constexpr const char* kSavedKeys =
#include "serialization/saved_keys.inc"
    ;

TEST(SavedKeys, FieldsKeepTheirKeys) {
    std::istringstream words(kSavedKeys);
    // These aren't there yet.
    const std::set<std::string> later = {"KTGiftItem", "KTDayGiftItem", "KTEScrollableObjectList",
                                         "KTCPetstorePlayDropSound", "KTCPetstorePetsPoop"};
    const Type* type = nullptr;
    std::string word, name;
    while (words >> word) {
        if (word.ends_with(':')) {
            name = word.substr(0, word.size() - 1);
            type = Type::Find(name);
            EXPECT_TRUE(type || later.contains(name)) << "there is no class " << name;
        } else if (type) {
            size_t sign = word.find('=');
            int32_t key = std::stoi(word.substr(sign + 1));
            auto* field = type->FindField(word.substr(0, sign));
            auto* saved = SerializationMappings::Find(*type);
            size_t next = 0;
            EXPECT_TRUE(field && field->key == key && saved && saved->Find(key, next))
                << name << " doesn't save " << word;
        }
    }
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
