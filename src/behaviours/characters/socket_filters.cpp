/*
 * Decides what may go into which socket, and what happens to a wearer's other sockets. Most of the
 * components here add a callback to the interrogation list of a socket or a thing, where true
 * means that the two ignore each other. Others react when a thing is received or removed, and then
 * empty, close or turn something. WearerOf and SocketsOf tell them whose body a socket belongs to.
 * OpenForADrop works differently: it changes a socket's limits for a moment, and OpenSocket puts
 * them back.
 */
#include "behaviours/characters/socket_filters.h"

#include "behaviours/characters/mannequin.h"
#include "behaviours/generic/tag_list.h"
#include "core/persistence/sharing.h"

DESCRIBE(KTELimitSocketInteractionToOne, limiting)
.NotPlaced("code makes it");

void KTELimitSocketInteractionToOne::Awake() {
    Get<KTSocket>()->draggableIgnoreInterogations.Add(this, &KTELimitSocketInteractionToOne::CheckSocketForIgnore);
}

bool KTELimitSocketInteractionToOne::CheckSocketForIgnore(KTDraggableObject*, Vector2) {
    // One thing over the socket gives 1 > 1, so it may go in. With two, both are ignored until one
    // has moved away.
    return limiting = Get<KTSocket>()->GetSensedObjects().size() > 1;
}

DESCRIBE(OnlyForItsOwn)
.NotSaved().NotPlaced("code makes it");

void OnlyForItsOwn::Awake() { Get<KTSocket>()->draggableIgnoreInterogations.Add(this, &OnlyForItsOwn::IsForeign); }

bool OnlyForItsOwn::IsForeign(KTDraggableObject* draggable, Vector2) {
    // A thing without an entry for this socket's tag is foreign.
    return !draggable->ContainsSocketTag(Get<KTSocket>()->socketTag);
}

namespace {

// Remembers a socket's usual limits and restores them when it closes. It has to be added before
// the limits are changed, since Awake reads them.
class OpenSocket : public Component {
    COMPONENT(OpenSocket, Component)
    void Awake() override {
        auto socket = Get<KTSocket>();
        capacity = socket->maxAcceptedItems;
        discards = socket->DiscardLastItem;
        After(0, &OpenSocket::Close);
        // A save may come before the next frame; the widened limits must not get into it.
        Listen(KTSharing::Instance()->onBeforeSave, &OpenSocket::Close);
    }

  private:
    void Close() {
        auto socket = Get<KTSocket>();
        socket->maxAcceptedItems = capacity;
        socket->DiscardLastItem = discards;
        // Has to go at once: if it lingered, OpenForADrop would find it and add no new one, and
        // nothing would restore the limits after that.
        DestroyNow(this);
    }
    int capacity = 1;
    bool discards = false;
};
DESCRIBE(OpenSocket)
.NotSaved().NotPlaced("code makes it");

using Tags = std::vector<SensitiveType>;

// Whose socket it is: a person or a mannequin.
Ref<KTBehaviour> WearerOf(const KTSocket* socket) {
    // A person comes first, then a mannequin. Null for a socket that belongs to neither, such as
    // one on furniture.
    if (auto person = socket->Above<KTECharacterController>()) return person;
    return socket->Above<KTECharacterMannequin>();
}

// Those of one body, without the sockets of a baby in its arms.
std::vector<Ref<KTSocket>> SocketsOf(const KTBehaviour* wearer, const Tags& tags, Inactive inactive = Inactive::Skip) {
    // Holds Refs, not plain pointers: callers empty sockets while they go through the result, and
    // check each one again before they use it.
    std::vector<Ref<KTSocket>> found;
    for (auto* socket : wearer->gameObject->AllBelow<KTSocket>(inactive))
        if (IsListed(tags, socket) && WearerOf(socket) == wearer) found.push_back(socket);
    return found;
}

// Only some people can sit here; or, on a thing, only they can have it.
class KTEAllowCharacter : public KTBehaviour {
    COMPONENT(KTEAllowCharacter, KTBehaviour)
    bool adultMale = false, adultFemale = false, teenMale = false, teenFemale = false, kidMale = false,
         kidFemale = false, baby = false;

