/*
 * Keeps the run-time descriptions of classes and finds them by present or former name. While
 * static variables are initialized, each Description registers its Type, lets the list function
 * add the fields, and then gives each field its key for saved rooms. The options chained behind it
 * change the finished Type, so they can rely on its fields. Lookups in a Type walk the chain of
 * base pointers. The Types and registries live until the program ends, because others keep their
 * addresses.
 */
#include "engine/object/type.h"

#include <algorithm>
#include <map>

USUAL_VALUES_()

namespace {
using Names = std::map<std::string, const Type*, std::less<>>;
// Made on first use, because Descriptions in other source files may register before the static
// variables of this one are initialized.
Names& Registry() {
    static auto* registry = new Names;
    return *registry;
}
Names& OldNames() {
    static auto* names = new Names;
    return *names;
}
}  // namespace

bool ValueType::IsKnown(const void* value) const {
    if (kind != Kind::Enum || !enumValues || hasOtherValues) return true;
    // Compares only the first size bytes of the 64-bit number. On a little-endian machine these
    // are its low bytes, so an enumeration of one byte matches, too.
    return std::ranges::any_of(enumValues(), [&](auto& named) { return !std::memcmp(&named.second, value, size); });
}

bool Type::Is(const Type& ancestor) const {
    // Comparing addresses is enough as long as each class has a single Type.
    for (const Type* type = this; type; type = type->base)
        if (type == &ancestor) return true;
    return false;
}

const Field* Type::FindField(std::string_view wanted) const {
    for (const Type* type = this; type; type = type->base) {
        for (auto& field : type->fields)
            if (field.name == wanted) return &field;
    }
    return nullptr;
}

const Method* Type::FindMethod(std::string_view wanted) const {
    for (const Type* type = this; type; type = type->base) {
        for (auto& method : type->methods)
            if (method.name == wanted) return &method;
    }
    return nullptr;
}

std::set<std::string, std::less<>>& Type::NamesWithoutEffect() {
    static std::set<std::string, std::less<>> names;
    return names;
}

bool Type::Ignores(std::string_view setting) const {
    return std::ranges::count(ignoredSettings, setting) || (base && base->Ignores(setting));
}

void Type::EachField(const std::function<void(const Field&)>& visit) const {
    if (base) base->EachField(visit);
    for (auto& field : fields) visit(field);
}

const Type* Type::Find(std::string_view name) {
    // Present names come first, so a class that now bears another's old name is the one found.
    for (auto* names : {&Registry(), &OldNames()})
        if (auto entry = names->find(name); entry != names->end()) return entry->second;
    return nullptr;
}

std::vector<const Type*> Type::All() {
    std::vector<const Type*> all;
    // Sorted by name, as the map is. Of two classes with the same name only the first registered
    // is here; the other hangs on its namesake.
    for (auto& [name, type] : Registry()) all.push_back(type);
    return all;
}

std::vector<std::string> Type::Names() {
    std::vector<std::string> names;
    for (auto& [name, type] : Registry()) names.push_back(name);
    return names;
}

std::string DidYouMean(std::string_view wrong, const std::vector<std::string>& names) {
    constexpr size_t kLongest = 200;
    if (wrong.size() > kLongest) return "";  // it is no name, and comparing it would take long
    std::string best;
    // Only a smaller distance counts: a name of 3 letters allows 1 edit, one of 4 letters allows
    // 2.
    size_t bestDistance = wrong.size() / 2 + 1;  // with more differences it is another name
    for (auto& candidate : names) {
        if (candidate == wrong) continue;  // the name exists, but it is wrong at this place
        if (candidate.ends_with("/" + std::string(wrong))) return "; did you mean " + candidate + "?";  // path missing
        // The edit distance, with one row instead of a table. After round j, row[i] is the number
        // of edits between the first i letters of wrong and the first j of the candidate. "Cop"
        // and "cup" differ by 1, since case doesn't count, and 1 is below the limit of 2, so "cup"
        // is suggested.
        std::vector<size_t> row(wrong.size() + 1);
        for (size_t i = 0; i < row.size(); ++i) row[i] = i;
        for (size_t j = 1; j <= candidate.size(); ++j) {
            size_t diagonal = row[0];
            row[0] = j;
            for (size_t i = 1; i <= wrong.size(); ++i) {
                size_t change = diagonal + (std::tolower(wrong[i - 1]) != std::tolower(candidate[j - 1]));
                // Saves the value of the round before, which the next column needs as its
                // diagonal, before it is overwritten.
                diagonal = row[i];
                row[i] = std::min({row[i] + 1, row[i - 1] + 1, change});
            }
        }
        if (row.back() < bestDistance) {
            best = candidate;
            bestDistance = row.back();
        }
    }
    return best.empty() ? "" : "; did you mean " + best + "?";
}

// How many bytes belong to a UTF-8 letter after its first one.
static int BytesAfter(uint8_t firstByte) {
    if (firstByte >= 0xF0) return 3;
    if (firstByte >= 0xE0) return 2;
    return firstByte >= 0xC0 ? 1 : 0;
}

