/*
 * Drives a paged list through its turns, saves and loads, and reads back what is in view. While it
 * runs, the list keeps its things in holders under "RUNTIME LIST"; onBeforeSave moves them back
 * under objectsParent and onAfterLoad deals them out to holders again. Make builds the list and
 * Page joins the names of the holders in view, so a test compares short strings such as "4567".
 */
#include "ui/object_list.h"

#include "core/persistence/sharing.h"
#include "visit.h"

namespace {

struct ObjectListTest : Visit {
    // Makes a list of ten things. The last one comes first.
    KTEScrollableObjectList* Make(bool loop, bool byPage = true) {
        // The host is created asleep so that parent, things and flags are set before the list
        // wakes up and reads them.
        auto* host = GameObject::CreateAsleep("List");
        auto* list = host->Add<KTEScrollableObjectList>();
        list->objectsParent = GameObject::Create("Things", host->transform)->transform;
        for (int i = 10; i-- > 0;) GameObject::Create(std::to_string(i), list->objectsParent);
        list->loop = loop;
        list->scrollEntirePage = byPage;
        list->pause = 0.1f;
        host->WakeUp();
        Frame::Advance(3);
        return list;
    }

    static std::string Page(KTEScrollableObjectList* list) {
        std::string page;
        for (auto* holder : list->transform->FindChild("RUNTIME LIST")->Children())
            if (holder->LocalPosition().y < 100) page += holder->gameObject->name;
        return page;
    }
};

TEST_F(ObjectListTest, TurnsItsPages) {
    Open(R"({"use": "Thing", "picture": "toys/drum"})");
    // A page holds four of the ten things, so by pages 1 shows "4567" and 3 lies past the end: it
    // stops at "89", or starts over at "0123" with loop. Without byPage the number counts single
    // things, so 3 shows "3456".
    struct {
        bool loop, byPage;
        int page;
        const char* shown;
    } cases[] = {{false, true, 1, "4567"}, {false, true, 3, "89"},    {true, true, 3, "0123"},
                 {true, true, -1, "89"},   {false, true, -1, "0123"}, {false, false, 9, "89"},
                 {true, false, 9, "0123"}, {false, false, 3, "3456"}};
    for (auto& c : cases) {
        auto* list = Make(c.loop, c.byPage);
        EXPECT_EQ(Page(list), "0123");
        KTSharing::Instance()->onAfterLoad();  // the next page can be turned at once
        list->ShowPage(c.page);
        Frame::Advance(60);
        EXPECT_EQ(Page(list), c.shown) << "page " << c.page;
        KTSharing::Instance()->onBeforeSave();
        EXPECT_EQ(list->objectsParent->ChildCount(), 10) << "saved as it was made";
        // Make created "9" first, so the save has to restore the order as well as the number.
        EXPECT_EQ(list->objectsParent->Child(0)->gameObject->name, "9");
        KTSharing::Instance()->onAfterLoad();
        Frame::Advance(3);
        EXPECT_EQ(Page(list), c.shown);
        DestroyNow(list->gameObject);
    }
}

TEST_F(ObjectListTest, ThingsCanBeTakenOutAndDestroyed) {
    Open(R"({"use": "Thing", "picture": "toys/drum"})");
    auto* list = Make(false);
    auto* holders = list->transform->FindChild("RUNTIME LIST").get();
    Ref<Transform> taken = holders->Child(0)->Child(0);
    taken->SetParent(nullptr);
    // One thing was taken out and one destroyed, which leaves 8 of 10 and two empty holders on the
    // first page.
    DestroyNow(holders->Child(1)->Child(0)->gameObject);
    for (int page : {1, 0}) {
        Frame::Advance(60);
        page ? list->ShowNext() : list->ShowPrevious();
        EXPECT_EQ(list->currentPage, page);
    }
    KTSharing::Instance()->onBeforeSave();
    EXPECT_FALSE(taken->Parent()) << "it stays where it was put";
    EXPECT_EQ(list->objectsParent->ChildCount(), 8);
    DestroyNow(list->gameObject);
    DestroyNow(taken->gameObject);
}

TEST_F(ObjectListTest, ASaveKeepsWhatLiesOnADecoration) {
    Open(R"({"use": "Thing", "name": "Drum", "picture": "toys/drum"})");
    auto* list = Make(false);
    auto* shelf = GameObject::Create("Shelf");
    list->templateUsage = KTEScrollableObjectList::enumTemplateUsage::Sequential;
    list->templates = {shelf->transform};
    // The templates were set after the list woke, so a save and a load make it build its holders
    // anew, now with the decoration as child 0 and the thing as child 1.
    KTSharing::Instance()->onBeforeSave();
    KTSharing::Instance()->onAfterLoad();
    auto* holder = list->transform->FindChild("RUNTIME LIST")->Child(0);
    Ref<Transform> drum = At("Drum")->transform;
    auto* decoration = holder->Child(0);
    for (auto* thing : {drum.get(), holder->Child(1)}) thing->SetParent(decoration);
    KTSharing::Instance()->onBeforeSave();
    // Ten things and the drum from outside: what lies on the decoration must be moved out before
    // the holders go.
    EXPECT_EQ(list->objectsParent->ChildCount(), 11);
    EXPECT_TRUE(drum);
    DestroyNow(list->gameObject);
    DestroyNow(shelf);
}

}  // namespace
