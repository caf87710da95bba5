/*
 * Turns the files under art into textures and sprites when a name is asked for, and works out
 * sprite outlines. Both loaders look names up with FindArt, and the sprite loader gets its picture
 * through Assets. A sprite's fields are filled in layers, first from the picture, then from its
 * folder, then from its own file, and are scaled to the picture's real pixels at the end. An
 * outline is taken from the pixels when it is first needed, unless one was set before.
 */
#include "engine/draw/sprite.h"

#include "engine/draw/draw_list.h"
#include "engine/draw/picture_shape.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "engine/scene/frame.h"
#include "engine/scene/missing_asset.h"

DESCRIBE(Sprite, texture, rect, pivot, pixelsPerUnit, border).NotInContent("a file of its own, used by its name");

namespace {

// The settings in art/FOLDER.json, which all pictures of that folder share.
class FolderOfSprites : public Sprite {
    ASSET(FolderOfSprites, Sprite)
    std::vector<std::string> middle;  // names of the pictures that still have their pivot in the middle
};
DESCRIBE(FolderOfSprites, middle).NotInContent("the file beside a folder of pictures");

struct Art {
    std::string file;
    float factor = 1;
};

// Pictures by name; a name may hold folders, and a factor after "@".
std::map<std::string, Art> ListArt() {
    std::map<std::string, Art> art;
    for (auto& file : Content::NamesIn("art", ".pixels")) {
        size_t mark = file.rfind('@');
        // "ui/star@2" is listed as "ui/star" with factor 2. Text after the "@" that isn't a
        // positive number gives no usable factor, and the file is left out.
        float factor = mark == file.npos ? 1 : std::strtof(file.c_str() + mark + 1, nullptr);
        if (factor > 0) art[file.substr(0, mark)] = {file, factor};
    }
    return art;
}

const Art* FindArt(const std::string& name) {
    static std::map<std::string, Art> art;
    auto entry = art.find(name);
    // A known name counts only while its file still exists. Otherwise the whole list is read
    // again, which makes pointers from earlier calls invalid.
    if (entry != art.end() && !Content::Find("art/" + entry->second.file + ".pixels").empty()) return &entry->second;
    art = ListArt();  // the picture may be newer than the list
    entry = art.find(name);
    if (entry != art.end()) return &entry->second;
    std::vector<std::string> names;
    for (auto& [artName, file] : art) names.push_back(artName);
    ReportMissingAsset("there is no picture " + name + DidYouMean(name, names));
    return nullptr;
}

// Stands for a missing picture: a chequered square of one unit, which nobody overlooks.
Ref<Texture2D> Placeholder() {
    constexpr int kSize = 100, kField = 25, kFrame = 4;  // pixels
    auto texture = Texture2D::FromPixels(kSize, kSize, {}, "missing");
    for (int y = 0; y < kSize; ++y) {
        for (int x = 0; x < kSize; ++x) {
            // At x = 30, y = 10 the fields are 1 and 0; their sum is odd, so the field is dark.
            bool isDarkField = (x / kField + y / kField) % 2;
            Color32 color = isDarkField ? Color32(255, 60, 200, 255) : Color32(255, 200, 240, 255);
            if (std::min({x, y, kSize - 1 - x, kSize - 1 - y}) < kFrame) color = Color32(60, 0, 60, 255);
            texture->SetPixel(x, y, color);
        }
    }
    return texture;
}

Ref<Object> LoadTexture(const Type&, const std::string& name) {
    auto* art = FindArt(name);
    auto texture = art ? Texture2D::FromFile(Content::Find("art/" + art->file + ".pixels")) : nullptr;
    // LoadSprite reads the texture's size without a check, so a missing or unreadable picture must
    // still give a texture.
    if (!texture) texture = Placeholder();
    texture->name = name;
    return texture;
}

// Reads art/NAME.json, if there is one.
void ReadSettings(Sprite* sprite, const std::string& name) {
    std::string file = "art/" + name + ".json";
    auto path = Content::Find(file);
    if (path.empty()) return;
    ContentReader::ReadAsset(sprite, file, ReadFile(path));
}

const FolderOfSprites& SettingsOf(const std::string& folder) {
    static std::map<std::string, Ref<FolderOfSprites>> folders;
    static const AtReset forget([] { folders.clear(); });
    // A new folder gets a null entry here, which is filled below. A folder without a file keeps
    // the default settings, and isn't looked up again until the reset.
    auto& settings = folders[folder];
    if (!settings) {
        settings = Make<FolderOfSprites>();
        ReadSettings(settings, folder);
    }
    return *settings;
}

Ref<Object> LoadSprite(const Type&, const std::string& name) {
    auto* art = FindArt(name);
    // Copied at once, because loading the texture may call FindArt again and replace the list that
    // art points into.
    float factor = art ? art->factor : 1;
    auto sprite = Make<Sprite>();
    sprite->name = name;
    sprite->texture = Assets::Load<Texture2D>(name);
    // Settings are written as if the factor were 1. A picture 200 pixels wide with factor 2 starts
    // with a width of 100, and the loop at the end makes it 200 again.
    sprite->rect = {0, 0, sprite->texture->width / factor, sprite->texture->height / factor};
    size_t slash = name.find('/');
    if (slash != name.npos) {
        // Only the part before the first slash is the folder: "a/b/c" uses art/a.json, and its
        // list must name the picture "b/c".
        auto& folder = SettingsOf(name.substr(0, slash));
        bool keepsMiddle = std::ranges::count(folder.middle, name.substr(slash + 1)) > 0;
        if (!keepsMiddle) sprite->pivot = folder.pivot;
        sprite->border = folder.border;
    }
    // Must come after the folder's values, so that the picture's own file has the last word, and
    // before the scaling, which applies to its numbers too.
    ReadSettings(sprite, name);
    auto& [x, y, width, height] = sprite->rect;
    auto& [left, bottom, right, top] = sprite->border;
    for (float* pixels : {&x, &y, &width, &height, &left, &bottom, &right, &top}) *pixels *= factor;
    // Grows with the rectangle, so that a sharper picture keeps its size in the world.
    sprite->pixelsPerUnit *= factor;
    return sprite;
}

const AssetLoader textures(TypeOf<Texture2D>(), LoadTexture), sprites(TypeOf<Sprite>(), LoadSprite);

// The corners of its octagon, in pixels. Where two of them are the same, one is enough.
std::vector<Vector2> CornersOf(const PictureShape& shape) {
    // A shape without any visible pixel has no corners.
    if (shape.left > shape.right) return {};
    float left = float(shape.left), right = float(shape.right), bottom = float(shape.bottom), top = float(shape.top);
    float sumMin = float(shape.sumMin), sumMax = float(shape.sumMax);
    float differenceMin = float(shape.differenceMin), differenceMax = float(shape.differenceMax);
    // Counterclockwise from the lower right. The slanted sides are limits of x + y and x - y, so
    // each corner solves one of them for the missing coordinate.
    std::vector<Vector2> points = {
        {right, right - differenceMax}, {right, sumMax - right},         {sumMax - top, top},
        {differenceMin + top, top},     {left, left - differenceMin},    {left, sumMin - left},
        {sumMin - bottom, bottom},      {differenceMax + bottom, bottom}};
    // A full rectangle of 4 by 2 gives each of its corners twice. Three pairs are neighbours and
    // vanish here; the fourth is split between front and back, and goes below.
    points.erase(std::unique(points.begin(), points.end()), points.end());
    if (points.front() == points.back()) points.pop_back();
    return points;
}

}  // namespace

