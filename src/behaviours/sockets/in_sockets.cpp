// Scripts that change how things lie and look in sockets. The first ones belong on the socket, the others on the thing.
#include "behaviours/characters/character.h"
#include "behaviours/containers/data_holder.h"
#include "behaviours/containers/socket_target.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/utilities.h"
#include "core/objects/sensitive_targets.h"

DESCRIBE(KTEMultipleSocketTarget, maxAcceptedItems);

namespace {

// --------------------------------------------------------------------------------------------------------- of a socket

// On a socket: turns the things that it receives. The angle depends on the thing's name.
class KTERotateInSocket : public KTResponse {
    COMPONENT(KTERotateInSocket, KTResponse)
    struct DraggRotate {
        RECORD(DraggRotate)
        std::string containName;
        float rotate = 0;  // degrees
    };
    std::vector<DraggRotate> rotateList;
    bool onlyAcceptList = false;

    void Start() override {
        if (onlyAcceptList) Get<KTSocket>()->draggableIgnoreInterogations.Add(this, &Self::IgnoreDraggable);
    }

    void OnReceivedObject(Object*, KTDraggableObject* draggable) override {
        if (auto* rule = RuleFor(draggable, Letters::AnyCase)) draggable->SetLocalRotation(rule->rotate);
    }

  private:
    const DraggRotate* RuleFor(KTDraggableObject* draggable, Letters letters) const {
        for (auto& rule : rotateList)
            if (NameContains(draggable, rule.containName, letters)) return &rule;
        return nullptr;
    }

    bool IgnoreDraggable(KTDraggableObject* draggable, Vector2) { return !RuleFor(draggable, Letters::Exact); }
};
DESCRIBE(KTERotateInSocket::DraggRotate, containName, rotate);
DESCRIBE(KTERotateInSocket, rotateList, onlyAcceptList);

// A hook: things hang from it by the upper edge of their picture.
class HangingPlace : public KTBehaviour {
    COMPONENT(HangingPlace, KTBehaviour)
    void Awake() override {
        auto socket = Get<KTSocket>();
        socket->OvverideDraggableLocalPosition = [socket](Vector2 place) {
            auto& thing = socket->DraggablesList().back();
            auto pictures = thing->Sprites();
            if (!pictures) return place;
            auto bounds = KTUtilities::CalculateBoundsFromRenderers(pictures->gameObject);
            return Vector2(place.x, thing->WorldPosition().y - bounds.yMax());
        };
    }
};
DESCRIBE(HangingPlace)
.NotSaved();

// On a socket with a row of places. Things fill it from the beginning, and move up when one of them leaves.
class KTEOrderedSocketPositions : public KTResponse {
    COMPONENT(KTEOrderedSocketPositions, KTResponse)
    std::vector<Ref<Transform>> positions;

    void Start() override { Listen(Get<KTSocket>()->OnDiscardObject, &Self::OnRemovedObject); }
    void WhenLoaded() override {  // the socket itself only finds its direct children
        for (auto& place : positions) {
            for (auto* thing : place->gameObject->AllBelow<KTDraggableObject>()) {
                if (thing->transform->Parent() == place && !Socket()->Contains(thing))
                    Socket()->Receive(thing, thing->ContainsSocketTag(Socket()->socketTag), false, nullptr, true);
            }
        }
    }

    void OnReceivedObject(Object*, KTDraggableObject* draggable) override {
        for (auto& place : positions)
            if (place->ChildCount() == 0) {
                Put(draggable, place);
                return;
            }
    }

    void OnRemovedObject(Object*, KTDraggableObject*) override {
        for (size_t i = 0; i + 1 < positions.size(); ++i) {
            if (auto next = positions[i + 1]->gameObject->Below<KTDraggableObject>();
                next && !positions[i]->ChildCount())
                Put(next, positions[i]);
        }
    }

  private:
    static void Put(KTDraggableObject* draggable, Transform* place) {
        draggable->transform->SetParent(place);
        draggable->SetLocalPosition({});
        draggable->transform->SetLocalEuler({});
        draggable->SetScale({1, 1});
    }
};
DESCRIBE(KTEOrderedSocketPositions, positions);

// A bed with one or two blankets. A person who is dropped onto it lies below a free blanket: below the second one if
// the finger comes from above, otherwise below the first one.
class KTEAutoPositionBed : public KTBehaviour {
    COMPONENT(KTEAutoPositionBed, KTBehaviour)
    Ref<GameObject> firstBlanket, secondBlanket;

