#include "behaviours/characters/character.h"
#include "behaviours/machines/photo.h"
#include "behaviours/tools/over_head_tool.h"
#include "core/basics/saved_files.h"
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
    List<uint8_t> textureBytes;  // a JPEG
    int quality = 1;                    // times 100 pixels a unit; chosen when the photo was taken
    int width = -1, height = -1;        // pixels

    void Start() override {
        Listen(KTSharing::Instance()->onAfterSave, &Self::PutBack);
        Listen(KTSharing::Instance()->onAfterLoad, &Self::OnAfterLoad);
    }

    void OnEnable() override { OnAfterLoad(); }  // a sheet that comes out of a pool is measured at once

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
    Ref<SpriteRenderer> MainSpriteRenderer() const {
        auto thing = Within<KTDraggableObject>(Inactive::Include);
        return thing && thing->Sprites() ? thing->Sprites()->MainSprite() : nullptr;
    }

    void BeforeSave() override {
        auto renderer = MainSpriteRenderer();
        auto present = renderer ? renderer->GetSprite() : nullptr;
        if (present != picture) {
            textureBytes = present ? present->texture->EncodeJpeg() : List<uint8_t>();
            picture = present;
            if (present) quality = std::max(1, int(std::lround(present->pixelsPerUnit / 100)));
        }
        if (renderer) renderer->SetSprite(nullptr);
    }

    void PutBack() {
        if (auto renderer = MainSpriteRenderer()) renderer->SetSprite(picture);
    }

    void OnAfterLoad() {
        auto renderer = MainSpriteRenderer();
        if (!renderer || renderer->GetSprite() || textureBytes.empty()) return;
        Show(Texture2D::Decode(textureBytes));
        picture = renderer->GetSprite();
    }

    Ref<Sprite> picture;  // the picture that textureBytes holds
};
DESCRIBE(KTETextureSaver, textureBytes, quality, width, height);

// A toy camera. When a finger moves it onto a person's head, it takes a photo of this person. The photo comes out
// below.
class KTEPhotoCamera : public KTEOnOverHeadFlippingObjects {
    COMPONENT(KTEPhotoCamera, KTEOnOverHeadFlippingObjects)
    Ref<GameObject> picturesPool;  // of ready photos; a visible one falls out when a finger lets the camera go
    int minimumLayerOrder = 30;    // of the photos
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
        auto photo = GetWithin<KTDraggableObject>(picturesPool);
        if (!photo) return;
        KTUtilities::FreeTransform(photo);
        photo->BeginDrop();
    }

  private:
    Ref<KTClickSpawner> Spawner() const { return Within<KTClickSpawner>(); }
    void Spawner_OnDraggableSpawned(KTDraggableObject* photo) {
        Develop(photo);
        photo->SortingGroup()->SetSortingLayer("S_DRAGGABLE");
        photo->SetSortingOrder(minimumLayerOrder);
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
DESCRIBE_WITH_UNUSED(KTEPhotoCamera, picturesPool, minimumLayerOrder, photosStickToCamera, tweenPicsBy,
                     UNUSED_FIELD(int, _counter), UNUSED_FIELD(List<int>, _generated),
                     UNUSED_FIELD(List<Ref<KTDraggableObject>>, _pics));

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
