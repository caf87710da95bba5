/*
 * Writes pictures and sounds as bytes and reads them back. Each begins with a head, and the
 * picture's or sound's data follows. Deserialize takes the fields in exactly the order in which
 * Serialize writes them, so both have to change together. Sizes and counts are compared with
 * limits and with the data before a texture or clip is made, and a mismatch goes to reader.Fail.
 */
#include "serialization/assets/asset_encoders.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/clip_data.h"
#include "engine/device/device.h"

namespace {

// Other apps read these numbers.
enum class GraphicsFormat : uint8_t { Rgba32 = 1, Png = 2 };

// A small file may ask for more memory than there is. The file has two bytes for the length of a side.
bool IsUsable(int width, int height) {
    constexpr int kLongest = 65535, kMostPixels = 4096 * 4096;
    // Dividing avoids a product that overflows int, as 65535 * 65535 would. A height of 256 allows
    // a width up to 65536, a height of 257 only 65280.
    return width > 0 && height > 0 && std::max(width, height) <= kLongest && width <= kMostPixels / height;
}

// Encoded pictures and sounds begin with a head, and the head begins with its own length in bytes.
template <class F>
void WriteHead(SerializationWriter& writer, const std::string& name, F&& writeRest) {
    // The length is known only once the rest is written, so a zero holds its place until then. It
    // counts its own four bytes.
    int32_t start = writer.Length();
    writer.Write(int32_t(0));
    writer.WriteString(name);
    writeRest();
    writer.WriteIntAt(start, writer.Length() - start);
}

class EncodedHead {
  public:
    explicit EncodedHead(SerializationReader& reader)
        : reader(reader), bytesLeftAtStart(reader.BytesLeft()), length(reader.Read<int32_t>()) {}
    void End() const {
        if (bytesLeftAtStart - reader.BytesLeft() != size_t(length))
            reader.Fail("a head of " + std::to_string(length) + " bytes");
    }

  private:
    SerializationReader& reader;
    // Has to stay declared before length: members are initialised in this order, and the bytes
    // must be counted before the length's own four are read.
    const size_t bytesLeftAtStart;
    const int32_t length;
};

// The size that the PNG itself states. It is checked before decoding, because the decoder takes memory for it.
Vector2Int SizeOfPng(const List<uint8_t>& png) {
    // The explicit 16 is needed because the text contains zero bytes, and would otherwise end at
    // the first.
    constexpr std::string_view kBegin("\x89PNG\r\n\x1a\n\0\0\0\rIHDR", 16);
    if (png.size() < 24 || std::memcmp(png.data(), kBegin.data(), kBegin.size()) != 0) return {};
    // The highest byte comes first: 0, 0, 1, 0 gives 256.
    auto number = [&](size_t at) { return int(png[at] << 24 | png[at + 1] << 16 | png[at + 2] << 8 | png[at + 3]); };
    return {number(16), number(20)};
}

}  // namespace

// ---- pictures

bool TextureEncoder::CanSerialize(const Texture2D& texture) {
    return texture.readable && IsUsable(texture.width, texture.height);
}

// Needs a texture that passes CanSerialize: the casts to two bytes would turn a side of 65536 into
// 0.
void TextureEncoder::Serialize(const Texture2D& texture, SerializationWriter& writer) {
    bool hasFile = !texture.File().empty();
    auto data = hasFile ? texture.EncodePng() : texture.Pixels();
    WriteHead(writer, texture.name, [&] {
        writer.Write(uint16_t(texture.width));
        writer.Write(uint16_t(texture.height));
        writer.Write(uint8_t(0));  // sharpening at flat angles: none, because nothing is seen at such angles
        writer.Write(texture.wrapU);
        writer.Write(texture.wrapV);
        writer.Write(TextureWrap::Clamp);  // for the third dimension, which pictures don't have
        writer.Write(texture.mipmaps);
        writer.Write(hasFile ? GraphicsFormat::Png : GraphicsFormat::Rgba32);
        writer.Write(int32_t(data.size()));
    });
    writer.WriteBytes(data.data(), data.size());
}

