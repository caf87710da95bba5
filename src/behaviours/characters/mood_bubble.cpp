/*
 * Opens a bubble with one photographed portrait for each mood, and gives the face the mood whose
 * portrait is tapped. HandleBegin serves both steps: with a closed bubble it starts
 * ActivateEmotionsUI, with an open one it looks for the nearest portrait. isActive says that the
 * bubble is open or opening, and animating that it is growing or shrinking. StartClosing stops the
 * running routines and shrinks the bubble, and Close then destroys the portraits and puts the
 * bubble back under the face.
 */
#include "behaviours/characters/bed.h"
#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/machines/photo.h"
#include "core/game/general_game_manager.h"
#include "core/objects/camera_manager.h"
#include "core/persistence/sharing.h"
#include "engine/draw/sprite_mask.h"

// The bubble beside a person's head, with a portrait for each mood. While it is open, it is in front of everything and
// has no parent.

static constexpr float kOpenFor = 3, kCooldown = 0.6f;  // seconds
// The portraits are children of the bubble, so the two scales multiply: 1.8 * 0.48 = 0.864.
static constexpr float kSize = 1.8f, kPortraitSize = 0.48f;

// Content may have the touch area on the face. It gets one on the bubble instead, because an open bubble leaves the
// face.
static Ref<KTClickableObject> TouchAreaOf(KTEEmotions& face) {
    auto& bubble = face.emotionsObjects.objectUI;
    if (auto touched = bubble->Get<KTClickableObject>()) return touched;
    if (!face.spriteCollider) return nullptr;
    auto* area = bubble->Add<BoxCollider2D>();
    area->SetTrigger(true);
    // The bubble grows to kSize, so the area is divided by it to keep the size it had on the face:
    // 1.8 becomes 1 here and 1.8 again when open.
    area->SetSize(face.spriteCollider->Size() / kSize);
    face.spriteCollider->SetEnabled(false);
    // From here on the field means the area on the bubble. ActivateEmotionsUI and StayBeside
    // multiply its size by kSize for that reason.
    face.spriteCollider = area;
    bubble->SetLayer(PhysicsLayer::L_INTERACTIVE());
    auto* touched = bubble->Add<KTClickableObject>();
    touched->actAsBackground = false;
    touched->UpdateSorting(KTClickableObject::kTakesNextFinger, SpriteLayer::S_DRAGGABLE);
    return touched;
}

void KTEEmotions::ListenForBubble() {
    emotionsObjects.objectUI->SetActive(false);
    if (auto touched = TouchAreaOf(*this)) Listen(touched->OnPointerDown, &Self::HandleChoice);
    if (auto owner = Character()) {
        Listen(owner->OnPointerDownEvent, &Self::HandleCharacterMouseDown);
        Listen(owner->OnDoubleClickEvent, &Self::HandleOpen);
        Listen(owner->OnHoldNotMovedEvent, &Self::HandleOpen);
    }
    if (auto& cameras = KTCameraManager::Instance()) {
        Listen(cameras->onRoomChanged, &Self::HandleOtherTouch);
        Listen(cameras->onPointerStay, &Self::HandleOtherTouch);
    }
    // Close works at once. StartClosing would leave the bubble without its parent for another 0.1
    // seconds, while the save begins.
    Listen(KTSharing::Instance()->onBeforeSave, &Self::Close);
}

// A touch on the person closes the bubble even while it grows. Clearing the flag and stopping the
// routines first makes that possible, whereas HandleOtherTouch waits until the bubble has finished
// growing.
void KTEEmotions::HandleCharacterMouseDown() {
    if (!isActive) return;
    StopAllRoutines();
    animating = false;
    StartClosing();
}

void KTEEmotions::HandleOtherTouch() {
    if (!animating) StartClosing();
}

void KTEEmotions::HandleBegin(Vector2 position) {
    auto owner = Character();
    auto& cameras = KTCameraManager::Instance();
    if (!owner || !owner->visualData.headRenderer || !emotionsObjects.objectUI || Time::Now() < cooldown) return;
    auto holder = owner->DraggableObject()->Holder();
    if (holder && IsBed(holder)) return;  // people in front of a bed can choose a mood
    // Allows one open bubble at a time. The face itself is left out of the test, because its own
    // open bubble must still accept a choice.
    auto hasOpenBubble = [this](KTEEmotions* face) { return face != this && face->isActive; };
    if (std::ranges::any_of(emotions, hasOpenBubble)) return;
    // Set before the checks below, so a call they refuse uses up the time, too. After a call at
    // 10.0, the next one counts from 10.6.
    cooldown = Time::Now() + kCooldown;
    bool isAway = owner->charState() == CharState::Sleeping || owner->IsInMenu() || owner->IsReadyToGoInMenu();
    if (animating || isAway) return;
    if (!std::exchange(Initialized, true) && (offsetEyebrows || offsetNose || offsetTears)) Personality();
    if (!isActive) {
        if (cameras && KTGeneralGameManager::Instance()->IsStartRoom(cameras->CurrentRoom())) return;
        isActive = animating = true;
        StopAllRoutines();
        StartRoutine(ActivateEmotionsUI());
        return;
    }
    int chosen = GetClosestToClick(position);
    // A tap beside all portraits leaves the bubble open.
    if (chosen < 0) return;
    Express(chosen);
    PlaySound(selectClip);
    StartClosing();
}

