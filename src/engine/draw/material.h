#pragma once
#include "engine/draw/texture.h"

// Names a setting of a shader, like "_Color": by its name, or by the name's hash, which files hold.
struct ShaderId {
    int32_t id;
    ShaderId(const char* name) : id(Hash(name)) {}
    ShaderId(const std::string& name) : id(Hash(name)) {}
    explicit ShaderId(int32_t id) : id(id) {}
};

// Files hold these numbers.
enum class ShaderPropertyKind : uint8_t { Color, Vector, Float, Range, Texture };

enum class SpriteMaskInteraction { None, VisibleInsideMask, VisibleOutsideMask };

// A program of the graphics card that colours the pixels of things. The town has a few, all in shader.cpp.
class Shader : public Asset {
    ASSET(Shader, Asset)
    struct Property {
        std::string name;
        ShaderPropertyKind kind;
        Vector4 defaultValue;  // the value while nobody sets one
        int32_t id = Hash(name);
        int location = -1;
    };
    std::vector<Property> properties;

    static Ref<Shader> Find(const std::string& name);  // by its exact name; null when there is none
    const Property* FindProperty(ShaderId id) const;

  private:
    friend class Painter;
    static Ref<Shader> Create(const char* name, const char* source, std::vector<Property> more = {});
    static std::vector<Ref<Shader>> CreateAll();
    bool Use();  // compiled on first use; false when that failed

    const char* source = "";
    bool blends = true;
    SpriteMaskInteraction masking = SpriteMaskInteraction::None;  // for renderers that have none themselves
    unsigned program = 0;
    int clipX = -1, clipY = -1, texturePlace = -1;
};

// Values for the settings of a shader. All numbers are kept as a Vector4: a float in x, a colour from x (red) to w.
struct ShaderValues {
    RECORD(ShaderValues)
    struct Value {
        int32_t id;
        Vector4 number;
        Ref<Texture2D> texture = nullptr;
        Vector2 offset = {}, scale = {1, 1};  // of the texture
    };
    std::vector<Value> list;

    const Value* Find(ShaderId id) const;
    Value& At(ShaderId id);  // a new one when there is none
    void Set(ShaderId id, Vector4 vector);
    void Set(ShaderId id, float number) { Set(id, Vector4{number}); }
    void Set(ShaderId id, Color color) { Set(id, Vector4{color.r, color.g, color.b, color.a}); }
    void Set(ShaderId id, Ref<Texture2D> texture);
};

// A shader with its settings, shared by all renderers that use it. In content it is a data asset:
// {"type": "Material", "shader": "Sprites/Default", "values": {"_Color": "#ff8000", "_MainTex": "road"}}
class Material : public Asset {
    ASSET(Material, Asset)
    static Ref<Material> Create(const std::string& shader = "Sprites/Default");
    Ref<Material> Copy() const;

    // When no shader has the name ShaderName, this is "Sprites/Default", and the log gets one line.
    Ref<Shader> GetShader() const;
    const std::string& ShaderName() const { return shader; }
    bool Has(ShaderId id) const { return GetShader()->FindProperty(id); }

    Vector4 GetVector(ShaderId id) const;
    float GetFloat(ShaderId id) const { return GetVector(id).x; }
    Color GetColor(ShaderId id = "_Color") const;
    Ref<Texture2D> GetTexture(ShaderId id = "_MainTex") const;
    Vector2 TextureOffset(ShaderId id = "_MainTex") const;
    Vector2 TextureScale(ShaderId id = "_MainTex") const;
    template <class T>
    void Set(ShaderId id, const T& value) {
        values.Set(id, value);
    }

    void SetColor(Color color) { Set("_Color", color); }
    void SetTexture(Ref<Texture2D> texture) { Set("_MainTex", texture); }
    void SetTexturePlace(Vector2 offset, Vector2 scale, ShaderId id = "_MainTex");

    // Kept for the files that sibling apps read; they change nothing here.
    std::vector<std::string> keywords;
    std::vector<Flag> keywordStates;
    int renderQueue = 3000;
    bool enableInstancing = false;

    const ShaderValues& Values() const { return values; }

  private:
    std::string shader = "Sprites/Default";
    mutable Ref<Shader> foundShader;  // by that name
    ShaderValues values;
};
