#pragma once
#include "engine/draw/material.h"

// The settings of a material that rooms save, for each shader: all settings of the shader, unless
// content/data/RuntimeShaderUtilities.json lists fewer.
class RuntimeShaderUtilities : public Asset {
    ASSET(RuntimeShaderUtilities, Asset)
    struct ShaderData {
        RECORD(ShaderData)
        std::string ShaderName;
        List<std::string> Propertys;
    };
    List<ShaderData> ShaderDatas;

    static const List<Shader::Property>& GetData(const Shader& shader);
};
