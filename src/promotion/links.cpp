/*
 * Passes notes between apps through a JSON file in a shared folder, fills named places in texts,
 * and packs an entry into base64 text and back. Add appends a note for a target app, and
 * TakeOldest later removes the first one meant for the app that is running. Both read the whole
 * file, change the list in memory and write it back.
 */
#include "promotion/links.h"

#include <cstring>

#include "core/basics/binary_date.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/files/files.h"
#include "engine/scene/record_json.h"

DESCRIBE(InstallTrackEntry, SenderApp, Sender, Customizations);

// ---- notes

namespace {

struct OrvellaData {
    RECORD(OrvellaData)
    struct InstallTrackEntry {
        RECORD(InstallTrackEntry)
        std::string SenderApplication, TargetApplication, Sender;
        List<FullABCustomization> Customizations;
        int64_t _generateTime = 0;
    };
    List<InstallTrackEntry> Entries;  // the oldest first

    static std::filesystem::path File() { return Folders::Shared() / "Orvellation.json"; }
    // Empty text gives an empty list without an error in the log.
    static OrvellaData Read() {
        OrvellaData data;
        auto text = ReadFile(File());
        if (!text.empty() && !FromJson(text, data)) LogError("can't read " + File().string());
        return data;
    }

    void Write() const { ReplaceFile(File(), ToJson(*this)); }
};
DESCRIBE(OrvellaData::InstallTrackEntry, SenderApplication, TargetApplication, Sender, Customizations, _generateTime);
DESCRIBE(OrvellaData, Entries);

}  // namespace

void InstallNotes::Add(const std::string& app, const InstallTrackEntry& entry) {
    auto data = OrvellaData::Read();
    // Appending keeps the oldest entry first, which TakeOldest relies on when it takes the first
    // match.
    data.Entries.push_back({entry.SenderApp, app, entry.Sender, entry.Customizations, BinaryDate::Now()});
    data.Write();
}

std::optional<InstallTrackEntry> InstallNotes::TakeOldest() {
    constexpr int64_t kHour = 3600 * BinaryDate::kSecond;
    auto data = OrvellaData::Read();
    auto now = BinaryDate::LocalTicks(BinaryDate::Now());
    // Entries of all apps expire, not just those for this one: a note from 12:00 still counts at
    // 13:00 and is dropped after that.
    auto isOutdated = [=](auto& entry) { return BinaryDate::LocalTicks(entry._generateTime) + kHour < now; };
    bool hadOutdated = std::erase_if(data.Entries, isOutdated) > 0;
    auto entry = std::ranges::find(data.Entries, Apps::thisApp, &OrvellaData::InstallTrackEntry::TargetApplication);
    std::optional<InstallTrackEntry> note;
    if (entry != data.Entries.end()) {
        // The fields are copied before the erase, which invalidates the iterator.
        note = {entry->SenderApplication, entry->Sender, entry->Customizations};
        data.Entries.erase(entry);
    }
    if (hadOutdated || note) data.Write();
    return note;
}

// ---- links

void SimpleVarReplacer::AddEntry(const std::string& name, const std::string& value) {
    auto place = "{" + name + "}";
    for (auto& [presentPlace, presentValue] : _replacementList) {
        // A known name gets its new value but keeps its position, because Replace works through
        // the list in order.
        if (presentPlace == place) {
            presentValue = value;
            return;
        }
    }
    _replacementList.emplace_back(place, value);
}

std::string SimpleVarReplacer::Replace(std::string text) const {
    constexpr size_t kLongest = 8000;  // values may contain names again, and grow for ever
    for (auto& [place, value] : _replacementList) {
        size_t begin = text.find(place);
        while (begin != text.npos && text.size() < kLongest) {
            text.replace(begin, place.size(), value);
            // The search goes on behind the inserted value, so a value that contains its own name
            // isn't expanded again. Names added later still are: with a = "x{b}" and then b = "1",
            // "{a}" becomes "x1", but with b added first it stays "x{b}".
            begin = text.find(place, begin + value.size());
        }
    }
    return text;
}

std::string RemoveLetter(std::string text, char letter) {
    std::erase(text, letter);
    return text;
}

// ---- base64

static constexpr size_t kLongestText = 8000;  // letters of a link or a note
static constexpr std::string_view kLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

static std::string ToBase64(const std::string& bytes) {
    std::string text;
    uint32_t bits = 0;
    int count = 0;
    for (unsigned char byte : bytes) {
        bits = bits << 8 | byte;
        count += 8;
        // Bits that don't fill a letter wait for the next byte; the mask hides those already used.
        // "M" is 77: its upper six bits give 19, "T", and two bits remain.
        for (; count >= 6; count -= 6) text += kLetters[bits >> (count - 6) & 63];
    }
    // The remaining bits are filled up with zeros on the right. For "M" the bits 01 become 010000,
    // which is 16, "Q", and padding makes it "TQ==".
    if (count) text += kLetters[bits << (6 - count) & 63];
    while (text.size() % 4) text += '=';
    return text;
}

static std::string FromBase64(std::string_view text) {  // "" when it has other letters, or is too long
    std::string bytes;
    uint32_t bits = 0;
    int count = 0;
    for (char letter : text) {
        auto value = kLetters.find(letter);
        // '=' isn't among the letters either, so Decode has to strip the padding first.
        if (value == kLetters.npos || bytes.size() > kLongestText) return "";
        bits = bits << 6 | uint32_t(value);
        count += 6;
        // A byte is complete once eight bits have gathered; bits left over at the end are dropped.
        // "TQ" brings twelve bits: eight make "M" and four are ignored.
        if (count < 8) continue;
        count -= 8;
        bytes += char(bits >> count & 255);
    }
    return bytes;
}

std::string InstallTrackEntry::Encode() const { return ToBase64(ToJson(*this)); }

std::optional<InstallTrackEntry> InstallTrackEntry::Decode(std::string text) {
    for (auto [code, letter] : {std::pair("%2B", '+'), {"%2F", '/'}, {"%3D", '='}}) {
        // Undoes the URL escapes of the three base64 characters that aren't letters or digits.
        // Each replacement shortens the text by two, so the loop ends.
        for (size_t begin; text.size() < kLongestText && (begin = text.find(code)) != text.npos;)
            text.replace(begin, std::strlen(code), 1, letter);
    }
    std::replace(text.begin(), text.end(), ' ', '+');  // some stores turn + into a space
    while (text.ends_with('=')) text.pop_back();
    InstallTrackEntry entry;
    // An entry without a SenderApp counts as no entry, even when its JSON can be read.
    if (!FromJson(FromBase64(text), entry) || entry.SenderApp.empty()) return {};
    return entry;
}
