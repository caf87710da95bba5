/*
 * Runs the props of a contest room: cabinets with pages, curtains, a painting, a drawer and a
 * music player, and the responses that adjust a thing when a socket or spawner takes it. The props
 * wait for taps and change which objects are active, where these are or how they are turned. Those
 * with a lasting state read it back in WhenLoaded, often from the objects that were left active.
 * Where an animation could be under way, BeforeSave brings the objects to their final state first.
 * The socket responses work on the received thing alone or on the things in their own socket, and
 * share no state with the props.
 */
#include "behaviours/toolkit/set_shown.h"
#include "core/objects/spawners.h"
#include "core/objects/touch_lock.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/object/kept.h"

// Cabinets, curtains and small things.
namespace {

// A cabinet of shelves with pages, which slide sideways. A wheel shows which of the four kinds of things is seen. A tap
// on the wheel goes to the next kind.
class KTCBeautyContestCategoryCabinetController : public KTBehaviour {
    COMPONENT(KTCBeautyContestCategoryCabinetController, KTBehaviour)
    struct Category {
        RECORD(Category)
        Ref<GameObject> categoryGO;
        std::vector<Ref<GameObject>> pages;
    };
    // The distance is in the cabinet's local units, from the middle to where a page enters or
    // leaves. The duration is in seconds and holds for the pages and the wheel.
    float moveAmount = 3, moveDuration = 0.5f;
    RGameObject categoryWheel;
    RComponent categoryWheelBttn, leftButton, rightButton;
    Category baskets, wrappings, boxes, bows;
    Ref<AudioClip> wheelRotateSound;

    void WhenLoaded() override {
        Listen(categoryWheelBttn.GetTarget<KTClickableObject>()->OnPointerDown, &Self::HandleWheel);
        Listen(leftButton.GetTarget<KTClickableObject>()->OnPointerDown, &Self::HandleLeft);
        Listen(rightButton.GetTarget<KTClickableObject>()->OnPointerDown, &Self::HandleRight);
        // The open page is found from the active flags, because the index itself isn't described
        // below. If several pages are active, the last one wins; if none is, the first page opens.
        // Settle then makes the flags agree with that choice.
        auto pages = Pages();
        for (int i = 0; i < int(pages.size()); ++i) {
            if (pages[size_t(i)].first->ActiveSelf()) current = i;
        }  // the page that was saved open
        Settle();
    }

    // A slide may be under way here. As current already names the new page, Settle finishes the
    // slide at once, and no page is stored halfway or with the cut material.
    void BeforeSave() override { Settle(); }

  private:
    // All pages in a row, each with the number of its kind.
    std::vector<std::pair<Ref<GameObject>, int>> Pages() const {
        // The order of this list gives current its meaning. With two pages of baskets and one of
        // wrappings the kinds are 0, 0, 1. A kind without pages adds nothing, but its number is
        // still counted, so the wheel's angles stay the same.
        std::vector<std::pair<Ref<GameObject>, int>> all;
        int kind = 0;
        for (auto* category : {&baskets, &wrappings, &boxes, &bows}) {
            for (auto& page : category->pages) all.emplace_back(page, kind);
            ++kind;
        }
        return all;
    }

    void HandleLeft() { Go(-1, false); }
    void HandleRight() { Go(1, false); }
    void HandleWheel() { Go(1, true); }
    // Moves current by one page, or by as many as it takes to reach another kind, then starts both
    // slides. While a slide runs, further taps are ignored.
    void Go(int by, bool toNextKind) {
        auto pages = Pages();
        int count = int(pages.size());
        int before = current;
        // Captures by reference, so it sees current change in the loop below. It may be called
        // only after the check of count, since it indexes the list.
        auto isSameKind = [&] { return pages[size_t(current)].second == pages[size_t(before)].second; };
        if (count < 2 || sliding) return;
        // Adding count keeps the remainder from being negative: with 5 pages, going left from 0
        // gives (0 - 1 + 5) % 5 = 4. For the wheel it repeats: with the kinds 0, 0, 1, 2 it goes
        // from page 0 past page 1 to page 2. If all pages are of one kind, the loop ends where it
        // began.
        do current = (current + by + count) % count;
        while (toNextKind && isSameKind() && current != before);
        // The arrows get here too, when they step over the border between two kinds, so the wheel
        // always agrees with the open page.
        if (!isSameKind()) {
            PlaySound(wheelRotateSound);
            Tween::RotateTo(categoryWheel.Target(), WheelAngle(), moveDuration).Local();
        }
        // With by = 1 and a distance of 3, the old page goes from 0 to -3 and the new one from 3
        // to 0. With by = -1 both signs turn round, so the pages move to the right.
        Slide(pages[size_t(before)].first, 0, -moveAmount * float(by));
        // Only the new page's motion is kept. Both last equally long, so its end stands for both,
        // and Settle then hides the old page.
        sliding = Slide(pages[size_t(current)].first, moveAmount * float(by), 0);
        sliding.Then(this, &Self::Settle);
    }

