#pragma once
#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <stdexcept>
#include <string>

#include "engine/object/list.h"

// The bytes of saved rooms: little-endian and unaligned. Texts are UTF-16 in the stream and UTF-8 in the program. Data
// of variable size begins with its length in bytes. The length -1 means null.
static_assert(std::endian::native == std::endian::little);

// What is wrong with a stream, and where: "Kitchen.roominfo, byte 412: …".
struct StreamError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

inline std::span<const uint8_t> BytesOf(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

class SerializationWriter {
  public:
    explicit SerializationWriter(size_t capacity = 20480) : buffer(capacity) {}

    std::span<const uint8_t> Bytes() const { return {buffer.data(), length}; }
    int32_t Length() const { return int32_t(length); }
    void SetLength(int32_t to) { length = size_t(to); }  // drops all bytes after that
    void Clear() { length = 0; }                         // keeps the memory

    template <class T>
    requires std::is_trivially_copyable_v<T>
    void Write(const T& value) { std::memcpy(Extend(sizeof(T)), &value, sizeof(T)); }
    void WriteBytes(const void* data, size_t count);
    void WriteString(std::string_view text);
    void WriteUtf16(std::string_view text);  // UTF-16 without a length; lists of texts put the number of units first

    // A length that is known only afterwards: Begin leaves room for it, End fills it in.
    int32_t BeginLengthTracker() {
        Write(int32_t(0));
        return Length();
    }

    void EndLengthTracker(int32_t start) { WriteIntAt(start - 4, Length() - start); }
    void WriteIntAt(int32_t position, int32_t value);

    // Every value of an object is a field: its key, its length, the value.
    void WriteEmptyField(int32_t key) { WriteFieldHeader(key, 0); }
    void WriteFieldHeader(int32_t key, int32_t size) { Write(std::array{key, size}); }
    int32_t BeginObject(int32_t key) {
        Write(key);
        return BeginLengthTracker();
    }

    void EndObject(int32_t start) { EndLengthTracker(start); }

    // Makes room for so many bytes, which the caller fills.
    uint8_t* Extend(size_t count) {
        if (count > buffer.size() - length) Grow(count);
        length += count;
        return buffer.data() + length - count;
    }

  private:
    void Grow(size_t count);

    List<uint8_t> buffer;  // longer than what is written
    size_t length = 0;
};

// Reads the bytes of a SerializationWriter. They may be damaged: reading past the end, and impossible lengths, throw a
// StreamError. The reader copies nothing, so data and name must outlive it.
class SerializationReader {
  public:
    SerializationReader(std::span<const uint8_t> data, const std::string& name)
        : begin(data.data()), next(begin), end(begin + data.size()), name(&name) {}
    SerializationReader(std::span<const uint8_t> data, std::string&& name) = delete;  // it would be gone at once

    bool InObject() const { return next < end; }  // whether anything is left
    size_t BytesLeft() const { return size_t(end - next); }

    template <class T>
    requires std::is_trivially_copyable_v<T> T Read() {
        T value;
        Read(&value, sizeof(T));
        return value;
    }

    void Read(void* to, size_t size) {
        if (size > BytesLeft()) Fail("it ends too early");
        if (size) std::memcpy(to, next, size);
        next += size;
    }

    bool ReadBool() { return Read<uint8_t>() == 1; }

    // Reads a length and returns a reader for exactly that many bytes. This reader goes on after them.
    SerializationReader ReadBlock();
    bool IsNull() const { return null; }  // the length was -1
    // Reads the number of elements that follow. Throws when they can't fit, with at least leastSize bytes for each.
    size_t ReadCount(size_t leastSize);
    std::string ReadString();
    std::string ReadUtf16(size_t count);

    std::string Describe(const std::string& what) const;  // with the stream's name and the place in it
    [[noreturn]] void Fail(const std::string& what) const;

  private:
    const uint8_t *begin, *next, *end;
    const std::string* name;
    bool null = false;
};
