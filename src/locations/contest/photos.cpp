#include "behaviours/characters/character.h"
#include "behaviours/machines/photo_booth.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/tools/over_head_tool.h"
#include "core/game/sound_manager.h"
#include "core/objects/camera_manager.h"
#include "core/objects/hovering.h"
#include "core/objects/spawners.h"
#include "engine/object/unused_fields.h"

// The photographer's corner.
namespace {

bool IsCamera(const Object* thing) { return NameContains(thing, "photo_camera_bc", Letters::AnyCase); }
bool IsPoster(const Object* thing) { return NameContains(thing, "poster_beauty_contest", Letters::AnyCase); }
constexpr int kBorder = 1, kFold = 2;  // among the pictures of a poster

// The photographer's computer. A tap chooses the next background, on its screen and behind the person who poses.
class KTCBeautyContestComputerScreen : public KTInteractive {
    COMPONENT(KTCBeautyContestComputerScreen, KTInteractive)
    Ref<SpriteRenderer> computerScreen, photoScreen;
    List<Ref<Sprite>> computerBGs, photoScreenBGs;
    Ref<AudioClip> tapSound;
    int startBackgroundIndex = 0;  // -1: that of the background that is seen, also after a restart
    int currentBackgroundIndex = 0;

    void Start() override {
        if (computerBGs.empty()) return;
        bool isSeen = startBackgroundIndex < 0;
        auto seen = photoScreen ? photoScreen->GetSprite() : nullptr;
        currentBackgroundIndex = isSeen ? IndexOf(photoScreenBGs, seen, 0) : startBackgroundIndex;
        ShowBackground();
    }

    void OnPointerDown(Vector2) override {
        if (auto& sounds = KTSoundManager::Instance())
            sounds->Play(tapSound, 1, {.source = photoScreen ? photoScreen->transform : transform});
        if (computerBGs.empty()) return;
        currentBackgroundIndex = Wrap(currentBackgroundIndex + 1, computerBGs.size());
        ShowBackground();
    }

  private:
    void ShowBackground() {
        Show(computerScreen, computerBGs);
        Show(photoScreen, photoScreenBGs);
    }

    void Show(const Ref<SpriteRenderer>& screen, const List<Ref<Sprite>>& backgrounds) const {
        auto number = size_t(currentBackgroundIndex);
        if (screen && number < backgrounds.size()) screen->SetSprite(backgrounds[number]);
    }
};
DESCRIBE(KTCBeautyContestComputerScreen, computerScreen, photoScreen, computerBGs, photoScreenBGs, tapSound,
         startBackgroundIndex)
    .NotSaved();

// The place to pose. A camera that is held in front of the person there prints a poster of them.
class KTCBeautyContestPhotoCapture : public PhotoBooth {
    COMPONENT(KTCBeautyContestPhotoCapture, PhotoBooth)
    RComponent charStandArea, spawner;
    Vector3 movePosterBy;
    List<Ref<Sprite>> posterOverlays, posterFolds;  // for each background
    RComponent computerScreen;
    float duration = 1, photoDelay = 1;  // seconds
    bool aimsAtFace = false;             // the lens goes to the height of the face, because people are small and tall
    bool postersFall = false;            // onto the surface below the printer; otherwise they stay where they come out
    RComponent rHoverArea;
    Ref<AudioClip> printerSound;

    void WhenLoaded() override {
        UsePaper(spawner.GetTarget<KTClickSpawner>());
        Listen(rHoverArea.GetTarget<KTHovering>()->OnDraggableEnterRegion, &Self::HandleDraggableHover);
    }

  private:
    void PlayPrinter() { PlaySoundHere(printerSound); }
    void HandleDraggableHover(KTDraggableObject* camera) {
        bool isPosing = charStandArea.GetTarget<KTSocket>()->Count() > 0;
        if (!IsCamera(camera) || !isPosing || IsPrinting()) return;
        if (auto flash = camera->Within<ParticleSystem>()) {
            flash->Stop();
            flash->Play();
        }
        if (auto shutter = camera->Get<KTEOnOverHeadFlippingObjects>()) PlaySound(shutter->sound);
        camera->Sprites()->SetActive(false);  // so that the camera isn't in the picture
        if (aimsAtFace) AimAt(charStandArea.GetTarget<KTSocket>()->FirstChild());
        auto poster = TakePhoto(3);
        camera->Sprites()->SetActive(true);
        if (!poster) return;
        FramePoster(*poster->Sprites()->transform);
        poster->Physics()->UpdateDragCollider();
        poster->Physics()->UpdateSupportCollider();
        poster->SetColliders(true);  // content may have them off until it is printed
        poster->SetSortingOrder(++printedPosters);
        printedPosters %= 100;
        After(photoDelay, &Self::PlayPrinter);
        SlideOut(poster, poster->WorldPosition() + Vector2(movePosterBy), photoDelay, duration, postersFall);
        After(photoDelay + duration, &Self::LetModelGo);
    }

