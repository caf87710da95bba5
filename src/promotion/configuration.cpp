/*
 * Reads options and groups out of the configuration records and picks this installation's variant
 * in A/B tests. ABIdentifier supplies one stored random number, and GetEntry maps it to a weighted
 * entry of a test. The lookups of switches, texts and pictures go through that choice, and
 * Customizer records it for analytics with the same number, so the reported variant is the one
 * shown.
 */
#include "promotion/configuration.h"

#include <cmath>
#include <random>
#include <set>

#include "engine/device/device.h"

DESCRIBE(BooleanDynamicProperty, Key, Value);
DESCRIBE(StringDynamicProperty, Key, Value);
template <>
DESCRIBE(ABTextureAssetDynamicProperty::Entry, Weight, Value);
template <>
DESCRIBE(ABTextureAssetDynamicProperty, Key, Offset, Values);
template <>
DESCRIBE(ABBooleanDynamicProperty::Entry, Weight, Value);
template <>
DESCRIBE(ABBooleanDynamicProperty, Key, Offset, Values);
// HaveDynamicProperties has no description of its own, so each record derived from it must list
// the inherited options.
#define OPTIONS BooleanOptions, AssetOptions, StringOptions, ABBooleanOptions, ABAssetOptions, ABStringOptions
DESCRIBE(GameInfo, BundleIdentifier, PublicName, OPTIONS);
DESCRIBE(GameInfoReference, GameInfoKey);
DESCRIBE(GamesGroup, GroupKey, Items, OPTIONS);
DESCRIBE(OrvellaConfiguration, PublicName, Groups, OPTIONS);
DESCRIBE(BundleIdentifierShortner::Entry, ShortIdentifier, BundleIdentifier);
DESCRIBE(BundleIdentifierShortner, _entries);
DESCRIBE(TranslationData::TranslationEntry, Key, Translation);
DESCRIBE(TranslationData, Entries);
DESCRIBE(FullABCustomization, Path, Key, Value, ValueIndex, IsMainAB);

// ---- options

template <class T>
static const T* Find(const List<T>& options, std::string_view key) {
    for (auto& option : options)
        if (option.Key == key) return &option;
    return nullptr;
}

// The value that an A/B test chooses for this installation, or null.
template <class T>
static auto* ChosenValue(const List<T>& options, std::string_view key) {
    auto* option = Find(options, key);
    int index = option ? option->GetEntry(OrvellaUtils::ABIdentifier()) : -1;
    // A test without values gives -1 and so counts as unset. The pointer leads into options and is
    // valid only as long as that list is unchanged.
    return index < 0 ? nullptr : &option->Values[index].Value;
}

// Null means that nothing is said, which differs from a switch set to false; IsTrue and
// IsTrueOrUnset part only in that case.
static const bool* FindSwitch(const HaveDynamicProperties& properties, std::string_view key) {
    if (auto* option = Find(properties.BooleanOptions, key)) return &option->Value;
    return ChosenValue(properties.ABBooleanOptions, key);
}

bool HaveDynamicProperties::IsTrue(std::string_view key) const {
    auto* value = FindSwitch(*this, key);
    return value && *value;
}

bool HaveDynamicProperties::IsTrueOrUnset(std::string_view key) const {
    auto* value = FindSwitch(*this, key);
    return !value || *value;
}

std::string HaveDynamicProperties::Text(std::string_view key) const {
    // A fixed text wins even when it is empty; the test isn't asked then.
    if (auto* option = Find(StringOptions, key)) return option->Value;
    auto* tried = ChosenValue(ABStringOptions, key);
    return tried ? *tried : "";
}

std::string HaveDynamicProperties::Picture(std::string_view key) const {
    if (auto* tried = ChosenValue(ABAssetOptions, key)) return *tried;
    auto* option = Find(AssetOptions, key);
    return option ? option->Value : "";
}

const ABTextureAssetDynamicProperty* HaveDynamicProperties::Pictures(std::string_view key) const {
    return Find(ABAssetOptions, key);
}

template <class T>
int ABDynamicProperty<T>::GetEntry(double percent) const {
    constexpr double kHashes = 4294967296;  // as many as 32 bits have
    // Dividing by the number of 32-bit values gives 0 to just below 1, so a test without its own
    // offset still has a fixed one that follows from its key.
    double offset = Offset < 0 ? uint32_t(Hash(Key)) / kHashes : Offset;
    double place = offset + percent, total = 0, sum = 0;
    // The sum wraps around: offset 0.75 and percent 0.5 give 1.25, hence 0.25.
    if (place > 1) place -= 1;
    for (auto& entry : Values) total += std::max(entry.Weight, 0);
    // With weights 1 and 3, place 0.25 gives threshold 1, which the first sum reaches: index 0.
    // Place 0.75 gives 3, which only the second sum, 4, reaches: index 1. Negative weights count
    // as 0 in both sums, which must agree.
    double threshold = std::ceil(place * total);
    for (size_t i = 0; i < Values.size(); ++i) {
        sum += std::max(Values[i].Weight, 0);
        if (threshold <= sum) return int(i);
    }
    return int(Values.size()) - 1;
}
template struct ABDynamicProperty<bool>;
template struct ABDynamicProperty<std::string>;

