/*
 * Shows one kind of treat at a time, and one page of the ice cream on sticks. Taps, arrows and
 * newly won treats all end in ChangeCategory, which picks shelves by a word in their names, or in
 * ShowPage, which picks a child of objectsParent by number. After loading, ShowCurrentTreats
 * brings the scene in line with presentCategory and index, which hold the choice between calls.
 */
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/names.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "ui/gifts.h"

namespace {

// A shelf of treats. Buttons choose the kind of treat, and arrows turn the pages. A sign tells that there is no treat
// of this kind yet. A treat that was won is shown at once.
class KTCSchoolGiftsManager : public KTBehaviour {
    COMPONENT(KTCSchoolGiftsManager, KTBehaviour)
    Ref<KTClickableObject> stickIceCream, doughnut, coneIceCream, leftArrow, rightArrow;
    List<Ref<Transform>> categoryParents;  // their names contain the kinds
    Ref<Transform> objectsParent;          // the parent of the pages
    int index = 0;
    RGameObject closedSign;
    std::string presentCategory = "stick";
    bool arrowsLeadBack = false;  // from another kind, which has no pages, to the ice cream on sticks
    bool besideFirst = false;     // treats stand beside the first one, wherever it is; false: always at the same places

    void WhenLoaded() override {
        if (stickIceCream) Listen(stickIceCream->OnPointerDown, &Self::ShowSticks);
        if (doughnut) Listen(doughnut->OnPointerDown, &Self::ShowDoughnuts);
        if (coneIceCream) Listen(coneIceCream->OnPointerDown, &Self::ShowCones);
        if (leftArrow) Listen(leftArrow->OnPointerDown, &Self::ShowPreviousPage);
        if (rightArrow) Listen(rightArrow->OnPointerDown, &Self::ShowNextPage);
        // Gifts that are hidden at this moment are included, so that they can report later as
        // well. HandleGiftAllocated sorts out those that are no treats.
        for (auto* gift : GameObject::FindAll<KTGiftItem>(Inactive::Include))
            Listen(gift->onGiftAllocated, &Self::HandleGiftAllocated);
        Postpone(0.2f, &Self::ShowCurrentTreats);  // once all shelves are filled
    }

  private:
    static constexpr auto kStick = "stick", kDoughnut = "doughnut", kCone = "cone";
    static constexpr const char* kKinds[] = {kStick, kDoughnut, kCone};

    void ShowCurrentTreats() {
        ShowPage(index);
        // The stored word may be longer or have capitals: "StickIceCream" becomes "stick". A word
        // that contains none of the kinds falls back to doughnuts.
        std::string shown = InSmallLetters(presentCategory);
        auto kind = std::ranges::find_if(kKinds, [&](auto* word) { return shown.find(word) != std::string::npos; });
        ChangeCategory(kind == std::end(kKinds) ? kDoughnut : *kind);
    }

    void ShowSticks() { ChangeCategory(kStick); }
    void ShowDoughnuts() { ChangeCategory(kDoughnut); }
    void ShowCones() { ChangeCategory(kCone); }
    void ShowPreviousPage() { TurnPage(-1); }
    void ShowNextPage() { TurnPage(1); }
    void TurnPage(int step) {
        if (!objectsParent) return;
        if (arrowsLeadBack && !objectsParent->gameObject->ActiveInHierarchy()) {
            ChangeCategory(kStick);
            return;
        }
        int pages = objectsParent->ChildCount();
        if (!pages) return;
        index = Wrap(index + step, pages);
        ShowPage(index);
    }

    void ShowPage(int page) {
        for (int i = 0; objectsParent && i < objectsParent->ChildCount(); ++i)
            SetInFront(objectsParent->Child(i), i == page);
    }

    // Several shelves may match the kind; the last of them decides about the sign. If none
    // matches, the sign stays as it was. A data holder below a shelf counts as a treat that is
    // there.
    void ChangeCategory(const std::string& kind) {
        presentCategory = kind;
        for (auto& category : categoryParents) {
            bool isShown = NameContains(category, kind, Letters::AnyCase);
            SetInFront(category, isShown);
            if (!isShown) continue;
            for (auto* treats : category->gameObject->AllWithin<KTConstantSpawner>()) SpreadTreats(*treats);
            SetShown(closedSign, !category->Within<KTEDataHolder>());
        }
    }

    // Moves the second and third target only. With the first at x 0.5 and besideFirst set, they go
    // to 1.19 and 1.85, otherwise to 0.69 and 1.35. The places don't depend on where these two
    // stood before, so repeated calls don't push them further along.
    void SpreadTreats(const KTConstantSpawner& treats) const {
        constexpr float kPlaces[] = {0, 0.69f, 1.35f};
        auto& targets = treats.spawnTargets;
        for (size_t i = 1; i < 3 && i < targets.size(); ++i)
            targets[i]->SetLocalPosition({kPlaces[i] + (besideFirst ? targets[0]->LocalPosition().x : 0), 0, 0});
    }

    void HandleGiftAllocated(Object* gift) {
        auto* treat = As<GameObject>(gift);
        auto about = GetFrom<KTEDataHolder>(treat);
        if (!about) return;
        for (std::string kind : kKinds) {
            // Unlike the names of shelves, this text must contain the kind in small letters. The
            // first kind found, in the order of kKinds, wins.
            if (about->strings.find(kind) == std::string::npos) continue;
            ChangeCategory(kind);
            SetShown(closedSign, false);
            if (auto copies = treat->Get<KTConstantSpawner>()) SpreadTreats(*copies);
            // Treats on sticks are spread over two pages: those with number 1 are on the first,
            // all others on the second.
            if (kind == kStick) ShowPage(about->ints == 1 ? 0 : 1);
            return;
        }
    }
};
DESCRIBE(KTCSchoolGiftsManager, stickIceCream, doughnut, coneIceCream, leftArrow, rightArrow, categoryParents,
         objectsParent, index, closedSign, presentCategory, arrowsLeadBack, besideFirst)
    .ContentOnly({"arrowsLeadBack", "besideFirst"});
METHODS(KTCSchoolGiftsManager, ShowPage, ChangeCategory);

}  // namespace
