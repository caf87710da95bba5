/*
 * Tools that act at a mouth. The toothbrush and the spray check the tag of the region they are
 * held over and hand it to WorkOn, which starts YWork once for that region and calls Rest when it
 * is left or the tool is let go. The thermometer has no such routine: attach and detach events
 * start tweens that turn it and stretch its column, and landing in a socket cuts them short.
 */
#include "behaviours/things/attach.h"
#include "behaviours/toolkit/fill_room.h"
#include "behaviours/tools/held_tool.h"
#include "core/objects/hovering.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

namespace {

// A toothbrush: when a finger holds it to a mouth, it begins to scrub, with foam.
class KTEToothbrush : public HeldTool {
    COMPONENT(KTEToothbrush, HeldTool)
    float leftSideRotate = 0;  // degrees at the mouth, when left is true
    bool leftMirror = false, left = true;
    float rightSideRotate = 0;  // degrees at the mouth, when left is false
    bool rightMirror = false;
    float brushDelay = 1.2f;  // seconds
    float brushSpeed = 10;
    Vector2 brushLocation;  // of the bristles
    Ref<GameObject> toothpasteParticle;
    Ref<AudioClip> brushSound;
    SensitiveType mouthSocket;

    void Start() override {
        whileOn.sound = LoopSound(brushSound);
        FillRoom(whileOn.sound.Controller());
        Super::Start();
    }

    void OnOverHoverHold(KTHovering* mouth) override {
        if (mouth->hoverTag != mouthSocket) return;
        // Mirroring and turning come first, because BrushPoint reads both to find the bristles.
        SetMirrored(left ? leftMirror : rightMirror);
        Draggable()->Sprites()->SetLocalRotation(left ? leftSideRotate : rightSideRotate);
        // Shifts the brush by the gap between bristles and mouth, so that the bristles lie on the
        // mouth. This also takes back the sway that YWork added, which would otherwise pile up.
        SetWorldPosition(WorldPosition() + mouth->WorldPosition() - BrushPoint());
        WorkOn(mouth);
    }

    void HandleResize() { Draggable()->Physics()->UpdateColliders(); }  // for partners who give it another picture

  private:
    void SetMirrored(bool on) {
        auto picture = Draggable()->Sprites()->MainSprite();
        picture->SetFlip(on, picture->FlipY());
    }

    // Mirrors brushLocation if the picture is flipped, and then rotates it with the pictures. A
    // brushLocation of (1, 0) turned by 90 degrees lies 1 unit above the tool, or 1 unit below it
    // when flipped.
    Vector2 BrushPoint() {
        auto sprites = Draggable()->Sprites();
        float side = sprites->MainSprite()->FlipX() ? -1 : 1;
        float angle = sprites->LocalRotation() / kDegrees;
        float x = side * brushLocation.x;
        float y = brushLocation.y;
        float c = std::cos(angle);
        float s = std::sin(angle);
        return WorldPosition() + Vector2(x * c - y * s, x * s + y * c);
    }

    Routine YWork() override {
        // Leaving the mouth during this delay stops the routine here, so that neither sound nor
        // foam begins.
        co_await Seconds(brushDelay);
        auto mouth = Target<KTHovering>();
        Switch(true);
        if (toothpasteParticle) {
            // The foam hangs from the parent of the mouth and not from the brush, so it does not
            // sway along. It lasts for one scrub, and DontSave keeps it out of saved rooms.
            foam = Instantiate(toothpasteParticle.get(), mouth->transform->Parent());
            foam->hideFlags |= GameObject::DontSave;
            foam->transform->SetPosition(mouth->WorldPosition3());
            if (auto bubbles = foam->Within<ParticleSystem>()) bubbles->Play();
        }
        // Has no end of its own; WorkOn stops the routine. The sine divided by 5 moves the brush
        // by at most 0.2 units in a frame.
        while (true) {
            SetWorldPositionX(WorldPosition().x + std::sin(brushSpeed * Time::Now()) / 5);
            co_await NextFrame();
        }
    }