    void Start() override {
        bed = Below<KTSocket>();
        if (!bed || !firstBlanket) {
            LogError(Describe() + " needs a socket and a first blanket");
            return;
        }
        for (auto& blanket : {firstBlanket, secondBlanket})
            if (blanket) Listen(SocketOf(blanket)->OnRemovedObject, &Self::LeftBlanket);
        bed->maxAcceptedItems = secondBlanket ? 2 : 1;
        bed->draggableIgnoreInterogations.Add(this, &Self::IsFull);
        Listen(bed->OnDraggableEnterOverMe, &Self::CameOver);
        Listen(bed->OnReceivedObject, &Self::Received);
    }

  private:
    static Ref<KTSocket> SocketOf(const Ref<GameObject>& blanket) {
        return blanket->Below<KTSocket>(Inactive::Include);
    }

    bool IsFull(KTDraggableObject*, Vector2) {  // also counts people who slept here in the saved room
        return SocketOf(firstBlanket)->Count() && (!secondBlanket || SocketOf(secondBlanket)->Count());
    }

    void CameOver(Object*, KTDraggableObject* draggable, Vector2) {
        if (draggable->Get<KTECharacterController>())
            fromBelow = draggable->WorldPosition().y <= bed->WorldPosition().y;
    }

    void Received(Object*, KTDraggableObject* draggable) {
        if (!draggable->Get<KTECharacterController>()) return;
        for (auto& blanket :
             fromBelow ? std::array{firstBlanket, secondBlanket} : std::array{secondBlanket, firstBlanket}) {
            if (!blanket || SocketOf(blanket)->Count()) continue;
            blanket->SetActive(true);
            SocketOf(blanket)->Receive(draggable);
            return;
        }
    }

    void LeftBlanket(Object* sender, KTDraggableObject* draggable) {
        for (auto& blanket : {firstBlanket, secondBlanket})
            if (blanket && SocketOf(blanket) == As<KTSocket>(sender)) blanket->SetActive(false);
        if (bed->Contains(draggable)) bed->Remove(draggable);
    }

    Ref<KTSocket> bed;
    bool fromBelow = false;
};
DESCRIBE(KTEAutoPositionBed, firstBlanket, secondBlanket);

// ---------------------------------------------------------------------------------------------------------- of a thing

// Changes the thing's size in some kinds of sockets.
class KTEScaleInSocket : public KTInteractive {
    COMPONENT(KTEScaleInSocket, KTInteractive)
    struct Module {
        RECORD(Module)
        SensitiveType socketTag;
        float scale = 1;
    };
    bool beforeReceive = false;  // so that the socket places it with its new size
    std::vector<Module> modules;

    void OnBeforeSocketReceive(Object*, KTSocket* socket) override {
        if (beforeReceive) Fit(socket);
    }

    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        if (!beforeReceive) Fit(socket);
    }

    void OnRemovedFromSocket(Object*, KTSocket* socket) override {
        if (SizeIn(socket)) SetSize(1);
    }

  private:
    std::optional<float> SizeIn(KTSocket* socket) const {
        for (auto& module : modules)
            if (module.socketTag == socket->socketTag) return module.scale;
        return {};
    }

    void Fit(KTSocket* socket) {
        if (auto size = SizeIn(socket)) SetSize(*size);
    }

    void SetSize(float size) {
        Draggable()->Sprites()->SetScale({size, size});
        Draggable()->Physics()->UpdateDragCollider();
    }
};
DESCRIBE(KTEScaleInSocket::Module, socketTag, scale);
DESCRIBE(KTEScaleInSocket, beforeReceive, modules);

// Changes the thing's picture in some kinds of sockets.
class KTEChangeStateInSocket : public KTInteractive {
    COMPONENT(KTEChangeStateInSocket, KTInteractive)
    struct IntarectedSocketsAndSprites {
        RECORD(IntarectedSocketsAndSprites)
        SensitiveType socketTag;
        Ref<Sprite> stateInSocket;
    };
    Ref<Sprite> defaultSprite;
    std::vector<IntarectedSocketsAndSprites> states;

