#pragma once
#include "core/objects/interactive.h"
#include "engine/scene/curve.h"

class KTDraggableObject;

// A list that shows the things below one parent page by page, beginning with the last thing. Two buttons turn the
// pages. The things of other pages wait far above.
class KTEScrollableObjectList : public KTBehaviour {
    COMPONENT(KTEScrollableObjectList, KTBehaviour)
    enum class enumTemplateUsage { None, Sequential, Random };
    enum class enumSlideType { None, Horizontal, Vertical, HorizontalLerp, VerticalLerp };  // the last two slow down
    enum class emumEffectType { None, Scale };

    Ref<Transform> objectsParent;
    Ref<KTClickableObject> rightButton, leftButton;
    enumTemplateUsage templateUsage = enumTemplateUsage::None;
    List<Ref<Transform>> templates;  // each thing gets a copy of one behind it
    float pause = 1;                 // seconds in which a page can't be turned again
    int colsPerPage = 2, rowsPerPage = 2;
    float colsDistance = 1, rowsDistance = 1;
    bool showing = true;
    bool scrollEntirePage = true;  // false: the buttons move the list by one thing
    float speedMultiplier = 1;
    int currentPage = 0;             // if scrollEntirePage is off: the first thing in view
    bool loop = false;               // the first page follows the last
    bool persistentObjects = false;  // the things can fall while they slide
    Ref<AudioClip> scrollAudio;
    float scrollVolume = 0;
    float slideOffset = 4;
    enumSlideType slideIn = enumSlideType::None, slideOut = enumSlideType::None;
    float slideSpeed = 2;
    bool monoDirection = false;  // things come from the same side whichever way the pages turn
    AnimationCurve scaleCurve = AnimationCurve::EaseInOut();
    emumEffectType effectIn = emumEffectType::None, effectOut = emumEffectType::None;
    float scaleSpeed = 1;       // change of the scale in a second
    bool isStatic = false;      // its things aren't saved
    bool canChangePage = true;  // false: the page in view stays

    struct PageTurn {
        float speed = 1;  // multiplies slideSpeed and scaleSpeed
        bool isSilent = false;
        bool isForced = false;  // also while the list is hidden or locked, and a page that is already in view
    };
    void ShowPage(int page, const PageTurn& turn);
    void ShowPage(int page) { ShowPage(page, {}); }
    void ShowPageByItemIndex(int index);
    void ShowNext();
    void ShowPrevious();
    void ShowHide(bool show);
    void ShowHideToggle() { ShowHide(!showing); }
    bool DoShow() const;  // whether the pages can be turned: nothing moves any more
    void AddItem(Ref<Transform> thing);

    void Awake() override;
    void Start() override;
    void Update() override;

  private:
    struct ScrollableItem {
        Ref<Transform> parent, item;              // the thing's holder in this list, and the thing
        List<Ref<KTDraggableObject>> decoration;  // things that belong to what stands behind it
        Vector3 position, target;
        float scale = 1, scaleTarget = 1;  // before scaleCurve is applied
        float positionSpeed = 0, scaleSpeed = 0;
        bool slides = false, scales = false, isLinear = true, isOff = true;
        List<Ref<Rigidbody2D>> stoppedBodies;  // they rest while the thing moves

        bool IsMoving() const { return slides || scales; }
        bool IsHere() const { return item && item->IsWithin(parent); }  // nobody has taken it out or destroyed it
        void StopBodies();
        void ReleaseBodies();
    };
    void OnBeforeSave();
    void OnAfterLoad();
    int GetTrueIndex(int page);
    enum class Direction { In, Out };
    void MovePage(int firstItem, Direction direction, float speed);
    void StartMove(ScrollableItem& item, Direction direction, Vector3 slot, float speed);
    void MoveForOneFrame(ScrollableItem& item);

    List<ScrollableItem> items;
    Ref<Transform> container;
    int currentIndex = -1;  // of the first thing on the page
    int scrollDir = 1;
    double timer = 0;
    bool inited = false;
};
