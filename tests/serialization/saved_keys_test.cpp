#include <gtest/gtest.h>

#include <sstream>

#include "engine/object/type.h"
#include "serialization/serialization_mappings.h"

namespace {

// The keys under which rooms that were saved once hold their fields: they stand for ever. A renamed field, or one of
// another type, needs .Key("name", number) behind its class's DESCRIBE.
constexpr const char* kSavedKeys =
#include "serialization/saved_keys.inc"
    ;

TEST(SavedKeys, FieldsKeepTheirKeys) {
    std::istringstream words(kSavedKeys);
    std::set<std::string> missing;
    const Type* type = nullptr;
    std::string word, name;
    int checked = 0;
    while (words >> word) {
        if (word.ends_with(':')) {
            name = word.substr(0, word.size() - 1);
            type = Type::Find(name);
            if (!type) missing.insert(name);
        } else if (type) {
            size_t sign = word.find('=');
            auto* field = type->FindField(word.substr(0, sign));
            ++checked;
            if (!field || !field->saved)
                ADD_FAILURE() << name << " saves no field " << word;
            else
                EXPECT_EQ(field->key, std::stoi(word.substr(sign + 1))) << name << "." << field->name;
        }
    }
    std::cout << checked << " keys are right; " << missing.size() << " classes aren't there yet\n";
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
