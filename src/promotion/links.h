#pragma once
#include <optional>

#include "promotion/configuration.h"

// Fills the places of an address that stand in braces: {SENDER}. What nobody knows stays as it is.
class SimpleVarReplacer {
  public:
    void AddEntry(const std::string& name,
                  const std::string& value);  // the last value counts, at the first one's place
    // One after the other: a value may hold places of later ones.
    std::string Replace(std::string text) const;

  private:
    std::vector<std::pair<std::string, std::string>> _replacementList;
};

std::string Without(std::string text, char letter);

// What a link to a sibling app says of where it was shown. The store hands it on to the app when it is installed.
struct InstallTrackEntry {
    RECORD(InstallTrackEntry)
    std::string SenderApp, Sender;
    std::vector<FullABCustomization> Customizations;

    std::string Encode() const;
    static std::optional<InstallTrackEntry> Decode(std::string text);  // none when it is anything else
};

// The note by which an app that is new on this device knows that it was installed through this one. It lies where the
// family's apps see each other's files, for an hour.
struct InstallNotes {
    static void Add(const std::string& app, const InstallTrackEntry& entry);
    static std::optional<InstallTrackEntry> Use();  // the oldest one for this app, which is gone then
};
