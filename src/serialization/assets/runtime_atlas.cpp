/*
 * Copies the textures of sprites side by side into large render textures and points the sprites at
 * the copies. FindPlace asks the packer of each atlas for a free corner and starts a new atlas
 * when none has room. What a sprite showed before is kept in a table that outlives the builder, so
 * OriginalOf can still answer when the builder is gone.
 */
#include "serialization/assets/runtime_atlas.h"

#include <optional>
#include <unordered_map>

#include "engine/draw/camera.h"

namespace {

constexpr int kPadding = 2;  // around each sprite, so that none shows its neighbours at the edges

AtlassBuilder* currentBuilder = nullptr;
std::unordered_map<int32_t, AtlassBuilder::OriginalData> originalsBySpriteID;
const AtReset forgetOriginals([] { originalsBySpriteID.clear(); });

// Puts each rectangle into a corner of the smallest free one that is large enough. One cut divides the rest into two.
class GuillotinePacker {
  public:
    GuillotinePacker(int width, int height) : freeRectangles{{0, 0, width, height}} {}

    std::optional<Vector2Int> Insert(int width, int height) {
        auto smallestFit = freeRectangles.end();
        for (auto rectangle = freeRectangles.begin(); rectangle != freeRectangles.end(); ++rectangle) {
            if (rectangle->width >= width && rectangle->height >= height &&
                (smallestFit == freeRectangles.end() ||
                 rectangle->width * rectangle->height < smallestFit->width * smallestFit->height))
                smallestFit = rectangle;
        }
        if (smallestFit == freeRectangles.end()) return {};
        // Copied out first, because erase makes smallestFit invalid.
        auto [x, y, wholeWidth, wholeHeight] = *smallestFit;
        freeRectangles.erase(smallestFit);
        int restWidth = wholeWidth - width, restHeight = wholeHeight - height;
        // Both cuts add the piece restWidth * restHeight to their larger rectangle, so only the
        // other parts are compared. For 30 x 20 in 100 x 100 that is 30 * 80 against 70 * 20: the
        // cut is horizontal and leaves 100 x 80 at y 20 and 70 x 20 at x 30.
        bool isCutHorizontal = width * restHeight > restWidth * height;  // the cut that leaves the larger rectangle
        if (restHeight) freeRectangles.push_back({x, y + height, isCutHorizontal ? wholeWidth : width, restHeight});
        if (restWidth) freeRectangles.push_back({x + width, y, restWidth, isCutHorizontal ? height : wholeHeight});
        return Vector2Int{x, y};
    }

  private:
    struct Rectangle {
        int x, y, width, height;
    };
    List<Rectangle> freeRectangles;
};

}  // namespace

struct AtlassBuilder::RuntimeAtlass {
    RuntimeAtlass(int width, int height) : picture(RenderTexture::Create(width, height)), packer(width, height) {
        picture->name = "RuntimeGeneratedAtlass";
    }

    Ref<RenderTexture> picture;
    GuillotinePacker packer;
};

AtlassBuilder::AtlassBuilder(int width, int height) : width(width), height(height) {
    currentBuilder = this;
    // Drops the originals of sprites that no longer exist, so that the table doesn't grow with
    // each builder.
    std::erase_if(originalsBySpriteID, [](auto& entry) { return !Object::Find(entry.first); });
}

AtlassBuilder::~AtlassBuilder() {
    currentBuilder = nullptr;
    for (auto& atlas : atlases) atlas.picture->EndDrawing();
}

AtlassBuilder* AtlassBuilder::Current() { return currentBuilder; }

AtlassBuilder::Place AtlassBuilder::FindPlace(int neededWidth, int neededHeight) {
    for (auto& atlas : atlases)
        if (auto corner = atlas.packer.Insert(neededWidth, neededHeight)) return {atlas.picture, *corner};
    auto& atlas = atlases.emplace_back(width, height);
    // An empty atlas has room, since Add turned away all that is larger. Without that test, this
    // could dereference an empty optional.
    return {atlas.picture, *atlas.packer.Insert(neededWidth, neededHeight)};
}

void AtlassBuilder::Add(Sprite& sprite, int32_t textureId) {
    auto texture = sprite.texture;
    int neededWidth = texture->width + 2 * kPadding, neededHeight = texture->height + 2 * kPadding;
    if (neededWidth > width || neededHeight > height) return;
    auto [atlas, place] = FindPlace(neededWidth, neededHeight);
    Vector2 corner(float(place.x + kPadding), float(place.y + kPadding));
    atlas->Blit(texture, nullptr,
                {corner.x / width, corner.y / height, float(texture->width) / width, float(texture->height) / height});
    // Must come before the lines below, which change the rectangle. In a texture placed at 0, a
    // rectangle at x 10 moves to 12.
    originalsBySpriteID[sprite.InstanceID()] = {textureId, {texture->width, texture->height}, sprite.rect};
    sprite.texture = atlas;
    sprite.rect.x += corner.x;
    sprite.rect.y += corner.y;
}

const AtlassBuilder::OriginalData* AtlassBuilder::OriginalOf(const Sprite& sprite) {
    auto original = originalsBySpriteID.find(sprite.InstanceID());
    return original == originalsBySpriteID.end() ? nullptr : &original->second;
}