// ---- the records

// BundleIdentifier becomes a part of addresses and paths, so it may contain only harmless letters.
bool GameInfo::IsValid() const {
    // The parameter is unsigned because isalnum is undefined for negative char values. The first
    // letter must also be alphabetic, so "com.a_2" passes, while "../a" and "2a" fail.
    auto isPart = [](unsigned char letter) { return std::isalnum(letter) || letter == '.' || letter == '_'; };
    return !BundleIdentifier.empty() && std::isalpha(static_cast<unsigned char>(BundleIdentifier[0])) &&
           std::ranges::all_of(BundleIdentifier, isPart);
}

const GamesGroup* OrvellaConfiguration::Group(std::string_view key, std::string_view enabled) const {
    const GamesGroup* last = nullptr;
    for (auto& group : Groups) {
        if (group.GroupKey != key) continue;
        // A disabled group doesn't clear last, so an earlier enabled one of the same name still
        // counts. The result points into Groups.
        if (group.IsTrueOrUnset(enabled))
            last = &group;
        else
            LogInfo("Won t show " + group.GroupKey + " group because its disabled");
    }
    return last;
}

bool OrvellaConfiguration::HasMoreThan(const OrvellaConfiguration& older) const {
    std::set<std::string> olderGames;
    for (auto& group : older.Groups)
        for (auto& item : group.Items) olderGames.insert(item.GameInfoKey);
    // Only additions count: with a and b in older, a alone or both in other groups gives false,
    // while a and c gives true.
    auto isNew = [&](auto& item) { return !olderGames.contains(item.GameInfoKey); };
    return std::ranges::any_of(Groups, [&](auto& group) { return std::ranges::any_of(group.Items, isNew); });
}

void RequiredPropertiesList::AddUntyped(const std::string& key) {
    // The lambda keeps its own copy of key, since it runs long after this call. It asks only
    // whether the option exists, so a false switch or an empty text is enough.
    _requiredProperties.push_back({key, [=](auto& group) {
                                       return Has(group.StringOptions, key) || Has(group.BooleanOptions, key) ||
                                              Has(group.AssetOptions, key) || Has(group.ABStringOptions, key) ||
                                              Has(group.ABBooleanOptions, key) || Has(group.ABAssetOptions, key);
                                   }});
}

bool RequiredPropertiesList::HaveRequiredProperties(const GamesGroup& group, std::string& missing) const {
    missing.clear();
    // Requirements are tested in the order they were added, which decides the key reported;
    // without any, every group passes.
    for (auto& [key, isIn] : _requiredProperties) {
        if (isIn(group)) continue;
        missing = key;
        return false;
    }
    return true;
}

std::string BundleIdentifierShortner::Shorten(const std::string& app) const {
    for (auto& entry : _entries)
        if (entry.BundleIdentifier == app) return entry.ShortIdentifier;
    return app;
}

// ---- analytics

Customizer::Customizer(std::string path, const GameInfo& game, std::initializer_list<const char*> keys)
    : FullPath(std::move(path)) {
    for (auto* key : keys) {
        // A picture with fewer than two variants has nothing to compare and is left out. If that
        // is the main one, GetABIndex finds no entry and returns -1.
        if (auto* pictures = game.Pictures(key); pictures && pictures->Values.size() > 1)
            Customizations.push_back({FullPath, key, game.Picture(key),
                                      pictures->GetEntry(OrvellaUtils::ABIdentifier()), key == *(keys.end() - 1)});
    }
}

int Customizer::GetABIndex() const {
    for (auto& choice : Customizations)
        if (choice.IsMainAB && choice.Path == FullPath) return choice.ValueIndex;
    return -1;
}

double OrvellaUtils::ABIdentifier() {
    constexpr auto kStored = "OrvellaABIdentifier";
    constexpr int kMost = 2147483647;
    // Drawn once and then kept, because a new number would move this installation to other
    // variants. The remainder stays below kMost, so it fits an int and the result stays below 1.
    if (!Preferences::Has(kStored)) Preferences::Set(kStored, int(std::random_device()() % kMost));
    return double(Preferences::GetInt(kStored)) / kMost;
}