    void Rest() override {
        // There is no foam if the work ended within brushDelay or no toothpasteParticle is set.
        if (foam) Destroy(foam);
        SetMirrored(false);
        Super::Rest();
    }

    Ref<GameObject> foam;
};
DESCRIBE_WITH_UNUSED(KTEToothbrush, leftSideRotate, leftMirror, left, rightSideRotate, rightMirror, brushDelay,
                     UNUSED_FIELD(float, brushLength, 0.5f), brushSpeed, brushLocation, toothpasteParticle, brushSound,
                     mouthSocket);
METHODS(KTEToothbrush, HandleResize);

// A spray that works while a finger holds it to a mouth.
class KTESpray : public HeldTool {
    COMPONENT(KTESpray, HeldTool)
    Ref<AudioClip> spraySound;
    Effect particle;

    void Start() override {
        whileOn.sound = LoopSound(spraySound);
        whileOn.effect = particle;
        Super::Start();
    }

    void OnOverHoverHold(KTHovering* hover) override {
        if (hover->hoverTag.IsEqual(KTTagsDefinitions::DefaultHoverTags::CharMouth)) WorkOn(hover);
    }

  private:
    // Sprays at once and without tipping, so Rest only switches off and has no angle to turn back.
    Routine YWork() override {
        Switch(true);
        co_return;
    }

    void Rest() override { Switch(false); }
};
DESCRIBE(KTESpray, spraySound, particle);

// A thermometer: in a mouth it turns, and its column rises.
class KTEThermometer : public KTEOnHoverUpAttach {
    COMPONENT(KTEThermometer, KTEOnHoverUpAttach)
    Ref<AudioClip> increaseTempSound, decreaseTempSound;
    Ref<GameObject> scaleLiquid;
    int rotateToZ = 60;                      // degrees
    float duration = 1;                      // seconds
    float minScaleX = 0.07f, maxScaleX = 1;  // of the column

    void Start() override {
        Super::Start();
        Listen(OnAttach, &Self::HandleAttach);
        Listen(OnDetach, &Self::HandleDetach);
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        auto* tag = Draggable()->ContainsSocketTag(socket->socketTag);
        // A turn that is still running would go on to overwrite the rotation and the column set
        // below.
        Tween::Stop(this);
        if (scaleLiquid) {
            Tween::Stop(scaleLiquid);
            scaleLiquid->transform->SetLocalScale({minScaleX, 1, 1});
        }
        // If the draggable does not list the tag of this socket, tag is null and the thermometer
        // lies at 0 degrees.
        SetLocalRotation(tag ? tag->rotate : 0);
    }

  private:
    void HandleAttach() {
        // Must be read before UpdateSorting replaces it, since HandleDetach puts this number back.
        order = Draggable()->SortingOrder();
        Draggable()->UpdateSorting(std::numeric_limits<int>::max(), SpriteLayer::S_INTERACTIVE);  // before the face
        Turn(float(rotateToZ), maxScaleX, increaseTempSound);
    }

    void HandleDetach() {
        Draggable()->SetSortingOrder(order);
        Turn(0, minScaleX, decreaseTempSound);
    }

    void Turn(float degrees, float column, const Ref<AudioClip>& sound) {
        Tween::RotateTo(this, degrees, duration);
        if (scaleLiquid) Tween::ScaleTo(scaleLiquid, {column, 1, 1}, duration).Ease(Ease::Linear);
        // Taken out early, the thermometer would otherwise play the rising and the falling sound
        // together.
        if (playing) playing->Stop();
        playing = PlaySoundHere(sound);
    }

    int order = 0;  // its sorting order before it was in a mouth
    Ref<KTAudioController> playing;
};
DESCRIBE(KTEThermometer, increaseTempSound, decreaseTempSound, scaleLiquid, rotateToZ, duration, minScaleX, maxScaleX);

}  // namespace