    void OnPointerDown(Object*, Vector2) override { Show(defaultSprite); }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        for (auto& state : states)
            if (state.socketTag == socket->socketTag) Show(state.stateInSocket);
    }

  private:
    void Show(const Ref<Sprite>& picture) {
        Below<SpriteRenderer>()->SetSprite(picture);
        Draggable()->Physics()->UpdateDragCollider();
    }
};
DESCRIBE(KTEChangeStateInSocket::IntarectedSocketsAndSprites, socketTag, stateInSocket);
DESCRIBE(KTEChangeStateInSocket, defaultSprite, states);

// Shows another child object of the thing in some kinds of sockets. preview: also while it is held over one.
class KTEGameObjectSwapInSocket : public KTInteractive {
    COMPONENT(KTEGameObjectSwapInSocket, KTInteractive)
    struct SwapModule {
        RECORD(SwapModule)
        SensitiveType socketTag;
        Ref<GameObject> gameObject;
    };
    Ref<GameObject> defaultGameObject;
    bool preview = false;
    std::vector<SwapModule> modules;

    void Start() override { Show(Draggable()->CurrentSocketParent().get()); }  // the socket may hold it already
    void OnOverSocketEnter(Object*, KTSocket* socket) override {
        if (preview) Show(socket, true);
    }

    void OnOverSocketExit(Object*, KTSocket*) override {
        if (preview) Show(nullptr);
    }

    void OnOverSocketRecieve(Object*, KTSocket* socket) override { Show(socket); }
    void OnRemovedFromSocket(Object*, KTSocket*) override { Show(nullptr); }

  private:
    void Show(KTSocket* socket, bool isPreview = false) {
        auto shown = defaultGameObject;
        for (auto& module : modules) {
            if (module.gameObject) module.gameObject->SetActive(false);
            if (socket && module.socketTag == socket->socketTag) shown = module.gameObject;
        }
        if (defaultGameObject) defaultGameObject->SetActive(false);
        if (shown) shown->SetActive(true);
        if (isPreview) return;
        Draggable()->Physics()->UpdateDragCollider();
        Draggable()->Physics()->UpdateSupportCollider();
    }
};
DESCRIBE(KTEGameObjectSwapInSocket::SwapModule, socketTag, gameObject);
DESCRIBE(KTEGameObjectSwapInSocket, defaultGameObject, preview, modules);

// While a finger holds the thing, pale copies of it show all places into which it can go.
class KTEPlaceInSocket : public KTInteractive {
    COMPONENT(KTEPlaceInSocket, KTInteractive)
    KTSocketTag socket;

    void BeforeSave() override { RemovePreviews(); }
    void OnPointerUp(Object*, Vector2) override { RemovePreviews(); }
    void OnPointerDown(Object*, Vector2) override {
        for (auto* place : std::vector(KTSocket::sockets)) {
            if (place->socketTag != socket.socketTag || !place->gameObject->ActiveInHierarchy()) continue;
            if (auto target = place->GetTarget(Draggable())) Preview(place, target->transform);
        }
    }

  private:
    void Preview(KTSocket* place, Transform* where) {
        auto* pale = GameObject::CreateAsleep(GetName() + "(Preview)", place->transform);
        pale->hideFlags |= GameObject::DontSave;
        pale->transform->SetLocalPosition(where->LocalPosition());
        pale->transform->SetLocalScale(where->LocalScale());
        for (auto* picture : gameObject->AllBelow<SpriteRenderer>()) {
            auto* copy = GameObject::Create("Picture", pale->transform)->Add<SpriteRenderer>();
            copy->transform->SetLocalPosition(transform->InverseTransformPoint(picture->transform->Position()));
            copy->transform->SetLocalRotation(where->LocalRotation());
            copy->SetSprite(picture->GetSprite());
            copy->SetColor(picture->GetColor().WithAlpha(0.5f));
            copy->SetSortingLayer(picture->SortingLayer());
            copy->SetSortingOrder(picture->SortingOrder());
        }
        pale->WakeUp();
        previews.push_back(pale);
    }

