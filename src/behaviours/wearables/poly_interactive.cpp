#include "behaviours/pets/wearable.h"
#include "behaviours/wearables/clothing.h"

namespace {

// A thing that can be worn in several ways: a kerchief on the head, around the neck or in front of the face. Each way
// has a script on this object, listed after this one. Only the script for the present way is enabled.
class KTEPolyInteractive : public KTInteractive {
    COMPONENT(KTEPolyInteractive, KTInteractive)
    struct InteractiveModule {
        RECORD(InteractiveModule)
        enum class PreviewType : int32_t { None, Simple, Faded };  // none; on the thing itself; as a copy in the socket

        SensitiveType socketTag;
        Ref<KTInteractive> interactive;  // null: only the look changes
        Ref<GameObject> gameObject;      // how it looks there
        PreviewType preview{};           // while a finger holds it over such a socket
    };
    Ref<GameObject> renderer;  // its look anywhere else; can't be the thing's main picture
    List<InteractiveModule> modules;

    void Awake() override {
        auto main = Draggable()->Sprites()->MainSprite();
        if (renderer && main && main->gameObject == renderer)
            LogError("<b><color=red>The Polyinteractive's Renderer (" + renderer->name +
                     ") cannot be the same with the Draggable's Sprites.MainSprite on " + GetName() + "!</color></b>");
    }

    void OnEnable() override {
        for (auto& module : modules) {
            if (auto cloth = As<KTEClothItem>(module.interactive))
                cloth->SetSpriteRenderer(module.gameObject->Get<SpriteRenderer>());
        }
        Settle();
    }

    void OnOverSocketEnter(KTSocket* socket) override { Set(GetIndex(socket), false); }
    void OnOverSocketExit(KTSocket*) override { After(0, &Self::Settle); }  // after the module's script
    void OnBeforeSocketReceive(KTSocket* socket) override { Set(GetIndex(socket), true); }
    void OnRemovedFromSocket(KTSocket*) override { After(0, &Self::Settle); }

  private:
    // Shows the look for the present socket. A preview isn't in its socket, only a child of it: that counts, too.
    void Settle() {
        auto socket = Draggable()->CurrentSocketParent();
        if (!socket) socket = Above<KTSocket>();
        Set(socket ? GetIndex(socket) : -1, socket && transform->IsWithin(socket->transform));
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

    // index: the module to show; -1: the look for anywhere else.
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
        Draggable()->Physics()->UpdateColliders();
    }
};
ENUM(KTEPolyInteractive::InteractiveModule::PreviewType, None, Simple, Faded)
DESCRIBE(KTEPolyInteractive, renderer, modules);
DESCRIBE(KTEPolyInteractive::InteractiveModule, socketTag, interactive, gameObject, preview);

}  // namespace
