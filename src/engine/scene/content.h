#pragma once
#include <filesystem>
#include <map>
#include <nlohmann/json_fwd.hpp>

#include "engine/scene/asset.h"
#include "engine/scene/game_object.h"

// The town's content: scenes, templates and data assets as JSON. docs/content.md shows the format by example.
// Whatever is wrong in a file is reported with file, place and the nearest right name; the rest still loads.
struct Content {
    // The path of a content file like "scenes/Home.json"; empty when there is none. It may be among the sources, or
    // among the files that the build makes, such as pictures.
    static std::filesystem::path Find(const std::string& file);
    static List<std::string> NamesIn(const std::string& folder, std::string_view ending);  // names, without ending
    static std::map<std::string, std::string> Files(const std::string& folder, std::string_view ending);  // name → path
    static List<std::filesystem::path>& Roots();  // the content's folders; the first that has a file gives it
    static void AddRoot(std::filesystem::path folder) { Roots().insert(Roots().begin(), std::move(folder)); }
    static std::string
    Version();  // 8 bytes that change with each change of the program, or of a file that shapes objects

    // content/templates/NAME.json, as an object that never wakes up; copy it with Instantiate. Null when missing.
    static GameObject* Template(const std::string& name);
    static std::string TemplateName(const GameObject& object);  // "" if it isn't one

    // Builds an object, or a list of them, from JSON text: for tests and small things made in code.
    static GameObject* Build(std::string_view json, Transform* parent = nullptr);

    // Lets content write a record in a shorter form than with all its fields. The function returns false when json
    // isn't in that form:
    //     const Content::ShortForm curveForm(ReadCurve);  // bool ReadCurve(AnimationCurve& curve, const Json& json)
    struct ShortForm {
        using Reader = std::function<bool(void* record, const nlohmann::ordered_json& json)>;
        template <class T>
        explicit ShortForm(bool (*read)(T& record, const nlohmann::ordered_json& json))
            : ShortForm(TypeOf<T>(),
                        [read](void* record, auto& json) { return read(*static_cast<T*>(record), json); }) {}
        ShortForm(const Type& type, Reader reader);
    };
    // For short forms: reads json into a part of the record, as into a field. False when it doesn't fit.
    template <class T>
    static bool Read(T& value, const nlohmann::ordered_json& json) {
        return Read(&value, ValueTypeOf<T>(), json);
    }

    static bool Read(void* value, const ValueType& type, const nlohmann::ordered_json& json);
    static bool Read(Argument& argument, const nlohmann::ordered_json& json);  // a bool, a number or a text
    static void Report(const std::string& what);  // for short forms: logs what is wrong with the value
};

// Reads a content file in steps, so that a long file doesn't delay a frame.
class ContentReader {
  public:
    explicit ContentReader(std::string file, std::string defaultName = "");  // for objects without a name
    ~ContentReader();

    bool Parse(std::string_view text);  // may run on another thread
    int Count() const;                  // number of objects at the top level
    void BuildNext(Transform* parent, Scene* scene = nullptr);
    List<GameObject*> Finish();  // sets references between objects, then wakes all at once
    static void FinishCopy(const GameObject* original, GameObject* copy);  // sets references to objects above it
    static void ReadAsset(Object* asset, const std::string& file, std::string_view text);

  private:
    struct Builder;
    std::unique_ptr<Builder> builder;
};
