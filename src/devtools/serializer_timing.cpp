#include <chrono>
#include <fstream>
#include <optional>

#include "core/script.h"
#include "engine/device/device.h"
#include "serialization/assets/runtime_asset_database.h"
#include "serialization/assets/runtime_atlas.h"
#include "serialization/runtime_prefab.h"

namespace {

// Measures how long saved things take to load. They come from a file of their own beside the town's saves, and so does
// the database of their assets.
class SerializeGameObjectTest : public KTBehaviour {
    COMPONENT(SerializeGameObjectTest, KTBehaviour)
    List<Ref<Asset>> Container;    // the assets that saved things may use; empty: all of the content
    Ref<GameObject> deleteButton;  // active while the file exists; may be null

    void Start() override {
        LogInfo(outputFile.string());
        assetDatabase.emplace(Folders::Data() / "data.bin", Folders::Data() / "data.lock");
        DatabaseLock lock(*assetDatabase);
        auto assets = ResourcesContainer::OfContent();
        auto isListed = [this](auto& entry) {
            return std::ranges::any_of(Container, [&](auto& asset) { return NoRefObject::Of(*asset) == entry.asset; });
        };
        if (!Container.empty()) std::erase_if(assets.entries, std::not_fn(isListed));
        assetDatabase->LoadContainerDatas(assets);
        Container.clear();
    }

    void Update() override {
        if (deleteButton) deleteButton->SetActive(std::filesystem::exists(outputFile));
    }

    // Saves nothing: it shows how much time the measuring itself takes.
    void Serialize() {
        MeasureTime([] {}, "Serialize ");
    }

    void Deserialize() {
        MeasureTime([this] { Load(); }, "Deserialize ");
    }

    void DeleteSaveFile() { std::filesystem::remove(outputFile); }

  private:
    using Clock = std::chrono::steady_clock;
    using Milliseconds = std::chrono::duration<double, std::milli>;

    template <class F>
    static Milliseconds MeasureTime(F&& action, const std::string& label) {
        auto start = Clock::now();
        action();
        Milliseconds time = Clock::now() - start;
        LogInfo(label + "  Elapsed miliseconds: " + std::to_string(time.count()));
        return time;
    }

    void Load() {
        DatabaseLock lock(*assetDatabase);
        std::ifstream file(outputFile, std::ios::binary);
        if (!file) {
            LogError("Nothing to load!");
            return;
        }
        auto start = Clock::now();
        List<char> bytes{std::istreambuf_iterator(file), {}};
        {
            AtlassBuilder atlas(1024, 1024);
            RuntimePrefab::DeserializeGameObjects({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()},
                                                  outputFile.filename().string(), *assetDatabase);
        }
        LogInfo("Deserialized in:" + std::to_string(Milliseconds(Clock::now() - start).count()));
    }

    std::filesystem::path outputFile = Folders::Data() / "prefab.bin";
    std::optional<RuntimeAssetDatabase> assetDatabase;
};
DESCRIBE(SerializeGameObjectTest, Container, deleteButton).NotSaved();
METHODS(SerializeGameObjectTest, Serialize, Deserialize, DeleteSaveFile);

}  // namespace
