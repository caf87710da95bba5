#include "behaviours/sockets/socket_filters.h"

#include "behaviours/characters/mannequin.h"
#include "behaviours/toolkit/lists.h"
#include "core/persistence/sharing.h"

DESCRIBE(KTELimitSocketInteractionToOne, limiting).NotInContent("code makes it");

void KTELimitSocketInteractionToOne::Awake() {
    Get<KTSocket>()->draggableIgnoreInterogations.Add(this, &Self::CheckSocketForIgnore);
}

bool KTELimitSocketInteractionToOne::CheckSocketForIgnore() {
    limiting = Get<KTSocket>()->GetSensedObjects().size() > 1;
    return limiting;
}

DESCRIBE(OnlyForItsOwn).NotSaved().NotInContent("code makes it");

void OnlyForItsOwn::Awake() { Get<KTSocket>()->draggableIgnoreInterogations.Add(this, &Self::RefusesForeignThing); }

bool OnlyForItsOwn::RefusesForeignThing(KTDraggableObject* thing) {
    return !thing->ContainsSocketTag(Get<KTSocket>()->socketTag);
}

namespace {

// On a socket while OpenForADrop keeps it open. It remembers the usual limits of the socket.
class OpenSocket : public Component {
    COMPONENT(OpenSocket, Component)
    void Awake() override {
        auto socket = Get<KTSocket>();
        capacity = socket->maxAcceptedItems;
        discards = socket->DiscardLastItem;
        After(0, &Self::Close);
        Listen(KTSharing::Instance()->onBeforeSave, &Self::Close);
    }

  private:
    void Close() {
        auto socket = Get<KTSocket>();
        socket->maxAcceptedItems = capacity;
        socket->DiscardLastItem = discards;
        DestroyNow(this);
    }

    int capacity = 1;
    bool discards = false;
};
DESCRIBE(OpenSocket).NotSaved().NotInContent("code makes it");

using Tags = List<SensitiveType>;

// The person or mannequin to whom the socket belongs; null for other sockets.
Ref<KTBehaviour> WearerOf(const KTSocket* socket) {
    if (auto person = socket->Above<KTECharacterController>()) return person;
    return socket->Above<KTECharacterMannequin>();
}

// The wearer's own sockets with these tags, without the sockets of a baby in the wearer's arms.
List<Ref<KTSocket>> SocketsOf(const KTBehaviour* wearer, const Tags& tags, Inactive inactive = Inactive::Skip) {
    List<Ref<KTSocket>> sockets;
    for (auto* socket : wearer->gameObject->AllWithin<KTSocket>(inactive))
        if (IsListed(tags, socket) && WearerOf(socket) == wearer) sockets.push_back(socket);
    return sockets;
}

// On a socket: only the chosen people can go in. On a thing: only the chosen people can hold or wear it.
class KTEAllowCharacter : public KTBehaviour {
    COMPONENT(KTEAllowCharacter, KTBehaviour)
    bool adultMale = false, adultFemale = false, teenMale = false, teenFemale = false, kidMale = false,
         kidFemale = false, baby = false;

    void Start() override {
        if (auto socket = Get<KTSocket>()) socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreDraggable);
        if (auto thing = Get<KTDraggableObject>()) thing->socketIgnoreInterogations.Add(this, &Self::IgnoreSocket);
    }

  private:
    bool IgnoreDraggable(KTDraggableObject* thing) { return IgnoreCharacter(thing->Get<KTECharacterController>()); }

    bool IgnoreSocket(KTSocket* socket) { return IgnoreCharacter(socket->Above<KTECharacterController>()); }
    bool IgnoreCharacter(const Ref<KTECharacterController>& person) const {
        if (!person) return false;
        bool isMale = person->gender == CharacterGender::Male;
        switch (person->bodyType) {
            case CharacterBodyType::Adult: return !(isMale ? adultMale : adultFemale);
            case CharacterBodyType::Teenager: return !(isMale ? teenMale : teenFemale);
            case CharacterBodyType::Child: return !(isMale ? kidMale : kidFemale);
            case CharacterBodyType::Baby: return !baby;
        }
        return true;
    }
};
DESCRIBE(KTEAllowCharacter, adultMale, adultFemale, teenMale, teenFemale, kidMale, kidFemale, baby);

// On a thing that only people and mannequins can take. Their target socket refuses it while the checked sockets hold
// something.
class KTECharacterReceiveLimiter : public KTBehaviour {
    COMPONENT(KTECharacterReceiveLimiter, KTBehaviour)
    Tags checkSocketTags;
    SensitiveType targetSocketTag;

