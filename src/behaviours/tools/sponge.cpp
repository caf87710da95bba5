#include "behaviours/characters/character.h"
#include "behaviours/characters/washable.h"
#include "behaviours/toolkit/lists.h"

namespace {

// A sponge. It washes everything that a finger rubs it over, a car as well as the people in it, and gets greyer. In a
// bucket it gets clean again.
class KTESponge : public KTBehaviour {
    COMPONENT(KTESponge, KTBehaviour)

    void Start() override {
        sponge = Above<KTDraggableObject>();
        picture = Within<SpriteRenderer>();
        if (!sponge) return;
        if (!sponge->ContainsSocketTag(kBucket)) sponge->socketTags.push_back({kBucket});
        sponge->socketIgnoreInterogations.Add(this, &Self::IsHandInCar);
        Listen(sponge->OnPointerDrag, &Self::Rub);
        Listen(sponge->OnOverSocketRecieve, &Self::Rinse);
    }

  private:
    // A person in the car must not take the sponge: it would disappear behind the door.
    bool IsHandInCar(KTSocket* hand) {
        auto person = hand->Above<KTECharacterController>();
        auto seat = person ? person->Draggable()->CurrentSocketParent() : nullptr;
        return seat && seat->Above<KTEPolygon>() && !seat->Above<KTECharacterController>();
    }

    void Rub(Vector2 position) {
        List<Ref<KTEPolygon>> washed;
        for (auto* under : Physics2D::OverlapPointAll(WorldPosition(), LayerMask::Of("L_INTERACTIVE"))) {
            if (under->transform->IsWithin(sponge->transform)) continue;
            auto dirty = KTEPolygon::Of(under);
            if (!dirty || IsListed(washed, dirty.get())) continue;
            dirty->MoveWashParticle(position);
            washed.push_back(dirty);
        }
        if (!washed.empty()) Show(Clamp(picture->GetColor().r - Time::Delta() / 10, 0.6f, 1.f));
    }

    void Rinse(KTSocket* socket) {
        if (socket->socketTag.name.find("BucketInside") == std::string::npos) return;
        rinsing.Stop();
        rinsing = StartRoutine(YFadeIn());
    }

    Routine YFadeIn() {
        constexpr float kSeconds = 0.3f;
        for (float grey = picture->GetColor().r; grey < 1; grey += Time::Delta() / kSeconds) {
            Show(grey);
            co_await NextFrame();
        }
        Show(1);
    }

    void Show(float grey) { picture->SetColor({grey, grey, grey, 1}); }

    static constexpr auto kBucket = "Park\\BucketInside";
    Ref<KTDraggableObject> sponge;
    Ref<SpriteRenderer> picture;
    RoutineHandle rinsing;
};
DESCRIBE(KTESponge);

}  // namespace
