/*
 * Turns slots of named values into JSON files and back, and lists of numbers into text and back.
 * The typed getters share ValueOr, which looks only in the dictionary of its own type, so the same
 * key can hold an int and a string side by side.
 */
#include "shell/save_slot.h"

#include "engine/files/files.h"

template <>
DESCRIBE(SerializableDictionary<int>, m_keys, m_values);
template <>
DESCRIBE(SerializableDictionary<float>, m_keys, m_values);
template <>
DESCRIBE(SerializableDictionary<std::string>, m_keys, m_values);
template <>
DESCRIBE(SerializableDictionary<Flag>, m_keys, m_values);
DESCRIBE(Save, intDictionary, floatDictionary, stringDictionary, boolDictionary);
DESCRIBE(LoadServicesData::ServicesData, bundleID, company, servicesID, gameName);
DESCRIBE(LoadServicesData::ServicesDatas, datas);
DESCRIBE(LoadServicesData, servicesDatas).NotSaved().NotInContent("only the makers use it");
METHODS(LoadServicesData, SetupServices, SaveJson);

std::string Utils::ConvertIntListToString(const List<int>& numbers) {
    std::string text;
    for (int number : numbers) text += std::to_string(number) + "|";
    return text;
}

// A number counts only when a bar follows it: "3|14|15|" gives 3, 14 and 15, but "3|14" gives just
// 3. Empty text gives an empty list, while an empty part, as in "3||", throws.
List<int> Utils::ConvertStringToIntList(std::string_view text) {
    List<int> numbers;
    for (size_t end; (end = text.find('|')) != text.npos; text.remove_prefix(end + 1))
        numbers.push_back(std::stoi(std::string(text.substr(0, end))));
    return numbers;
}

template <class T, class V>
static V ValueOr(SerializableDictionary<T>& dictionary, std::string_view key, V otherwise) {
    // Find gives null for an unknown key, so a stored 0 or false is still returned and not
    // replaced by the default.
    T* value = dictionary.Find(key);
    return value ? V(*value) : otherwise;
}

int Utils::GetInt(Save& slot, std::string_view key, int otherwise) {
    return ValueOr(slot.intDictionary, key, otherwise);
}

float Utils::GetFloat(Save& slot, std::string_view key, float otherwise) {
    return ValueOr(slot.floatDictionary, key, otherwise);
}

bool Utils::GetBool(Save& slot, std::string_view key, bool otherwise) {
    return ValueOr(slot.boolDictionary, key, otherwise);
}

std::string Utils::GetString(Save& slot, std::string_view key, std::string otherwise) {
    return ValueOr(slot.stringDictionary, key, std::move(otherwise));
}

bool Utils::Serialize_New(const std::filesystem::path& file, const Save& slot) {
    return ReplaceFile(file, ToJson(slot));
}
Save Utils::Deserialize_New(const std::filesystem::path& file) { return ParseJson<Save>(ReadFile(file)); }

static constexpr auto kServices = "servicesInformations.json";
bool LoadServicesData::SaveJson() { return ReplaceFile(kServices, ToJson(servicesDatas)); }
LoadServicesData::ServicesDatas LoadServicesData::LoadJson() { return ParseJson<ServicesDatas>(ReadFile(kServices)); }