    // Puts a page at its start and sends it off. The page is made active first, since the search
    // for draggable things below doesn't ask for inactive ones. Touches stay locked until Settle
    // opens the lock.
    Tween Slide(const Ref<GameObject>& page, float from, float to) {
        page->SetActive(true);
        page->transform->SetLocalPosition({from, page->transform->LocalPosition().y, 0});
        SetCut(page, true);
        lock.CloseAll(page->transform);
        for (auto* thing : page->AllBelow<KTDraggableObject>()) {
            if (!thing->IsFalling()) thing->Physics()->SetKinematic(true);
        }  // else the shelf slides away below it
        return Tween::MoveTo(page, OnlyX(to), moveDuration).Local().Ease(Ease::Linear);
    }

    // While a page slides, only the part of it inside the cabinet is seen.
    void SetCut(const Ref<GameObject>& page, bool on) {
        // The material is made once and shared by all pictures, so that comparing with it tells
        // which pictures were changed here. Pictures that have a material of their own are left
        // alone in both directions.
        if (!cut) cut = Material::Create("Sprites/InsideMask");
        for (auto* picture : page->AllBelow<Renderer>(Inactive::Include))
            if (picture->SharedMaterial() == (on ? nullptr : cut)) picture->SetSharedMaterial(on ? cut : nullptr);
    }

    // Kinds 0 to 3 give 0, 90, 180 and 270 degrees. There must be at least one page, which Go and
    // Settle check before they call this.
    float WheelAngle() const { return 90.f * float(Pages()[size_t(current)].second); }
    // Brings the cabinet to rest on the current page, from whatever state it's in. It runs after
    // loading, before saving and at the end of each slide, so it must do no harm when nothing
    // moves.
    void Settle() {
        auto pages = Pages();
        if (pages.empty()) return;
        sliding.Stop();
        lock.Open();
        for (int i = 0; i < int(pages.size()); ++i) {
            auto& page = pages[size_t(i)].first;
            // The handle above covers just the new page. The old page has its own motion, which
            // would go on moving it after the position is set.
            Tween::Stop(page);
            page->transform->SetLocalPosition({0, page->transform->LocalPosition().y, 0});
            SetCut(page, false);
            page->SetActive(i == current);
        }
        Tween::Stop(categoryWheel.Target());
        categoryWheel.Target()->transform->SetLocalEuler({0, 0, WheelAngle()});
    }

    Tween sliding;
    TouchLock lock;
    Ref<Material> cut;
    int current = 0;
};
DESCRIBE(KTCBeautyContestCategoryCabinetController::Category, categoryGO, pages);
DESCRIBE(KTCBeautyContestCategoryCabinetController, moveAmount, moveDuration, categoryWheel, categoryWheelBttn,
         leftButton, rightButton, baskets, wrappings, boxes, bows, wheelRotateSound);

// Curtains that hang at both sides. A tap shuts them, and the next tap opens them.
class KTCBeautyContestClosetCurtains : public KTBehaviour {
    COMPONENT(KTCBeautyContestClosetCurtains, KTBehaviour)
    float moveDuration = 0.8f;
    // The pieces and their target places belong together by index. A piece without a place, or a
    // place without a piece, takes no part in the slide.
    std::vector<Ref<GameObject>> movingCurtainsLeft, movingCurtainsRight;
    std::vector<Ref<Transform>> movingCurtainTargetPositionsLeft, movingCurtainTargetPositionsRight;
    Ref<GameObject> staticCurtainLeft, staticCurtainRight;
    Ref<GameObject> openCurtainsCollider;  // in front of the curtains while they are shut

    void Start() override {
        for (auto* area : {&staticCurtainLeft, &staticCurtainRight, &openCurtainsCollider})
            Listen((*area)->Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap);
    }

    void WhenLoaded() override {
        // Must be read before Show, which writes the same flag. The collider is active exactly
        // while the curtains are shut, so it serves as the stored state.
        isShut = openCurtainsCollider->ActiveSelf();
        Show();
    }

    // HandleTap turns isShut round as soon as it's tapped, so this shows the final state even in
    // the middle of a slide.
    void BeforeSave() override { Show(); }

