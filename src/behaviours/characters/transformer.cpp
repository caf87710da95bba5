#include "behaviours/characters/character.h"
#include "behaviours/wearables/preview.h"
#include "core/game/utilities.h"
#include "core/script.h"

namespace {

// A thing that looks different in different sockets, or on different people: a towel hangs on a hook, but is wound
// around a head.
class KTEDraggableTransformer : public KTBehaviour {
    COMPONENT(KTEDraggableTransformer, KTBehaviour)

    struct DT_TransformModule {  // how it looks in one socket; the first that fits counts
        RECORD(DT_TransformModule)
        bool checkCharacterBodyType = false;
        CharacterBodyType bodyType{};
        bool checkCharacterGender = false;
        CharacterGender characterGender{};
        bool checkCharacterState = false;
        CharState characterState{};
        SensitiveType socketTag;
        Vector2 position;
        float rotation = 0, scale = 1;
        KTSocketTag::FlipDirection flip{};  // not used, only saved
        bool ignoreThisSocket = false;      // the thing can't go there
        Ref<GameObject> go;                 // is shown instead of defaultGO
    };

    bool applyAsOverride = false;  // moves the thing itself instead of its pictures
    List<DT_TransformModule> transformators;
    Vector2 oPosition, oPosition2;  // the usual places of the thing and of its pictures
    Ref<GameObject> defaultGO;

    void Start() override;
    void WhenLoaded() override;
    void Apply(KTSocket* socket);  // for a script that has put the thing there itself

  private:
    const DT_TransformModule* CheckBeforeTransform(const KTSocket* socket) const;
    bool IgnoreInterogation(KTSocket* socket);
    void OnReceived(KTSocket* socket);
    void OnRemoved();
    void CharacterStateChanged();
    void ShowModule(const DT_TransformModule* module);
    void SetLook(GameObject* look);
    KTBehaviour* MovedPart() const {
        return applyAsOverride ? static_cast<KTBehaviour*>(draggable.get()) : draggable->Sprites().get();
    }

    Ref<KTDraggableObject> draggable;
    Ref<KTECharacterController> character;
};

DESCRIBE(KTEDraggableTransformer, applyAsOverride, transformators, oPosition, oPosition2, defaultGO);
DESCRIBE(KTEDraggableTransformer::DT_TransformModule, checkCharacterBodyType, bodyType, checkCharacterGender,
         characterGender, checkCharacterState, characterState, socketTag, position, rotation, scale, flip,
         ignoreThisSocket, go);
METHODS(KTEDraggableTransformer, Apply);

void KTEDraggableTransformer::Start() {
    draggable = Get<KTDraggableObject>();
    if (!draggable) {
        LogError("<color=red><b>A KTDraggableTransformer needs a KTDraggableObject on " + GetName() + "</b></color>");
        return;
    }
    if (transformators.empty())  // partners know the misspelt name
        LogError("<color=red><b>KTEDraggableTrabsform needs at least one transformator set up on " + GetName() +
                 "</b></color>");
    Listen(draggable->OnOverSocketRecieve, &Self::OnReceived);
    Listen(draggable->OnRemovedFromSocket, &Self::OnRemoved);
    draggable->socketIgnoreInterogations.Add(this, &Self::IgnoreInterogation);
    SetLook(defaultGO);
}

// The thing may have been in its socket before this script could listen. Or it is a preview: for those a socket sends
// no events.
void KTEDraggableTransformer::WhenLoaded() {
    auto socket = draggable ? Above<KTSocket>() : nullptr;
    if (socket && (socket->Contains(draggable) || Preview::IsPreview(gameObject))) Apply(socket);
}

void KTEDraggableTransformer::Apply(KTSocket* socket) {
    if (!socket || !draggable) return;
    ScopedBool quiet(KTSocket::isQuiet, true);  // it may look so already
    OnReceived(socket);
}

const KTEDraggableTransformer::DT_TransformModule* KTEDraggableTransformer::CheckBeforeTransform(
    const KTSocket* socket) const {
    if (!socket) return nullptr;
    auto owner = socket->Above<KTECharacterController>();
    for (auto& module : transformators) {
        bool asksForOwner = module.checkCharacterBodyType || module.checkCharacterGender || module.checkCharacterState;
        if (module.socketTag != socket->socketTag || (asksForOwner && !owner)) continue;
        if (module.checkCharacterBodyType && owner->bodyType != module.bodyType) continue;
        if (module.checkCharacterGender && owner->gender != module.characterGender) continue;
        if (module.checkCharacterState && owner->charState() != module.characterState) continue;
        return &module;
    }
    return nullptr;
}

bool KTEDraggableTransformer::IgnoreInterogation(KTSocket* socket) {
    auto* module = CheckBeforeTransform(socket);
    return module && module->ignoreThisSocket;
}

void KTEDraggableTransformer::OnReceived(KTSocket* socket) {
    auto* module = CheckBeforeTransform(socket);
    bool isRestored = KTSocket::isQuiet && module && MovedPart()->LocalPosition() == module->position;
    if (!isRestored) {  // or else the usual places were saved
        oPosition = LocalPosition();
        oPosition2 = draggable->Sprites()->LocalPosition();
    }
    if (character) Unlisten(character->OnStateChanged, &Self::CharacterStateChanged);
    character = KTUtilities::IterateParents<KTECharacterController>(
        socket->transform->Parent(), [](Transform* parent) { return !parent->gameObject->Get<KTSocket>(); });
    if (character) Listen(character->OnStateChanged, &Self::CharacterStateChanged);
    if (module) ShowModule(module);
}

void KTEDraggableTransformer::CharacterStateChanged() {
    auto socket = Above<KTSocket>();
    auto* module = socket && socket->Contains(draggable) ? CheckBeforeTransform(socket) : nullptr;
    if (module) ShowModule(module);
}

static void PlacePart(KTBehaviour* part, Vector2 position, float rotation, float scale) {
    part->SetLocalPosition(position);
    part->SetLocalRotation(rotation);
    part->SetScale({scale, scale});
}

void KTEDraggableTransformer::ShowModule(const DT_TransformModule* module) {
    PlacePart(MovedPart(), module->position, module->rotation, module->scale);
    SetLook(module->go ? module->go : defaultGO);
    draggable->Physics()->UpdateDragCollider();
}

void KTEDraggableTransformer::OnRemoved() {
    if (character) Unlisten(character->OnStateChanged, &Self::CharacterStateChanged);
    character = nullptr;
    if (transform->Parent()) SetLocalPosition(oPosition);
    draggable->ResetTransScaleAndRotationToDefault();
    draggable->Sprites()->SetLocalPosition(oPosition2);
    SetLook(defaultGO);
    draggable->Physics()->UpdateDragCollider();
}

// Shows this look and hides all others. Without a usual look all stay hidden.
void KTEDraggableTransformer::SetLook(GameObject* look) {
    for (auto& module : transformators) SetShown(module.go, defaultGO && module.go == look);
    SetShown(defaultGO, defaultGO == look);
}

}  // namespace
