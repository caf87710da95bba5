#include "ui/object_list.h"

#include "core/game/debug_log.h"
#include "core/game/game_manager.h"
#include "core/game/sound_manager.h"
#include "core/persistence/sharing.h"
#include "engine/math/random.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/frame.h"
#include "engine/ui/layout.h"

DESCRIBE(KTEScrollableObjectList, objectsParent, rightButton, leftButton, templateUsage, templates, pause, colsPerPage,
         rowsPerPage, colsDistance, rowsDistance, showing, scrollEntirePage, speedMultiplier, currentPage, loop,
         beginInPlace, persistentObjects, scrollAudio, scrollVolume, slideOffset, slideIn, slideOut, slideSpeed,
         monoDirection, scaleCurve, effectIn, effectOut, scaleSpeed, isStatic)
.Key("rightButton", 1204661382).Key("leftButton", -1758300115);
METHODS(KTEScrollableObjectList, ShowHideToggle, ShowPageByItemIndex);

static const Vector3 kAway{0, 9999, 0};

// ---------------------------------------------------------------------------------------------------------- its things

void KTEScrollableObjectList::Awake() {
    constexpr int kMost = 100;  // a damaged save may have any number here
    colsPerPage = std::min(colsPerPage, kMost);
    rowsPerPage = std::min(rowsPerPage, kMost);
    if (!objectsParent) {
        KTCDebugLogDisplayer::OwnPrinterError(
            "Objects Parent is null. Please add a reference to a Transform that holds the objects.", this);
        SetEnabled(false);
        return;
    }
    Listen(KTSharing::Instance()->onBeforeSave, &Self::OnBeforeSave);
    Listen(KTSharing::Instance()->onAfterLoad, &Self::OnAfterLoad);
    if (rightButton) Listen(rightButton->OnPointerDown, &Self::ShowNext);
    if (leftButton) Listen(leftButton->OnPointerDown, &Self::ShowPrevious);
    auto* holder = GameObject::Create("RUNTIME LIST");
    holder->hideFlags |= GameObject::DontSave;
    container = holder->transform;
    container->SetParent(transform, false);
}

void KTEScrollableObjectList::Start() {
    if (!KTGameManager::Instance()->enableSharing || !inited) OnAfterLoad();
}

