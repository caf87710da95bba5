#pragma once
#include "engine/draw/material.h"

// The settings of a material that rooms save, for each shader: all settings of the shader, unless
// content/data/RuntimeShaderUtilities.json lists fewer.
class RuntimeShaderUtilities : public Asset {
    ASSET(RuntimeShaderUtilities, Asset)
    struct ShaderData {
        RECORD(ShaderData)
        std::string ShaderName;
        std::vector<std::string> Propertys;
    };
    std::vector<ShaderData> ShaderDatas;

    static const std::vector<Shader::Property>& GetData(const Shader& shader);
};