    void RemovePreviews() {
        for (auto& preview : std::exchange(previews, {}))
            if (preview) Destroy(preview);
    }

    std::vector<Ref<GameObject>> previews;
};
DESCRIBE(KTEPlaceInSocket, socket);

// ------------------------------------------------------------------------------------------------------------- filters

// True if the filter refuses `other`. A listed tag decides at once: ignoreTag refuses it. Otherwise its number or text
// counts: with ignoreInt or ignoreString listed ones are refused, without it all others. Lists are in small letters.
template <class F>
bool Refuses(const F& filter, const Component* other) {
    auto holds = [](auto& list, std::string text) {
        for (char& letter : text) letter = char(std::tolower(uint8_t(letter)));
        return IsListed(list, text);
    };
    if (filter.useTag && holds(filter.tagName, other->gameObject->tag)) return filter.ignoreTag;
    auto data = other->Get<KTEDataHolder>();
    if (!data) return false;
    if (filter.useInt) return holds(filter.intVal, std::to_string(data->ints)) == filter.ignoreInt;
    if (filter.useString) return holds(filter.stringVal, data->strings) == filter.ignoreString;
    return false;
}

// On a socket: filters the things that it takes.
class KTEAllowDraggable : public KTBehaviour {
    COMPONENT(KTEAllowDraggable, KTBehaviour)
    bool useTag = false;
    std::vector<std::string> tagName;
    bool ignoreTag = false, useInt = false;
    std::vector<std::string> intVal;
    bool ignoreInt = false, useString = false;
    std::vector<std::string> stringVal;
    bool ignoreString = false;

    void Start() override {
        if (auto socket = Get<KTSocket>()) socket->draggableIgnoreInterogations.Add(this, &Self::HandleIgnore);
    }

    bool HandleIgnore(KTDraggableObject* draggable, Vector2) { return Refuses(*this, draggable); }
};
DESCRIBE(KTEAllowDraggable, useTag, tagName, ignoreTag, useInt, intVal, ignoreInt, useString, stringVal, ignoreString);

// On a thing: filters the sockets into which it can go.
class KTEAllowSocket : public KTBehaviour {
    COMPONENT(KTEAllowSocket, KTBehaviour)
    bool useTag = false;
    std::vector<std::string> tagName;
    bool ignoreTag = false, useInt = false;
    std::vector<std::string> intVal;
    bool ignoreInt = false, useString = false;
    std::vector<std::string> stringVal;
    bool ignoreString = false;

    void Start() override {
        if (auto draggable = Get<KTDraggableObject>())
            draggable->socketIgnoreInterogations.Add(this, &Self::HandleIgnore);
    }

    bool HandleIgnore(KTSocket* socket) { return Refuses(*this, socket); }
};
DESCRIBE(KTEAllowSocket, useTag, tagName, ignoreTag, useInt, intVal, ignoreInt, useString, stringVal, ignoreString);

// Places inside of a socket. The first class takes the listed things, up to a number. The second takes one thing only.
class KTESimpleSensitiveTargetLists : public KTSensitiveTargetBase {
    COMPONENT(KTESimpleSensitiveTargetLists, KTSensitiveTargetBase)
    int maxAcceptedItems = 1;
    std::vector<KTIdentifierHolder> IDList;

    bool ValidateDraggable(KTDraggableObject* draggable, Vector2 position) override {
        int id = draggable->IdentifierID();
        bool isListed = std::any_of(IDList.begin(), IDList.end(), [&](auto& entry) { return entry.ID() == id; });
        return id && isListed && NumOfChilds() < maxAcceptedItems && IsDraggableInRadius(draggable, position);
    }
};
DESCRIBE(KTESimpleSensitiveTargetLists, maxAcceptedItems, IDList);

class KTEMultipleSocketPositionWithID : public KTSensitiveTargetBase {
    COMPONENT(KTEMultipleSocketPositionWithID, KTSensitiveTargetBase)
    KTIdentifierHolder ID;

    bool ValidateDraggable(KTDraggableObject* draggable, Vector2) override {
        return ID.ID() && draggable->IdentifierID() == ID.ID();
    }
};
DESCRIBE(KTEMultipleSocketPositionWithID, ID);

}  // namespace
