/*
 * Paints faces with a brush, and cleans faces and muddy pets. A brush held still over a pot takes
 * the colour of its KTEBrushColor, and dragging it over a face gives that colour to the make-up
 * renderer and sets `isMakeupChanged`. The tissue reads that flag and the one for the lips to find
 * out whether there is anything to wipe. It is used up only if there was, and is fresh again after
 * its OnDestroyEvent. WashFace cleans a person without asking the flags.
 */
#include "behaviours/wearables/make_up.h"

#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/pets/pet.h"
#include "behaviours/play/sticker.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/things/fade_object.h"
#include "behaviours/tools/held_tool.h"
#include "engine/animate/tween.h"

// Unlike the tissue's WipeFace, this removes stickers from the whole person, not only from the
// make-up, and leaves facials on.
void WashFace(KTECharacterController& person) {
    for (Ref<KTESticker> sticker : person.gameObject->AllWithin<KTESticker>()) sticker->DestroyMe();
    auto& look = person.visualData;
    // Make-up is only made transparent and keeps its colour, whereas lips get their first colour
    // back.
    if (look.makeupRenderer) look.makeupRenderer->SetAlpha(0);
    if (auto face = person.Face(); face && face->exterior) face->exterior->SetColor(look.originalLipsColor);
    look.isMakeupChanged = look.isLipsColorChanged = false;
}

// Make-up for faces, and the tissue that takes it off.
namespace {

// On a pot of paint: tells its colour.
class KTEBrushColor : public KTBehaviour {
    COMPONENT(KTEBrushColor, KTBehaviour)
    Color brushColor;
};
DESCRIBE(KTEBrushColor, brushColor);

// A brush for make-up. Held still in a pot for a moment, it takes up the paint. Moved over a face, it paints around the
// eyes.
class KTEBrush : public HeldTool {
    COMPONENT(KTEBrush, HeldTool)
    LayerMask rayCastFilter;        // of the pots
    Vector2 offset;                 // of the brush's tip
    // Opaque black unless content says otherwise, so such a brush starts with black paint.
    Color chosenColor{0, 0, 0, 1};  // transparent: no paint
    KTSocketTag colorsSocketTag, eyeSocketTag;
    Ref<SpriteRenderer> brushHead;
    Ref<AudioClip> getColor, addColor;

    void Start() override {
        Super::Start();
        ShowColor();
        Listen(Draggable()->OnDestroyEvent, &Self::Vav_OnDestroyEvent);
    }

    void OnPointerHold(Vector2 position) override {
        constexpr float kMostMovedWhenStill = 0.03f;  // units from one frame to the next
        // The exchange returns the finger's last position and stores the new one. A move from (1,
        // 1) to (1.02, 1) is 0.02 and still counts as still; one of 0.05 doesn't.
        bool isStill = Distance(position, std::exchange(lastPosition, position)) <= kMostMovedWhenStill;
        KTEBrushColor* paint = nullptr;
        // If pots overlap, the last one found counts, even if it has no colour to give.
        for (auto* collider : Physics2D::OverlapPointAll(WorldPosition() + offset, rayCastFilter)) {
            if (auto pot = collider->Get<KTSocket>(); pot && pot->HasTag(colorsSocketTag.socketTag))
                paint = pot->Get<KTEBrushColor>();
        }
        // A moving brush has no target, even above a pot, so sweeping across the pots doesn't pick
        // up their paint.
        WorkOn(isStill ? paint : nullptr);
    }

    void OnOverSocketDrag(KTSocket* socket) override {
        auto person = socket->HasTag(eyeSocketTag.socketTag) ? socket->Above<KTECharacterController>() : nullptr;
        auto makeup = person ? person->visualData.makeupRenderer : nullptr;
        if (!makeup || IsClean()) return;
        // Content may start a brush with a half transparent colour. An alpha of 0.4 becomes 1
        // here, so that the comparison below can match what is on the face.
        chosenColor.a = 1;
        // Skips the sound while the brush goes on over a finished face. After a wipe the make-up
        // has alpha 0 and so differs, and the same paint works again.
        if (makeup->GetColor() == chosenColor) return;
        PlaySound(addColor);
        person->visualData.isMakeupChanged = true;
        makeup->SetColor(chosenColor);
    }

  private:
    bool IsClean() const { return chosenColor.a == 0; }
    void ShowColor() {
        // White shows the sprite in its own colours. The alpha of 0 of a clean brush would make
        // the head invisible.
        if (brushHead) brushHead->SetColor(IsClean() ? kWhite : chosenColor);
    }

    Routine YWork() override {
        co_await Seconds(0.2f);
        auto paint = Target<KTEBrushColor>()->brushColor;
        if (paint.a > 0) paint.a = 1;  // clear water cleans the brush
        // Compared after the alpha was raised: a pot with 0.5 gives 1, which equals the same paint
        // already on the brush, so dipping again is silent.
        if (paint == chosenColor) co_return;
        PlaySound(getColor);
        chosenColor = paint;
        ShowColor();
    }

    void Rest() override {}
    void Vav_OnDestroyEvent() {
        // An alpha of 0 is what IsClean looks for, so the brush has no paint when it is used
        // again.
        chosenColor = {0, 0, 0, 0};
        ShowColor();
    }