  private:
    // The new state is set first, because Slide and Show both read it. The still curtains are
    // hidden in both directions while the moving pieces stand in for them. The collider changes
    // only in Show, when the motion is over.
    void HandleTap() {
        if (moving) return;
        isShut = !isShut;
        staticCurtainLeft->SetActive(false);
        staticCurtainRight->SetActive(false);
        Slide(movingCurtainsLeft, movingCurtainTargetPositionsLeft, staticCurtainLeft);
        Slide(movingCurtainsRight, movingCurtainTargetPositionsRight, staticCurtainRight);
        moving.Then(this, &Self::Show);
    }

    void Slide(const std::vector<Ref<GameObject>>& pieces, const std::vector<Ref<Transform>>& places,
               const Ref<GameObject>& side) {
        // Shutting goes from the still curtain to the place, opening goes the other way. The start
        // is set each time, so it doesn't matter where a piece was left. The last motion begun is
        // the one kept in moving; all of them last equally long.
        for (size_t i = 0; i < pieces.size() && i < places.size(); ++i) {
            Vector2 from = side->transform->Position();
            Vector2 to = places[i]->Position();
            pieces[i]->SetActive(true);
            pieces[i]->transform->SetPosition(isShut ? from : to);
            moving = Tween::MoveTo(pieces[i], Along(isShut ? to : from), moveDuration).Ease(Ease::InOutSine);
        }
    }

    void Show() {
        for (auto* pieces : {&movingCurtainsLeft, &movingCurtainsRight})
            for (auto& piece : *pieces) piece->SetActive(isShut);
        staticCurtainLeft->SetActive(!isShut);
        staticCurtainRight->SetActive(!isShut);
        openCurtainsCollider->SetActive(isShut);
    }

    bool isShut = false;
    Tween moving;
};
DESCRIBE(KTCBeautyContestClosetCurtains, moveDuration, movingCurtainsLeft, movingCurtainsRight,
         movingCurtainTargetPositionsLeft, movingCurtainTargetPositionsRight, staticCurtainLeft, staticCurtainRight,
         openCurtainsCollider)
.NotSaved();

// -------------------------------------------------------------------------------------------------------- small things

// A cabinet of stickers. Two arrows turn its pages.
class KTCBeautyContestStickerCabinet : public KTBehaviour {
    COMPONENT(KTCBeautyContestStickerCabinet, KTBehaviour)
    Ref<KTClickableObject> leftArrow, rightArrow;
    std::vector<RGameObject> pagesToScroll;
    // Holds the open page too: Show writes each turn back into it, so WhenLoaded opens whatever
    // page the field names.
    int pageToStartOn = 0;

    void Start() override {
        Listen(leftArrow->OnPointerDown, &Self::Back);
        Listen(rightArrow->OnPointerDown, &Self::Next);
    }

    void WhenLoaded() override { Show(pageToStartOn); }

  private:
    void Back() { Show(pageToStartOn - 1); }
    void Next() { Show(pageToStartOn + 1); }
    void Show(int page) {
        int pages = int(pagesToScroll.size());
        if (!pages) return;
        // Wraps round at both ends: with 4 pages, -1 becomes 3 and 4 becomes 0. The check for no
        // pages must come before it, or this would divide by zero.
        pageToStartOn = (page + pages) % pages;
        for (int i = 0; i < pages; ++i) SetShown(pagesToScroll[size_t(i)], i == pageToStartOn);
    }
};
DESCRIBE(KTCBeautyContestStickerCabinet, leftArrow, rightArrow, pagesToScroll, pageToStartOn);

// A tap makes the painting swing once, to one side, to the other and back to 0 degrees. Taps
// during the swing do nothing.
class KTCBeautyContestSwingPainting : public KTInteractive {
    COMPONENT(KTCBeautyContestSwingPainting, KTInteractive)
    RGameObject itemToSwing;
    float totalDuration = 1, minimumRotation = -10, maximumRotation = 10;

    void OnPointerDown(Object*, Vector2) override {
        if (!swinging) swinging = StartRoutine(Swing());
    }

    // The routine and the motion it waits for are stopped separately. The angle is then set to 0,
    // which is where Swing would have ended.
    void BeforeSave() override {
        if (!swinging) return;
        swinging.Stop();
        Tween::Stop(itemToSwing.Target());
        itemToSwing.Target()->transform->SetLocalEuler({});
    }

