#pragma once
#include <optional>

#include "promotion/configuration.h"

// Replaces names in braces in an address, like {SENDER}, by their values. Unknown names stay as they are.
class SimpleVarReplacer {
  public:
    void AddEntry(const std::string& name,
                  const std::string& value);  // a new value for a known name keeps the name's place in the order
    // Replaces them in the order of AddEntry, so that a value may contain names that were added later.
    std::string Replace(std::string text) const;

  private:
    List<std::pair<std::string, std::string>> _replacementList;
};

std::string RemoveLetter(std::string text, char letter);

// Tells a sibling app where the link to it was tapped. The store passes it to the app when it is installed.
struct InstallTrackEntry {
    RECORD(InstallTrackEntry)
    std::string SenderApp, Sender;
    List<FullABCustomization> Customizations;

    std::string Encode() const;
    static std::optional<InstallTrackEntry> Decode(std::string text);  // none when text is something else
};

// Notes for sibling apps: a new app on this device reads that it was installed through this one. The notes lie in a
// file that all sibling apps share. They count for an hour.
struct InstallNotes {
    static void Add(const std::string& app, const InstallTrackEntry& entry);
    static std::optional<InstallTrackEntry> TakeOldest();  // takes out the oldest note for this app
};
