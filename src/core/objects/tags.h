#pragma once
#include "engine/audio/audio.h"
#include "engine/scene/asset.h"

// Which things go where. A socket or hover region has a type, named "Category\Type"; a draggable goes into it when one
// of its own tags has the same name. Each place lists its types in an asset of its own, data/tags/PLACE; the game only
// compares names.
class KTTagsDefinitions : public Asset {
    ASSET(KTTagsDefinitions, Asset)

    enum class DefaultSocketTags {
        CharSitArea,
        CharStandArea,
        CharSleepAreaLeft,
        CharSleepAreaRight,
        CharLeftHand,
        CharRightHand,
        CharShoes,
        CharHat,
        CharOutfit,
        CharNeck,
        CharMask,
        CharGlasses,
        CharWig,
        CharAccessory,
        CharGloveRight,
        CharGloveLeft
    };
    enum class DefaultHoverTags { Character, CharMouth };

    struct SensitiveType {
        RECORD(SensitiveType)
        std::string name;

        SensitiveType() = default;
        SensitiveType(std::string name) : name(std::move(name)) {}
        SensitiveType(const char* name) : name(name) {}
        SensitiveType(DefaultSocketTags type);
        SensitiveType(DefaultHoverTags type);
        bool operator==(const SensitiveType&) const = default;
        bool IsEqual(DefaultSocketTags type) const { return *this == type; }
        bool IsEqual(DefaultHoverTags type) const { return *this == type; }
        bool IsForPeople() const;  // who sit, stand or lie there
    };

    struct TagCategory {
        RECORD(TagCategory)
        enum class Type { Socket, Hover };
        bool editable = true;
        std::string name;
        List<SensitiveType> socketTypes;  // without the category
        Type type = Type::Socket;
    };

    List<TagCategory> categories;
    void UpdateDefault();                // adds the built-in categories when they are missing
    static List<std::string> AllTags();  // full names of the tags of all places, and of the built-in ones
};

using SensitiveType = KTTagsDefinitions::SensitiveType;

// A draggable's entry for one type of socket, and how it stands in there.
struct KTSocketTag {
    RECORD(KTSocketTag)
    enum class FlipDirection : uint8_t { None, FlipX, FlipY, Both };

    SensitiveType socketTag;
    Vector2 offset;  // where the draggable stands, in the socket's units
    float rotate = 0;
    FlipDirection flipping = FlipDirection::None;
    bool onlyDetectHover = false;  // a finger can't put the draggable in; the socket only notices it
    Ref<AudioClip> enterClip;
};

// A draggable's entry for one type of hover region.
struct KTHoverTag {
    RECORD(KTHoverTag)
    SensitiveType hoverTag;
};
