/*
 * Takes rolls of paper from a rack to a holder and on to an empty core. The rack puts a roll in a
 * free place only when its pool of sheets is full. The holder hides the roll it receives, shows a
 * picture instead and counts the sheets that the roll's own spawner gives out. With the last
 * sheet, RemoveRoll undoes what AddRoll set up and drops the core.
 */
#include "behaviours/bathroom/toilet_paper.h"

#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/objects/spawners.h"
#include "engine/object/unused_fields.h"

DESCRIBE(PaperHolder);
DESCRIBE(KTEToiletPaper, fullSprite, emptySprite, holderSprite, isEmpty, spawner);
METHODS(KTEToiletPaper, ChangeToEmpty, ChangeToFull);

void KTEToiletPaper::Start() {
    spawner = Within<KTClickSpawner>();
    Listen(Draggable()->OnDestroyEvent, &Self::ChangeToFull);
    if (!holderSprite)
        LogError(
            "<color=#ff1493ff><b><size=20>Please set up your toiletpaper properly (holderSprite)!</size></b></color>",
            this);
    // The picture is set from isEmpty here, so a roll that starts as a core also looks like one.
    if (isEmpty)
        ChangeToEmpty();
    else
        ChangeToFull();
}

void KTEToiletPaper::ChangeToEmpty() {
    isEmpty = true;
    ShowPicture(Draggable(), emptySprite);
}

void KTEToiletPaper::ChangeToFull() {
    isEmpty = false;
    ShowPicture(Draggable(), fullSprite);
}

// A roll that hung here before a restart is still there, with the sheets that were left.
void PaperHolder::WhenLoaded() {
    // A count above zero means that AddRoll has already hung up a roll, so nothing has to be
    // restored.
    if (sheetsLeft > 0) return;
    auto roll = Within<KTEToiletPaper>();
    if (roll && !roll->isEmpty && roll->spawner && roll->spawner->AvailItemsCount() > 0) {
        // This also switches the socket on before it is asked to take in its children. AddRoll
        // locks the roll and the socket again.
        FreeRoll(*roll);
        if (!Socket()->Contains(roll->Draggable())) Socket()->ReceiveChildren();
        AddRoll(*roll);
    } else {
        // Serves an empty holder as well as one with a core or a roll without sheets, because
        // RemoveRoll copes with a missing roll and a missing spawner.
        RemoveRoll();
    }
}

void PaperHolder::OnBeforeReceivedObject(KTDraggableObject* thing) {
    auto roll = thing->Get<KTEToiletPaper>();
    // Empties the socket again for a thing that is no roll, and for a roll that is only a core.
    if (!roll || roll->isEmpty) Socket()->DiscardAll();
}

void PaperHolder::OnReceivedObject(KTDraggableObject* thing) {
    if (auto roll = thing->Get<KTEToiletPaper>()) AddRoll(*roll);
}

void PaperHolder::AddRoll(KTEToiletPaper& roll) {
    auto data = roll.Get<KTEDataHolder>();
    if (!HasOwnPicture()) RollPicture()->SetSprite(roll.holderSprite);
    // A colour with alpha 0 counts as not set. The picture then gets white, which leaves the
    // sprite's own colours as they are.
    RollPicture()->SetColor(data && data->colors.a > 0 ? data->colors : kWhite);
    SetPictureShown(RollPicture(), true);
    HangUpRoll(roll);
    paper_spawn = roll.spawner;
    paper_spawn->SetCollider(true);
    // Only an empty pool is filled. A roll that has been used in part keeps just the sheets that
    // were left.
    if (paper_spawn->AvailItemsCount() == 0) paper_spawn->FillPool(int(paper_spawn->prefabsToSpawn.size()));
    sheetsLeft = paper_spawn->AvailItemsCount();
    // This must wait until AddRoll is done: RemoveRoll sets paper_spawn to null, and the next line
    // still uses it.
    if (sheetsLeft == 0) Postpone(0, &Self::RemoveRoll);  // all sheets are in use elsewhere
    Listen(paper_spawn->OnDraggableSpawned, &Self::HandleSpawn);
}

void PaperHolder::HandleSpawn(KTDraggableObject* sheet) {
    sheet->Physics()->SetKinematic(false);
    sheet->Sprites()->MainSprite()->SetColor(RollPicture()->GetColor());
    constexpr float kAside = 0.3f;  // so that none falls right onto another
    // The count before this sheet is taken off picks the side: with 6 left the sheet moves by
    // -0.3, with 5 by 0.3, with 4 not at all, and then it starts over.
    sheet->SetWorldPositionX(sheet->WorldPosition().x + kAside * float(sheetsLeft % 3 - 1));
    if (--sheetsLeft == 0) RemoveRoll();
}

