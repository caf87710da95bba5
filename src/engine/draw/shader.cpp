#include "engine/draw/gl.h"
#include "engine/draw/material.h"

DESCRIBE(Shader);

namespace {

// Colours travel multiplied by their alpha.
const char* const kCorners = R"(#version 300 es
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 corner;
layout(location = 2) in vec4 shade;
uniform vec4 clipX, clipY, texturePlace, _Color;
out vec2 uv;
out vec4 tint;
void main() {
    vec4 place = vec4(position, 1);
    gl_Position = vec4(dot(clipX, place), dot(clipY, place), 0, 1);
    uv = corner * texturePlace.zw + texturePlace.xy;
    vec4 color = shade * _Color;
    tint = vec4(color.rgb * color.a, color.a);
}
)";

// Shrunk pictures are taken a little sharper than their size asks for.
const char* const kPixels = R"(#version 300 es
precision highp float;
uniform sampler2D _MainTex;
in vec2 uv;
in vec4 tint;
out vec4 color;
vec4 Picture() { return texture(_MainTex, uv, -0.3); }
)";

constexpr auto Texture = ShaderPropertyKind::Texture;
constexpr auto Tint = ShaderPropertyKind::Color;

Ref<Shader> MakeShader(const char* name, const char* source, bool blends = true,
                       std::vector<Shader::Property> more = {}) {
    auto shader = Make<Shader>();
    shader->name = name, shader->source = source, shader->blends = blends;
    shader->properties = {{"_MainTex", Texture, {}}, {"_Color", Tint, {1, 1, 1, 1}}};
    shader->properties.insert(shader->properties.end(), more.begin(), more.end());
    return shader;
}

const std::vector<Ref<Shader>>& All() {
    static auto& all = *new std::vector<Ref<Shader>>{
        MakeShader("Sprites/Default", "void main() { color = Picture() * tint; }"),
        // Puts a picture into another one as it is.
        MakeShader("Hidden/AtlasShader", "void main() { color = texture(_MainTex, uv); }", false),
    };
    return all;
}

Ref<Object> LoadShader(const Type&, const std::string& name) {
    auto shader = Shader::Find(name);
    if (!shader) LogErrorOnce("there is no shader " + name);
    return shader;
}
const AssetLoader shaders(TypeOf<Shader>(), LoadShader);

unsigned Compile(unsigned kind, std::initializer_list<const char*> source) {
    unsigned shader = glCreateShader(kind);
    glShaderSource(shader, int(source.size()), source.begin(), nullptr);
    glCompileShader(shader);
    return shader;
}

}  // namespace

Ref<Shader> Shader::Find(const std::string& name) {
    for (auto& shader : All())
        if (shader->name == name) return shader;
    return nullptr;
}

const Shader::Property* Shader::FindProperty(ShaderId id) const {
    for (auto& property : properties)
        if (property.id == id.id) return &property;
    return nullptr;
}

bool Shader::Use() {
    if (program) return glUseProgram(program), clipX >= 0;
    program = glCreateProgram();
    glAttachShader(program, Compile(GL_VERTEX_SHADER, {kCorners}));
    glAttachShader(program, Compile(GL_FRAGMENT_SHADER, {kPixels, source}));
    glLinkProgram(program);
    int linked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (!linked) {
        char why[1000] = "";
        glGetProgramInfoLog(program, sizeof why, nullptr, why);
        LogError("the shader " + name + " can't be used: " + why);
        return false;
    }
    clipX = glGetUniformLocation(program, "clipX"), clipY = glGetUniformLocation(program, "clipY");
    texturePlace = glGetUniformLocation(program, "texturePlace");
    for (auto& property : properties) property.location = glGetUniformLocation(program, property.name.c_str());
    return Use();
}
