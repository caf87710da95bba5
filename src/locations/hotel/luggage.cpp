#include "behaviours/bathroom/toilet_paper.h"
#include "behaviours/containers/tagged.h"
#include "behaviours/food/vessels.h"
#include "behaviours/wearables/clothing.h"
#include "behaviours/wearables/head_items.h"
#include "behaviours/wearables/shoes.h"
#include "engine/object/kept.h"

namespace {

// An open suitcase for clothes. It shows one of them. Two buttons go to the next and to the previous one.
class KTCSuitcase : public KTBehaviour {
    COMPONENT(KTCSuitcase, KTBehaviour)
    Ref<AudioClip> changeClothes;
    Ref<KTClickableObject> leftBtn, rightBtn;

    void WhenLoaded() override {
        clothSocket = Below<KTSocket>();
        clothSocket->draggableIgnoreInterogations.Add(this, &Self::IgnoreNotCloth);
        Listen(clothSocket->OnReceivedObject, &Self::HandleAdd);
        Listen(clothSocket->OnRemovedObject, &Self::HandleRemove);
        Listen(leftBtn->OnPointerUp, &Self::HandleLeft);
        Listen(rightBtn->OnPointerUp, &Self::HandleRight);
        ShowSame();  // after a pause it is the same as before
    }

    void BeforeSave() override {  // after a restart the suitcase has only active clothes, and shows the first
        int count = clothSocket->Count();
        for (int i = 0; i < count; ++i) {
            auto item = clothSocket->GetDraggableAtIndex((shown + i) % count);
            item->SetActive(true);
            item->transform->SetSiblingIndex(item->transform->Parent()->ChildCount() - 1);
        }
        After(0, &Self::ShowSame);
    }

  private:
    bool IgnoreNotCloth(KTDraggableObject* thing, Vector2) {
        return !thing->Get<KTEClothItem>() && !thing->Get<KTEShoes>();
    }

    void HandleLeft() { Leaf(-1); }
    void HandleRight() { Leaf(1); }
    void Leaf(int way) {
        PlaySoundHere(changeClothes);
        Turn(way);
    }

    void Turn(int way) {  // skips clothes that still grow back
        const int count = clothSocket->Count();
        for (int i = 0; i < count; ++i) {
            if (ShowCloths((shown + way + count) % count); !clothSocket->GetDraggableAtIndex(shown)->IsGrowingBack())
                return;
        }
    }

    void HandleAdd(Object*, KTDraggableObject* item) {
        After(0, item->IsGrowingBack() ? &Self::ShowSame : &Self::ShowLast);
    }

    void HandleRemove(Object*, KTDraggableObject* thing) {
        thing->SetActive(true);
        if (auto outfit = thing->Get<KTEClothing>()) outfit->ChangeToFolded();
        Turn(-1);
    }

    void ShowLast() { ShowCloths(clothSocket->Count() - 1); }
    void ShowSame() { ShowCloths(shown); }
    void ShowCloths(int number) {
        constexpr float kHangs = 0.5f;
        shown = number;
        for (int i = 0; i < clothSocket->Count(); ++i) {
            auto item = clothSocket->GetDraggableAtIndex(i);
            item->SetActive(i == shown);
            if (i != shown) continue;
            item->Physics()->SetKinematic(true);
            auto outfit = item->Get<KTEClothing>();
            if (!outfit) continue;
            outfit->ChangeState(KTEClothing::ClothStateType::Standing, true);
            if (!outfit->babySize) item->SetLocalPositionY(kHangs);
        }
    }

    Ref<KTSocket> clothSocket;
    int shown = 0;
};
DESCRIBE_WITH_KEPT(KTCSuitcase, changeClothes, KEPT(Ref<Transform>, baseObj), leftBtn, rightBtn);

// Perfume. It sprays while it is held over somebody's clothes.
class KTEHotelPerfume : public KTInteractive {
    COMPONENT(KTEHotelPerfume, KTInteractive)
    Ref<AudioClip> perfumeSound;

    void OnOverSocketHold(Object*, KTSocket* socket) override {
        constexpr float kPause = 1.6f;
        constexpr int kPuffs = 5;
        if (alreadyCalled || !socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharOutfit)) return;
        alreadyCalled = true;
        Effect(Below<KTEInstantiateParticleSystem>()).Emit(kPuffs);
        PlaySound(perfumeSound);
        After(kPause, &Self::ResetState);
    }

  private:
    void ResetState() { alreadyCalled = false; }
    bool alreadyCalled = false;
};
DESCRIBE(KTEHotelPerfume, perfumeSound);

// A holder for toilet paper. The roll's KTEDataHolder names the colour in which the holder shows the roll.
class KTCHotelPaperHolder : public PaperHolder {
    COMPONENT(KTCHotelPaperHolder, PaperHolder)
};
DESCRIBE_WITH_KEPT(KTCHotelPaperHolder, KEPT(int, remainingPiece, -1));

// A trash can for bottles. A bottle that still tips back when it is thrown away stands upright at once.
class KTCBottleTrash : public KTResponse {
    COMPONENT(KTCBottleTrash, KTResponse)
    void OnBeforeReceivedObject(Object*, KTDraggableObject* thing) override {
        if (auto bottle = thing->Get<KTEBottle>()) bottle->BeforeSave();
    }
};
DESCRIBE(KTCBottleTrash);

// A socket that refuses bags, suitcases, gift boxes and large cakes.
class KTCIgnoreBag : public KTResponse {
    COMPONENT(KTCIgnoreBag, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return IsCarrier(thing); }
};
DESCRIBE(KTCIgnoreBag);

}  // namespace
