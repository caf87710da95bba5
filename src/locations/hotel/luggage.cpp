#include "behaviours/containers/tagged.h"
#include "behaviours/wearables/clothing.h"
#include "behaviours/wearables/shoes.h"
#include "engine/object/unused_fields.h"

namespace {

// An open suitcase for clothes. It shows one of them. Two buttons go to the next and to the previous one.
class KTCSuitcase : public KTBehaviour {
    COMPONENT(KTCSuitcase, KTBehaviour)
    Ref<AudioClip> changeClothes;
    Ref<KTClickableObject> leftBtn, rightBtn;
    bool opensAsLeft = false;  // after a restart it shows what it showed before, not the first thing

    void WhenLoaded() override {
        clothSocket = Within<KTSocket>();
        clothSocket->draggableIgnoreInterogations.Add(this, &Self::IgnoreNotCloth);
        Listen(clothSocket->OnReceivedObject, &Self::HandleAdd);
        Listen(clothSocket->OnRemovedObject, &Self::HandleRemove);
        if (leftBtn) Listen(leftBtn->OnPointerUp, &Self::HandleLeft);
        if (rightBtn) Listen(rightBtn->OnPointerUp, &Self::HandleRight);
        ShowSame();  // after a pause it is the same as before
    }

    void BeforeSave() override {  // after a restart the suitcase has only active clothes, and shows the first
        int count = clothSocket->Count(), first = opensAsLeft ? shown : 0;
        for (int i = 0; i < count; ++i) {
            auto thing = clothSocket->GetDraggableAtIndex(Wrap(first + i, count));
            thing->SetActive(true);
            thing->transform->SetSiblingIndex(thing->transform->Parent()->ChildCount() - 1);
        }
    }

  private:
    bool IgnoreNotCloth(KTDraggableObject* thing) { return !thing->Get<KTEClothItem>() && !thing->Get<KTEShoes>(); }

    void HandleLeft() { BrowseClothes(-1); }
    void HandleRight() { BrowseClothes(1); }
    void BrowseClothes(int step) {
        PlaySoundHere(changeClothes);
        ShowNeighbour(step);
    }

    void ShowNeighbour(int step) {  // skips clothes that still grow back
        int count = clothSocket->Count();
        for (int i = 0; i < count; ++i) {
            ShowCloths(Wrap(shown + step, count));
            if (!clothSocket->GetDraggableAtIndex(shown)->IsGrowingBack()) return;
        }
    }

    void HandleAdd(KTDraggableObject* thing) { After(0, thing->IsGrowingBack() ? &Self::ShowSame : &Self::ShowLast); }

    void HandleRemove(KTDraggableObject* thing) {
        thing->SetActive(true);
        if (auto outfit = thing->Get<KTEClothing>()) outfit->ChangeToFolded();
        ShowNeighbour(-1);
    }

    void ShowLast() { ShowCloths(clothSocket->Count() - 1); }
    void ShowSame() { ShowCloths(shown); }
    void ShowCloths(int number) {
        constexpr float kHangs = 0.5f;
        constexpr Vector2 kHangingSize{0.66f, 1.44f}, kHangingMiddle{0, -0.64f};  // where a finger touches an outfit
        shown = number;
        for (int i = 0; i < clothSocket->Count(); ++i) {
            auto thing = clothSocket->GetDraggableAtIndex(i);
            thing->SetActive(i == shown);
            if (i != shown) continue;
            thing->Physics()->SetKinematic(true);
            auto outfit = thing->Get<KTEClothing>();
            if (!outfit) continue;
            outfit->ChangeState(KTEClothing::ClothStateType::Standing, true);
            if (!outfit->babySize) thing->SetLocalPositionY(kHangs);
            if (auto* box = As<BoxCollider2D>(thing->Physics()->DraggableCollider())) {
                box->SetSize(kHangingSize);
                box->SetOffset(kHangingMiddle);
            }
        }
    }

    Ref<KTSocket> clothSocket;
    int shown = 0;
};
DESCRIBE_WITH_UNUSED(KTCSuitcase, changeClothes, UNUSED_FIELD(Ref<Transform>, baseObj), leftBtn, rightBtn, opensAsLeft)
    .ContentOnly({"opensAsLeft"});

// A socket that refuses bags, suitcases, gift boxes and large cakes.
class KTCIgnoreBag : public KTResponse {
    COMPONENT(KTCIgnoreBag, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return IsCarrier(thing); }
};
DESCRIBE(KTCIgnoreBag);

}  // namespace
