#pragma once
#include "engine/draw/material.h"

// Which settings rooms save of a material, by its shader: all that the shader has, unless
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