  private:
    Routine Swing() {
        auto painting = itemToSwing.Target();
        // With the default values the three parts take 0.25, 0.5 and 0.25 seconds for 10, 20 and
        // 10 degrees. The easing is slow at both turning points and quick through the middle, as
        // with a pendulum.
        co_await Tween::RotateTo(painting, minimumRotation, totalDuration / 4).Local().Ease(Ease::OutSine);
        co_await Tween::RotateTo(painting, maximumRotation, totalDuration / 2).Local().Ease(Ease::InOutSine);
        co_await Tween::RotateTo(painting, 0, totalDuration / 4).Local().Ease(Ease::InSine);
    }

    RoutineHandle swinging;
};
DESCRIBE(KTCBeautyContestSwingPainting, itemToSwing, totalDuration, minimumRotation, maximumRotation)
.NotSaved();

// A picture that appears slowly while a finger holds it. When it is fully there, the next touch begins from the start.
class KTCBeautyContestFadeInOnHold : public KTInteractive {
    COMPONENT(KTCBeautyContestFadeInOnHold, KTInteractive)
    Ref<SpriteRenderer> spriteToFade;
    float fadeInTime = 1;

    // The time left is in proportion to what is still missing, so the speed is the same after each
    // pause: at 0.4 alpha and a fade of 2 seconds, 1.2 seconds remain. A picture that is almost
    // full starts again from 0, and this must come before the alpha is read for the time.
    void OnPointerDown(Object*, Vector2) override {
        if (spriteToFade->GetColor().a >= 0.95f) spriteToFade->SetAlpha(0);
        Tween::FadeTo(spriteToFade, 1, fadeInTime * (1 - spriteToFade->GetColor().a)).Ease(Ease::Linear);
    }

    // The picture keeps the alpha it has reached, and the next touch goes on from there.
    void OnPointerUp(Object*, Vector2) override { Tween::Stop(spriteToFade); }
};
DESCRIBE(KTCBeautyContestFadeInOnHold, spriteToFade, fadeInTime)
.NotSaved();

// A drawer made of two objects, of which a tap shows one and hides the other. It has no flag of
// its own: until the first tap, both objects stay as they were loaded.
class KTCBeautyContestSalonDrawer : public KTBehaviour {
    COMPONENT(KTCBeautyContestSalonDrawer, KTBehaviour)
    Ref<KTClickableObject> drawerClosedClickable, drawerOpenedClickable;
    Ref<GameObject> closedDrawerGO, openedDrawerGO;
    Ref<AudioClip> openSound, closeSound;

    void Start() override {
        Listen(drawerClosedClickable->OnPointerDown, &Self::OpenDrawer);
        Listen(drawerOpenedClickable->OnPointerDown, &Self::CloseDrawer);
    }

  private:
    void OpenDrawer() {
        PlaySoundHere(openSound);
        Show(true);
    }

    void CloseDrawer() {
        PlaySoundHere(closeSound);
        Show(false);
    }

    void Show(bool open) {
        closedDrawerGO->SetActive(!open);
        openedDrawerGO->SetActive(open);
    }
};
DESCRIBE(KTCBeautyContestSalonDrawer, drawerClosedClickable, drawerOpenedClickable, closedDrawerGO, openedDrawerGO,
         openSound, closeSound);

// A tap on the clickable object below starts the looped tune, and the next tap stops it. That
// object must exist, since its event is used without a check.
class KTCBeautyContestPlaySoundLoopOnClick : public KTBehaviour {
    COMPONENT(KTCBeautyContestPlaySoundLoopOnClick, KTBehaviour)
    Ref<AudioClip> sound;
    float volume = 1, pitch = 1;
    bool playOnAwake = false;

    void Start() override {
        tune = LoopSound(sound, volume);
        tune.SetPitch(pitch);
        if (playOnAwake) tune.Play();
        Listen(Below<KTClickableObject>()->OnPointerDown, &Self::HandlePointerDown);
    }

  private:
    void HandlePointerDown() { tune.IsPlaying() ? tune.Stop() : tune.Play(); }
    OwnSound tune;
};
DESCRIBE(KTCBeautyContestPlaySoundLoopOnClick, sound, volume, pitch, playOnAwake)
.NotSaved();

// Shows a picture only while a spawner still has things.
class KTCBeautyContestClickSpawnerEmptySprite : public KTBehaviour {
    COMPONENT(KTCBeautyContestClickSpawnerEmptySprite, KTBehaviour)
    Ref<KTClickSpawner> spawner;
    Ref<SpriteRenderer> spriteToDisable;

    // Both events lead to the same method, which asks the spawner for its count. So it doesn't
    // matter which event came, and WhenLoaded can use it for the first state.
    void Start() override {
        Listen(spawner->OnRanOutOfItems, &Self::Show);
        Listen(spawner->OnHaveItemsAgain, &Self::Show);
    }