int KTEEmotions::GetClosestToClick(Vector2 position) const {
    int closest = -1;
    // A tap must be less than 1 from a portrait to choose it. With distances of 0.7, 0.4 and 0.4
    // the result is 1, since a tie keeps the earlier portrait.
    float least = 1;
    for (int i = 0; i < int(emotionsObjects.postitions.size()); ++i) {
        auto& portrait = emotionsObjects.postitions[i];
        if (!portrait || !portrait->ChildCount()) continue;
        float distance = Distance(position, Vector2(portrait->Child(0)->Position()));
        if (distance < least) {
            closest = i;
            least = distance;
        }
    }
    return closest;
}

// ---- open and closed

Routine KTEEmotions::ActivateEmotionsUI() {
    // Taken before the growing starts, so that time is part of the three seconds. With six
    // portraits, growing takes 1/3 + 6/18, about 0.67 seconds, and leaves about 2.33.
    double closes = Time::Now() + kOpenFor;
    co_await NextFrame();  // the face may change when the finger lets go
    PlaySound(showUIClip);
    TakePortraits();
    auto* bubble = emotionsObjects.objectUI->transform;
    for (auto& portrait : emotionsObjects.postitions)
        if (portrait) portrait->SetLocalScale({});
    // Must be read while the bubble still hangs under the face, because Close uses it as a local
    // position there.
    bubblePlace = bubble->LocalPosition();
    float halfWidth = spriteCollider ? std::abs(spriteCollider->Size().x) * kSize / 2 : 0;
    // Content may set the distance itself: a local x of -2.5 gives 2.5. With x = 0 and an area 1
    // wide, it is 0.9 + 1.1 = 2.
    float aside = bubblePlace.x ? std::abs(bubblePlace.x) : halfWidth + 1.1f;
    bubble->SetParent(nullptr);
    bubble->SetRotation({});
    // Shrunk to nothing before it is activated, so that it doesn't flash up in full size.
    bubble->SetLocalScale({});
    bubble->gameObject->SetActive(true);
    if (spriteCollider) spriteCollider->SetEnabled(true);
    StartRoutine(StayBeside(aside));
    auto grow = [](Transform* part, float size) {
        // Holds a Ref and tests it at each step, because entries in the list can be null and a
        // part may be destroyed while it grows.
        return [part = Ref<Transform>(part), size](float share) {
            if (part) part->SetLocalScale(Vector3(size, size, size) * share);
        };
    };
    co_await Over(1 / 3.f, grow(bubble, kSize));
    for (auto& portrait : emotionsObjects.postitions) co_await Over(1 / 18.f, grow(portrait, kPortraitSize));
    animating = false;
    co_await Seconds(closes - Time::Now());
    StartClosing();
}

void KTEEmotions::StartClosing() {
    if (!isActive) return;
    isActive = false;
    animating = true;
    StopAllRoutines();
    // If the routine can't start, nothing would ever finish the closing, so it is done here
    // without the shrinking.
    if (!StartRoutine(DesactivateEmotionsUI())) Close();
}

Routine KTEEmotions::DesactivateEmotionsUI() {
    Ref<Transform> bubble = emotionsObjects.objectUI->transform;
    // Starts from the present scale, so a bubble that is only half grown shrinks without a jump.
    Vector3 size = bubble->LocalScale();
    co_await Over(0.1f, [=](float share) { bubble->SetLocalScale(size * (1 - share)); });
    Close();
}

void KTEEmotions::Close() {
    isActive = animating = false;
    for (auto& portrait : std::exchange(faceCopy, {}))
        if (portrait) Destroy(portrait);
    auto& bubble = emotionsObjects.objectUI;
    // A bubble that is already closed stays untouched. Before the first opening, bubblePlace holds
    // no place to go back to.
    if (!bubble || !bubble->ActiveSelf()) return;
    bubble->SetActive(false);
    bubble->transform->SetParent(transform);
    bubble->transform->SetLocalPosition(bubblePlace);
}

