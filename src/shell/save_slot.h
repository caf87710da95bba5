#pragma once
#include <filesystem>

#include "engine/scene/component.h"
#include "engine/scene/record_json.h"

// Small named values that stand together in a file of their own.
struct Save {
    RECORD(Save)
    SerializableDictionary<int> intDictionary{{"intKey"}, {0}};
    SerializableDictionary<float> floatDictionary{{"floatKey"}, {0}};
    SerializableDictionary<std::string> stringDictionary{{"stringKey"}, {"empty"}};
    SerializableDictionary<Flag> boolDictionary{{"boolKey"}, {false}};
};

namespace Utils {
std::string ConvertIntListToString(const List<int>& numbers);  // "3|14|15|"
List<int> ConvertStringToIntList(std::string_view text);       // throws when a part isn't a number

inline void Set(Save& slot, const std::string& key, int value) { slot.intDictionary.Set(key, value); }
inline void Set(Save& slot, const std::string& key, float value) { slot.floatDictionary.Set(key, value); }
inline void Set(Save& slot, const std::string& key, bool value) { slot.boolDictionary.Set(key, value); }
inline void Set(Save& slot, const std::string& key, std::string value) {
    slot.stringDictionary.Set(key, std::move(value));
}
inline void Set(Save& slot, const std::string& key, const char* value) { Set(slot, key, std::string(value)); }
int GetInt(Save& slot, std::string_view key, int otherwise);
float GetFloat(Save& slot, std::string_view key, float otherwise);
bool GetBool(Save& slot, std::string_view key, bool otherwise);
std::string GetString(Save& slot, std::string_view key, std::string otherwise);

bool Serialize_New(const std::filesystem::path& file, const Save& slot);  // false, and a line in the log, when it fails
Save Deserialize_New(const std::filesystem::path& file);                  // throws when it holds no slot
}  // namespace Utils

// Which services each app of the family uses: a list for the makers, in the folder in which the program was started.
class LoadServicesData : public Component {
    COMPONENT(LoadServicesData, Component)
    struct ServicesData {
        RECORD(ServicesData)
        std::string bundleID, company, servicesID, gameName;
    };
    struct ServicesDatas {
        RECORD(ServicesDatas)
        List<ServicesData> datas;
        void AddItem(ServicesData item) { datas.push_back(std::move(item)); }
    };
    ServicesDatas servicesDatas;

    void SetupServices() { SaveJson(); }
    bool SaveJson();                  // false, and a line in the log, when it fails
    static ServicesDatas LoadJson();  // throws when there is none
};