    void WhenLoaded() override { Show(); }

  private:
    void Show() { spriteToDisable->SetEnabled(spawner->AvailItemsCount() > 0); }
};
DESCRIBE(KTCBeautyContestClickSpawnerEmptySprite, spawner, spriteToDisable)
.NotSaved();

// ----------------------------------------------------------------------------------------------- how things are placed

// Moves a received thing so that it is inside the socket's area.
class KTCBeautyContestMakeSureIsInsideCollider : public KTResponse {
    COMPONENT(KTCBeautyContestMakeSureIsInsideCollider, KTResponse)
    bool horizontal = true, vertical = true;

    void Start() override { Socket()->MakeShureIsInsideCollider = false; }
    void OnReceivedObject(Object*, KTDraggableObject* thing) override {
        auto area = Socket()->Collider()->GetBounds();
        auto its = thing->Physics()->DraggableCollider()->GetBounds();
        // A thing that is too large keeps its lower left corner inside.
        auto push = [](float low, float high, float from, float to) {
            // Gives the shift for one axis. In an area from 0 to 10, a thing from 8 to 12 gets -2,
            // one from -3 to 1 gets 3, and one from 2 to 5 gets 0. One from -1 to 12 is too large
            // and gets 1, because the outer max lets the lower edge win.
            return std::max(std::min(to - high, 0.f), from - low);
        };
        thing->SetWorldPosition(thing->WorldPosition() +
                                Vector2(horizontal ? push(its.Min().x, its.Max().x, area.Min().x, area.Max().x) : 0,
                                        vertical ? push(its.Min().y, its.Max().y, area.Min().y, area.Max().y) : 0));
    }
};
DESCRIBE(KTCBeautyContestMakeSureIsInsideCollider, horizontal, vertical);

// Turns a received thing to a fixed angle, and its pictures too if the flag is set. The area for
// fingers is fitted last, so that it follows the new angle.
class KTCBeautyContestSocketRotation : public KTResponse {
    COMPONENT(KTCBeautyContestSocketRotation, KTResponse)
    bool toSetSpriteRotationAsWell = false;
    float rotationInSocket = 0;  // degrees

    void OnReceivedObject(Object*, KTDraggableObject* thing) override {
        thing->SetLocalRotation(rotationInSocket);
        if (toSetSpriteRotationAsWell) thing->Sprites()->SetLocalRotation(rotationInSocket);
        thing->RefitPointerCollider();
    }
};
DESCRIBE(KTCBeautyContestSocketRotation, toSetSpriteRotationAsWell, rotationInSocket);

// Fits the area for fingers to the picture of a thing, one second after the socket has received the thing.
class KTCBeautyContestFixSocketEnterDragCollider : public KTResponse {
    COMPONENT(KTCBeautyContestFixSocketEnterDragCollider, KTResponse)
    void OnReceivedObject(Object*, KTDraggableObject*) override { After(1, &Self::Fit); }

  private:
    // Goes through what the socket holds now, not what it received a second ago. A thing taken out
    // in the meantime is left alone. The list may have empty entries.
    void Fit() {
        for (auto& thing : Socket()->DraggablesList())
            if (thing) thing->RefitPointerCollider();
    }
};
DESCRIBE(KTCBeautyContestFixSocketEnterDragCollider);

// Gives each received thing the same depth, relative to its parent.
class KTCBeautyContestSetZOnReceive : public KTResponse {
    COMPONENT(KTCBeautyContestSetZOnReceive, KTResponse)
    float zToSet = 0;
    void OnReceivedObject(Object*, KTDraggableObject* thing) override { thing->SetLocalPositionZ(zToSet); }
};
DESCRIBE(KTCBeautyContestSetZOnReceive, zToSet);

// Turns the things that come back to a spawner, so that they lie as before.
class KTCResetTransformOnSpawn : public KTBehaviour {
    COMPONENT(KTCResetTransformOnSpawn, KTBehaviour)
    float rotationTo = 0;  // degrees

    // The spawner must be on the same object as this behaviour.
    void Start() override { Listen(Get<KTConstantSpawner>()->OnDraggableAdded, &Self::HandleAdded); }

  private:
    void HandleAdded(Object*, KTBehaviour* thing) { thing->SetLocalRotation(rotationTo); }
};
DESCRIBE_WITH_KEPT(KTCResetTransformOnSpawn, KEPT(Vector2, scaleTo, 1, 1), rotationTo);

}  // namespace
