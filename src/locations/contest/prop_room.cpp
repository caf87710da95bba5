/*
 * Runs the tappable furniture of a room: a cabinet that slides pages and turns a wheel, curtains
 * that slide shut and open, and a sticker cabinet that swaps pages at once. Each class keeps one
 * small piece of state, a page number or a shut flag, and has one method that brings the objects
 * in line with it. In the first two, a tap changes the state and starts tweens, and that method
 * runs when they end; taps in between are ignored. The same methods also set up the objects at the
 * start.
 */
#include "behaviours/containers/covers.h"
#include "behaviours/toolkit/settle.h"
#include "core/script.h"
#include "engine/animate/tween.h"

// The cabinets and the curtains of the prop room.
namespace {

// A cabinet of shelves with pages, which slide sideways. A wheel shows which of the four kinds of things is seen. A tap
// on the wheel goes to the next kind.
class KTCBeautyContestCategoryCabinetController : public KTBehaviour {
    COMPONENT(KTCBeautyContestCategoryCabinetController, KTBehaviour)
    struct Category {
        RECORD(Category)
        Ref<GameObject> categoryGO;
        List<Ref<GameObject>> pages;
    };
    float moveAmount = 3, moveDuration = 0.5f;
    RGameObject categoryWheel;
    RComponent categoryWheelBttn, leftButton, rightButton;
    Category baskets, wrappings, boxes, bows;
    Ref<AudioClip> wheelRotateSound;
    float pageHeight = 0;    // where the pages are, from the cabinet
    bool keepsPage = false;  // after a restart it shows the page that was seen before; otherwise the first one

    void WhenLoaded() override {
        ListenTo(categoryWheelBttn, &Self::HandleWheel);
        ListenTo(leftButton, &Self::HandleLeft);
        ListenTo(rightButton, &Self::HandleRight);
        // A slide under way ends in SettlePages by itself. Going on here would cut it short, and
        // two pages are active during a slide, so the first active one needn't be the current one.
        if (sliding) return;
        auto pages = Pages();  // the first active one was open when the room was saved
        auto open = std::ranges::find_if(pages, [](auto& page) { return page.object->ActiveSelf(); });
        if (open != pages.end()) {
            // Works back from the saved wheel to its angle for kind 0. With a page of kind 2 open
            // and the wheel at 200 degrees, the first kind is at 20, and kind 3 will be at 290.
            if (auto wheel = categoryWheel.Target())
                wheelAngleOfFirstKind = wheel->transform->LocalEuler().z - 90 * float(open->kind);
            if (keepsPage) current = int(open - pages.begin());
        }
        SettlePages();
    }

  private:
    struct Page {
        Ref<GameObject> object;
        int kind;
    };

    void ListenTo(const RComponent& button, void (Self::*handler)()) {
        if (auto clickable = button.GetTarget<KTClickableObject>()) Listen(clickable->OnPointerDown, handler);
    }

    // An index into this list is what current holds. Empty entries are left out, but a kind
    // without pages still uses up its number, so that each kind keeps its own quarter of the
    // wheel.
    List<Page> Pages() const {  // of all kinds, in a row
        List<Page> pages;
        int kind = 0;
        for (auto* category : {&baskets, &wrappings, &boxes, &bows}) {
            for (auto& page : category->pages)
                if (page) pages.push_back({page, kind});
            ++kind;
        }
        return pages;
    }

    void HandleLeft() { SlideTo(current - 1, -1); }
    void HandleRight() { SlideTo(current + 1, 1); }
    void HandleWheel() {
        auto pages = Pages();
        // Looks through the other pages once, starting after the current one, for the first of
        // another kind. With kinds 0, 0, 1, 3 and current 3, next is 4, which wraps to page 0. If
        // all pages are of one kind, nothing happens.
        for (int next = current + 1; next < current + int(pages.size()); ++next) {
            if (pages[Wrap(next, pages.size())].kind == pages[current].kind) continue;
            SlideTo(next, 1);
            return;
        }
    }