// Keeps the bubble beside the head, on the side of the screen's middle, and completely in view.
Routine KTEEmotions::StayBeside(float aside) {
    auto* bubble = emotionsObjects.objectUI->transform;
    auto view = KTCameraManager::Instance()->GameCamera()->View();
    // The side is chosen once, so the bubble doesn't jump across when the person moves. For a
    // person at x = 4, a middle of 0 and a distance of 2, it is at x = 2.
    if (WorldPosition().x > view.Center().x) aside = -aside;
    while (true) {
        view = KTCameraManager::Instance()->GameCamera()->View();
        float half = spriteCollider ? spriteCollider->Size().y * kSize / 2 : 0;
        // With a view from 0 to 10 and a half height of 1, y stays between 1 and 9.
        float y = Clamp(WorldPosition().y, view.y + half, view.YMax() - half);
        bubble->SetPosition({WorldPosition().x + aside, y, 0});
        co_await NextFrame();
    }
}

// ---- portraits

static GameObject* Framed(const Ref<Texture2D>& photograph, const Ref<Sprite>& mask, Transform* parent) {
    auto* frame = GameObject::Create("Mask", parent);
    frame->hideFlags |= GameObject::DontSave;
    auto* portrait = GameObject::Create("Portrait", frame->transform)->Add<SpriteRenderer>();
    // The rectangle covers the whole photograph, so it must match the size that TakePortraits asks
    // for.
    portrait->SetSprite(Sprite::Create(photograph, {0, 0, 200, 200}, {0.5f, 0.5f}, 115));
    portrait->SetSortingOrder(1);
    if (!mask) return frame;
    frame->Add<SortingGroup>()->SetSortingOrder(1);
    frame->Add<SpriteMask>()->SetSprite(mask);
    portrait->SetMaskInteraction(SpriteMaskInteraction::VisibleInsideMask);
    return frame;
}

namespace {

// While it lives, wig, hat, glasses and mask belong to the head, and so are on its photographs.
class HeadWithClothes {
  public:
    // The person must have a head picture. HandleBegin checks this before a bubble opens.
    explicit HeadWithClothes(const KTECharacterController& person) : head(person.visualData.headRenderer->transform) {
        auto& worn = person.socketData;
        for (auto& socket : {worn.wig, worn.hat, worn.glasses, worn.mask})
            if (socket)
                lent.push_back({socket->transform, socket->transform->Parent(), socket->transform->SiblingIndex()});
        for (auto& part : lent) part.part->SetParent(head);
    }
    // A copy would give the clothes back a second time when it is destroyed.
    HeadWithClothes(const HeadWithClothes&) = delete;
    ~HeadWithClothes() {
        std::ranges::reverse(lent);
        for (auto& part : lent) {
            part.part->SetParent(part.parent);
            part.part->SetSiblingIndex(part.index);
        }
    }

    Transform* const head;

  private:
    struct Lent {
        Transform *part, *parent;
        int index;
    };
    List<Lent> lent;
};

}  // namespace

// Photographs the head once for each mood.
void KTEEmotions::TakePortraits() {
    constexpr float kMiddleRaisedByHair = 0.1f;
    HeadWithClothes dressed(*Character());
    float middle = Character()->visualData.headRenderer->GetBounds().center.y + kMiddleRaisedByHair;
    Vector2 offset(0, dressed.head->Position().y - middle);
    // Remembered so that the last line can give the face its own mood again after all the others
    // were tried on.
    int mood = lastEmotion;
    for (size_t i = 0; i < emotionsObjects.postitions.size(); ++i) {
        auto* choice = emotionsObjects.postitions[i].get();
        if (!choice || !choice->ChildCount()) continue;
        UpdateFace(int(i));
        auto photograph = KTEPhotograf::TakePhotograf(200, 200, dressed.head->gameObject, false, 1, offset);
        // Without a photograph the mood has no portrait, but a tap at its place still chooses it.
        if (!photograph) continue;
        faceCopy.push_back(Framed(photograph, maskSprite, choice));
        faceCopy.back()->transform->SetLocalPosition(choice->Child(0)->LocalPosition());  // where fingers tap
    }
    UpdateFace(mood);
}

Ref<Texture2D> KTEEmotions::GetEmotionTexture(int) {
    HeadWithClothes dressed(*Character());
    // The photograph is taken before `dressed` is destroyed, so the clothes are still on the head.
    return KTEPhotograf::TakePhotograf(200, 200, dressed.head->gameObject, true, 4);
}
