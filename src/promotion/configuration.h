#pragma once
#include <algorithm>

#include "engine/object/type.h"

// What is shown of the family's other apps, as the makers write it down in JSON.

struct BooleanDynamicProperty {
    RECORD(BooleanDynamicProperty)
    std::string Key;
    bool Value = false;
};
struct StringDynamicProperty {
    RECORD(StringDynamicProperty)
    std::string Key, Value;
};

// One of several values: which of them, this installation's number decides.
template <class T>
struct ABDynamicProperty {
    RECORD(ABDynamicProperty)
    struct Entry {
        RECORD(Entry)
        int Weight = 1;
        T Value{};
    };
    std::string Key;
    double Offset = 0;  // 0 to 1: so that one installation isn't always shown the first ones
    std::vector<Entry> Values;

    int GetEntry(double percent) const;  // its place in the list; -1 when that is empty
};
using ABBooleanDynamicProperty = ABDynamicProperty<bool>;
using ABTextureAssetDynamicProperty = ABDynamicProperty<std::string>;  // a text, or a picture's key

// Whatever else is said about a game, a group or all of them, by name. What is the same for everybody comes before what
// is tried out.
struct HaveDynamicProperties {
    std::vector<BooleanDynamicProperty> BooleanOptions;
    std::vector<StringDynamicProperty> AssetOptions;  // pictures
    std::vector<StringDynamicProperty> StringOptions;
    std::vector<ABBooleanDynamicProperty> ABBooleanOptions;
    std::vector<ABTextureAssetDynamicProperty> ABAssetOptions, ABStringOptions;

    bool IsTrue(std::string_view key, bool otherwise = false) const;
    std::string Text(std::string_view key) const;                               // "" when nothing is said
    std::string Picture(std::string_view key) const;                            // "" for none
    const ABTextureAssetDynamicProperty* Pictures(std::string_view key) const;  // those that are tried out, or null
};

struct GameInfo : HaveDynamicProperties {
    RECORD(GameInfo)
    std::string BundleIdentifier, PublicName;
    bool IsSound() const;
};

struct GameInfoReference {
    RECORD(GameInfoReference)
    std::string GameInfoKey;  // of the file that holds the game
};

struct GamesGroup : HaveDynamicProperties {
    RECORD(GamesGroup)
    std::string GroupKey;  // by which a banner or the screen knows it
    std::vector<GameInfoReference> Items;
};

struct OrvellaConfiguration : HaveDynamicProperties {
    RECORD(OrvellaConfiguration)
    std::string PublicName;
    std::vector<GamesGroup> Groups;

    const GamesGroup* Group(std::string_view key) const;        // null when there is none, or it is switched off
    bool HasMoreThan(const OrvellaConfiguration& other) const;  // a game that isn't in any group there
    // One without groups is, too, if it has a name: it takes everything back.
    bool IsSound() const;
};

// What a group has to say before something can show it.
class RequiredPropertiesList {
  public:
    // One of a kind: Add(&GamesGroup::StringOptions, "title")
    template <class T>
    void Add(std::vector<T> HaveDynamicProperties::*kind, const std::string& key) {
        _requiredProperties.push_back({key, [=](auto& group) { return Has(group.*kind, key); }});
    }
    void AddUntyped(const std::string& key);
    bool HaveRequiredProperties(const GamesGroup& group, std::string& missing) const;  // the first one; "" for none

  private:
    template <class T>
    static bool Has(const std::vector<T>& options, const std::string& key) {
        return std::any_of(options.begin(), options.end(), [&](auto& option) { return option.Key == key; });
    }
    std::vector<std::pair<std::string, std::function<bool(const GamesGroup&)>>> _requiredProperties;
};

struct TranslationData {
    RECORD(TranslationData)
    struct TranslationEntry {
        RECORD(TranslationEntry)
        std::string Key, Translation;
    };
    std::vector<TranslationEntry> Entries;
    bool IsSound() const { return !Entries.empty(); }
};

// Short names for the apps' long ones, of which more fit into a report.
struct BundleIdentifierShortner {
    RECORD(BundleIdentifierShortner)
    struct Entry {
        RECORD(Entry)
        std::string ShortIdentifier, BundleIdentifier;
    };
    std::vector<Entry> _entries;
    std::string Shorten(const std::string& app) const;  // the long one when there is none
    bool IsSound() const { return !_entries.empty(); }
};

// ------------------------------------------------------------------------------------------------- for those who count

// What this installation was shown of a picture that has several.
struct FullABCustomization {
    RECORD(FullABCustomization)
    std::string Path, Key, Value;
    int ValueIndex = 0;
    bool IsMainAB = false;
};

// Where a game was shown: "promotionscreen.header".
struct Customizer {
    std::string FullPath;
    std::vector<FullABCustomization> Customizations;

    Customizer() = default;
    Customizer(std::string path, const GameInfo& game,
               std::initializer_list<const char*> pictures);  // the main one last
    int GetABIndex() const;                                   // -1 when there was no choice
};

struct OrvellaUtils {
    static double ABIdentifier();  // 0 to 1, for as long as the town is installed; it tells nothing of whose it is
};

constexpr auto kGameIcon = "game_icon", kGameBanner = "game_banner", kWideBanner = "horizontal_banner_icon";
