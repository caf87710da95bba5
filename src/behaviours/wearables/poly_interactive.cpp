#include "behaviours/pets/wearable.h"
#include "behaviours/wearables/clothing.h"
#include "core/game/debug_log.h"

namespace {

// One thing that is worn in several ways: a kerchief on the head, around the neck or before the face. Each way has a
// script beside this one, behind it on the object, which is switched on while its turn has come.
class KTEPolyInteractive : public KTInteractive {
    COMPONENT(KTEPolyInteractive, KTInteractive)
    struct InteractiveModule {
        RECORD(InteractiveModule)
        enum class PreviewType : int32_t { None, Simple, Faded };  // no; on the thing itself; on a copy that wears it

        SensitiveType socketTag;
        Ref<KTInteractive> interactive;  // null: it is only seen
        Ref<GameObject> gameObject;      // how it looks there
        PreviewType preview{};           // over such a place
    };
    Ref<GameObject> renderer;  // how it looks anywhere else; not the thing's main picture
    std::vector<InteractiveModule> modules;

    void Awake() override {
        auto main = Draggable()->Sprites()->MainSprite();
        if (renderer && main && main->gameObject == renderer)
            KTCDebugLogDisplayer::OwnPrinterError(
                "<b><color=red>The Polyinteractive's Renderer (" + renderer->name +
                    ") cannot be the same with the Draggable's Sprites.MainSprite on " + GetName() + "!</color></b>",
                this);
    }
    void OnEnable() override {
        for (auto& module : modules)
            if (auto cloth = As<KTEClothItem>(module.interactive))
                cloth->SetSpriteRenderer(module.gameObject->Get<SpriteRenderer>());
        Settle();
    }

    void OnOverSocketEnter(Object*, KTSocket* socket) override { Set(GetIndex(socket), false); }
    void OnOverSocketExit(Object*, KTSocket*) override { After(0, &Self::Settle); }  // its script hears of it first
    void OnBeforeSocketReceive(Object*, KTSocket* socket) override { Set(GetIndex(socket), true); }
    void OnRemovedFromSocket(Object*, KTSocket*) override { After(0, &Self::Settle); }

  private:
    // As it has to be where it is now; a copy that shows how it would look stands in the socket, too.
    void Settle() {
        auto socket = Draggable()->CurrentSocketParent();
        if (!socket) socket = Above<KTSocket>();
        Set(socket ? GetIndex(socket) : -1, socket && transform->IsBelow(socket->transform));
    }

    static bool Refuses(KTInteractive* script, KTSocket* socket) {
        if (auto* outfit = As<KTEClothing>(script)) return !outfit->Fits(socket);
        auto* forPets = As<KTEPetWearable>(script);
        return forPets && forPets->ShouldIgnoreSocket(socket);
    }
    int GetIndex(KTSocket* socket) const {
        for (int i = 0; i < int(modules.size()); ++i)
            if (modules[i].socketTag == socket->socketTag && !Refuses(modules[i].interactive, socket)) return i;
        return -1;
    }

    // -1: like nothing in particular
    void Set(int index, bool isWorn) {
        using enum InteractiveModule::PreviewType;
        bool isSeen = false;
        for (int i = 0; i < int(modules.size()); ++i) {
            auto& module = modules[i];
            bool isNow = i == index && (isWorn || module.preview == Simple);
            if (module.gameObject) module.gameObject->SetActive(isNow);
            if (module.interactive) module.interactive->SetEnabled(i == index && (isWorn || module.preview == Faded));
            isSeen |= isNow;
        }
        if (renderer) renderer->SetActive(!isSeen);
        Draggable()->Physics()->UpdateDragCollider();
        Draggable()->Physics()->UpdateSupportCollider();
    }
};
ENUM(KTEPolyInteractive::InteractiveModule::PreviewType, None, Simple, Faded)
DESCRIBE(KTEPolyInteractive, renderer, modules);
DESCRIBE(KTEPolyInteractive::InteractiveModule, socketTag, interactive, gameObject, preview);

}  // namespace
