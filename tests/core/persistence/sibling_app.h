#pragma once
#include "saved_town.h"
#include "sibling.h"

// The app of this name, not yet opened. Apps with the same folder share their saves.
struct SiblingApp : Sibling {
    SiblingApp(const std::filesystem::path& folder, const std::string& name) : Sibling(folder / name) {
        Run([] {
            SavedTown::UseContent(Folder());
            Folders::SetBase(Folder().parent_path() / "files");
        });
    }
};
