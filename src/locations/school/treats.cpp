#include "behaviours/containers/data_holder.h"
#include "ui/gifts.h"

namespace {

// A shelf of treats. Buttons choose the kind, arrows turn the pages; a sign says that there is none of a kind yet. A
// treat that was won is shown at once.
class KTCSchoolGiftsManager : public KTBehaviour {
    COMPONENT(KTCSchoolGiftsManager, KTBehaviour)
    Ref<KTClickableObject> stickIceCream, doughnut, coneIceCream, leftArrow, rightArrow;
    std::vector<Ref<GameObject>> categoryParents;  // named for their kinds
    Ref<GameObject> objectsParent;                 // of the pages
    int index = 0;
    RGameObject closedSign;
    std::string presentCategory = "stick";

    void WhenLoaded() override {
        Listen(stickIceCream->OnPointerDown, &Self::ShowSticks);
        Listen(doughnut->OnPointerDown, &Self::ShowDoughnuts);
        Listen(coneIceCream->OnPointerDown, &Self::ShowCones);
        Listen(leftArrow->OnPointerDown, &Self::TurnBack);
        Listen(rightArrow->OnPointerDown, &Self::TurnOn);
        for (auto* gift : KTUtilities::FindAllComponentsOfType<KTGiftItem>())
            Listen(gift->onGiftAllocated, &Self::HandleGiftAllocated);
        ShowPage(index);
        bool isKnown = std::ranges::any_of(kKinds, [this](auto* kind) { return presentCategory == kind; });
        ChangeCategory(isKnown ? presentCategory : "doughnut");
    }

  private:
    static constexpr const char* kKinds[] = {"stick", "doughnut", "cone"};
    static constexpr float kAway = 20, kFarAway = 9999;  // up there nobody sees them

    void ShowSticks() { ChangeCategory("stick"); }
    void ShowDoughnuts() { ChangeCategory("doughnut"); }
    void ShowCones() { ChangeCategory("cone"); }
    void TurnBack() { Turn(-1); }
    void TurnOn() { Turn(1); }
    void Turn(int way) {
        int pages = objectsParent->transform->ChildCount();
        if (pages) ShowPage(index = (index + way + pages) % pages);
    }
    void ShowPage(int page) {
        auto pages = objectsParent->transform->Children();
        for (int i = 0; i < int(pages.size()); ++i) pages[size_t(i)]->SetLocalPosition({0, i == page ? 0 : kFarAway, 0});
    }
    void ChangeCategory(const std::string& kind) {
        presentCategory = kind;
        for (auto& category : categoryParents) {
            for (auto* treats : category->AllBelow<KTConstantSpawner>()) Spread(*treats);
            bool isShown = NameContains(category, kind, Letters::AnyCase);
            category->transform->SetLocalPosition({0, isShown ? 0 : kAway, 0});
            if (isShown && closedSign.IsAssigned())
                closedSign.Target()->SetActive(category->AllBelow<KTEDataHolder>().empty());
        }
    }
    static void Spread(const KTConstantSpawner& treats) {
        constexpr float kPlaces[] = {0, 0.69f, 1.35f};
        for (size_t i = 1; i < 3 && i < treats.spawnTargets.size(); ++i)
            treats.spawnTargets[i]->SetLocalPosition({kPlaces[i], 0, 0});
    }
    void HandleGiftAllocated(Object* gift) {
        auto* treat = As<GameObject>(gift);
        auto about = treat ? treat->Get<KTEDataHolder>() : nullptr;
        if (!about) return;
        for (std::string kind : kKinds) {
            if (about->strings.find(kind) == std::string::npos) continue;
            ChangeCategory(kind);
            if (closedSign.IsAssigned()) closedSign.Target()->SetActive(false);
            if (kind == "stick") ShowPage(about->ints == 1 ? 0 : 1);
            return;
        }
    }
};
DESCRIBE(KTCSchoolGiftsManager, stickIceCream, doughnut, coneIceCream, leftArrow, rightArrow, categoryParents,
         objectsParent, index, closedSign, presentCategory);

}  // namespace