    void Awake() override {
        auto thing = Get<KTDraggableObject>();
        Listen(thing->OnOverSocketRecieve, &Self::Discard);
        thing->socketIgnoreInterogations.Add(this, &Self::Ignore);
    }

  private:
    bool Ignore(KTSocket* socket) {
        auto owner = WearerOf(socket);
        if (!owner) return true;
        if (socket->socketTag != targetSocketTag) return false;
        auto sockets = SocketsOf(owner, checkSocketTags);
        return std::ranges::any_of(sockets, [](auto& checked) { return checked->Count() > 0; });
    }

    void Discard(KTSocket* socket) {
        auto person = socket->Above<KTECharacterController>();
        if (!person || KTSocket::isQuiet) return;  // after a restart, these things may have come later
        for (auto& checked : SocketsOf(person, checkSocketTags))
            if (checked) checked->DiscardAll();
    }
};
DESCRIBE(KTECharacterReceiveLimiter, checkSocketTags, targetSocketTag).NotSaved();

// On a worn thing that empties and closes other sockets of its wearer: nobody can hold anything below a cape.
class KTECharacterSocketLimiter : public KTBehaviour {
    COMPONENT(KTECharacterSocketLimiter, KTBehaviour)
    Tags placementSockets, disableSockets;

    void Awake() override {
        auto thing = Get<KTDraggableObject>();
        Listen(thing->OnOverSocketRecieve, &Self::Draggable_OnOverSocketRecieve);
        Listen(thing->OnRemovedFromSocket, &Self::Draggable_OnRemovedFromSocket);
    }

  private:
    void Draggable_OnOverSocketRecieve(KTSocket* socket) {
        ToggleSockets(socket, false);
        if (auto person = socket->Above<KTECharacterController>())
            Listen(person->DraggableObject()->OnOverSocketExit, &Self::CloseAgain);
    }

    void Draggable_OnRemovedFromSocket(KTSocket* socket) {
        ToggleSockets(socket, true);
        if (auto person = socket->Above<KTECharacterController>())
            Unlisten(person->DraggableObject()->OnOverSocketExit, &Self::CloseAgain);
    }

    void CloseAgain() {  // a person's hands open whenever they leave a seat or sit down
        if (auto socket = Above<KTSocket>()) ToggleSockets(socket, false);
    }

    void ToggleSockets(KTSocket* socket, bool enable) {
        auto owner = IsListed(placementSockets, socket) ? WearerOf(socket) : nullptr;
        if (!owner) return;
        for (auto& covered : SocketsOf(owner, disableSockets, Inactive::Include)) {
            if (!covered) continue;
            if (!enable) covered->DiscardAll();
            covered->SetActive(enable);
        }
    }
};
DESCRIBE(KTECharacterSocketLimiter, placementSockets, disableSockets);

// On a thing that turns with the right hand that holds it, because the arm of a sitting person is bent.
class KTERotateDraggableWithHand : public KTInteractive {
    COMPONENT(KTERotateDraggableWithHand, KTInteractive)

    void OnOverSocketRecieve(KTSocket* socket) override {
        if (!socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharRightHand)) return;
        character = socket->Above<KTECharacterController>();
        auto mannequin = socket->Above<KTECharacterMannequin>();
        if (character) {
            Listen(character->OnStateChanged, &Self::OnStateChanged);
            OnStateChanged(character->charState());
        } else if (mannequin && mannequin->outfitState == KTEClothing::ClothStateType::Sitting) {
            OnStateChanged(CharState::Sitting);
        }
    }

    void OnRemovedFromSocket(KTSocket*) override {
        if (character) Unlisten(character->OnStateChanged, &Self::OnStateChanged);
        character = nullptr;
    }

  private:
    void OnStateChanged(CharState state) {
        constexpr float kSittingAngle = -67.8f;  // degrees
        auto* tag = Draggable()->CurrentSocketTag();
        SetLocalRotation((tag ? tag->rotate : 0) + (state == CharState::Sitting ? kSittingAngle : 0));
    }

    Ref<KTECharacterController> character;
};
DESCRIBE(KTERotateDraggableWithHand);

}  // namespace

void OpenForADrop(KTSocket* socket, int capacity) {
    if (Saving::IsPreparingSave()) return;  // during a save nothing drops into sockets
    if (!socket->Get<OpenSocket>()) socket->gameObject->Add<OpenSocket>();
    socket->maxAcceptedItems = capacity;
    socket->DiscardLastItem = false;
}
