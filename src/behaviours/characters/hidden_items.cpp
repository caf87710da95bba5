#include "behaviours/characters/character.h"
#include "behaviours/toolkit/lists.h"

// Hides some clothes, held things or the hair of people while they sit somewhere, or while they wear a certain thing.

namespace {

// The kinds of things that can be hidden on a person, as bits. The hair is one of them.
enum class HideTag : int32_t {
    CharacterGloves = 1,
    CharacterHair = 2,
    CharacterWig = 4,
    CharacterHat = 8,
    CharacterItems = 16,  // in the hands
    CharacterAccessory = 32,
    CharacterGlasses = 64,
    CharacterMask = 128,
    CharacterShoes = 256,  // for seats
    CharacterMouth = 256   // for worn things
};
ENUM(HideTag, CharacterGloves, CharacterHair, CharacterWig, CharacterHat, CharacterItems, CharacterAccessory,
     CharacterGlasses, CharacterMask, CharacterShoes, CharacterMouth)

// Hides some kinds of things on one person.
class ThingHider : public KTBehaviour {
    COMPONENT(ThingHider, KTBehaviour)
    HideTag hideTags{};

  protected:
    ThingHider() = default;

    void StartHiding(const Ref<KTECharacterController>& person) {
        if (character) StopHiding();
        character = person;
        Listen(character->OnBecameInvisible, &Self::OnCharacterMenuEnter);
        Listen(character->OnBecameVisible, &Self::OnCharacterMenuExit);
        ShowHideObjects(false);
    }

    void StopHiding() {
        if (!character) return;
        Unlisten(character->OnBecameInvisible, &Self::OnCharacterMenuEnter);
        Unlisten(character->OnBecameVisible, &Self::OnCharacterMenuExit);
        ShowHideObjects(true);
        if (IsHidden(HideTag::CharacterHair) || IsHidden(HideTag::CharacterWig))
            character->SortHatMaskAndWig();  // a hat may hide them, too
        character = nullptr;
    }

    void ShowHideObjects(bool show) {
        if (!character) return;
        auto& s = character->socketData;
        const std::pair<HideTag, List<Ref<ISensitive>>> sockets[] = {
            {HideTag::CharacterGloves, {s.gloveLeft, s.gloveRight}},
            {HideTag::CharacterWig, {s.wig}},
            {HideTag::CharacterHat, {s.hat}},
            {HideTag::CharacterItems, {s.leftHand, s.rightHand}},
            {HideTag::CharacterAccessory, {s.accesory}},
            {HideTag::CharacterGlasses, {s.glasses}},
            {HideTag::CharacterMask, {s.mask}},
            {HideTag::CharacterShoes, {LastOf(s)}}};
        if (IsHidden(HideTag::CharacterHair)) {
            if (show)
                character->visualData.NormalHair();
            else
                character->visualData.SafeHair(true);
        }
        for (auto& [kind, regions] : sockets) {
            for (auto& region : regions)
                if (region && IsHidden(kind)) ShowHide(region, show);
        }
    }

    virtual Ref<ISensitive> LastOf(const BodySockets& sockets) const = 0;
    virtual void ShowHide(const Ref<ISensitive>& region, bool show) { region->SetActive(show); }
    virtual void OnCharacterMenuEnter() = 0;
    virtual void OnCharacterMenuExit() = 0;

    Ref<KTECharacterController> character;

  private:
    bool IsHidden(HideTag kind) const { return int(hideTags) & int(kind); }
};
DESCRIBE(ThingHider);

// The base of seats that hide hats, glasses and the like. They are seen again when the person gets up. With `discard`
// they fall to the floor instead.
class SocketThingHider : public ThingHider {
    COMPONENT(SocketThingHider, ThingHider)
    bool discard = false;

    void Awake() override {
        auto socket = Get<KTSocket>();
        if (!socket) {
            SetEnabled(false);
            return;
        }
        Listen(socket->OnReceivedObject, &Self::OnSocketReceive);
        Listen(socket->OnRemovedObject, &Self::OnSocketRemove);
    }

    void BeforeSave() override {  // rooms are saved with nothing hidden
        ShowHideObjects(true);
        After(0, &Self::AfterSave);
    }

  private:
    void OnSocketReceive(KTDraggableObject* thing) {
        if (auto person = thing->Get<KTECharacterController>()) StartHiding(person);
    }

    void OnSocketRemove(KTDraggableObject* thing) {
        if (character && character->DraggableObject() == thing) StopHiding();
    }

    void OnCharacterMenuEnter() override {
        if (!discard) ShowHideObjects(true);
    }

    void OnCharacterMenuExit() override {
        if (character && Get<KTSocket>()->Contains(character->DraggableObject())) ShowHideObjects(false);
    }

