#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/work.h"
#include "engine/animate/animator.h"
#include "engine/math/random.h"

namespace {

// A sewing machine. With a reel of thread it sews a new decoration on the clothes in it: one of the children of their
// object "Decorations". A dress has such an object for each of its pictures. Without one, the decorations are the
// second child of the first child, as a hat has them.
class KTCFashionShowSewingMachine : public KTResponse {
    COMPONENT(KTCFashionShowSewingMachine, KTResponse)
    Ref<AudioClip> sound;
    Effect ps;
    Ref<Animator> anim;  // with the states "sewingMachine" and "Default"
    Ref<KTSocket> threadSocket;

    void WhenLoaded() override {
        if (!threadSocket) return;
        Listen(threadSocket->OnReceivedObject, &Self::OnReceivedObject);
        Listen(threadSocket->OnGrownBack, &Self::HandleThreadBack);
    }

    void OnReceivedObject(KTDraggableObject*) override {
        if (!KTSocket::isQuiet) StartSewing();  // after a restart the decoration is there already
    }

    void OnRemovedObject(KTDraggableObject*) override {
        sewing.Stop();
        StopMachine();
    }

  private:
    static constexpr float kSews = 0.8f, kRunsOn = 0.2f;  // seconds
    static constexpr int kSeamChild = 2;                  // of a dress's picture

    void HandleThreadBack() { After(0, &Self::StartSewing); }  // later, because scripts are silent during this event
    void StartSewing() {
        auto clothes = Socket()->FirstChild();
        auto thread = threadSocket ? threadSocket->FirstChild() : nullptr;
        if (!clothes || !thread || thread->IsGrowingBack()) return;
        CancelAfter(&Self::StopMachine);
        if (anim) anim->Play("sewingMachine");
        ps.Play();
        PlaySoundHere(sound);
        sewing.Begin(this, kSews, &Self::AddDecorToHat);
        sewing.lock.CloseAll(clothes);
        sewing.lock.CloseAll(thread);
    }

    void StopMachine() {
        if (anim) anim->Play("Default");
        ps.Stop();
    }

    void AddDecorToHat() {  // or to a dress
        Postpone(kRunsOn, &Self::StopMachine);
        auto clothes = Socket()->FirstChild();
        if (!clothes) return;
        for (auto& thing : {clothes, threadSocket->FirstPresent()}) MakeTouchable(thing);
        int chosen = -1;
        for (auto* decorations : DecorationsOf(clothes)) {
            if (chosen < 0) chosen = OtherDecoration(decorations);
            ShowOnlyChild(decorations, chosen);
            auto dressPicture = decorations->Parent();
            if (dressPicture->ChildCount() > kSeamChild) dressPicture->Child(kSeamChild)->gameObject->SetActive(true);
        }
    }

    static List<Transform*> DecorationsOf(const KTDraggableObject* clothes) {
        auto groups = clothes->gameObject->AllWithin<Transform>(Inactive::Include);
        std::erase_if(groups, [](auto* part) { return part->GetName() != "Decorations"; });
        auto* hat = clothes->transform->ChildCount() ? clothes->transform->Child(0) : nullptr;
        if (groups.empty() && hat && hat->ChildCount() > 1) groups.push_back(hat->Child(1));
        return groups;
    }

    // Never the one that is worn, so that a child always sees what the machine has done.
    static int OtherDecoration(const Transform* decorations) {
        int count = decorations->ChildCount();
        int worn = 0;
        while (worn < count && !decorations->Child(worn)->gameObject->ActiveSelf()) ++worn;
        return worn == count ? Random::Index(count) : OtherIndex(worn, count);
    }

    TimedWork sewing;
};
DESCRIBE(KTCFashionShowSewingMachine, sound, ps, anim, threadSocket);

}  // namespace