    void LetModelGo() { MakeTouchable(charStandArea.GetTarget<KTSocket>()->FirstPresent()); }

    void AimAt(KTDraggableObject* model) {
        auto person = model->Get<KTECharacterController>();
        auto face = person ? person->socketData.mouth : nullptr;
        auto* lens = rCamera.Target()->transform;
        float height = face ? face->WorldPosition().y : model->Physics()->DraggableCollider()->GetBounds().center.y;
        lens->SetPosition({lens->Position().x, height, lens->Position().z});
    }

    // Gives the poster the border and the fold that go with the background. The fold is only seen on a rolled poster.
    void FramePoster(const Transform& pictures) {
        for (int part = 0; part < std::min(pictures.ChildCount(), kFold + 1); ++part)
            pictures.Child(part)->gameObject->SetActive(part != kFold);
        auto screen = computerScreen.GetTarget<KTCBeautyContestComputerScreen>();
        auto background = size_t(screen ? screen->currentBackgroundIndex : 0);
        const std::pair<int, const List<Ref<Sprite>>*> parts[] = {{kBorder, &posterOverlays}, {kFold, &posterFolds}};
        for (auto& [part, looks] : parts) {
            if (part < pictures.ChildCount() && background < looks->size())
                pictures.Child(part)->gameObject->Get<SpriteRenderer>()->SetSprite((*looks)[background]);
        }
    }

    int printedPosters = 0;  // new posters are drawn in front of those before, up to the hundredth
};
DESCRIBE_WITH_UNUSED(KTCBeautyContestPhotoCapture, charStandArea, spawner, movePosterBy, posterOverlays, posterFolds,
                     computerScreen, duration, photoDelay, UNUSED_FIELD(float, psDelay, 1), aimsAtFace, postersFall,
                     rHoverArea, printerSound)
    .ContentOnly({"aimsAtFace", "postersFall"});

// While a poster is held, the empty frames on the wall show it.
class KTCBeautycontestPostersPreview : public KTBehaviour {
    COMPONENT(KTCBeautycontestPostersPreview, KTBehaviour)
    void Update() override {
        if (!IsRoomShown()) return;
        FindHeldPosters();
        auto latest = heldPosters.empty() ? nullptr : heldPosters.back();
        if (latest == shown) return;
        shown = latest;
        for (auto* frame : transform->Children()) ShowIn(*frame, latest);
    }

  private:
    void FindHeldPosters() {
        auto objects = KTCameraManager::Instance()->GetCurrentObjects();
        std::erase_if(heldPosters, [&](auto& poster) { return !poster || !IsListed(objects, poster.get()); });
        for (auto* object : objects) {
            auto* thing = As<KTDraggableObject>(object);
            if (thing && IsPoster(thing) && !IsListed(heldPosters, thing)) heldPosters.push_back(thing);
        }
    }

    static void ShowIn(const Transform& frame, const Ref<KTDraggableObject>& poster) {
        constexpr int kFramedPhoto = 1, kFramedBorder = 2;  // children of the frame
        auto socket = frame.gameObject->Within<KTSocket>();
        if (!socket || frame.ChildCount() < 3) return;
        Ref<Sprite> photo, border;
        if (poster && !socket->Count()) {
            photo = poster->Sprites()->MainSprite()->GetSprite();
            border = poster->Sprites()->transform->Child(kBorder)->gameObject->Get<SpriteRenderer>()->GetSprite();
        }
        SetPicture(frame.Child(kFramedPhoto), photo);
        SetPicture(frame.Child(kFramedBorder), border);
    }

    static void SetPicture(Transform* place, const Ref<Sprite>& picture) {
        if (auto renderer = place->gameObject->Get<SpriteRenderer>()) renderer->SetSprite(picture);
    }

    List<Ref<KTDraggableObject>> heldPosters;  // the last one was picked up last
    Ref<KTDraggableObject> shown;
};
DESCRIBE(KTCBeautycontestPostersPreview);

}  // namespace
