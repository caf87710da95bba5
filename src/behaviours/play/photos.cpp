#include "behaviours/characters/character.h"
#include "behaviours/machines/photo.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/tools/over_head_tool.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"
#include "core/persistence/sharing.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

namespace {

// Saves a picture that was made during play, like a photo of a photo booth, because no file has it. The picture is that
// of the first draggable on or below this object.
class KTETextureSaver : public KTBehaviour {
    COMPONENT(KTETextureSaver, KTBehaviour)
    List<uint8_t> textureBytes;   // a JPEG
    int quality = 1;              // times 100 pixels a unit; chosen when the photo was taken
    int width = -1, height = -1;  // pixels

    void Start() override { Listen(KTSharing::Instance()->onAfterLoad, &Self::OnAfterLoad); }
    void OnEnable() override { OnAfterLoad(); }  // a sheet that comes out of a pool is measured at once

    List<uint8_t> MainSpriteBytes() const {  // the present picture as a JPEG
        auto renderer = MainSpriteRenderer();
        return BytesOf(renderer ? renderer->GetSprite() : nullptr);
    }

    // For partners. While the object shows no picture, it gets this one after the next load.
    void UpdateTextureBytes(Object* spriteOrTexture) {
        auto sprite = As<Sprite>(spriteOrTexture);
        Ref<Texture2D> texture = sprite ? sprite->texture.get() : As<Texture2D>(spriteOrTexture);
        if (texture) textureBytes = texture->EncodeJpeg();
    }

    void UpdateTextureByMainSprite() { textureBytes = MainSpriteBytes(); }

    // The size of the present picture, in pixels.
    Vector2Int PictureSize() const {
        auto renderer = MainSpriteRenderer();
        if (!renderer || !renderer->GetSprite()) return {width, height};
        return Photo::PixelsOf(renderer->GetSprite(), float(quality));
    }

    void Show(Ref<Texture2D> texture) {
        auto renderer = MainSpriteRenderer();
        if (!renderer || !texture) return;
        width = texture->width;
        height = texture->height;
        renderer->SetSprite(Photo::Print(texture, float(quality)));
    }

  private:
    static List<uint8_t> BytesOf(const Ref<Sprite>& shown) {
        return shown ? shown->texture->EncodeJpeg() : List<uint8_t>();
    }

    Ref<SpriteRenderer> MainSpriteRenderer() const {
        auto thing = Within<KTDraggableObject>(Inactive::Include);
        return thing && thing->Sprites() ? thing->Sprites()->MainSprite() : nullptr;
    }

    void BeforeSave() override {
        auto renderer = MainSpriteRenderer();
        auto present = renderer ? renderer->GetSprite() : nullptr;
        if (present != picture) {
            textureBytes = BytesOf(present);
            if (present) quality = std::max(1, int(std::lround(present->pixelsPerUnit / 100)));
        }
        if (renderer) renderer->SetSprite(nullptr);
    }

    void OnAfterLoad() {
        auto renderer = MainSpriteRenderer();
        if (!renderer || renderer->GetSprite() || textureBytes.empty()) return;
        Show(Texture2D::Decode(textureBytes));
        picture = renderer->GetSprite();
    }

    Ref<Sprite> picture;  // made from textureBytes
};
DESCRIBE(KTETextureSaver, textureBytes, quality, width, height);
METHODS(KTETextureSaver, UpdateTextureBytes, UpdateTextureByMainSprite);

// A toy camera. When a finger moves it onto a person's head, it takes a photo of this person. The photo comes out
// below. Content can also call generateDraggablePicture for one of the ready photos in picturesPool.
class KTEPhotoCamera : public KTEOnOverHeadFlippingObjects {
    COMPONENT(KTEPhotoCamera, KTEOnOverHeadFlippingObjects)
    Ref<GameObject> picturesPool;        // of ready photos; a visible one falls out when a finger lets the camera go
    List<Ref<KTDraggableObject>> _pics;  // the ready photos; all in the pool, unless set
    int _counter = 0;                    // ready photos that are out
    List<int> _generated;                // their numbers in _pics, the oldest first
    int minimumLayerOrder = 30;          // of the photos
    bool photosStickToCamera = false;
    float tweenPicsBy = -0.35f;  // how far a photo slides out that sticks to the camera

    void Start() override {
        Super::Start();
        if (auto spawner = Spawner()) Listen(spawner->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned);
    }

