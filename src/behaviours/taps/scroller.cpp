#include "core/script.h"
#include "engine/object/unused_fields.h"

namespace {

// Shows one of several things; buttons slide the next one in.
class KTEScroller : public KTBehaviour {
    COMPONENT(KTEScroller, KTBehaviour)
    Delegate OnScroll;
    Ref<KTClickableObject> rightButton, leftButton;
    float slideDistance = 0;  // world units
    float slideTime = 0.1f;
    List<Ref<GameObject>> objects;
    bool loop = false;  // from the last one to the first
    int activeSet = 0;  // index of the thing that is shown
    Ref<AudioClip> scrollSound;
    float scrollVolume = 1;

    void Start() override {
        if (slideTime <= 0) slideTime = 0.1f;
        std::erase(objects, nullptr);
        activeSet = Clamp(activeSet, 0, std::max(int(objects.size()) - 1, 0));
        if (rightButton) Listen(rightButton->OnPointerDown, &Self::HandleRightClick);
        if (leftButton) Listen(leftButton->OnPointerDown, &Self::HandleLeftClick);
        ShowOnly(objects, activeSet);
    }

    void BeforeSave() override { EndSlide(); }

  private:
    void HandleRightClick() { Scroll(1); }
    void HandleLeftClick() { Scroll(-1); }
    void Scroll(int step) {
        int count = int(objects.size());
        int newSet = activeSet + step;
        if (sliding || count < 2 || (!loop && (newSet < 0 || newSet >= count))) return;
        EndSlide();  // ends a slide that was cut off
        PlaySound(scrollSound, scrollVolume);
        OnScroll(this);
        leaving = objects[activeSet]->transform;
        activeSet = Wrap(newSet, count);
        position = leaving->LocalPosition();
        sliding = StartRoutine(Slide(objects[activeSet]->transform, {float(step) * slideDistance, 0, 0}));
    }

    Routine Slide(Ref<Transform> arriving, Vector3 way) {
        arriving->gameObject->SetActive(true);
        co_await Over(slideTime, [=, this](float part) {
            leaving->SetPosition(Middle() - way * part);
            arriving->SetPosition(Middle() + way * (1 - part));
        });
        EndSlide();
    }

    Vector3 Middle() const {  // where things are shown, in world units
        auto parent = leaving->Parent();
        return parent ? parent->TransformPoint(position) : position;
    }

    void EndSlide() {
        if (!leaving) return;
        sliding.Stop();
        for (auto& thing : objects) {
            if (thing->transform->Parent() == leaving->Parent())
                thing->transform->SetLocalPosition(position);  // without rounding
            else
                thing->transform->SetPosition(Middle());
        }
        ShowOnly(objects, activeSet);
        leaving = nullptr;
    }

    Ref<Transform> leaving;  // the thing that slides out; null when nothing slides
    Vector3 position;        // of that thing before, seen from its parent
    RoutineHandle sliding;
};
DESCRIBE_WITH_UNUSED(KTEScroller, rightButton, leftButton, slideDistance, slideTime, objects,
                     UNUSED_FIELD(Ref<AudioClip>, dressChangeSound), loop, activeSet, scrollSound, scrollVolume);
METHODS(KTEScroller, HandleLeftClick, HandleRightClick);
EVENTS(KTEScroller, OnScroll);

}  // namespace
