#include "behaviours/toolkit/settle.h"
#include "core/script.h"
#include "engine/animate/tween.h"

// The charts on the walls of the nurse's room.
namespace {

// A ruler on the wall. Its slider goes to the top of the person who stands in front of it.
class KTCPreschoolMeasurer : public KTResponse {
    COMPONENT(KTCPreschoolMeasurer, KTResponse)
    Ref<AudioClip> inSocketSound, outSocketSound;
    RComponent rRuler;         // the slider
    bool restsAtZero = false;  // the slider's local y at rest is 0; false: where content has it

    void Start() override {
        if (auto ruler = Ruler(); ruler && !restsAtZero) rest = ruler->LocalPosition().y;
        receivedSound = KeepSound(inSocketSound);
        removedSound = KeepSound(outSocketSound);
    }

    void WhenLoaded() override {
        auto person = Socket()->FirstChild();
        Settle(Ruler(), OnlyY(person ? HeightOf(person) : rest));
    }

    void BeforeSave() override {
        if (!restsAtZero) Settle(Ruler(), OnlyY(rest));  // the next start finds it there
    }

    void OnReceivedObject(KTDraggableObject* person) override { SlideRuler(HeightOf(person), receivedSound); }
    void OnRemovedObject(KTDraggableObject*) override { SlideRuler(rest, removedSound); }

  private:
    static constexpr float kMaxHeight = 1.88f;

    Ref<Transform> Ruler() const { return rRuler.GetTarget<Transform>(); }
    float HeightOf(KTDraggableObject* person) const {  // as the slider's local y
        auto ruler = Ruler();
        if (!ruler) return rest;
        float top = person->Physics()->DraggableCollider()->GetBounds().Max().y;
        float above = top - ruler->Position().y + ruler->LocalPosition().y - rest;
        return rest + Clamp(above, 0.f, kMaxHeight);
    }

    void SlideRuler(float height, OwnSound& sound) {
        receivedSound.Stop();
        removedSound.Stop();
        sound.Play();
        if (auto ruler = Ruler()) Tween::MoveTo(ruler, OnlyY(height), 1).Local();
    }

    float rest = 0;
    OwnSound receivedSound, removedSound;
};
DESCRIBE(KTCPreschoolMeasurer, inSocketSound, outSocketSound, rRuler, restsAtZero).ContentOnly({"restsAtZero"});

// A chart that a tap rolls up or down. It has three children: one that is seen while the chart is down, one that is
// seen while the chart is up, and the sheet.
class KTCPreschoolEyeBoard : public KTInteractive {
    COMPONENT(KTCPreschoolEyeBoard, KTInteractive)
    Ref<AudioClip> rollUpSound, rollDownSound;

    void Start() override {
        Sheet()->SetLocalScale({Sheet()->LocalScale().x, 1, 1});
        ShowParts();
    }

    void OnPointerDown(Vector2) override {
        if (rolling) return;
        PlaySound(rolledUp ? rollDownSound : rollUpSound);
        rolledUp = !rolledUp;
        if (!rolledUp) ShowParts();
        rolling = Tween::ScaleTo(Sheet(), OnlyY(rolledUp ? 0.04f : 1), 0.5f).Then(this, &Self::ShowParts);
    }

  private:
    enum { SeenWhenDown, SeenWhenUp, TheSheet };  // numbers of the children

    Transform* Sheet() const { return transform->Child(TheSheet); }
    void ShowParts() {
        transform->Child(SeenWhenDown)->gameObject->SetActive(!rolledUp);
        transform->Child(SeenWhenUp)->gameObject->SetActive(rolledUp);
    }

    bool rolledUp = false;
    Tween rolling;
};
DESCRIBE(KTCPreschoolEyeBoard, rollUpSound, rollDownSound).NotSaved();

}  // namespace