    void SlideTo(int page, int direction) {  // after the last page comes the first one
        auto pages = Pages();
        int count = int(pages.size());
        // With a single page, the one that leaves and the one that arrives would be the same
        // object.
        if (count < 2 || sliding) return;
        auto before = pages[current];
        // This has to come before WheelAngle(), which reads the kind of the current page.
        current = Wrap(page, count);
        auto& after = pages[current];
        if (after.kind != before.kind) {
            PlaySound(wheelRotateSound);
            if (auto wheel = categoryWheel.Target())
                Tween::RotateTo(wheel, WheelAngle(), moveDuration).Local().Ease(Ease::Linear);
        }
        // Direction 1 sends the old page out to the left while the new one comes in from the
        // right; -1 is the mirror image. Both take moveDuration, so the tween of the new page is
        // enough to tell when both are done.
        SlidePage(before.object, 0, -moveAmount * float(direction));
        sliding = SlidePage(after.object, moveAmount * float(direction), 0);
        sliding.Then(this, &Self::SettlePages);
    }

    Tween SlidePage(const Ref<GameObject>& page, float from, float to) {
        page->SetActive(true);
        page->transform->SetLocalPosition({from, pageHeight, 0});
        SetBoardsEnabled(page.get(), false);  // who is dropped beside the cabinet mustn't land there and vanish with it
        SetCut(page, true);
        // The one lock collects both pages of a slide, and SettlePages opens it for both.
        lock.CloseAll(page->transform);
        return Tween::MoveTo(page, OnlyX(to), moveDuration).Local().Ease(Ease::Linear);
    }

    // While a page slides, only the part of it inside the cabinet is seen.
    void SetCut(const Ref<GameObject>& page, bool on) {
        if (!cut) cut = Material::Create("Sprites/InsideMask");
        Ref<Material> before = on ? nullptr : cut;
        Ref<Material> after = on ? cut : nullptr;
        // Only pictures without a material of their own get the mask, and only those that have the
        // mask lose it again, so special materials survive a slide.
        for (auto* picture : page->AllWithin<Renderer>(Inactive::Include))
            if (picture->SharedMaterial() == before) picture->SetSharedMaterial(after);
    }

    float WheelAngle() const { return wheelAngleOfFirstKind + 90 * float(Pages()[current].kind); }
    // Ends a slide and also sets up the cabinet after loading. It undoes everything SlidePage did,
    // for all pages, and leaves just the current one active.
    void SettlePages() {
        auto pages = Pages();
        if (pages.empty()) return;
        sliding.Stop();
        lock.Open();
        for (int i = 0; i < int(pages.size()); ++i) {
            auto& page = pages[i].object;
            Tween::Stop(page);
            page->transform->SetLocalPosition({0, pageHeight, 0});
            SetCut(page, false);
            for (auto* board : page->AllWithin<KTPlacementCollider>()) board->EnableCollider();
            page->SetActive(i == current);
        }
        auto wheel = categoryWheel.Target();
        if (!wheel) return;
        Tween::Stop(wheel);
        wheel->transform->SetLocalEuler({0, 0, WheelAngle()});
    }

    Tween sliding;
    TouchLock lock;
    Ref<Material> cut;
    // Counts through the pages of all kinds, not within one kind.
    int current = 0;
    float wheelAngleOfFirstKind = 0;  // degrees
};
DESCRIBE(KTCBeautyContestCategoryCabinetController::Category, categoryGO, pages);
DESCRIBE(KTCBeautyContestCategoryCabinetController, moveAmount, moveDuration, categoryWheel, categoryWheelBttn,
         leftButton, rightButton, baskets, wrappings, boxes, bows, wheelRotateSound, pageHeight, keepsPage)
    .ContentOnly({"pageHeight", "keepsPage"});

// Curtains that hang at both sides. A tap shuts them, and the next tap opens them.
class KTCBeautyContestClosetCurtains : public KTBehaviour {
    COMPONENT(KTCBeautyContestClosetCurtains, KTBehaviour)
    float moveDuration = 0.8f;
    List<Ref<GameObject>> movingCurtainsLeft, movingCurtainsRight;
    List<Ref<Transform>> movingCurtainTargetPositionsLeft, movingCurtainTargetPositionsRight;
    Ref<GameObject> staticCurtainLeft, staticCurtainRight;
    Ref<GameObject> openCurtainsCollider;  // in front of the curtains while they are shut

    void Start() override {
        for (auto& area : {staticCurtainLeft, staticCurtainRight, openCurtainsCollider})
            if (area) Listen(area->Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap);
        // The state is read from the scene. Without this collider the curtains start open.
        isShut = openCurtainsCollider && openCurtainsCollider->ActiveSelf();
        ShowCurtains();
    }

