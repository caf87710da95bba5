#include "promotion/links.h"

#include "engine/scene/record_json.h"

DESCRIBE(InstallTrackEntry, SenderApp, Sender, Customizations);

void SimpleVarReplacer::AddEntry(const std::string& name, const std::string& value) {
    auto place = "{" + name + "}";
    for (auto& [known, old] : _replacementList)
        if (known == place) return void(old = value);
    _replacementList.emplace_back(place, value);
}

std::string SimpleVarReplacer::Replace(std::string text) const {
    constexpr size_t kMostLetters = 8000;  // values may hold many places for others
    for (auto& [place, value] : _replacementList)
        for (size_t at = 0; text.size() < kMostLetters && (at = text.find(place, at)) != text.npos; at += value.size())
            text.replace(at, place.size(), value);
    return text;
}

std::string Without(std::string text, char letter) {
    std::erase(text, letter);
    return text;
}

// ------------------------------------------------------------------------------------------------------------- base64

static constexpr std::string_view kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string InstallTrackEntry::Encode() const {
    std::string text;
    uint32_t bits = 0;
    int count = 0;
    for (unsigned char byte : ToJson(*this)) {
        bits = bits << 8 | byte, count += 8;
        for (; count >= 6; count -= 6) text += kLetters[bits >> (count - 6) & 63];
    }
    if (count) text += kLetters[bits << (6 - count) & 63];
    while (text.size() % 4) text += '=';
    return text;
}

std::optional<InstallTrackEntry> InstallTrackEntry::Decode(std::string text) {
    constexpr size_t kMostLetters = 8000;
    for (auto [code, letter] : {std::pair("%2B", '+'), {"%2F", '/'}, {"%3D", '='}})
        for (size_t at; text.size() < kMostLetters && (at = text.find(code)) != text.npos;)
            text.replace(at, 3, 1, letter);
    std::replace(text.begin(), text.end(), ' ', '+');  // as some stores read it
    while (text.ends_with('=')) text.pop_back();
    std::string json;
    uint32_t bits = 0;
    int count = 0;
    for (char letter : text) {
        auto value = kLetters.find(letter);
        if (value == kLetters.npos || json.size() > kMostLetters) return {};
        bits = bits << 6 | uint32_t(value), count += 6;
        if (count >= 8) json += char(bits >> (count -= 8) & 255);
    }
    InstallTrackEntry entry;
    if (!FromJson(json, entry) || entry.SenderApp.empty()) return {};
    return entry;
}