    // Works on either side. On a socket it judges the person who is dragged there, on a thing the
    // person whose socket it is.
    void Start() override {
        if (auto socket = Get<KTSocket>())
            socket->draggableIgnoreInterogations.Add(this, &KTEAllowCharacter::IgnoreDraggable);
        if (auto thing = Get<KTDraggableObject>())
            thing->socketIgnoreInterogations.Add(this, &KTEAllowCharacter::IgnoreSocket);
    }

  private:
    bool IgnoreDraggable(KTDraggableObject* draggable, Vector2) {
        return IgnoreCharacter(draggable->Get<KTECharacterController>());
    }
    bool IgnoreSocket(KTSocket* socket) { return IgnoreCharacter(socket->Above<KTECharacterController>()); }
    // True keeps the person out. All flags start as false, so nobody gets in until content allows
    // it.
    bool IgnoreCharacter(const Ref<KTECharacterController>& person) const {
        // Things that aren't people, and sockets that aren't on a person, are not limited.
        if (!person) return false;
        bool isMale = person->gender == CharacterGender::Male;
        switch (person->bodyType) {
            // For a woman, isMale is false and adultFemale counts: if that is true, the result is
            // false and she may come in.
            case CharacterBodyType::Adult: return !(isMale ? adultMale : adultFemale);
            case CharacterBodyType::Teenager: return !(isMale ? teenMale : teenFemale);
            case CharacterBodyType::Child: return !(isMale ? kidMale : kidFemale);
            case CharacterBodyType::Baby: return !baby;
        }
        return true;
    }
};
DESCRIBE(KTEAllowCharacter, adultMale, adultFemale, teenMale, teenFemale, kidMale, kidFemale, baby);

// Something for people and mannequins alone. It doesn't go into its socket while they have something in certain others.
class KTECharacterReceiveLimiter : public KTBehaviour {
    COMPONENT(KTECharacterReceiveLimiter, KTBehaviour)
    Tags checkSocketTags;
    // Only for a socket with this tag does Ignore look at the others.
    SensitiveType targetSocketTag;

    void Awake() override {
        auto thing = Get<KTDraggableObject>();
        Listen(thing->OnOverSocketRecieve, &KTECharacterReceiveLimiter::Discard);
        thing->socketIgnoreInterogations.Add(this, &KTECharacterReceiveLimiter::Ignore);
    }

  private:
    bool Ignore(KTSocket* socket) {
        auto owner = WearerOf(socket);
        // Sockets that are on neither a person nor a mannequin are refused.
        if (!owner) return true;
        if (socket->socketTag != targetSocketTag) return false;
        auto sockets = SocketsOf(owner, checkSocketTags);
        // One filled socket is enough to refuse. Inactive sockets aren't looked at, because
        // SocketsOf skips them by default.
        return std::any_of(sockets.begin(), sockets.end(), [](auto& other) { return other->Count() > 0; });
    }
    // Ignore lets the thing into sockets with another tag even if the checked ones are full, so
    // they are emptied here. Mannequins keep what they have.
    void Discard(Object*, KTSocket* socket) {
        auto person = socket->Above<KTECharacterController>();
        if (!person) return;
        for (auto& other : SocketsOf(person, checkSocketTags))
            if (other) other->DiscardAll();
    }
};
DESCRIBE(KTECharacterReceiveLimiter, checkSocketTags, targetSocketTag)
.NotSaved();

// While it is worn, other places of the wearer are emptied and closed: below a cape nobody holds anything.
class KTECharacterSocketLimiter : public KTBehaviour {
    COMPONENT(KTECharacterSocketLimiter, KTBehaviour)
    Tags placementSockets, disableSockets;

    void Awake() override {
        auto thing = Get<KTDraggableObject>();
        Listen(thing->OnOverSocketRecieve, &KTECharacterSocketLimiter::Draggable_OnOverSocketRecieve);
        Listen(thing->OnRemovedFromSocket, &KTECharacterSocketLimiter::Draggable_OnRemovedFromSocket);
    }