    Vector2 lastPosition;  // of the finger
};
DESCRIBE(KTEBrush, rayCastFilter, offset, chosenColor, colorsSocketTag, eyeSocketTag, brushHead, getColor, addColor);

// A tissue. It wipes one face, or one muddy pet, and is used up.
class KTEMakeupRemover : public KTInteractive {
    COMPONENT(KTEMakeupRemover, KTInteractive)
    SensitiveType target;  // the socket on faces
    Ref<GameObject> used;  // the look of a used tissue
    Ref<AudioClip> sound;
    Effect effect;
    float removeFacialDuration = 0.5f;  // seconds

    void Start() override {
        auto thing = Get<KTDraggableObject>();
        if (!thing) LogError("TISSUE " + GetName() + " is null");
        if (!thing || !used) {
            SetEnabled(false);
            return;
        }
        // A tissue that was already used when the scene begins stays used, and FadeUsed below
        // starts its fade.
        wasUsed = used->ActiveSelf();
        Listen(thing->OnDestroyEvent, &Self::KTEMakeupRemover_OnDestroyEvent);
        // OnOverSocketEnter has to be told about pets too, so their tags are added where content
        // left them out, for hovering only.
        for (auto* pets : {"Pets\\PetWearOutfit", "Pets\\PetWearCollar"}) {
            if (thing->ContainsTagType(pets)) continue;
            thing->socketTags.push_back({pets});
            thing->socketTags.back().onlyDetectHover = true;
        }
        FadeUsed();
    }

    void OnPointerUp(Vector2) override { FadeUsed(); }
    void OnOverSocketEnter(KTSocket* socket) override {
        // A socket with something in it isn't wiped, such as that of a pet's outfit while the pet
        // wears one.
        if (wasUsed || socket->Count() > 0) return;
        auto person = socket->HasTag(target) ? socket->Above<KTECharacterController>() : nullptr;
        auto pet = socket->Above<KTEPetController>();
        // A clean face or pet gives false, so the tissue stays fresh for the next one. The pet's
        // dirt is only asked about if no person was found.
        wasUsed = person ? WipeFace(*person) : pet && pet->_dirtPatterns && pet->_dirtPatterns->ActiveSelf();
        if (!wasUsed) return;
        if (pet) pet->ResetDirtPatterns();
        PlaySound(sound);
        PlayEffect();
        SetSprites(false);
    }

  private:
    // Returns true if there was something on the face.
    bool WipeFace(KTECharacterController& person) {
        auto& look = person.visualData;
        // Read before the flags are cleared below, because the result depends on what was there.
        bool wasPainted = look.isMakeupChanged || look.isLipsColorChanged;
        auto face = person.Face();
        if (look.isMakeupChanged) look.makeupRenderer->SetAlpha(0);
        if (look.isLipsColorChanged && face) face->exterior->SetColor(look.originalLipsColor);
        look.isMakeupChanged = look.isLipsColorChanged = false;
        if (look.makeupRenderer) {
            for (auto* sticker : look.makeupRenderer->gameObject->AllWithin<KTESticker>()) {
                wasPainted = true;
                sticker->DestroyMe();
            }
        }
        for (Ref<KTEDataHolder> facial : person.gameObject->AllWithin<KTEDataHolder>()) {  // a held baby has its own
            // The nearest character above must be this person, or the tissue would also clean
            // whoever is being held.
            if (facial->strings != "Facial" || facial->Above<KTECharacterController>() != &person) continue;
            Tween::FadeTo(facial, 0, removeFacialDuration).Then([facial] { TakeOff(facial); });
            // One tissue takes off only the first facial it finds; others stay for the next
            // tissue.
            return true;
        }
        return wasPainted;
    }

    // A facial that is a thing, like a slice of cucumber, goes back to its place. Others are destroyed.
    static void TakeOff(const Ref<KTEDataHolder>& facial) {
        auto thing = facial->Get<KTDraggableObject>();
        if (!thing) {
            Destroy(facial->gameObject);
            return;
        }
        // The fade has left the pictures at alpha 0. Without this, the thing would be invisible
        // when it is back in its place.
        for (auto* picture : thing->gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) picture->SetAlpha(1);
        thing->DestroyMe();
    }

    void PlayEffect() {
        if (!effect) return;
        for (auto* system : effect->gameObject->AllWithin<ParticleSystem>(Inactive::Include)) {
            system->SetSortingLayer(SortingLayers::Id(NameOf(SpriteLayer::S_DRAGGABLE)));
            system->SetSortingOrder(0);
        }
        effect.Play();
    }

    void FadeUsed() {
        // Does nothing for a fresh tissue, or for one without a KTEFadeObject.
        if (auto fade = wasUsed ? Get<KTEFadeObject>() : nullptr) fade->StartFade();
    }

    void SetSprites(bool isFresh) {
        Draggable()->Sprites()->MainSprite()->SetEnabled(isFresh);
        used->SetActive(!isFresh);
        // The visible picture has changed, so the colliders are fitted anew.
        Draggable()->Physics()->UpdateColliders();
    }

    void KTEMakeupRemover_OnDestroyEvent() {
        wasUsed = false;
        SetSprites(true);
    }

    bool wasUsed = false;
};
DESCRIBE(KTEMakeupRemover, target, used, sound, effect, removeFacialDuration);

}  // namespace
