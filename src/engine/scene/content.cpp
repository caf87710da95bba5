/*
 * Finds content files below an ordered list of root folders and builds objects from their JSON.
 * Where two roots have the same file, the earlier root wins, both in Find and in Files. Template
 * builds each template on first demand below a holder object, and later requests find it through
 * that holder. Building follows fixed steps: Parse, then BuildNext for the top-level objects, then
 * Finish, which connects and wakes them.
 */
#include "engine/scene/content.h"

#include <dirent.h>
#include <sys/stat.h>
#include <unistd.h>

#include <unordered_map>

#include "engine/files/files.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

namespace fs = std::filesystem;

List<fs::path>& Content::Roots() {
    static List<fs::path> roots = [] {
        List<fs::path> folders;
        if (auto* folder = std::getenv("TOWN_CONTENT")) folders.emplace_back(folder);
        std::error_code error;
        // If the link can't be read, the path is empty and equal to its own parent, so the loop
        // below skips it and the search starts at the current folder.
        auto program = fs::read_symlink("/proc/self/exe", error).parent_path();
        for (auto& start : {program, fs::current_path(error)}) {
            // For a program in /a/build/bin this tries /a/build/bin/content, /a/build/content and
            // /a/content. The first hit ends the whole search, so the current folder counts only
            // when nothing lies above the program.
            for (auto folder = start; folder != folder.parent_path(); folder = folder.parent_path()) {
                if (!fs::is_directory(folder / "content", error)) continue;
                folders.push_back(folder / "content");
                return folders;
            }
        }
        return folders;
    }();
    return roots;
}

fs::path Content::Find(const std::string& file) {
    for (auto& root : Roots()) {
        auto path = root.native() + "/" + file;
        if (access(path.c_str(), F_OK) == 0) return path;
    }
    return {};
}

// Calls visit(path) for all files in the folder and in the folders below it. Each start lists thousands of files, and
// the iterators of the standard library take several times as long.
template <class F>
static void EachFileBelow(const std::string& folder, F&& visit) {
    // A missing folder gives null, and then there are no entries. So a root needn't have every
    // folder that is asked for.
    std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.c_str()), closedir);
    while (auto* entry = entries ? readdir(entries.get()) : nullptr) {
        std::string_view name = entry->d_name;
        if (name == "." || name == "..") continue;
        auto path = folder + "/" + entry->d_name;
        // The entry usually tells its kind, which saves a file system query per file. Some file
        // systems answer DT_UNKNOWN, and only then is the path looked up.
        bool isFolder = entry->d_type == DT_UNKNOWN ? fs::is_directory(path) : entry->d_type == DT_DIR;
        if (isFolder)
            EachFileBelow(path, visit);
        else
            visit(path);
    }
}

std::map<std::string, std::string> Content::Files(const std::string& folder, std::string_view ending) {
    std::map<std::string, std::string> files;
    for (auto& root : Roots()) {
        auto start = root.native() + "/" + folder;
        size_t above = start.size() + 1;
        EachFileBelow(start, [&](const std::string& path) {
            // With start "/c/templates" and ending ".json", "/c/templates/kitchen/Pan.json" gets
            // the name "kitchen/Pan": 29 characters less 13 and 5 leave 11. emplace keeps an
            // existing name, which is how the earlier root wins.
            if (path.ends_with(ending)) files.emplace(path.substr(above, path.size() - above - ending.size()), path);
        });
    }
    return files;
}

List<std::string> Content::NamesIn(const std::string& folder, std::string_view ending) {
    List<std::string> names;
    for (auto& [name, file] : Files(folder, ending)) names.push_back(name);
    return names;
}

// The program counts too, because it contains default values.
std::string Content::Version() {
    std::error_code error;
    auto sum = uint64_t(fs::last_write_time("/proc/self/exe", error).time_since_epoch().count());
    auto add = [&](const std::string& file) {
        struct stat status {};
        stat(file.c_str(), &status);
        auto time = uint64_t(status.st_mtim.tv_sec) * 1'000'000'000 + uint64_t(status.st_mtim.tv_nsec);
        // A sum doesn't depend on the order in which folders list their files. The factor is made
        // odd so that it is never 0, and a file's path counts whatever its time is.
        sum += uint64_t(std::hash<std::string>()(file)) * (time | 1);
    };
    for (auto& root : Roots()) {
        add(root / "words.json");
        for (auto* folder : {"scenes", "templates", "data"}) EachFileBelow(root / folder, add);
    }
    // Raw bytes, not text: there may be zeros among them, so the length is given.
    return {reinterpret_cast<const char*>(&sum), sizeof(sum)};
}

// Each template stands below an object of its own, its holder. The holder's tag tells the template's name, because
// copies get the template's own tag.
static std::unordered_map<std::string, Ref<GameObject>> templateHolders;  // by the template's name
static const AtReset forgetHolders([] { templateHolders.clear(); });
static constexpr std::string_view kHolderMark = "template:";

GameObject* Content::Template(const std::string& name) {
    if (GameObject* holder = templateHolders[name]) {
        if (holder->transform->ChildCount()) return holder->transform->Child(0)->gameObject;
        LogError("template " + name + " is made of itself");
        return nullptr;
    }
    std::string file = "templates/" + name + ".json";
    auto path = Find(file);
    if (path.empty()) return nullptr;
    ContentReader reader(file, fs::path(name).filename());
    // Parsed before the holder exists, so an unreadable file leaves none behind and the next
    // request tries again.
    if (!reader.Parse(ReadFile(path)) || !reader.Count()) return nullptr;
    auto* holder = GameObject::CreateAsleep(name);
    holder->tag = std::string(kHolderMark) + name;
    holder->MoveToScene(Scene::Templates());
    // Registered before building: if the template contains itself, even through another template,
    // the inner request finds a holder without a child and stops, instead of recursing forever.
    templateHolders[name] = holder;
    reader.BuildNext(holder->transform);
    auto built = reader.Finish();
    if (built.empty()) return nullptr;
    Origin::MarkTemplate(built[0], name);
    return built[0];
}

// The name comes from the direct parent, so "template:kitchen/Pan" gives "kitchen/Pan" for the
// template's top object, while a part whose parent isn't a holder gives "".
std::string Content::TemplateName(const GameObject& object) {
    auto holder = object.IsTemplate() ? object.transform->Parent() : nullptr;
    if (!holder || !holder->gameObject->tag.starts_with(kHolderMark)) return "";
    return holder->gameObject->tag.substr(kHolderMark.size());
}

// Builds all top-level objects before Finish, so that they can refer to each other, but returns
// just the first.
GameObject* Content::Build(std::string_view json, Transform* parent) {
    ContentReader reader("(built)");
    if (!reader.Parse(json)) return nullptr;
    for (int i = 0; i < reader.Count(); ++i) reader.BuildNext(parent);
    auto built = reader.Finish();
    return built.empty() ? nullptr : built[0];
}