    void OnOverSocketEnter(KTSocket* socket) override {
        model = socket->socketTag == headSocket.socketTag ? socket->Above<KTECharacterController>() : nullptr;
        if (!model) return;
        Super::OnOverSocketHold(socket);
        if (auto spawner = Spawner()) spawner->GenerateNewItem();
    }

    void OnOverSocketHold(KTSocket* socket) override {
        if (socket->Above<KTECharacterController>()) Super::OnOverSocketHold(socket);
    }

    void OnPointerUp(Vector2 position) override {
        Super::OnPointerUp(position);
        DropVisiblePhoto();
    }

    void setPics() {
        if (picturesPool && _pics.empty())
            for (auto* photo : picturesPool->AllWithin<KTDraggableObject>(Inactive::Include)) _pics.emplace_back(photo);
    }

    // Hands out a random ready photo. When all of them are out, the oldest goes back.
    void generateDraggablePicture() {
        setPics();
        if (_pics.empty()) return;
        DropVisiblePhoto();
        ++_counter;
        auto photo = _pics[generateUniqueRandom()];
        photo->SetActive(true);
        HandOut(photo.get());
        if (_counter < int(_pics.size())) return;
        auto oldest = _pics[_generated.front()];
        _generated.erase(_generated.begin());
        --_counter;
        if (oldest != photo) PutIntoPool(oldest.get());
    }

    // True: the thing is none of the ready photos. They go back into the pool.
    bool OnDestroyItem(KTBehaviour* thing) {
        auto photo = As<KTDraggableObject>(thing);
        if (!photo || !IsListed(_pics, photo)) return true;
        PutIntoPool(photo);
        return false;
    }

  private:
    void DropVisiblePhoto() {
        auto photo = GetWithin<KTDraggableObject>(picturesPool);
        if (!photo) return;
        KTUtilities::FreeTransform(photo);
        photo->BeginDrop();
    }

    int generateUniqueRandom() {
        List<int> waiting;
        for (int i = 0; i < int(_pics.size()); ++i)
            if (!IsListed(_generated, i)) waiting.push_back(i);
        _generated.push_back(RandomOf(waiting));
        return _generated.back();
    }

    void PutIntoPool(KTDraggableObject* photo) {
        if (auto socket = photo->CurrentSocketParent()) socket->Remove(photo);
        photo->StopFalling();
        photo->transform->SetParent(picturesPool ? picturesPool->transform : nullptr);
        photo->SetLocalPosition({});
        photo->Physics()->SetKinematic(true);
        photo->SetActive(false);
    }

    Ref<KTClickSpawner> Spawner() const { return Within<KTClickSpawner>(); }
    void Spawner_OnDraggableSpawned(KTDraggableObject* photo) {
        Develop(photo);
        HandOut(photo);
    }

    void HandOut(KTDraggableObject* photo) {
        photo->SortingGroup()->SetSortingLayer("S_DRAGGABLE");
        photo->SetSortingOrder(minimumLayerOrder + _counter);
        if (!photosStickToCamera) {
            photo->BeginDrop();
            return;
        }
        Tween::MoveBy(photo, {0, tweenPicsBy, 0});
        photo->Physics()->SetKinematic(true);
    }

    // Paper with a KTETextureSaver shows the person whom the camera saw.
    void Develop(KTDraggableObject* photo) {
        auto saver = photo->Above<KTETextureSaver>();
        if (!saver || !model) return;
        auto [width, height] = saver->PictureSize();
        if (width > 0 && height > 0)
            saver->Show(KTEPhotograf::TakePhotograf(width, height, model->gameObject, Color(0.75f, 0.9f, 0.95f, 1)));
    }

    Ref<KTECharacterController> model;
};
DESCRIBE(KTEPhotoCamera, picturesPool, minimumLayerOrder, photosStickToCamera, tweenPicsBy, _counter, _generated,
         _pics);
METHODS(KTEPhotoCamera, setPics, generateDraggablePicture, OnDestroyItem);

// A toy video camera, which starts to hum when somebody takes it.
class KTEVideoCamera : public KTInteractive {
    COMPONENT(KTEVideoCamera, KTInteractive)
    Ref<AudioClip> startRecording;
    KTSocketTag rightHand, leftHand;

    void OnOverSocketRecieve(KTSocket* socket) override {
        if (socket->socketTag == rightHand.socketTag || socket->socketTag == leftHand.socketTag)
            PlaySound(startRecording);
    }
};
DESCRIBE_WITH_UNUSED(KTEVideoCamera, startRecording, UNUSED_FIELD(Ref<AudioClip>, recordingSound), rightHand, leftHand);

}  // namespace
