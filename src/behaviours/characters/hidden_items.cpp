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
OPEN_ENUM(HideTag)

// Hides some kinds of things on people.
class ThingHider : public KTBehaviour {
    COMPONENT(ThingHider, KTBehaviour)
    HideTag hideTags{};

    void ShowHideObjects(bool show) {
        for (auto& person : std::vector(people)) SetThingsShown(person, show);
    }

  protected:
    ThingHider() = default;

    void StartHiding(KTECharacterController* person) {
        StopHiding(person);
        people.push_back(person);
        Listen(person->OnBecameInvisible, &Self::OnCharacterMenuEnter);
        Listen(person->OnBecameVisible, &Self::OnCharacterMenuExit);
        SetThingsShown(person, false);
        if (ChangesHead(person)) Listen(person->OnHeadSorted, &Self::HideAgain);
    }

    void StopHiding(KTECharacterController* person) {
        if (!person || !IsListed(people, person)) return;
        Unlisten(person->OnHeadSorted, &Self::HideAgain);
        Unlisten(person->OnBecameInvisible, &Self::OnCharacterMenuEnter);
        Unlisten(person->OnBecameVisible, &Self::OnCharacterMenuExit);
        ShowAgain(person);
        std::erase(people, person);
    }

    void SetThingsShown(Object* whose, bool show) {
        auto* character = As<KTECharacterController>(whose);
        if (!character) return;
        auto& body = character->socketData;
        const std::pair<HideTag, List<Ref<ISensitive>>> sockets[] = {
            {HideTag::CharacterGloves, {body.gloveLeft, body.gloveRight}},
            {HideTag::CharacterWig, {body.wig}},
            {HideTag::CharacterHat, {body.hat}},
            {HideTag::CharacterItems, {body.leftHand, body.rightHand}},
            {HideTag::CharacterAccessory, {body.accesory}},
            {HideTag::CharacterGlasses, {body.glasses}},
            {HideTag::CharacterMask, {body.mask}},
            {HideTag::CharacterShoes, {LastOf(body)}}};
        if (IsHidden(HideTag::CharacterHair)) {
            if (show)
                character->visualData.NormalHair();
            else
                character->visualData.SafeHair(true);
        }
        for (auto& [kind, regions] : sockets) {
            for (auto& region : regions)
                if (region && IsHidden(kind)) ShowHide(body, region, show);
        }
    }

    virtual Ref<ISensitive> LastOf(const BodySockets& sockets) const = 0;
    virtual void ShowHide(const BodySockets&, const Ref<ISensitive>& region, bool show) { region->SetActive(show); }
    virtual bool HidesInMenu() const = 0;  // also while the person waits in the menu strip
    virtual void OnCharacterMenuExit(Object* person) { SetThingsShown(person, false); }

    List<Ref<KTECharacterController>> people;  // a seat may have several

  private:
    void OnCharacterMenuEnter(Object* person) {
        if (HidesInMenu())
            SetThingsShown(person, false);
        else
            ShowAgain(As<KTECharacterController>(person));
    }
    void ShowAgain(KTECharacterController* person) {
        SetThingsShown(person, true);
        if (ChangesHead(person)) person->SortHatMaskAndWig();  // a hat or a mask may hide the same
    }
    bool IsHidden(HideTag kind) const { return int(hideTags) & int(kind); }
    bool ChangesHead(const KTECharacterController* person) const {
        auto& body = person->socketData;
        bool hidesMouth = IsHidden(HideTag::CharacterMouth) && LastOf(body) == body.mouth;  // seats hide shoes instead
        return IsHidden(HideTag::CharacterHair) || IsHidden(HideTag::CharacterWig) || hidesMouth;
    }
    void HideAgain(Object* person) {  // a mask that comes or goes shows hair, wig and mouth
        if (HidesInMenu() || !As<KTECharacterController>(person)->IsInMenu()) SetThingsShown(person, false);
    }
};
DESCRIBE(ThingHider);
METHOD_AS(ThingHider, ShowHideObjects, [](ThingHider& hider, bool show) { hider.ShowHideObjects(show); });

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

    void BeforeSave() override { ShowHideObjects(true); }  // rooms are saved with nothing hidden

  private:
    void OnSocketReceive(KTDraggableObject* thing) {
        if (auto person = thing->Get<KTECharacterController>()) StartHiding(person);
    }

    void OnSocketRemove(KTDraggableObject* thing) { StopHiding(thing->Get<KTECharacterController>()); }

    bool HidesInMenu() const override { return discard; }
    void OnCharacterMenuExit(Object* person) override {
        if (Get<KTSocket>()->Contains(As<KTECharacterController>(person)->DraggableObject()))
            SetThingsShown(person, false);
    }

    Ref<ISensitive> LastOf(const BodySockets& sockets) const override { return sockets.shoes; }

  protected:
    SocketThingHider() = default;

    void ShowHide(const BodySockets&, const Ref<ISensitive>& region, bool show) override {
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
    void ShowHide(const BodySockets& s, const Ref<ISensitive>& region, bool show) override {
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
                Super::ShowHide(s, region, show);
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
        if (!IsListed(socketTags, socket)) return;
        for (auto& person : std::vector(people)) StopHiding(person);
    }

    bool HidesInMenu() const override { return !showHiddenObjectsInMenu; }
    Ref<ISensitive> LastOf(const BodySockets& sockets) const override { return sockets.mouth; }
};
DESCRIBE(KTEDraggableContentManager, hideTags, socketTags, showHiddenObjectsInMenu);

}  // namespace