Ref<Texture2D> TextureEncoder::Deserialize(SerializationReader& reader) {
    EncodedHead head(reader);
    auto name = reader.ReadString();
    auto width = reader.Read<uint16_t>();
    auto height = reader.Read<uint16_t>();
    reader.Read<uint8_t>();
    auto readWrap = [&] {
        auto wrap = reader.Read<uint8_t>();
        if (wrap > 3) reader.Fail("an unknown way to go on beyond the edge, " + std::to_string(wrap));
        return TextureWrap(std::min<uint8_t>(wrap, 2));  // 3 means "mirror once", which is shown as 2, "mirror"
    };
    auto wrapU = readWrap(), wrapV = readWrap();
    readWrap();
    bool mipmaps = reader.ReadBool();
    auto format = reader.Read<GraphicsFormat>();
    List<uint8_t> data(reader.ReadCount(1));
    head.End();
    if (!IsUsable(width, height))
        reader.Fail("a picture of " + std::to_string(width) + " by " + std::to_string(height) + " pixels");
    reader.Read(data.data(), data.size());

    Ref<Texture2D> texture;
    // Pixels take four bytes each, so 2 by 3 needs exactly 24. A PNG has to state the same size as
    // the head. An unknown format leaves the texture null, which fails below.
    if (format == GraphicsFormat::Rgba32 && data.size() == size_t(width) * height * 4)
        texture = Texture2D::FromPixels(width, height, std::move(data));
    else if (format == GraphicsFormat::Png && SizeOfPng(data) == Vector2Int{width, height})
        texture = Texture2D::Decode(data);
    if (!texture) reader.Fail("a picture that isn't what its head says");
    texture->name = name;
    texture->wrapU = wrapU;
    texture->wrapV = wrapV;
    texture->mipmaps = mipmaps;
    // CanSerialize therefore refuses a picture that was read from bytes.
    texture->readable = false;
    return texture;
}

// ---- sounds

void AudioClipEncoder::Serialize(const AudioClip& clip, SerializationWriter& writer) {
    auto samples = ClipData::Read(clip);
    // No samples means failure only if the clip has a size. Otherwise a head with a count of 0 is
    // written.
    if (samples.empty() && ClipData::Size(clip)) {
        LogWarning("Could not serialize " + clip.name);
        return;
    }
    WriteHead(writer, clip.name, [&] {
        writer.Write(int32_t(samples.size()));
        writer.Write(uint8_t(clip.channels));
        writer.Write(int32_t(clip.frequency));
    });
    writer.WriteBytes(samples.data(), samples.size() * sizeof(samples[0]));
}

Ref<AudioClip> AudioClipEncoder::Deserialize(SerializationReader& reader) {
    EncodedHead head(reader);
    auto name = reader.ReadString();
    auto count = reader.Read<int32_t>();
    int channels = reader.Read<uint8_t>();
    int frequency = reader.Read<int32_t>();
    head.End();
    // The samples have to fill the rest of the stream, so nothing may follow a sound. The
    // remainder is tested too, since 5 bytes / 2 would match a count of 2.
    if (count < 0 || size_t(count) != reader.BytesLeft() / 2 || reader.BytesLeft() % 2)
        reader.Fail(std::to_string(count) + " samples in " + std::to_string(reader.BytesLeft()) + " bytes");
    // The test for channels < 1 comes before the remainder, which would divide by zero. The count
    // covers all channels together, so stereo needs an even one.
    if (channels < 1 || channels > 2 || count % channels || frequency < 1 || frequency > 192000)
        reader.Fail("a sound of " + std::to_string(channels) + " channels at " + std::to_string(frequency) + " Hz");
    List<float> samples;
    samples.reserve(size_t(count));
    for (int32_t i = 0; i < count; ++i) samples.push_back(reader.Read<int16_t>() / 32767.f);
    return AudioClip::FromSamples(name, channels, frequency, std::move(samples));
}
