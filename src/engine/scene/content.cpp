#include "engine/scene/content.h"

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
        auto program = fs::read_symlink("/proc/self/exe", error).parent_path();
        for (auto& start : {program, fs::current_path(error)}) {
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
    std::error_code error;
    for (auto& root : Roots())
        if (fs::exists(root / file, error)) return root / file;
    return {};
}

std::map<std::string, std::string> Content::Files(const std::string& folder, std::string_view ending) {
    std::map<std::string, std::string> files;
    std::error_code error;
    for (auto& root : Roots()) {
        size_t above = (root / folder / "").native().size();
        for (auto& entry : fs::recursive_directory_iterator(root / folder, error)) {
            const auto& path = entry.path().native();
            if (path.ends_with(ending)) files.emplace(path.substr(above, path.size() - above - ending.size()), path);
        }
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
    auto add = [&](const fs::path& file) {
        auto time = uint64_t(fs::last_write_time(file, error).time_since_epoch().count());
        sum += uint64_t(std::hash<std::string>()(file)) * (time | 1);
    };
    for (auto& root : Roots()) {
        add(root / "words.json");
        for (auto* folder : {"scenes", "templates", "data"})
            for (auto& file : fs::recursive_directory_iterator(root / folder, error)) add(file.path());
    }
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
    if (!reader.Parse(ReadFile(path)) || !reader.Count()) return nullptr;
    auto* holder = GameObject::CreateAsleep(name);
    holder->tag = std::string(kHolderMark) + name;
    holder->MoveToScene(Scene::Templates());
    templateHolders[name] = holder;
    reader.BuildNext(holder->transform);
    auto built = reader.Finish();
    if (built.empty()) return nullptr;
    Origin::MarkTemplate(built[0], name);
    return built[0];
}

std::string Content::TemplateName(const GameObject& object) {
    auto holder = object.IsTemplate() ? object.transform->Parent() : nullptr;
    if (!holder || !holder->gameObject->tag.starts_with(kHolderMark)) return "";
    return holder->gameObject->tag.substr(kHolderMark.size());
}

GameObject* Content::Build(std::string_view json, Transform* parent) {
    ContentReader reader("(built)");
    if (!reader.Parse(json)) return nullptr;
    for (int i = 0; i < reader.Count(); ++i) reader.BuildNext(parent);
    auto built = reader.Finish();
    return built.empty() ? nullptr : built[0];
}