    void AfterSave() {
        if (character && (discard || !character->IsInMenu())) ShowHideObjects(false);
    }

    Ref<ISensitive> LastOf(const BodySockets& sockets) const override { return sockets.shoes; }

  protected:
    SocketThingHider() = default;
    void ShowHide(const Ref<ISensitive>& region, bool show) override {
        if (auto* socket = As<KTSocket>(region); socket && discard) socket->DiscardAll();
        region->SetActive(show);
    }
};
DESCRIBE(SocketThingHider).NotSaved();

// Hides the kinds of things in hideTags.
class KTESocketContentManager : public SocketThingHider {
    COMPONENT(KTESocketContentManager, SocketThingHider)
};
DESCRIBE(KTESocketContentManager, hideTags, discard);

// Hides the things in single sockets, one field for each. These sockets still take new things, which are seen when the
// person gets up.
class KTCHideSocket : public SocketThingHider {
    COMPONENT(KTCHideSocket, SocketThingHider)
    bool hat = false, mask = false, glasses = false, leftHand = false, rightHand = false;
    bool leftGlove = false, rightGlove = false, accessory = false;

    void SetVisible() { ShowHideObjects(true); }  // until the next person sits down
    void Awake() override {
        using enum HideTag;
        hideTags = HideTag(int(CharacterGloves) | int(CharacterHat) | int(CharacterItems) | int(CharacterAccessory) |
                           int(CharacterGlasses) | int(CharacterMask));
        Super::Awake();
    }

  protected:
    void ShowHide(const Ref<ISensitive>& region, bool show) override {
        auto& s = character->socketData;
        const std::pair<bool, Ref<ISensitive>> sockets[] = {{hat, s.hat},
                                                            {mask, s.mask},
                                                            {glasses, s.glasses},
                                                            {leftHand, s.leftHand},
                                                            {rightHand, s.rightHand},
                                                            {leftGlove, s.gloveLeft},
                                                            {rightGlove, s.gloveRight},
                                                            {accessory, s.accesory}};
        for (auto& [isChosen, socket] : sockets) {
            if (!isChosen || socket != region) continue;
            if (discard)
                Super::ShowHide(region, show);
            else
                ShowHideItems(As<KTSocket>(region), show);
        }
    }

  private:
    void ShowHideItems(KTSocket* socket, bool show) {
        Unlisten(socket->OnReceivedObject, &Self::HideItem);
        Unlisten(socket->OnRemovedObject, &Self::ShowItem);
        for (auto& thing : socket->DraggablesList()) thing->SetActive(show);
        if (show) return;
        socket->SetCollider(true);  // it is off on people who lie down
        Listen(socket->OnReceivedObject, &Self::HideItem);
        Listen(socket->OnRemovedObject, &Self::ShowItem);
    }

    void HideItem(KTDraggableObject* thing) { thing->SetActive(false); }
    void ShowItem(KTDraggableObject* thing) { thing->SetActive(true); }
};
DESCRIBE(KTCHideSocket, hat, mask, glasses, leftHand, rightHand, leftGlove, rightGlove, accessory);
METHODS(KTCHideSocket, SetVisible);

// The things in the chosen sockets fall to the floor, and these sockets stay closed until the person gets up.
class KTCDiscardSockets : public KTCHideSocket {
    COMPONENT(KTCDiscardSockets, KTCHideSocket)
    void Awake() override {
        discard = true;
        Super::Awake();
    }
};
DESCRIBE(KTCDiscardSockets);

// A worn thing that hides other things on its wearer: a towel around the head hides the hair.
class KTEDraggableContentManager : public ThingHider {
    COMPONENT(KTEDraggableContentManager, ThingHider)
    List<SensitiveType> socketTags;
    bool showHiddenObjectsInMenu = false;

    void Awake() override {
        auto thing = Get<KTDraggableObject>();
        if (!thing) {
            SetEnabled(false);
            return;
        }
        Listen(thing->OnOverSocketRecieve, &Self::OnSocketReceive);
        Listen(thing->OnRemovedFromSocket, &Self::OnRemovedFromSocket);
    }

  private:
    void OnSocketReceive(KTSocket* socket) {
        auto person = IsListed(socketTags, socket) ? Above<KTECharacterController>() : nullptr;
        if (person) StartHiding(person);
    }

    void OnRemovedFromSocket(KTSocket* socket) {
        if (IsListed(socketTags, socket)) StopHiding();
    }

    void OnCharacterMenuEnter() override { ShowHideObjects(showHiddenObjectsInMenu); }
    void OnCharacterMenuExit() override { ShowHideObjects(false); }
    Ref<ISensitive> LastOf(const BodySockets& sockets) const override { return sockets.mouth; }
};
DESCRIBE(KTEDraggableContentManager, hideTags, socketTags, showHiddenObjectsInMenu);

}  // namespace
