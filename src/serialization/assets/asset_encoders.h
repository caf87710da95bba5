#pragma once
#include "engine/audio/audio.h"
#include "engine/draw/sprite.h"
#include "serialization/stream.h"

// A picture as bytes: pixels, or the PNG that it came from.
struct TextureEncoder {
    static bool CanSerialize(const Texture2D& texture);
    static void Serialize(const Texture2D& texture, SerializationWriter& writer);
    // Throws a StreamError when the bytes are no valid picture.
    static Ref<Texture2D> Deserialize(SerializationReader& reader);
};

// A sound as bytes: samples of 16 bits.
struct AudioClipEncoder {
    static void Serialize(const AudioClip& clip, SerializationWriter& writer);  // nothing when its file can't be read
    static Ref<AudioClip> Deserialize(SerializationReader& reader);
};