int32_t Hash(std::string_view text) {
    // Unsigned, because the hash is meant to wrap around, and overflow of a signed number is
    // undefined. "A" gives 23 * 31 + 65 = 778.
    uint32_t hash = 23;
    for (size_t i = 0; i < text.size();) {
        auto firstByte = uint8_t(text[i++]);
        int more = BytesAfter(firstByte);
        // Strips the length bits from the first byte. For "é", the bytes C3 A9, one byte follows:
        // C3 & 1F = 3, and 3 << 6 | 29 gives E9.
        uint32_t letter = more ? firstByte & (0x3F >> more) : firstByte;
        // Also stops at the end of the text, so a letter that is cut off doesn't read past it.
        for (; more && i < text.size(); --more) letter = letter << 6 | (uint8_t(text[i++]) & 0x3F);
        if (letter > 0xFFFF) {  // two units in UTF-16
            // U+1F600 leaves F600, which gives the units D83D and DE00. The first is hashed here,
            // the second below like any other letter.
            letter -= 0x10000;
            hash = hash * 31 + (0xD800 + (letter >> 10));
            letter = 0xDC00 + (letter & 0x3FF);
        }
        hash = hash * 31 + letter;
    }
    return int32_t(hash);
}

Description::Description(const Type& described, void (*list)(Type&), const char* file, int line)
    : type(detail::Changeable(described)) {
    std::string_view path = file;
    auto place = [&](const char* folder) { return path.rfind(folder) + 1; };  // 0 when the path doesn't contain it
    type.source = std::string(path.substr(std::max(place("/src/"), place("/tests/")))) + ":" + std::to_string(line);
    // emplace keeps an earlier class of the same name, so the name goes on leading to that one.
    auto [entry, isNew] = Registry().emplace(type.name, &type);
    if (!isNew) {
        const Type& earlier = *entry->second;
        LogError("two classes are called " + type.name + ": " + earlier.source + " and " + type.source);
        detail::Changeable(earlier).namesake = &type;
    }
    list(type);
    for (auto& field : type.fields) {
        if (field.name.ends_with('_')) field.name.pop_back();  // "speed_", behind an accessor, is called "speed"
        // Must follow the removal of the underscore, as the key is made from the final name.
        // Renaming a field or changing its type changes the key, and rooms saved before no longer
        // match unless Key() sets the old one.
        field.key = Hash(field.name + field.value->keyName);
        if (field.value->kind == Kind::Opaque) field.saved = false;
    }
}

// Looks only at the class's own fields, by their final names without a trailing underscore. For an
// unknown name it logs an error and returns a shared dummy, so the option that called it can write
// to it harmlessly.
Field& Description::FieldNamed(const char* name) {
    for (auto& field : type.fields)
        if (field.name == name) return field;
    LogError("the description of " + type.name + " marks a field that it doesn't list: " + name);
    static Field none;
    return none;
}

Description& Description::Order(int order) {
    type.order = order;
    return *this;
}
Description& Description::Formerly(const char* name) {
    type.oldNames.push_back(name);
    // If two classes claim the same old name, the one that registers first keeps it.
    OldNames().emplace(name, &type);
    return *this;
}
Description& Description::Ignores(std::initializer_list<const char*> names) {
    type.ignoredSettings.assign(names.begin(), names.end());
    return *this;
}

Description& Description::NotSaved() {
    type.saved = false;
    return *this;
}
Description& Description::NotInContent(const char* why) {
    type.whyNotInContent = why;
    return *this;
}
Description& Description::ContentWins() {
    type.contentWins = true;
    return *this;
}
Description& Description::KeepPlayed(void (*keep)(void* played, const void* edited)) {
    type.keepPlayed = keep;
    return *this;
}
Description& Description::Key(const char* name, int32_t key) {
    FieldNamed(name).key = key;
    return *this;
}
// Computes the keys of all the fields anew, so a Key() for a single field has to come after it in
// the chain. The fields' own names stay as they are.
Description& Description::SavedPrefix(std::string_view prefix) {
    for (auto& field : type.fields) {
        std::string name = field.name;
        name[0] = char(std::toupper(name[0]));
        field.key = Hash(std::string(prefix) + name + field.value->keyName);
    }
    return *this;
}
Description& Description::ContentOnly(std::initializer_list<const char*> names) {
    for (auto* name : names) FieldNamed(name).saved = false;
    return *this;
}
Description& Description::Private(std::initializer_list<const char*> names) {
    for (auto* name : names) FieldNamed(name).isPrivate = true;
    return *this;
}

void Type::AddField(const char* name, size_t offset, const ValueType& value) {
    fields.push_back({name, offset, &value});
}
void Type::AddMethod(const char* name, void (*call)(Object* self, const Argument& argument)) {
    methods.push_back({name, call});
}

// "(anonymous namespace)::KTCar" becomes "KTCar", while "KTSocket::Setting" keeps its outer class.
// ShortName would leave only "Setting".
std::string detail::LongName(std::string_view name) {
    size_t anonymous = name.find(")::");
    return std::string(anonymous == name.npos ? name : name.substr(anonymous + 3));
}
std::string detail::ShortName(std::string_view name) {
    size_t colon = name.rfind(':');
    return std::string(colon == name.npos ? name : name.substr(colon + 1));
}

const ValueType& detail::NewValueType(const ValueOps& ops, std::string_view name, const Type* type,
                                      const ValueType* element) {
    auto& made = *new ValueType{ops, ShortName(name), type, element};
    // A list of elements with the key name "Color" gets "Color[]". An Enum takes the name of its
    // integer type, and a list of Enums takes that same name without the brackets. These names go
    // into the hashes of saved fields, so changing them would change the keys.
    if (element) made.keyName = element->keyName + (ops.kind == Kind::List && element->kind != Kind::Enum ? "[]" : "");
    return made;
}

const Type& detail::NewType(std::string_view fullName, size_t size, const Type* base, unsigned hooks,
                            Object* (*make)()) {
    // Still without fields and methods: the Description and the METHODS macros add those later.
    auto& type = *new Type;
    type.name = LongName(fullName);
    type.size = size;
    type.base = base;
    type.hooks = hooks;
    type.make = make;
    return type;
}
