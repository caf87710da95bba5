#pragma once
#include <string_view>

#include "engine/object/type.h"

// Described records as plain JSON, for small files that people and other apps read. Each field is a key, in the order
// of the description. References to objects are left out.
std::string RecordToJson(const void* value, const ValueType& type, bool pretty = false);
// Fields that are missing in the text, or have a wrong type there, stay as they are. False when the text isn't JSON.
bool RecordFromJson(void* value, const ValueType& type, std::string_view text);

template <class T>
std::string ToJson(const T& value, bool pretty = false) {
    return RecordToJson(&value, ValueTypeOf<T>(), pretty);
}
template <class T>
bool FromJson(std::string_view text, T& value) {
    return RecordFromJson(&value, ValueTypeOf<T>(), text);
}
template <class T>
T ParseJson(std::string_view text) {  // throws when the text isn't JSON
    T value;
    if (!FromJson(text, value)) throw std::runtime_error("this is no JSON: " + std::string(text));
    return value;
}

// Reads and writes a list that is a whole file: {"Items": […]}.
struct JsonHelper {
    template <class T>
    static std::string ToJson(const std::vector<T>& items, bool prettyPrint = false) {
        return Write(&items, ValueTypeOf<std::vector<T>>(), prettyPrint);
    }

    template <class T>
    static bool FromJson(std::string_view text, std::vector<T>& items) {  // false, and nothing changed, without "Items"
        return Read(&items, ValueTypeOf<std::vector<T>>(), text);
    }

  private:
    static std::string Write(const void* items, const ValueType& type, bool pretty);
    static bool Read(void* items, const ValueType& type, std::string_view text);
};

// A small dictionary for records. In JSON it is two lists of equal length. Describe each type of it once:
// template <> DESCRIBE(SerializableDictionary<int>, m_keys, m_values);
template <class T>
struct SerializableDictionary {
    RECORD(SerializableDictionary)
    List<std::string> m_keys;
    List<T> m_values;

    T* Find(std::string_view key) {              // null when there is none
        if (m_keys.size() != m_values.size()) {  // it was read from a damaged text
            m_keys.clear();
            m_values.clear();
        }
        auto lastEqual = std::find(m_keys.rbegin(), m_keys.rend(), key);
        return lastEqual == m_keys.rend() ? nullptr : &m_values[m_keys.rend() - lastEqual - 1];
    }

    void Set(const std::string& key, T value) {
        if (T* oldValue = Find(key)) {
            *oldValue = std::move(value);
            return;
        }
        m_keys.push_back(key);
        m_values.push_back(std::move(value));
    }
};