Ref<Sprite> Sprite::Create(Ref<Texture2D> texture, Rect rect, Vector2 pivot, float pixelsPerUnit, Vector4 border) {
    auto sprite = Make<Sprite>();
    sprite->texture = texture;
    sprite->rect = rect;
    sprite->pivot = pivot;
    sprite->pixelsPerUnit = pixelsPerUnit;
    sprite->border = border;
    Rect area = sprite->LocalRect();
    // The whole rectangle, in the same direction as CornersOf. Outline then has no need to look at
    // the pixels.
    sprite->SetOutline({{area.XMax(), area.y}, area.Max(), {area.x, area.YMax()}, area.Min()});
    return sprite;
}

Rect Sprite::LocalRect() const {
    Vector2 size = Size();
    // The pivot is a share of the size and lies at the origin: with size 2 by 1 and pivot 0.5, 0.5
    // the area starts at -1, -0.5.
    return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

const std::vector<Vector2>& Sprite::Outline() const {
    if (!outlined && texture) {
        outline = CornersOf(PictureShape::Of(*texture, rect));
        // The pivot's place in the texture. With a rectangle of 100 by 100 at 0, 0, a middle pivot
        // and 100 pixels per unit, the corner 100, 0 becomes 0.5, -0.5.
        Vector2 origin = rect.Min() + rect.Size() * pivot;
        for (auto& point : outline) point = (point - origin) / pixelsPerUnit;
        outlined = true;
    }
    return outline;
}

void Sprite::SetOutline(std::vector<Vector2> points) {
    outline = std::move(points);
    outlined = true;
}