  private:
    void Draggable_OnOverSocketRecieve(Object*, KTSocket* socket) {
        ToggleSockets(socket, false);
        // The wearer's own movements can open the sockets again, so CloseAgain listens for as long
        // as the thing is worn.
        if (auto person = socket->Above<KTECharacterController>())
            Listen(person->DraggableObject()->OnOverSocketExit, &KTECharacterSocketLimiter::CloseAgain);
    }
    void Draggable_OnRemovedFromSocket(Object*, KTSocket* socket) {
        // Uses the socket from the event, because the thing may no longer be below it. CloseAgain
        // can search upwards, as the thing is still worn then.
        ToggleSockets(socket, true);
        if (auto person = socket->Above<KTECharacterController>())
            Unlisten(person->DraggableObject()->OnOverSocketExit, &KTECharacterSocketLimiter::CloseAgain);
    }
    void CloseAgain() {  // people open their hands whenever they leave a seat, or sit down
        if (auto socket = Above<KTSocket>()) ToggleSockets(socket, false);
    }
    void ToggleSockets(KTSocket* socket, bool enable) {
        // In a socket that isn't listed in placementSockets nothing is closed, for instance when
        // the thing is only carried.
        auto owner = IsListed(placementSockets, socket) ? WearerOf(socket) : nullptr;
        if (!owner) return;
        // Closed sockets are inactive, so they must be included or they could never be opened
        // again.
        for (auto& other : SocketsOf(owner, disableSockets, Inactive::Include)) {
            if (!other) continue;
            // Empties the socket before it is switched off, or its contents would disappear along
            // with it.
            if (!enable) other->DiscardAll();
            other->SetActive(enable);
        }
    }
};
DESCRIBE(KTECharacterSocketLimiter, placementSockets, disableSockets);

// Held in a right hand, it turns with an arm that is bent in a seat.
class KTERotateDraggableWithHand : public KTInteractive {
    COMPONENT(KTERotateDraggableWithHand, KTInteractive)

    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        if (!socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharRightHand)) return;
        character = socket->Above<KTECharacterController>();
        auto mannequin = socket->Above<KTECharacterMannequin>();
        if (character) {
            Listen(character->OnStateChanged, &KTERotateDraggableWithHand::OnStateChanged);
            // The person may be sitting already, and then no event would come.
            OnStateChanged(character->charState());
        } else if (mannequin && mannequin->outfitState == KTEClothing::ClothStateType::Sitting) {
            // The mannequin's pose is read just once, when it gets the thing; nothing listens for
            // later changes.
            OnStateChanged(CharState::Sitting);
        }
    }
    void OnRemovedFromSocket(Object*, KTSocket*) override {
        // The character is null after a stay on a mannequin or in a socket other than the right
        // hand.
        if (character) Unlisten(character->OnStateChanged, &KTERotateDraggableWithHand::OnStateChanged);
        character = nullptr;
    }

  private:
    void OnStateChanged(CharState state) {
        constexpr float kBent = -67.8f;  // degrees
        auto* tag = Draggable()->CurrentSocketTag();
        // Worked out afresh from the tag each time, so repeated poses don't add up. With a tag
        // rotation of 20 the thing is at -47.8 degrees while its holder sits, and at 20 again in
        // other poses.
        SetLocalRotation((tag ? tag->rotate : 0) + (state == CharState::Sitting ? kBent : 0));
    }

    Ref<KTECharacterController> character;
};
DESCRIBE(KTERotateDraggableWithHand);

}  // namespace

void OpenForADrop(KTSocket* socket, int capacity) {
    if (KTSharing::Instance()->BeforeSave()) return;  // nothing drops into sockets now
    // Only the first call in a frame stores the usual limits. If a socket for 1 is opened with -1
    // and then with 2, Close still returns it to 1.
    if (!socket->Get<OpenSocket>()) socket->gameObject->Add<OpenSocket>();
    socket->maxAcceptedItems = capacity;
    socket->DiscardLastItem = false;
}