void PaperHolder::RemoveRoll() {
    RollPicture()->SetEnabled(false);
    if (paper_spawn) {
        // Stops listening while the spawner is still known. Otherwise sheets of a roll that has
        // left would go on lowering the count for the next one.
        Unlisten(paper_spawn->OnDraggableSpawned, &Self::HandleSpawn);
        paper_spawn->SetCollider(false);
        paper_spawn = nullptr;
    }
    MakeTouchable(Socket());
    auto roll = Within<KTEToiletPaper>();
    if (!roll) return;
    // The roll was hidden and locked while it hung here. It has to be seen and touched again, and
    // look like a core, before the socket lets it go.
    FreeRoll(*roll);
    roll->ChangeToEmpty();
    Socket()->Discard(roll->Draggable());
}

// Roll and holder switch together. While a roll hangs, its picture, its collider and the socket
// are all off, so touches reach the sheets and no second roll can be put in.
void PaperHolder::SetRollFree(KTEToiletPaper& roll, bool on) {
    roll.Draggable()->Sprites()->MainSprite()->SetEnabled(on);
    roll.Draggable()->SetEnabled(on);
    roll.SetCollider(on);
    Socket()->SetEnabled(on);
    SetCollider(on);
}

namespace {

// A holder on the wall for one roll.
class KTEToiletPaperHolder : public PaperHolder {
    COMPONENT(KTEToiletPaperHolder, PaperHolder)
};
DESCRIBE_WITH_UNUSED(KTEToiletPaperHolder, paper_spawn, UNUSED_FIELD(int, remainingPiece, -1));

// A rack of toilet paper. It stays full as long as the spawner on the same object has rolls. Only full rolls go there.
class KTCToiletPaperDisplay : public KTBehaviour {
    COMPONENT(KTCToiletPaperDisplay, KTBehaviour)
    int itemNum = 0;  // sheets of a full roll
    List<RGameObject> positions;
    float delay = 0;  // seconds until a roll that came back is replaced

    void Start() override { StartRoutine(Fill()); }

  private:
    Routine Fill() {
        spawner = Get<KTClickSpawner>();
        co_await Seconds(0.5f);
        // Counted before the first roll appears. With 4 free places at most 4 rolls are made, one
        // per frame. A spawner that runs out ignores this number and goes on until it has nothing
        // more to give.
        auto freePlaces = std::ranges::count_if(positions, IsFree);
        while ((spawner->runsOut || freePlaces-- > 0) && spawner->GenerateNewItem()) co_await NextFrame();
        co_await Seconds(0.5f);
        for (auto* child : spawner->spawnTarget->Children())
            if (auto roll = child->Get<KTDraggableObject>()) HandleSpawn(roll);
        // Listening starts only after the loop above has handled the first rolls, so they don't go
        // through HandleSpawn twice.
        Listen(spawner->OnDraggableSpawned, &Self::HandleSpawn);
        Listen(spawner->OnDraggableAdded, &Self::HandleAdd);
    }

    // Gives the roll a place once its pool holds itemNum sheets. Until then it waits for the next
    // sheet to be added, and HandlePaperAdd calls this again. With itemNum 8 and 6 sheets
    // available, the roll keeps waiting.
    void HandleSpawn(KTDraggableObject* roll) {
        auto paper = roll->Get<KTEToiletPaper>();
        if (!paper) return;
        auto sheets = paper->Within<KTClickSpawner>(Inactive::Include);
        sheets->FillPool(itemNum);
        if (sheets->AvailItemsCount() < itemNum)
            ListenOnce(sheets->OnDraggableAdded, &Self::HandlePaperAdd);
        else
            FindPlace(roll);
    }

    void HandlePaperAdd(Object* sheets) {
        auto roll = As<KTClickSpawner>(sheets)->Above<KTEToiletPaper>();
        bool isWaiting = roll && roll->transform->Parent() == spawner->spawnTarget.get();  // nobody took it meanwhile
        if (isWaiting) HandleSpawn(roll->Draggable());
    }

    static bool IsFree(const RGameObject& position) {
        // An unassigned entry is never free. A place is taken as long as any draggable is
        // somewhere below it.
        return position.IsAssigned() && !position.Target()->Within<KTDraggableObject>();
    }

    // Uses the first free place in list order. When there is none, the roll stays as and where it
    // is.
    void FindPlace(KTDraggableObject* roll) {
        for (auto& position : positions) {
            if (!IsFree(position)) continue;
            roll->SetActive(true);
            roll->transform->SetParent(position.Target()->transform);
            roll->StopAllRoutines();
            roll->Physics()->SetKinematic(true);
            // Comes after the change of parent, because zero now means the middle of the place.
            roll->SetLocalPosition({});
            return;
        }
    }

    void HandleAdd() {
        SetActive(true);
        After(delay, &Self::SpawnDelayed);
    }

    // The new roll is announced by OnDraggableSpawned and so finds its place through HandleSpawn.
    void SpawnDelayed() { spawner->GenerateNewItem(); }

    Ref<KTClickSpawner> spawner;
};
DESCRIBE(KTCToiletPaperDisplay, itemNum, positions, delay);
METHODS(KTCToiletPaperDisplay, SpawnDelayed);

}  // namespace
