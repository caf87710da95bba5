/*
 * Deals the children of objectsParent out to holders in a runtime container, and moves these
 * holders page by page. OnAfterLoad fills the list and OnBeforeSave empties it again, unless it is
 * static. ShowPage picks the things that leave and enter; MovePage and StartMove only set their
 * targets. Update then carries the motion out frame by frame, and puts physics to rest meanwhile
 * unless persistentObjects is set.
 */
#include "ui/object_list.h"

#include "core/game/game_manager.h"
#include "core/game/sound_manager.h"
#include "core/objects/draggable.h"
#include "core/persistence/sharing.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/frame.h"

DESCRIBE_WITH_UNUSED(KTEScrollableObjectList, objectsParent, rightButton, leftButton, templateUsage, templates, pause,
                     colsPerPage, rowsPerPage, colsDistance, rowsDistance, showing, scrollEntirePage, speedMultiplier,
                     currentPage, loop, UNUSED_FIELD(bool, beginInPlace), persistentObjects, scrollAudio, scrollVolume,
                     slideOffset, slideIn, slideOut, slideSpeed, monoDirection, scaleCurve, effectIn, effectOut,
                     scaleSpeed, isStatic, canChangePage)
    .ContentOnly({"canChangePage"})
    .Key("rightButton", 1204661382)
    .Key("leftButton", -1758300115);
METHODS(KTEScrollableObjectList, ShowHide, ShowHideToggle, ShowNext, ShowPrevious, ShowPageByItemIndex, AddItem);
METHOD_AS(KTEScrollableObjectList, ShowPage, [](KTEScrollableObjectList& list, int page) { list.ShowPage(page); });

static const Vector3 kAway{0, 9999, 0};

// Returns a list of its own, so a caller may move things to other parents while going through it.
static List<Ref<KTDraggableObject>> ThingsIn(const Transform& holder) {
    auto things = holder.gameObject->AllWithin<KTDraggableObject>(Inactive::Include);
    return {things.begin(), things.end()};
}

// ---- its things

void KTEScrollableObjectList::Awake() {
    constexpr int kMost = 100;  // a damaged save may have any number here
    // Only the upper end is limited; ShowPage refuses zero and negative numbers.
    colsPerPage = std::min(colsPerPage, kMost);
    rowsPerPage = std::min(rowsPerPage, kMost);
    if (!objectsParent) {
        LogError(
            "<color=#004488ff><b>Objects Parent is null. Please add a reference to a Transform that holds the "
            "objects.</b></color>",
            this);
        SetEnabled(false);
        return;
    }
    if (scaleSpeed < 0.5f)
        LogWarning("<color=#004488ff><b>ScaleSpeed may be too low. May cause unexpected behaviour.</b></color>", this);
    Listen(KTSharing::Instance()->onBeforeSave, &Self::OnBeforeSave);
    Listen(KTSharing::Instance()->onAfterLoad, &Self::OnAfterLoad);
    if (rightButton) Listen(rightButton->OnPointerDown, &Self::ShowNext);
    if (leftButton) Listen(leftButton->OnPointerDown, &Self::ShowPrevious);
    auto* holder = GameObject::Create("RUNTIME LIST");
    holder->hideFlags |= GameObject::DontSave;
    container = holder->transform;
    container->SetParent(transform, KeepPlace::InParent);
}

void KTEScrollableObjectList::Start() {
    // With sharing on, a load before Start has already filled the list, and this call is skipped.
    if (!KTGameManager::Instance()->enableSharing || !inited) OnAfterLoad();
}

void KTEScrollableObjectList::OnAfterLoad() {
    inited = true;
    // Backwards, because AddItem takes each child out of the parent and so shifts the ones after
    // it. Children A, B, C become items C, B, A; OnBeforeSave puts each at index 0, which restores
    // A, B, C.
    for (int i = objectsParent->ChildCount(); i-- > 0;) AddItem(objectsParent->Child(i));
    constexpr float kAtOnce = 10'000;
    // Forced, because after a save and load currentIndex may already name this page while its new
    // holders still wait at kAway.
    ShowPage(currentPage, {.speed = kAtOnce, .isSilent = true, .isForced = true});
    ShowHide(showing);
}

