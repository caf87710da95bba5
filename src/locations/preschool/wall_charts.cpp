#include "core/script.h"
#include "engine/animate/tween.h"

// The charts on the walls of the nurse's room.
namespace {

// A ruler on the wall. Its slider goes to the top of the person who stands in front of it.
class KTCPreschoolMeasurer : public KTResponse {
    COMPONENT(KTCPreschoolMeasurer, KTResponse)
    Ref<AudioClip> inSocketSound, outSocketSound;
    RComponent rRuler;  // the slider; at rest its local y is 0

    void Start() override {
        receivedSound = KeepSound(inSocketSound);
        removedSound = KeepSound(outSocketSound);
    }

    void WhenLoaded() override {
        auto person = Socket()->FirstChild();
        if (auto ruler = rRuler.GetTarget<Transform>()) ruler->SetLocalPosition({0, person ? HeightOf(person) : 0});
    }

    void OnReceivedObject(KTDraggableObject* person) override { SlideRuler(HeightOf(person), receivedSound); }
    void OnRemovedObject(KTDraggableObject*) override { SlideRuler(0, removedSound); }

  private:
    static constexpr float kMaxHeight = 1.88f;

    float HeightOf(KTDraggableObject* person) const {
        auto scale = rRuler.IsAssigned() ? rRuler.GetTarget<Transform>()->Parent() : nullptr;
        if (!scale) return 0;
        float top = person->Physics()->DraggableCollider()->GetBounds().Max().y;
        return std::clamp(top - scale->Position().y, 0.f, kMaxHeight);
    }

    void SlideRuler(float height, OwnSound& sound) {
        receivedSound.Stop();
        removedSound.Stop();
        sound.Play();
        if (auto ruler = rRuler.GetTarget<Transform>()) Tween::MoveTo(ruler, OnlyY(height), 1).Local();
    }

    OwnSound receivedSound, removedSound;
};
DESCRIBE(KTCPreschoolMeasurer, inSocketSound, outSocketSound, rRuler);

// A chart that a tap rolls up or down. It has three children: one that is seen while the chart is down, one that is
// seen while the chart is up, and the sheet.
class KTCPreschoolEyeBoard : public KTInteractive {
    COMPONENT(KTCPreschoolEyeBoard, KTInteractive)
    Ref<AudioClip> rollUpSound, rollDownSound;

    void Start() override {
        Sheet()->SetLocalScale({1, 1, 1});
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
