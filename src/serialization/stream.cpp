/*
 * Turns values into bytes and back, converting texts between UTF-8 and UTF-16 on the way. The
 * writer appends to one buffer, which Grow enlarges. The reader moves a pointer through bytes it
 * doesn't own and checks a length or count against the bytes left before relying on it. ReadBlock
 * splits off a reader for one block, and ReadString decodes its text from there.
 */
#include "serialization/stream.h"

#include <algorithm>
#include <limits>

namespace {

constexpr char32_t kUnknown = 0xFFFD;  // replaces what is no valid character

// In bytes of UTF-8, by the first one.
size_t SizeOfCharacter(int firstByte) {
    if (firstByte < 0x80) return 1;
    if (firstByte < 0xE0) return 2;
    return firstByte < 0xF0 ? 3 : 4;
}

// Removes the first character of a UTF-8 text, and returns it.
char32_t TakeCharacter(std::string_view& text) {
    auto byte = [&](size_t i) { return i < text.size() ? uint8_t(text[i]) : 0; };
    size_t size = SizeOfCharacter(byte(0));
    // Keeps the payload bits of the first byte. For the bytes C3 A9, C3 & 1F gives 3, and the loop
    // makes 3 << 6 | 29 = E9 of it.
    char32_t c = size == 1 ? byte(0) : byte(0) & (0x7F >> size);
    bool isValid = size == 1 || (byte(0) >= 0xC2 && byte(0) < 0xF5);
    for (size_t i = 1; i < size && isValid; ++i) {
        isValid = (byte(i) & 0xC0) == 0x80;
        c = c << 6 | (byte(i) & 0x3F);
    }
    isValid =
        isValid && c <= 0x10FFFF && (c < 0xD800 || c > 0xDFFF) && (size < 3 || c >= (size == 3 ? 0x800u : 0x10000u));
    // An invalid sequence gives up just one byte, so decoding goes on at the next. The text
    // mustn't be empty, as at least one byte is removed.
    text.remove_prefix(isValid ? size : 1);
    return isValid ? c : kUnknown;
}

void Append(std::string& text, char32_t c) {
    if (c < 0x80) {
        text += char(c);
    } else if (c < 0x800) {
        text += {char(0xC0 | c >> 6), char(0x80 | (c & 0x3F))};
    } else if (c < 0x10000) {
        text += {char(0xE0 | c >> 12), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F))};
    } else {
        text += {char(0xF0 | c >> 18), char(0x80 | (c >> 12 & 0x3F)), char(0x80 | (c >> 6 & 0x3F)),
                 char(0x80 | (c & 0x3F))};
    }
}

}  // namespace

// ---- writing

void SerializationWriter::Grow(size_t count) {
    constexpr size_t kMost = std::numeric_limits<int32_t>::max();
    // The subtraction can't wrap around, while length + count could.
    if (count > kMost - length) throw std::length_error("a stream can't hold more than 2 GB");
    // Doubles the buffer if that is enough: 20000 bytes and 1000 more in a buffer of 20480 give
    // 40960.
    buffer.resize(std::min(std::max(buffer.size() * 2, length + count), kMost));
}

void SerializationWriter::WriteBytes(const void* data, size_t count) {
    if (count) std::memcpy(Extend(count), data, count);
}

void SerializationWriter::WriteString(std::string_view text) {
    int32_t start = BeginLengthTracker();
    WriteUtf16(text);
    EndLengthTracker(start);
}

void SerializationWriter::WriteUtf16(std::string_view text) {
    while (!text.empty()) {
        char32_t c = TakeCharacter(text);
        if (c > 0xFFFF) {
            // U+1F600 less 0x10000 is 0xF600: its upper bits, 0x3D, make 0xD83D, and its lower
            // ten, 0x200, make 0xDE00.
            Write(char16_t(0xD800 + ((c - 0x10000) >> 10)));
            c = 0xDC00 + (c & 0x3FF);
        }
        Write(char16_t(c));
    }
}

void SerializationWriter::WriteIntAt(int32_t position, int32_t value) {
    if (position < 0 || size_t(position) + 4 > length) throw std::out_of_range("nothing was written there yet");
    std::memcpy(buffer.data() + position, &value, 4);
}

// ---- reading

SerializationReader SerializationReader::ReadBlock() {
    auto size = Read<int32_t>();
    // Copied after the length is read, so the block starts at its first byte. It keeps begin and
    // name, so its errors give places in the whole stream.
    SerializationReader block = *this;
    block.null = size == -1;
    if (block.null) size = 0;
    if (size < 0 || size_t(size) > BytesLeft())
        Fail("a length of " + std::to_string(size) + " where " + std::to_string(BytesLeft()) + " bytes are left");
    next += size;
    block.end = next;
    return block;
}

size_t SerializationReader::ReadCount(size_t leastSize) {
    auto count = Read<int32_t>();
    // Dividing avoids an overflow: with 10 bytes left and at least 4 for each, 2 is the most.
    // leastSize must not be 0.
    if (count < 0 || size_t(count) > BytesLeft() / leastSize)
        Fail(std::to_string(count) + " elements where " + std::to_string(BytesLeft()) + " bytes are left");
    return size_t(count);
}

std::string SerializationReader::ReadString() {
    auto text = ReadBlock();
    if (text.BytesLeft() % 2) text.Fail("half a character");
    return text.ReadUtf16(text.BytesLeft() / 2);
}

std::string SerializationReader::ReadUtf16(size_t count) {
    if (count > BytesLeft() / 2)
        Fail("a text of " + std::to_string(count) + " characters where " + std::to_string(BytesLeft()) +
             " bytes are left");
    std::string text;
    text.reserve(count);
    for (const uint8_t* last = next + count * 2; next < last;) {
        char32_t c = Read<char16_t>();
        if (c >= 0xD800 && c < 0xE000) {
            char16_t second = 0;
            // Looks at the next unit without taking it. If it is no second half, the loop reads it
            // again as a character of its own.
            if (c < 0xDC00 && next < last) std::memcpy(&second, next, 2);
            if (second >= 0xDC00 && second < 0xE000) {
                next += 2;
                c = 0x10000 + ((c - 0xD800) << 10) + (second - 0xDC00);
            } else
                c = kUnknown;
        }
        Append(text, c);
    }
    return text;
}

std::string SerializationReader::Describe(const std::string& what) const {
    return *name + ", byte " + std::to_string(next - begin) + ": " + what;
}

void SerializationReader::Fail(const std::string& what) const { throw StreamError(Describe(what)); }
