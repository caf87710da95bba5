/*
 * Moves one page of objects into the layout elements of a container. Start takes the page size
 * from the container's child count, and until then there are no pages. SetCurrentPage only chooses
 * the number; SetupCurrentPage has to follow to move the things.
 */
#include "engine/ui/layout.h"

namespace {

// Lays a page of things into the places of a row of widgets.
class KTInventory : public Component {
    COMPONENT(KTInventory, Component)
    Ref<RectTransform> listContainer;
    List<Ref<GameObject>> objects;

    int CurrentPage() const { return currentPage; }
    void SetCurrentPage(int page) {
        int pages = GetMaxPageNum();
        // Wraps at both ends: of 3 pages, 3 becomes 0 and -1 becomes 2.
        if (page >= pages)
            currentPage = 0;
        else
            currentPage = page < 0 ? pages - 1 : page;
    }

    int GetMaxPageNum() const {
        // Rounds up, so 7 objects at 3 a page make 3 pages. The check avoids dividing by 0 before
        // Start.
        return maxItemsOnPage ? (int(objects.size()) + maxItemsOnPage - 1) / maxItemsOnPage : 0;
    }

    void SetupCurrentPage() {
        auto places = listContainer->gameObject->AllWithin<LayoutElement>();
        size_t firstObject = size_t(currentPage * maxItemsOnPage);
        for (size_t i = 0; i < places.size() && firstObject + i < objects.size(); ++i) {
            auto* place = places[i]->transform;
            auto* area = As<RectTransform>(place);
            auto* thing = objects[firstObject + i]->transform;
            thing->SetParent(place);
            // A widget's place counts from the lowest corner of its rectangle, any other from its
            // position.
            thing->SetPosition(area ? Vector3(area->WorldRect().Min()) : place->Position());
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
    .NotSaved()
    .NotInContent("it lays out one page and never turns it; no screen of the town is made like that");
METHODS(KTInventory, SetCurrentPage, SetupCurrentPage);

}  // namespace
