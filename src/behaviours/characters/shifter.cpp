/*
 * Gives a thing its own place in a shared socket and fits it to the wearer's pose. On a drop,
 * OnOverSocketRecieve asks the KTEShifterDataHolder for a place, then FollowCharacter listens to
 * the wearer, whose poses show, hide or drop the thing. A touch, a fall or destruction ends in
 * GiveBack. A set selectedSocket means that the thing has a place: the data holder sets it,
 * GiveBack clears it.
 */
#include "behaviours/characters/shifter.h"

#include "behaviours/characters/shifter_data_holder.h"
#include "behaviours/sockets/socket_filters.h"
#include "core/game/utilities.h"
#include "core/script.h"
#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTEDraggableShifter, shifterIDs, behaveSit, behaveStand, behaveSleep, draggable,
                     UNUSED_FIELD(List<Ref<KTSocket>>, disabledSockets), selectedSocket, inShifter, inModule);
EVENTS(KTEDraggableShifter, OnAdded, OnRemoved, OnBehaviour);

static KTEShifterDataHolder* Places() { return KTEShifterDataHolder::Instance().get(); }

void KTEDraggableShifter::Awake() {
    draggable = Draggable();
    draggable->socketIgnoreInterogations.Add(this, &Self::ShouldIgnoreSocket);
    // OnDestroy calls GiveBack too; whichever comes second finds selectedSocket empty and does
    // nothing.
    Listen(draggable->OnDestroyEvent, &Self::GiveBack);
}

void KTEDraggableShifter::WhenLoaded() {
    if (!selectedSocket || !Places()) return;
    Places()->AddDraggableShifterToListAfterLoad(this, selectedSocket, inShifter, inModule);
    FollowCharacter();
}

// A thing that is saved while it is hidden would never be seen again.
void KTEDraggableShifter::BeforeSave() {
    if (character) SetActive(true);
}

// The first row with the socket's tag decides. If that row has no places the answer is -1, even
// when a later id would fit too.
int KTEDraggableShifter::GetShifter(const KTSocket* socket) const {
    for (int id : shifterIDs) {
        int shifter = Places() ? Places()->GetIndexByID(id) : -1;
        bool fits = shifter >= 0 && Places()->GetShifter(shifter)->socketTag == socket->socketTag;
        if (fits) return Places()->GetNode(shifter, 0) ? shifter : -1;
    }
    return -1;
}

bool KTEDraggableShifter::ShouldIgnoreSocket(KTSocket* socket) {
    // A thing that has a place takes no other; OnPointerDown has to free it first.
    if (selectedSocket) return true;
    auto owner = socket->Above<KTECharacterController>();
    if (owner && BehaviourFor(owner->charState()) == CharacterBehavior::Discard) return true;
    int shifter = GetShifter(socket);
    return shifter >= 0 && Places()->IsShifterFull(socket, shifter);
}

// ---- in and out

// The finger lets go of the thing here, or only moves on. A socket that is full for other things may still have a place
// for this one.
void KTEDraggableShifter::OnOverSocketExit(KTSocket* socket) {
    letGoAt = WorldPosition();
    int shifter = GetShifter(socket);
    if (shifter < 0 || Places()->GetShifter(shifter)->keepInSocket) return;
    if (!Places()->IsShifterFull(socket, shifter)) OpenForADrop(socket, -1);
}

void KTEDraggableShifter::OnOverSocketRecieve(KTSocket* socket) {
    if (selectedSocket == socket) {  // from a save
        Places()->UpdateDraggableShifter(this);
        return;
    }
    int shifter = GetShifter(socket);
    if (shifter < 0) return;
    Vector2 officialPosition = WorldPosition();
    if (letGoAt) SetWorldPosition(*letGoAt);  // to find the place nearest to the finger
    letGoAt.reset();
    if (Places()->AddDraggableShifterToList(this, socket, shifter) >= 0) {
        FollowCharacter();
        return;
    }
    // No place was free: undo the move to the finger before the socket throws the thing out.
    SetWorldPosition(officialPosition);
    socket->Discard(draggable);
}

void KTEDraggableShifter::OnPointerDown(Vector2) { GiveBack(); }

void KTEDraggableShifter::GiveBack() {
    if (!selectedSocket) return;
    // Cleared before the data holder is called, because SequentialReorder moves only things that
    // still have a socket.
    selectedSocket = nullptr;
    if (character) Unlisten(character->OnStateChanged, &Self::OnCharacterStateChange);
    character = nullptr;
    if (Places()) Places()->RemoveDraggableShifterFromEntireList(this);
    // Reset last, so that listeners of OnRemoved can still read the old place.
    inShifter = inModule = -1;
}

// ---- on a person

void KTEDraggableShifter::FollowCharacter() {
    if (character) Unlisten(character->OnStateChanged, &Self::OnCharacterStateChange);
    character = Above<KTECharacterController>();
    if (!character) return;
    Listen(character->OnStateChanged, &Self::OnCharacterStateChange);
    // The present pose counts at once: with the default behaveSleep, a clip put on a sleeper is
    // hidden right away.
    OnCharacterStateChange(character->charState());
}

KTEDraggableShifter::CharacterBehavior KTEDraggableShifter::BehaviourFor(CharState state) const {
    switch (state) {
        case CharState::Standing: return behaveStand;
        case CharState::Sitting: return behaveSit;
        case CharState::Sleeping: return behaveSleep;
        case CharState::None: break;
    }
    return CharacterBehavior::None;
}

void KTEDraggableShifter::OnCharacterStateChange(CharState state) {
    if (state == CharState::None) return;
    auto behaviour = BehaviourFor(state);
    // Runs for each real pose, so a thing hidden in sleep shows again once the wearer takes a pose
    // that doesn't hide it.
    SetActive(behaviour != CharacterBehavior::Hide);
    if (behaviour == CharacterBehavior::None) Places()->UpdateDraggableShifter(this);
    if (behaviour == CharacterBehavior::Discard) Fall();
    OnBehaviour(this);
}

void KTEDraggableShifter::Fall() {
    // Has to come before GiveBack, which clears selectedSocket. Apply has already taken things out
    // of the socket if their row doesn't keep them there, hence the check.
    if (selectedSocket->Contains(draggable)) selectedSocket->Discard(draggable);
    GiveBack();
    KTUtilities::FreeTransform(this);
    SetWorldRotation(0);
    draggable->ResetTransScaleAndRotationToDefault();
    draggable->BeginDrop();
}
