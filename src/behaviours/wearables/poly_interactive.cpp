#include "behaviours/pets/wearable.h"
#include "behaviours/wearables/clothing.h"
#include "behaviours/wearables/leg_cast.h"
#include "behaviours/wearables/preview.h"
#include "core/game/utilities.h"
#include "core/script.h"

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
        if (modules.empty()) SetEnabled(false);
    }

    void OnEnable() override {
        for (auto& module : modules) {
            auto look = GetFrom<SpriteRenderer>(module.gameObject);
            if (auto cloth = As<KTEClothItem>(module.interactive)) cloth->SetSpriteRenderer(look);
            if (auto outfit = As<KTEClothing>(module.interactive)) outfit->hasLookOfRole = bool(module.gameObject);
            if (auto cast = As<KTELegCast>(module.interactive)) cast->SetRenderer(look);
        }
        if (renderer) Preview::SetAlpha(renderer, 1);
        Settle();
    }

    void OnPointerDown(Vector2) override {  // the module's script may change how the finger holds it
        After(0, [this, grip = Draggable()->PointerOffset()] {
            if (Draggable()->IsMoving()) Draggable()->SetPointerOffset(grip);
        });
    }
    void OnOverSocketEnter(KTSocket* socket) override {
        int index = GetIndex(socket);
        Set(index, false);
        if (index < 0 || modules[index].preview != InteractiveModule::PreviewType::Faded) return;
        if (!MakesPreview(modules[index].interactive)) BeginPreview(socket);
    }
    void OnOverSocketExit(KTSocket*) override {
        EndPreview();
        After(0, &Self::Settle);  // after the module's script
    }
    void OnPointerUp(Vector2) override { EndPreview(); }
    void OnDestroy() override { EndPreview(); }
    void OnBeforeSocketReceive(KTSocket* socket) override { Set(GetIndex(socket), true); }
    void OnRemovedFromSocket(KTSocket*) override { After(0, &Self::Settle); }

  private:
    // Shows the look for the present socket. A preview isn't in its socket, only a child of it: that counts, too.
    void Settle() {
        auto socket = Draggable()->CurrentSocketParent();
        if (!socket) socket = Above<KTSocket>();
        Set(socket ? GetIndex(socket) : -1, socket && transform->IsWithin(socket->transform));
    }

    static bool MakesPreview(KTInteractive* script) {
        return dynamic_cast<IWearable*>(script) || As<KTEPetWearable>(script);
    }

    void BeginPreview(KTSocket* socket) {
        hidden = Preview::Hide(socket->gameObject);             // also the socket's own picture
        preview = Preview::Of(Draggable(), socket->transform);  // it finds its look like a thing in the socket
        KTUtilities::SocketTagTransform(socket, preview.get());
        FadeTo(Preview::kFaint);
    }

    void EndPreview() {
        if (!preview) return;
        DestroyNow(preview->gameObject);
        Preview::ShowAgain(hidden);
        FadeTo(1);
    }

    void FadeTo(float alpha) {
        fade.Stop();
        if (renderer && ActiveAndEnabled()) fade = StartRoutine(Preview::Fade(renderer, alpha, Preview::kSlow));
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

    // Whether the module's script works while a finger holds the thing over the module's socket. A script that makes
    // a preview of its own does so for a Faded one.
    static bool WorksWhileHeldOver(const InteractiveModule& module) {
        using enum InteractiveModule::PreviewType;
        return module.preview == (MakesPreview(module.interactive) ? Faded : Simple);
    }

    // index: the module to show; -1: the look for anywhere else.
    void Set(int index, bool isWorn) {
        if (isSetting) return;  // content took this object for one of its looks, and showing it calls OnEnable
        ScopedBool setting(isSetting, true);
        auto* now = index >= 0 ? &modules[index] : nullptr;
        bool isSeen = now && (isWorn || now->preview == InteractiveModule::PreviewType::Simple);
        bool works = now && (isWorn || WorksWhileHeldOver(*now));
        for (auto& module : modules) {  // both hands may share a look and a script
            SetShown(module.gameObject, isSeen && module.gameObject == now->gameObject);
            if (module.interactive) module.interactive->SetEnabled(works && module.interactive == now->interactive);
        }
        HideOtherLooks(isSeen ? now->gameObject : renderer);
        SetShown(renderer, !isSeen);
        if (isWorn || !isSeen) Draggable()->Physics()->UpdateColliders();
    }

    // The main picture, and what the modules' scripts show while they lie about, would be seen beside `renderer`.
    void HideOtherLooks(const Ref<GameObject>& seen) {
        auto main = Draggable()->Sprites()->MainSprite();
        if (main) main->SetEnabled(main->gameObject == seen);
        for (auto& module : modules) {
            Ref<GameObject> folded;
            if (auto outfit = As<KTEClothing>(module.interactive)) folded = outfit->folded;
            if (auto forPets = As<KTEPetWearable>(module.interactive)) folded = forPets->folded;
            if (!folded || folded == renderer) continue;
            folded->SetActive(false);
            if (auto picture = folded->Get<SpriteRenderer>()) picture->SetEnabled(false);  // the script shows it again
        }
    }

    Ref<KTDraggableObject> preview;  // for modules whose script makes none
    List<Ref<SpriteRenderer>> hidden;
    RoutineHandle fade;
    bool isSetting = false;
};
DESCRIBE(KTEPolyInteractive, renderer, modules);
DESCRIBE(KTEPolyInteractive::InteractiveModule, socketTag, interactive, gameObject, preview);

}  // namespace