void KTEScrollableObjectList::AddItem(Ref<Transform> thing) {
    auto* holder = GameObject::Create(thing->gameObject->name)->transform;
    holder->SetParent(container, KeepPlace::InParent);
    if (templateUsage != enumTemplateUsage::None && !templates.empty()) {
        // The new holder is already counted, so the first thing gets number 1: three templates are
        // used in the order 1, 2, 0.
        size_t number = templateUsage == enumTemplateUsage::Sequential ? size_t(container->ChildCount())
                                                                       : size_t(Random::Index(int(templates.size())));
        auto& decoration = templates[Wrap(number, templates.size())];
        if (decoration) Instantiate(decoration->gameObject, holder);
    }
    // The decoration has to be listed before the thing joins the holder. Otherwise OnBeforeSave
    // couldn't tell what belongs to the template from what has to be saved.
    items.push_back({.parent = holder, .item = thing, .decoration = ThingsIn(*holder), .position = kAway});
    thing->SetParent(holder, KeepPlace::InParent);
    thing->SetLocalScale({1, 1, 1});
    holder->SetPosition(kAway);
}

// Puts the things back below their parent, so that the room is saved as it was made. Things that somebody has laid onto
// a decoration come along, because the decoration goes.
void KTEScrollableObjectList::OnBeforeSave() {
    if (isStatic) return;
    auto putBack = [&](Transform* thing) {
        thing->SetParent(objectsParent, KeepPlace::InParent);
        thing->SetSiblingIndex(0);  // AddItem takes the things from the last to the first
    };
    for (auto& item : std::exchange(items, {})) {
        // Bodies are released first, so a save in the middle of a turn doesn't keep them switched
        // off.
        item.ReleaseBodies();
        if (item.IsHere()) putBack(item.item);
        if (!item.parent) continue;
        for (auto& thing : ThingsIn(*item.parent)) {
            bool isDecoration = std::ranges::find(item.decoration, thing) != item.decoration.end();
            // A thing lying on one that was just put back has left the holder with it. The second
            // test leaves it there.
            if (!isDecoration && thing->transform->IsWithin(item.parent)) putBack(thing->transform);
        }
        DestroyNow(item.parent->gameObject);
    }
}

// ---- its pages

void KTEScrollableObjectList::ShowHide(bool show) {
    showing = show;
    container->gameObject->SetActive(show);
}

bool KTEScrollableObjectList::DoShow() const {
    return showing && std::ranges::none_of(items, [](auto& item) { return item.IsMoving(); });
}

void KTEScrollableObjectList::ShowNext() {
    if (DoShow()) ShowPage(currentPage + 1);
}

void KTEScrollableObjectList::ShowPrevious() {
    if (DoShow()) ShowPage(currentPage - 1);
}

void KTEScrollableObjectList::ShowPageByItemIndex(int index) {
    if (showing && colsPerPage * rowsPerPage > 0) ShowPage(index / (colsPerPage * rowsPerPage));
}

// Turns to the page, and returns the number of its first thing.
int KTEScrollableObjectList::GetTrueIndex(int page) {
    // 10 things on pages of 2 by 2 make 3 steps, so lastPage is 2. Moved one by one they make 10
    // steps, and with 2 columns lastPage is 8. An empty list gives 0. ShowPage has already made
    // sure that step isn't 0.
    int step = scrollEntirePage ? colsPerPage * rowsPerPage : 1;
    int steps = (int(items.size()) + step - 1) / step;
    int lastPage = std::max(steps - (scrollEntirePage ? 1 : colsPerPage), 0);
    // Compares the page as asked for, before it wraps: from last page 2 on to 3 the direction
    // stays 1, although a loop ends at page 0.
    scrollDir = currentPage < page ? 1 : -1;
    if (loop && page < 0)
        currentPage = lastPage;
    else if (loop && page > lastPage)
        currentPage = 0;
    else
        currentPage = Clamp(page, 0, lastPage);
    return currentPage * step;
}

void KTEScrollableObjectList::ShowPage(int page, const PageTurn& turn) {
    bool isLocked = !showing || !canChangePage || Time::Now() < timer;
    if ((isLocked && !turn.isForced) || colsPerPage <= 0 || rowsPerPage <= 0) return;
    // Set before the page is compared, so a press at the end of a list without loop starts the
    // pause too. A forced turn clears the pause.
    timer = turn.isForced ? -1 : Time::Now() + pause;
    int firstItem = GetTrueIndex(page);
    if (firstItem == currentIndex && !turn.isForced) return;
    // Out must come before In: when the two ranges overlap, as in steps of one thing or a forced
    // turn to the same page, the second call overrides the first and the shared things stay in
    // view.
    if (currentIndex >= 0) MovePage(currentIndex, Direction::Out, turn.speed);
    MovePage(firstItem, Direction::In, turn.speed);
    if (!turn.isSilent) KTSoundManager::Instance()->Play(scrollAudio, scrollVolume);
    currentIndex = firstItem;
}

