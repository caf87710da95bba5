/*
 * Turns records into JSON and back, and checks what damaged or foreign text does to them. Slot
 * holds a dictionary, which is written as one list of keys and one of values that belong together
 * by position. JsonHelper wraps a plain list in an object with the single field Items.
 */
#include "engine/scene/record_json.h"

#include <gtest/gtest.h>

#include <chrono>

struct Slot {
    RECORD(Slot)
    SerializableDictionary<int> numbers;
    std::string text;
};
DESCRIBE(Slot, numbers, text);

namespace {

TEST(RecordJsonTest, DictionariesAreTwoLists) {
    Slot slot;
    slot.numbers.Set("a", 1);
    slot.numbers.Set("b", 2);
    // Setting a key again changes its value and keeps its place, so a stays first, with 3.
    slot.numbers.Set("a", 3);
    auto json = ToJson(slot);
    EXPECT_EQ(json, R"({"numbers":{"m_keys":["a","b"],"m_values":[3,2]},"text":""})");
    EXPECT_EQ(*ParseJson<Slot>(json).numbers.Find("b"), 2);

    const std::pair<const char*, int> read[] = {{R"(["a", "a"], "m_values": [1, 2])", 2},  // the last one counts
                                                {R"(["a"], "m_values": [1, 2, 3])", 0},
                                                {R"(["a", "b"])", 0}};
    for (auto [lists, a] : read) {
        auto damaged = ParseJson<Slot>(std::string(R"({"numbers": {"m_keys": )") + lists + "}}").numbers;
        auto* found = damaged.Find("a");
        EXPECT_EQ(found ? *found : 0, a) << lists;
        // Even after damaged input the dictionary must take new values.
        damaged.Set("a", 7);
        EXPECT_EQ(*damaged.Find("a"), 7);
    }
}

// A file from outside may have more fields than the town knows. They mustn't slow it down.
TEST(RecordJsonTest, ManyUnknownFieldsTakeNoTime) {
    std::string text = "{";
    for (int i = 0; i < 100'000; ++i) text += "\"" + std::to_string(i) + "\":0,";
    auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(ParseJson<Slot>(text + R"("text": "found"})").text, "found");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
}

TEST(RecordJsonTest, AListIsAFileOfItsOwn) {
    std::vector<std::string> words{"one", "two"}, read;
    EXPECT_EQ(JsonHelper::ToJson(words), R"({"Items":["one","two"]})");
    EXPECT_TRUE(JsonHelper::FromJson(JsonHelper::ToJson(words, true), read));
    EXPECT_EQ(read, words);
    for (auto* text : {R"({"items": []})", R"(["one"])", "{"}) EXPECT_FALSE(JsonHelper::FromJson(text, read)) << text;
    // The failed reads above left the list as it was.
    EXPECT_EQ(read, words);
}

}  // namespace
