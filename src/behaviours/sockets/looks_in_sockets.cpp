/*
 * Three behaviours for a thing alter its look when a socket takes it: its scale, its picture, or
 * which of its child objects are visible. They look up the new look by the socket's tag. Scale and
 * child objects go back when the thing leaves the socket, the picture when the thing is pressed. A
 * collider update follows the change, except in the swap's preview.
 */
#include "core/script.h"

namespace {

// Changes the thing's size in some kinds of sockets.
class KTEScaleInSocket : public KTInteractive {
    COMPONENT(KTEScaleInSocket, KTInteractive)
    struct Module {
        RECORD(Module)
        SensitiveType socketTag;
        float scale = 1;
    };
    bool beforeReceive = false;  // so that the socket places it with its new size
    List<Module> modules;

    void OnBeforeSocketReceive(KTSocket* socket) override {
        if (beforeReceive) Fit(socket);
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        if (!beforeReceive) Fit(socket);
    }

    void OnRemovedFromSocket(KTSocket* socket) override {
        // A socket without a module leaves the scale alone here too. A listed one resets it to 1,
        // not to the size from before.
        if (SizeIn(socket)) SetSize(1);
    }

  private:
    std::optional<float> SizeIn(KTSocket* socket) const {
        // The first module with the tag wins. An empty result means that none fits, unlike a scale
        // of 0, which Fit would still apply.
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
    List<IntarectedSocketsAndSprites> states;

    void Start() override {
        if (Get<KTDraggableObject>()) return;
        LogError("<color=red><b>KTEChangeStateInSocket needs a draggable on " + gameObject->name + "</b</color>>",
                 this);
    }

    void OnPointerDown(Vector2) override { Show(defaultSprite); }
    void OnOverSocketRecieve(KTSocket* socket) override {
        // With two entries for one tag, both are shown in turn, and the last one that has a
        // picture stays.
        for (auto& state : states)
            if (state.socketTag == socket->socketTag) Show(state.stateInSocket);
    }

  private:
    void Show(const Ref<Sprite>& picture) {
        // Without a picture the current one stays, but the collider is still updated.
        if (picture) Within<SpriteRenderer>()->SetSprite(picture);
        if (auto thing = Get<KTDraggableObject>()) thing->Physics()->UpdateDragCollider();
    }
};
DESCRIBE(KTEChangeStateInSocket::IntarectedSocketsAndSprites, socketTag, stateInSocket);
DESCRIBE(KTEChangeStateInSocket, defaultSprite, states);

// Shows other child objects of the thing in some kinds of sockets. preview: also while it is held over one.
class KTEGameObjectSwapInSocket : public KTInteractive {
    COMPONENT(KTEGameObjectSwapInSocket, KTInteractive)
    struct SwapModule {
        RECORD(SwapModule)
        SensitiveType socketTag;
        Ref<GameObject> gameObject;
    };
    Ref<GameObject> defaultGameObject;
    bool preview = false;
    List<SwapModule> modules;

    void Start() override { SwapFor(Draggable()->CurrentSocketParent().get()); }  // the socket may hold it already
    void OnOverSocketEnter(KTSocket* socket) override {
        // Colliders stay as they are during the preview; SwapFor updates them once the thing is
        // received.
        if (preview) ShowFor(socket);
    }

    void OnOverSocketExit(KTSocket*) override {
        if (preview) SwapFor(nullptr);
    }

    void OnOverSocketRecieve(KTSocket* socket) override { SwapFor(socket); }
    void OnRemovedFromSocket(KTSocket*) override { SwapFor(nullptr); }

  private:
    void SwapFor(KTSocket* socket) {
        ShowFor(socket);
        Draggable()->Physics()->UpdateColliders();
    }

    void ShowFor(KTSocket* socket) {  // null: shows the default object
        List<Ref<GameObject>> shown;
        for (auto& module : modules) {
            // Hides every listed object before any is shown, because one object can stand under
            // several tags. Listed for A and then B, it would be shown for A and hidden again by
            // B's turn.
            SetShown(module.gameObject, false);
            if (socket && module.socketTag == socket->socketTag) shown.push_back(module.gameObject);
        }
        // Set before the matches are shown, so a default object that is also listed for this tag
        // ends up visible.
        SetShown(defaultGameObject, shown.empty());
        for (auto& child : shown) SetShown(child, true);
    }
};
DESCRIBE(KTEGameObjectSwapInSocket::SwapModule, socketTag, gameObject);
DESCRIBE(KTEGameObjectSwapInSocket, defaultGameObject, preview, modules);

}  // namespace