// Columns from left to right, rows from the lowest up, around the middle of the list.
void KTEScrollableObjectList::MovePage(int firstItem, Direction direction, float speed) {
    // Half the size of the grid: 2 columns at distance 1 give 0.5, so the columns stand at -0.5
    // and 0.5.
    Vector2 corner{colsDistance * float(colsPerPage - 1) / 2, rowsDistance * float(rowsPerPage - 1) / 2};
    for (int i = 0; i < colsPerPage * rowsPerPage && firstItem + i < int(items.size()); ++i) {
        Vector2 cell{colsDistance * float(i % colsPerPage), rowsDistance * float(i / colsPerPage)};
        StartMove(items[firstItem + i], direction, cell - corner, speed);
    }
}

void KTEScrollableObjectList::StartMove(ScrollableItem& item, Direction direction, Vector3 slot, float speed) {
    bool comesIn = direction == Direction::In;
    auto type = comesIn ? slideIn : slideOut;
    Vector3 aside;
    if (type != enumSlideType::None) {
        bool isVertical = type == enumSlideType::Vertical || type == enumSlideType::VerticalLerp;
        float distance = slideOffset * float(monoDirection ? 1 : scrollDir);
        aside = isVertical ? Vector3(0, distance, 0) : Vector3(distance, 0, 0);
    }
    if (comesIn) item.position = slot + aside;
    // With slideOffset 4 and direction 1, a thing enters from slot + 4 and another leaves towards
    // slot - 4, so both move the same way.
    item.target = comesIn ? slot : slot - aside;
    item.isLinear = type != enumSlideType::HorizontalLerp && type != enumSlideType::VerticalLerp;
    item.positionSpeed = slideSpeed * speedMultiplier * speed;
    item.scaleSpeed = scaleSpeed * speedMultiplier * speed;
    item.isOff = !comesIn;
    // Set even if there is no way to go, because MoveForOneFrame needs one pass to put the holder
    // into its slot or send it to kAway.
    item.slides = true;
    bool hasScaleEffect = (comesIn ? effectIn : effectOut) == emumEffectType::Scale;
    // Without the effect the scale returns to 1, since an earlier exit may have left it at 0.
    if (comesIn) item.scale = hasScaleEffect ? 0 : 1;
    item.scaleTarget = comesIn || !hasScaleEffect ? 1 : 0;
    item.scales = comesIn || hasScaleEffect;
}

// ---- every frame

void KTEScrollableObjectList::Update() {
    for (auto& item : items)
        if (item.parent && (item.IsMoving() || !item.stoppedBodies.empty())) MoveForOneFrame(item);
}

void KTEScrollableObjectList::ScrollableItem::StopBodies() {
    if (!IsHere()) return;
    for (auto* body : item->gameObject->AllWithin<Rigidbody2D>()) {
        // Bodies that were already off aren't remembered, so ReleaseBodies doesn't switch them on.
        if (!body->Simulated()) continue;
        body->SetSimulated(false);
        stoppedBodies.push_back(body);
    }
}

void KTEScrollableObjectList::ScrollableItem::ReleaseBodies() {
    for (auto& body : std::exchange(stoppedBodies, {}))
        if (body) body->SetSimulated(true);
}

void KTEScrollableObjectList::MoveForOneFrame(ScrollableItem& item) {
    // Update grants this one more pass after the motion has ended, to give the bodies back.
    if (!item.IsMoving()) {
        item.ReleaseBodies();
        return;
    }
    if (item.stoppedBodies.empty() && !persistentObjects) item.StopBodies();
    if (item.scales) {
        item.scale = MoveTowards(item.scale, item.scaleTarget, item.scaleSpeed * Time::Delta());
        item.scales = item.scale != item.scaleTarget;
    }
    if (item.slides) {
        constexpr float kUnits = 0.9f;  // world units a second, at speed 1
        float step = item.positionSpeed * Time::Delta();
        item.position = item.isLinear ? MoveTowards(item.position, item.target, step * kUnits)
                                      : Lerp(item.position, item.target, step);
        // Lerp covers a share of the remaining way each frame, 4% at speed 2 and 0.02 seconds, and
        // so only creeps closer. Within 0.001 the thing counts as arrived and is put exactly on
        // its target.
        item.slides = (item.target - item.position).Length() > 0.001f;
        if (!item.slides) item.position = item.target;
    }
    // A leaving thing jumps away only when both its slide and its scaling are done.
    bool isAway = item.isOff && !item.IsMoving();
    if (isAway) item.position = kAway;
    // The curve shapes only the visible size. item.scale itself stays linear, so that it can reach
    // scaleTarget exactly.
    float size = scaleCurve.Evaluate(item.scale);
    item.parent->SetLocalScale({size, size, 1});
    item.parent->SetLocalPosition(item.position);
}
