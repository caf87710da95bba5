/*
 * Checks which shader properties RuntimeShaderUtilities::GetData names, once with a table in the
 * data folder of a content root and once without writing one. Mistakes in the table are reported
 * in the log and must not spoil the entries around them.
 */
#include "engine/scene/content.h"
#include "serialization/assets/runtime_shader_utilities.h"
#include "serialization/assets/shared_folder.h"

namespace {

using ShaderTable = SharedFolder;

TEST_F(ShaderTable, ListsWhatRoomsSaveOfMaterials) {
    Content::AddRoot(folder);
    std::filesystem::create_directory(folder / "data");
    std::ofstream(folder / "data/RuntimeShaderUtilities.json") << R"({"ShaderDatas": [
        {"ShaderName": "Hidden/AtlasShader", "Propertys": ["_MainTex"]},
        {"ShaderName": "Hidden/AtlasShader", "Propertys": ["_Color"]},
        {"ShaderName": "Sprites/Default", "Propertys": ["_Color", "_Colour"]}]})";
    // Joins the names without a gap, so one comparison shows both which properties are listed and
    // that there are no more.
    auto saved = [](const char* shader) {
        std::string names;
        for (auto& property : RuntimeShaderUtilities::GetData(*Shader::Find(shader))) names += property.name;
        return names;
    };
    LogCapture log;
    EXPECT_EQ(saved("Sprites/Default"), "_Color") << "a double entry before it changes nothing";
    EXPECT_EQ(saved("Hidden/AtlasShader"), "_MainTex");
    EXPECT_TRUE(log.Has("the shader Hidden/AtlasShader is listed twice")) << log.All();
    EXPECT_TRUE(log.Has("the shader Sprites/Default has no setting _Colour"));
}

TEST_F(ShaderTable, NamesNothingThatRoomsWouldLose) {
    auto shader = Shader::Find("Sprites/Default");
    // Without a table nothing is left out: as many properties are named as the shader has.
    EXPECT_EQ(RuntimeShaderUtilities::GetData(*shader).size(), shader->properties.size());
}

}  // namespace