  private:
    void HandleTap() {
        if (moving) return;
        // SlideCurtains reads the new value to choose where the pieces go.
        isShut = !isShut;
        SetShown(staticCurtainLeft, false);
        SetShown(staticCurtainRight, false);
        SlideCurtains(movingCurtainsLeft, movingCurtainTargetPositionsLeft, staticCurtainLeft);
        SlideCurtains(movingCurtainsRight, movingCurtainTargetPositionsRight, staticCurtainRight);
        if (moving)
            moving.Then(this, &Self::ShowCurtains);
        else
            ShowCurtains();
    }

    void SlideCurtains(const List<Ref<GameObject>>& pieces, const List<Ref<Transform>>& places,
                       const Ref<GameObject>& side) {
        for (size_t i = 0; i < pieces.size() && i < places.size(); ++i) {
            if (!pieces[i] || !places[i]) continue;
            // Shutting spreads the pieces over their own places; opening gathers them all at the
            // static curtain of their side. Without a static curtain they stay at their places
            // until they are hidden.
            Vector2 goal = (isShut || !side ? places[i].get() : side->transform)->Position();
            pieces[i]->SetActive(true);
            // All pieces take equally long, so the tween started last stands for both sides. If no
            // piece can move, HandleTap shows the end state at once.
            moving = Tween::MoveTo(pieces[i], goal, moveDuration).Ease(Ease::InOutSine);
        }
    }

    void ShowPieces(const List<Ref<GameObject>>& pieces, const List<Ref<Transform>>& places) const {
        for (size_t i = 0; i < pieces.size(); ++i) {
            SetShown(pieces[i], isShut);
            // Open pieces are hidden but not moved, so the next shutting starts from where the
            // last slide left them.
            if (isShut && pieces[i] && i < places.size() && places[i])
                pieces[i]->transform->SetPosition(Vector2(places[i]->Position()));
        }
    }

    void ShowCurtains() {
        ShowPieces(movingCurtainsLeft, movingCurtainTargetPositionsLeft);
        ShowPieces(movingCurtainsRight, movingCurtainTargetPositionsRight);
        SetShown(staticCurtainLeft, !isShut);
        SetShown(staticCurtainRight, !isShut);
        SetShown(openCurtainsCollider, isShut);
    }

    bool isShut = false;
    Tween moving;
};
DESCRIBE(KTCBeautyContestClosetCurtains, moveDuration, movingCurtainsLeft, movingCurtainsRight,
         movingCurtainTargetPositionsLeft, movingCurtainTargetPositionsRight, staticCurtainLeft, staticCurtainRight,
         openCurtainsCollider)
    .NotSaved();

// A cabinet of stickers. Two arrows turn its pages.
class KTCBeautyContestStickerCabinet : public KTBehaviour {
    COMPONENT(KTCBeautyContestStickerCabinet, KTBehaviour)
    Ref<KTClickableObject> leftArrow, rightArrow;
    List<RGameObject> pagesToScroll;
    int pageToStartOn = 0;
    bool keepsPage = false;  // pageToStartOn follows the taps, so that a restart changes nothing

    void Start() override {
        // With 3 pages, a start page of 5 becomes 2; without pages it is 0. This must run before
        // WhenLoaded, because with keepsPage ShowPage overwrites pageToStartOn.
        current = Clamp(pageToStartOn, 0, std::max(0, int(pagesToScroll.size()) - 1));
        // If either arrow is missing, neither works, but the start page is still shown.
        if (!leftArrow || !rightArrow) {
            LogError("Null Reference: Left and Right arrows are not assigned!");
            return;
        }
        Listen(leftArrow->OnPointerDown, &Self::ShowPreviousPage);
        Listen(rightArrow->OnPointerDown, &Self::ShowNextPage);
    }

    void WhenLoaded() override { ShowPage(current); }

  private:
    void ShowPreviousPage() { ShowPage(current - 1); }
    void ShowNextPage() { ShowPage(current + 1); }
    void ShowPage(int page) {
        int pages = int(pagesToScroll.size());
        if (!pages) return;
        // Both ends join: with 3 pages, going back from page 0 gives -1, which wraps to 2.
        current = Wrap(page, pages);
        if (keepsPage) pageToStartOn = current;
        for (int i = 0; i < pages; ++i) SetShown(pagesToScroll[i], i == current);
        PlaceAt(pagesToScroll[current].Target(), OnlyY(0));  // it may have been put away
    }

    int current = 0;
};
DESCRIBE(KTCBeautyContestStickerCabinet, leftArrow, rightArrow, pagesToScroll, pageToStartOn, keepsPage)
    .ContentOnly({"keepsPage"});

}  // namespace