void KTEScrollableObjectList::OnAfterLoad() {
    inited = true;
    for (int i = objectsParent->ChildCount(); i-- > 0;) AddItem(objectsParent->Child(i));
    timer = -1;
    ShowPage(currentPage, 10'000, true, true);
    ShowHide(showing);
}

void KTEScrollableObjectList::AddItem(Transform* thing) {
    auto* holder = GameObject::Create(thing->gameObject->name)->transform;
    holder->SetParent(container, false);
    if (templateUsage != enumTemplateUsage::None && !templates.empty()) {
        size_t number = templateUsage == enumTemplateUsage::Sequential ? size_t(container->ChildCount())
                                                                       : size_t(Random::Below(int(templates.size())));
        Instantiate(templates[number % templates.size()]->gameObject, holder, false);
    }
    thing->SetParent(holder, false);
    thing->SetLocalScale({1, 1, 1});
    holder->SetPosition(kAway);
    items.push_back({.parent = holder, .item = thing, .position = kAway});
}

// Puts the things back below their parent, so that the room is saved as it was made.
void KTEScrollableObjectList::OnBeforeSave() {
    if (isStatic) return;
    for (auto& item : std::exchange(items, {})) {
        for (auto& body : item.stopped)
            if (body) body->SetSimulated(true);
        if (item.item) {
            item.item->SetParent(objectsParent, false);
            item.item->SetSiblingIndex(0);  // AddItem takes the things from the last to the first
        }
        if (item.parent) DestroyNow(item.parent->gameObject);
    }
    currentIndex = -1;
}

// ----------------------------------------------------------------------------------------------------------- its pages

void KTEScrollableObjectList::ShowHide(bool show) {
    showing = show;
    container->gameObject->SetActive(show);
}

bool KTEScrollableObjectList::DoShow() const {
    return showing && std::none_of(items.begin(), items.end(), [](auto& item) { return item.IsMoving(); });
}

void KTEScrollableObjectList::ShowNext(Object*, Vector2) {
    if (DoShow()) ShowPage(currentPage + 1);
}
void KTEScrollableObjectList::ShowPrevious(Object*, Vector2) {
    if (DoShow()) ShowPage(currentPage - 1);
}

void KTEScrollableObjectList::ShowPageByItemIndex(int index) {
    if (showing && colsPerPage * rowsPerPage > 0) ShowPage(index / (colsPerPage * rowsPerPage));
}

int KTEScrollableObjectList::GetTrueIndex(int page) {
    int step = scrollEntirePage ? colsPerPage * rowsPerPage : 1;
    int last = (int(items.size()) + step - 1) / step - (scrollEntirePage ? 1 : colsPerPage);
    last = std::max(last, 0);
    scrollDir = currentPage < page ? 1 : -1;
    currentPage = page < 0 ? (loop ? last : 0) : page > last ? (loop ? 0 : last) : page;
    return currentPage * step;
}

void KTEScrollableObjectList::ShowPage(int page, float speed, bool silent, bool force) {
    if ((!showing && !force) || colsPerPage <= 0 || rowsPerPage <= 0 || Time::Now() < timer) return;
    timer = Time::Now() + pause;
    int first = GetTrueIndex(page);
    if (first == currentIndex && !force) return;
    if (currentIndex >= 0) MovePage(currentIndex, false, speed);
    MovePage(first, true, speed);
    if (!silent) KTSoundManager::Instance()->Play(scrollAudio, scrollVolume);
    currentIndex = first;
}

// Columns from left to right, rows from the lowest up, around the middle of the list.
void KTEScrollableObjectList::MovePage(int first, bool in, float speed) {
    Vector2 corner{colsDistance * float(colsPerPage - 1) / 2, rowsDistance * float(rowsPerPage - 1) / 2};
    for (int i = 0; i < colsPerPage * rowsPerPage && first + i < int(items.size()); ++i) {
        Vector2 cell{colsDistance * float(i % colsPerPage), rowsDistance * float(i / colsPerPage)};
        Move(items[size_t(first + i)], in, cell - corner, speed);
    }
}

void KTEScrollableObjectList::Move(ScrollableItem& item, bool in, Vector3 slot, float speed) {
    auto type = in ? slideIn : slideOut;
    bool isVertical = type == enumSlideType::Vertical || type == enumSlideType::VerticalLerp;
    float way = type == enumSlideType::None ? 0 : slideOffset * float(monoDirection ? 1 : scrollDir);
    Vector3 aside = isVertical ? Vector3(0, way, 0) : Vector3(way, 0, 0);
    if (in) item.position = slot + aside;
    item.target = in ? slot : slot - aside;
    item.isLinear = type != enumSlideType::HorizontalLerp && type != enumSlideType::VerticalLerp;
    item.positionSpeed = slideSpeed * speedMultiplier * speed;
    item.scaleSpeed = scaleSpeed * speedMultiplier * speed;
    item.isOff = !in;
    item.slides = true;
    bool grows = (in ? effectIn : effectOut) == emumEffectType::Scale;
    if (in) item.scale = grows ? 0 : 1;
    item.scaleTarget = in || !grows ? 1 : 0;
    item.scales = in || grows;
}

// --------------------------------------------------------------------------------------------------------- every frame

void KTEScrollableObjectList::Update() {
    for (auto& item : items)
        if (item.parent && item.item && (item.IsMoving() || !item.stopped.empty())) Advance(item);
}

void KTEScrollableObjectList::Advance(ScrollableItem& item) {
    if (!item.IsMoving()) {
        for (auto& body : std::exchange(item.stopped, {}))
            if (body) body->SetSimulated(true);
        return;
    }
    if (item.stopped.empty() && !persistentObjects)
        for (auto* body : item.item->gameObject->AllBelow<Rigidbody2D>()) {
            if (body->Simulated()) {
                body->SetSimulated(false);
                item.stopped.push_back(body);
            }
        }
    if (item.scales) {
        item.scale = MoveTowards(item.scale, item.scaleTarget, item.scaleSpeed * Time::Delta());
        item.scales = item.scale != item.scaleTarget;
    }
    if (item.slides) {
        constexpr float kUnits = 0.9f;  // world units a second, at speed 1
        float step = item.positionSpeed * Time::Delta();
        item.position = item.isLinear ? MoveTowards(item.position, item.target, step * kUnits)
                                      : Lerp(item.position, item.target, step);
        item.slides = (item.target - item.position).Length() > 0.001f;
        if (!item.slides) item.position = item.target;
    }
    bool isAway = item.isOff && !item.IsMoving();
    if (isAway) item.position = kAway;
    float size = scaleCurve.Evaluate(item.scale);
    item.parent->SetLocalScale({size, size, 1});
    item.parent->SetLocalPosition(item.position);
}

// ------------------------------------------------------------------------------------------------------- on the screen

namespace {

// Lays a page of things into the places of a row of widgets.
class KTInventory : public Component {
    COMPONENT(KTInventory, Component)
    Ref<RectTransform> listContainer;
    std::vector<Ref<GameObject>> objects;

    int CurrentPage() const { return currentPage; }
    void SetCurrentPage(int page) {
        int pages = GetMaxPageNum();
        currentPage = page >= pages ? 0 : page < 0 ? pages - 1 : page;
    }

    int GetMaxPageNum() const {
        return maxItemsOnPage ? (int(objects.size()) + maxItemsOnPage - 1) / maxItemsOnPage : 0;
    }

    void SetupCurrentPage() {
        auto places = listContainer->gameObject->AllBelow<LayoutElement>();
        size_t first = size_t(currentPage * maxItemsOnPage);
        for (size_t i = 0; i < places.size() && first + i < objects.size(); ++i) {
            auto* place = static_cast<RectTransform*>(places[i]->transform);
            auto* thing = objects[first + i]->transform;
            thing->SetParent(place);
            thing->SetPosition(place->WorldRect().Min());
        }
    }

    void Start() override {
        maxItemsOnPage = listContainer->ChildCount();
        SetupCurrentPage();
    }

  private:
    int maxItemsOnPage = 0, currentPage = 0;
};
DESCRIBE(KTInventory, listContainer, objects)
.NotSaved().NotPlaced("it lays out one page and never turns it; no screen of the town is made like that");

}  // namespace
