#pragma once
#include <algorithm>

#include "engine/object/type.h"

// The makers' JSON files, which tell what the town shows of the family's other apps.

struct BooleanDynamicProperty {
    RECORD(BooleanDynamicProperty)
    std::string Key;
    bool Value = false;
};
struct StringDynamicProperty {
    RECORD(StringDynamicProperty)
    std::string Key, Value;
};

// Several values for an A/B test. This installation's number (see ABIdentifier) decides which one it gets.
template <class T>
struct ABDynamicProperty {
    RECORD(ABDynamicProperty)
    struct Entry {
        RECORD(Entry)
        int Weight = 1;
        T Value{};
    };
    std::string Key;
    // 0 to 1, added to that number, so that an installation doesn't get the first value of every test. -1: a number
    // that follows from the key.
    double Offset = -1;
    List<Entry> Values;

    int GetEntry(double percent) const;  // percent: 0 to 1. An index in Values, or -1 when it is empty
};
using ABBooleanDynamicProperty = ABDynamicProperty<bool>;
using ABTextureAssetDynamicProperty = ABDynamicProperty<std::string>;  // a text, or a picture's key

// Further options of a game, a group or the whole configuration, by name. A fixed switch or text counts before
// one of an A/B test; a fixed picture counts after it.
struct HaveDynamicProperties {
    List<BooleanDynamicProperty> BooleanOptions;
    List<StringDynamicProperty> AssetOptions;  // pictures
    List<StringDynamicProperty> StringOptions;
    List<ABBooleanDynamicProperty> ABBooleanOptions;
    List<ABTextureAssetDynamicProperty> ABAssetOptions, ABStringOptions;

    bool IsTrue(std::string_view key) const;                                    // false when nothing is said
    bool IsTrueOrUnset(std::string_view key) const;                             // true when nothing is said
    std::string Text(std::string_view key) const;                               // "" when nothing is said
    std::string Picture(std::string_view key) const;                            // "" for none
    const ABTextureAssetDynamicProperty* Pictures(std::string_view key) const;  // of an A/B test, or null
};

struct GameInfo : HaveDynamicProperties {
    RECORD(GameInfo)
    std::string BundleIdentifier, PublicName;
    bool IsValid() const;
};

struct GameInfoReference {
    RECORD(GameInfoReference)
    std::string GameInfoKey;  // the key of the game's file
};

struct GamesGroup : HaveDynamicProperties {
    RECORD(GamesGroup)
    std::string GroupKey;  // the name by which a banner or the screen finds it
    List<GameInfoReference> Items;
};

struct OrvellaConfiguration : HaveDynamicProperties {
    RECORD(OrvellaConfiguration)
    std::string PublicName;
    List<GamesGroup> Groups;

    // The last group of this name that isn't switched off, or null. enabled: the option that can switch it off.
    const GamesGroup* Group(std::string_view key, std::string_view enabled = "enabled") const;
    bool HasMoreThan(const OrvellaConfiguration& older) const;  // has a game that isn't in any group of older
    // A configuration without groups is sound, too, if it has a name: it removes everything that was shown.
    bool IsValid() const { return !(Groups.empty() && PublicName.empty()); }
};

// The options that a group needs before something can show it.
class RequiredPropertiesList {
  public:
    // Needs an option of one type: Add(&GamesGroup::StringOptions, "title"). AddUntyped accepts all types.
    template <class T>
    void Add(List<T> HaveDynamicProperties::*kind, const std::string& key) {
        _requiredProperties.push_back({key, [=](auto& group) { return Has(group.*kind, key); }});
    }

    void AddUntyped(const std::string& key);
    bool HaveRequiredProperties(const GamesGroup& group, std::string& missing) const;  // missing: the first one, or ""

  private:
    template <class T>
    static bool Has(const List<T>& options, const std::string& key) {
        return std::ranges::any_of(options, [&](auto& option) { return option.Key == key; });
    }

    List<std::pair<std::string, std::function<bool(const GamesGroup&)>>> _requiredProperties;
};

struct TranslationData {
    RECORD(TranslationData)
    struct TranslationEntry {
        RECORD(TranslationEntry)
        std::string Key, Translation;
    };
    List<TranslationEntry> Entries;
    bool IsValid() const { return !Entries.empty(); }
};

// Short names for the apps' identifiers, so that more of them fit into a report.
struct BundleIdentifierShortner {
    RECORD(BundleIdentifierShortner)
    struct Entry {
        RECORD(Entry)
        std::string ShortIdentifier, BundleIdentifier;
    };
    List<Entry> _entries;
    std::string Shorten(const std::string& app) const;  // the long one when there is none
    bool IsValid() const { return !_entries.empty(); }
};

// ---- analytics

// The variant of a picture that an A/B test chose for this installation.
struct FullABCustomization {
    RECORD(FullABCustomization)
    std::string Path, Key, Value;
    int ValueIndex = 0;
    bool IsMainAB = false;
};

// The place where a game was shown, like "promotionscreen.header", and the variants of its pictures.
struct Customizer {
    std::string FullPath;
    List<FullABCustomization> Customizations;

    Customizer() = default;
    Customizer(std::string path, const GameInfo& game,
               std::initializer_list<const char*> pictures);  // the main one last
    int GetABIndex() const;                                   // of the main picture; -1 when it has only one
};

struct OrvellaUtils {
    static double ABIdentifier();  // random, 0 to 1, the same until the town is uninstalled; it identifies nobody
};

constexpr auto kGameIcon = "game_icon", kGameBanner = "game_banner", kWideBanner = "horizontal_banner_icon";
