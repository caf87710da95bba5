/*
 * Pins down the bytes that single values turn into and what the reader makes of odd or broken
 * input. Field writes one value and returns its length and content as hex, which the tests compare
 * with literal text. Failed reads must name their source and the byte where they stopped.
 */
#include "serialization/stream.h"

#include <gtest/gtest.h>

#include "serialization/bytes.h"
#include "serialization/serialization_tree.h"

namespace {

template <class T>
std::string Field(const T& value) {
    SerializationWriter writer(0);
    NoAssets assets;
    SerializationTree(writer, assets).WriteField(5, value);
    // The key 5 takes four bytes, each with two digits and a space: 12 characters.
    return Hex(writer.Bytes()).substr(12);  // without the key
}

enum class Small : uint8_t { A, B, C };

TEST(Stream, FieldsByteForByte) {
    EXPECT_EQ(Field(true), "01 00 00 00 01");
    EXPECT_EQ(Field(int16_t(-2)), "02 00 00 00 FE FF");
    EXPECT_EQ(Field(0), "04 00 00 00 00 00 00 00");
    EXPECT_EQ(Field(1.0), "08 00 00 00 00 00 00 00 00 00 F0 3F");
    EXPECT_EQ(Field(Small::C), "01 00 00 00 02");
    EXPECT_EQ(Field(Rect{1, 2, 3, 4}), "10 00 00 00 00 00 80 3F 00 00 00 40 00 00 40 40 00 00 80 40");
    EXPECT_EQ(Field(Color32(1, 2, 3, 4)), "04 00 00 00 01 02 03 04");
    // A single colour begins with its alpha, one in a list with its red.
    EXPECT_EQ(Field(Color{1, 0, 0, 0.5f}), "10 00 00 00 00 00 00 3F 00 00 80 3F 00 00 00 00 00 00 00 00");
    EXPECT_EQ(Field(std::vector{Color{1, 0, 0, 0.5f}}), "10 00 00 00 00 00 80 3F 00 00 00 00 00 00 00 00 00 00 00 3F");
    EXPECT_EQ(Field(std::string("abc")), "06 00 00 00 61 00 62 00 63 00");
    EXPECT_EQ(Field(std::string("é🦊")), "06 00 00 00 E9 00 3E D8 8A DD");
    EXPECT_EQ(Field(std::string()), "00 00 00 00");
    // A list of plain numbers carries no count, since the length gives it: 8 bytes are two numbers
    // of 4.
    EXPECT_EQ(Field(std::vector{1, 2}), "08 00 00 00 01 00 00 00 02 00 00 00");
    EXPECT_EQ(Field(std::vector<Flag>{true, false}), "02 00 00 00 01 00");
    // Strings differ in length, so their list begins with a count. The 16 bytes are 4 for it, 4 +
    // 4 for "ab" and 4 for the empty string.
    EXPECT_EQ(Field(std::vector<std::string>{"ab", ""}), "10 00 00 00 02 00 00 00 02 00 00 00 61 00 62 00 00 00 00 00");
    EXPECT_EQ(Field(std::vector<std::string>{}), "00 00 00 00");
    // 0x28 is 40, but six floats take 24, so Bounds is not written as bare floats the way Rect is.
    EXPECT_EQ(Field(Bounds{{1, 2, 3}, {0.5f, 0.5f, 0.5f}}).substr(0, 11), "28 00 00 00");
}

TEST(Stream, TextSurvivesWhateverItHolds) {
    for (std::string text : {"", "plain", "Ünïcödé", "日本語", "🦊🏠", "a\0b"}) {
        SerializationWriter writer;
        writer.WriteString(text);
        std::string name;
        EXPECT_EQ(SerializationReader(writer.Bytes(), name).ReadString(), text);
    }
    SerializationWriter writer;
    writer.WriteString("a\xFF\xC3");                      // not UTF-8
    writer.Write(std::array<uint16_t, 3>{4, 0, 0xD800});  // half of a surrogate pair
    std::string name;
    SerializationReader reader(writer.Bytes(), name);
    // 0xFF never occurs in UTF-8 and 0xC3 lacks its second byte, so each becomes one U+FFFD.
    EXPECT_EQ(reader.ReadString(), "a\uFFFD\uFFFD");
}

TEST(Stream, ErrorsSayWhere) {
    auto failure = [](std::vector<uint8_t> bytes, auto read) -> std::string {
        std::string name = "Kitchen.roominfo";
        SerializationReader reader(bytes, name);
        try {
            read(reader);
        } catch (const StreamError& error) { return error.what(); }
        return "";
    };
    EXPECT_EQ(failure({1, 0}, [](auto& r) { r.template Read<int32_t>(); }),
              "Kitchen.roominfo, byte 0: it ends too early");
    EXPECT_EQ(failure({9, 0, 0, 0, 1}, [](auto& r) { r.ReadBlock(); }),
              "Kitchen.roominfo, byte 4: a length of 9 where 1 bytes are left");
    EXPECT_EQ(failure({0xFE, 0xFF, 0xFF, 0xFF}, [](auto& r) { r.ReadString(); }),
              "Kitchen.roominfo, byte 4: a length of -2 where 0 bytes are left");
    // The count is 2147483647, and four times that no longer fits into 32 bits. It must be refused
    // nevertheless.
    EXPECT_NE(failure({0xFF, 0xFF, 0xFF, 0x7F, 0}, [](auto& r) { r.ReadCount(4); }), "");
    // These bytes are -1, which reads as an empty text, while the -2 above is an error.
    EXPECT_EQ(failure({0xFF, 0xFF, 0xFF, 0xFF}, [](auto& r) { EXPECT_EQ(r.ReadString(), ""); }), "");
}

}  // namespace
