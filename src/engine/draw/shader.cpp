#include "engine/draw/gl.h"
#include "engine/draw/material.h"

DESCRIBE(Shader).NotInContent("a file of its own, used by its name");

namespace {

// The vertex shader of all shaders. From here on, colours are multiplied by their alpha.
const char* const kVertexShader = R"(#version 300 es
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 corner;
layout(location = 2) in vec4 shade;
layout(location = 3) in float whichTexture;
uniform vec4 clipX, clipY, texturePlace, _Color;
out vec2 uv;
out vec4 tint;
flat out int number;
void main() {
    vec4 place = vec4(position, 1);
    gl_Position = vec4(dot(clipX, place), dot(clipY, place), 0, 1);
    number = int(whichTexture);
    uv = corner * texturePlace.zw + texturePlace.xy;
    vec4 color = shade * _Color;
    tint = vec4(color.rgb * color.a, color.a);
}
)";

// How all fragment shaders begin. -0.3: pictures that are drawn smaller are taken a little sharper than their size asks
// for. One draw call uses up to gl::kTextures textures.
const char* const kFragmentShader = R"(#version 300 es
precision highp float;
uniform sampler2D textures[3];
in vec2 uv;
in vec4 tint;
flat in int number;
out vec4 color;
vec4 Picture() {
    if (number == 0) return texture(textures[0], uv, -0.3);
    if (number == 1) return texture(textures[1], uv, -0.3);
    return texture(textures[2], uv, -0.3);
}
)";

const char* const kPlain = "void main() { color = Picture() * tint; }";

// Shows the picture in full colour where it is more opaque than _Cutoff, and hides the rest. A picture that fades along
// a path is wiped out along this path while _Cutoff grows from 0 to 1.
const char* const kCutoff = R"(
uniform vec4 _Cutoff;
void main() {
    vec4 picture = Picture();
    float seen = clamp((picture.a - _Cutoff.x) * 8., 0., 1.);
    color = vec4(picture.rgb / max(picture.a, .001), 1) * seen * tint;
}
)";

// Fills the sprite's shape from below, up to _Cutoff of its height. However it is turned (_Angle, in radians), the
// surface stays level; _Radian bends it down in the middle, as if seen a little from above. _localRectangle is the
// sprite's part of the texture: left, bottom, right, top. The colour is _Color alone.
const char* const kLiquid = R"(
uniform vec4 _localRectangle, _Angle, _Radian, _Cutoff, _Color;
void main() {
    vec2 size = (_localRectangle.zw - _localRectangle.xy) * vec2(textureSize(textures[0], 0));
    vec2 place = (uv - _localRectangle.xy) / (_localRectangle.zw - _localRectangle.xy) - .5;
    mat2 turn = mat2(cos(_Angle.x), sin(_Angle.x), -sin(_Angle.x), cos(_Angle.x));
    vec2 world = turn * (place * size);
    vec2 reach = (abs(turn[0]) * size.x + abs(turn[1]) * size.y) / 2.;
    float across = world.x / reach.x;
    float surface = (_Cutoff.x * 2. - 1.) * reach.y - _Radian.x * (1. - across * across) * reach.x;
    float seen = clamp((surface - world.y) / fwidth(world.y) + .5, 0., 1.) * step(.0001, _Cutoff.x);
    color = Picture() * vec4(_Color.rgb * _Color.a, _Color.a) * seen;
}
)";

// Only pixels that are more opaque than the tint's alpha belong to a mask.
const char* const kMask = "void main() { if (Picture().a <= tint.a) discard; color = vec4(1); }";

Ref<Object> LoadShader(const Type&, const std::string& name) {
    auto shader = Shader::Find(name);
    if (!shader) LogErrorOnce("there is no shader " + name);
    return shader;
}
const AssetLoader shaderLoader(TypeOf<Shader>(), LoadShader);

unsigned Compile(unsigned kind, std::initializer_list<const char*> source) {
    unsigned shader = glCreateShader(kind);
    glShaderSource(shader, int(source.size()), source.begin(), nullptr);
    glCompileShader(shader);
    return shader;
}

}  // namespace

Ref<Shader> Shader::Create(const char* name, const char* source, std::vector<Property> more) {
    auto shader = Make<Shader>();
    shader->name = name;
    shader->source = source;
    shader->properties = {{"_MainTex", ShaderPropertyKind::Texture, {}},
                          {"_Color", ShaderPropertyKind::Color, {1, 1, 1, 1}}};
    shader->properties.insert(shader->properties.end(), more.begin(), more.end());
    return shader;
}

std::vector<Ref<Shader>> Shader::CreateAll() {
    auto insideMask = Create("Sprites/InsideMask", kPlain);
    insideMask->masking = SpriteMaskInteraction::VisibleInsideMask;
    auto outsideMask = Create("Sprites/OutsideMask", kPlain);
    outsideMask->masking = SpriteMaskInteraction::VisibleOutsideMask;
    auto copying = Create("Hidden/AtlasShader", "void main() { color = Picture(); }");
    copying->blends = false;
    return {Create("Sprites/Default", kPlain), insideMask, outsideMask, copying,
            Create("Sprites/Cutoff", kCutoff, {{"_Cutoff", ShaderPropertyKind::Range, {}}}),
            // Light: it is added to what is behind it.
            Create("Sprites/Glow", "void main() { color = vec4((Picture() * tint).rgb, 0); }"),
            Create("Sprites/Liquid", kLiquid,
                   {{"_localRectangle", ShaderPropertyKind::Vector, {0, 0, 1, 1}},
                    {"_Angle", ShaderPropertyKind::Float, {}},
                    {"_Radian", ShaderPropertyKind::Float, {}},
                    {"_Cutoff", ShaderPropertyKind::Range, {1}}}),
            Create("Hidden/Mask", kMask)};
}

Ref<Shader> Shader::Find(const std::string& name) {
    static const auto& shaders = *new std::vector<Ref<Shader>>(CreateAll());
    for (auto& shader : shaders)
        if (shader->name == name) return shader;
    return nullptr;
}

const Shader::Property* Shader::FindProperty(ShaderId id) const {
    for (auto& property : properties)
        if (property.id == id.id) return &property;
    return nullptr;
}

bool Shader::Use() {
    if (program) {
        glUseProgram(program);
        return clipX >= 0;  // it was compiled without an error
    }
    program = glCreateProgram();
    glAttachShader(program, Compile(GL_VERTEX_SHADER, {kVertexShader}));
    glAttachShader(program, Compile(GL_FRAGMENT_SHADER, {kFragmentShader, source}));
    glLinkProgram(program);
    int isLinked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (!isLinked) {
        char reason[1000] = "";
        glGetProgramInfoLog(program, sizeof reason, nullptr, reason);
        LogError("the shader " + name + " can't be used: " + reason);
        return false;
    }
    clipX = glGetUniformLocation(program, "clipX");
    clipY = glGetUniformLocation(program, "clipY");
    texturePlace = glGetUniformLocation(program, "texturePlace");
    glUseProgram(program);
    constexpr int kUnits[gl::kTextures] = {0, 1, 2};
    glUniform1iv(glGetUniformLocation(program, "textures"), gl::kTextures, kUnits);
    for (auto& property : properties) property.location = glGetUniformLocation(program, property.name.c_str());
    return Use();
}
