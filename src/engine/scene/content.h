#pragma once
#include <filesystem>
#include <map>
#include <nlohmann/json_fwd.hpp>

#include "engine/scene/asset.h"
#include "engine/scene/game_object.h"

// The town's content: scenes, templates and data assets as JSON. docs/content.md shows the format by example.
// Whatever is wrong in a file is reported with file, place and the nearest right name; the rest still loads.
struct Content {
    // Where a file of the content lies ("scenes/Home.json"); an empty path when it doesn't exist. Files of the build
    // (art made into pictures) and of the source stand beside each other.
    static std::filesystem::path Find(const std::string& file);
    static std::vector<std::string> List(const std::string& folder, std::string_view ending);  // names without it
    static std::map<std::string, std::string> Files(const std::string& folder, std::string_view ending);  // their paths
    static std::vector<std::filesystem::path>& Roots();  // its folders; the first that has a file gives it
    static void AddRoot(std::filesystem::path folder) { Roots().insert(Roots().begin(), std::move(folder)); }
    static std::string Version();  // 8 bytes, which change with any file of it, and with the program

    // content/templates/NAME.json, as an object that never wakes up; copy it with Instantiate. Null when missing.
    static GameObject* Template(const std::string& name);
    static std::string TemplateName(const GameObject& object);  // "" unless it is what Template answers

    // Builds an object, or a list of them, from JSON text: for tests and small things made in code.
    static GameObject* Build(std::string_view json, Transform* parent = nullptr);

    // Lets a value be written in a shorter form than its fields: returns false when the form isn't its own.
    using ShortForm = bool (*)(void* value, const nlohmann::ordered_json& json);
    static void SetShortForm(const Type& record, ShortForm form);
    // For short forms: reads a part of the value as it would stand in a field. False when it can't be one.
    template <class T>
    static bool Read(T& value, const nlohmann::ordered_json& json) {
        return Read(&value, ValueTypeOf<T>(), json);
    }
    static bool Read(void* value, const ValueType& type, const nlohmann::ordered_json& json);
    static bool Read(Argument& argument, const nlohmann::ordered_json& json);  // a truth value, a number or a text
    static void Report(const std::string& what);  // that is wrong with the value
};

// Reads one file, step by step, so that a long one doesn't hold up the frame.
class ContentReader {
  public:
    explicit ContentReader(std::string file, std::string name = "");  // of its objects, unless they say another
    ~ContentReader();

    bool Parse(std::string_view text);  // may run on another thread
    int Count() const;                  // objects at the top
    void BuildNext(Transform* parent, Scene* scene = nullptr);
    std::vector<GameObject*> Finish();  // joins the references, then wakes the objects, all at once
    static void FinishCopy(const GameObject* original, GameObject* copy);  // of a template, when it is in its place
    static void ReadAsset(Object* asset, const std::string& file, std::string_view text);

  private:
    struct Work;
    std::unique_ptr<Work> work;
};
