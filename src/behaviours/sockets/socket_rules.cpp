#include "behaviours/containers/spawner_display.h"
#include "behaviours/pets/pet.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/names.h"
#include "core/objects/placement.h"

// Rules that say which things go into which sockets. Most stand on the socket itself.
namespace {

// A socket that takes only things with one of these parts in their name.
class KTESocketOnlyReceiveDragsWithName : public KTResponse {
    COMPONENT(KTESocketOnlyReceiveDragsWithName, KTResponse)
    List<std::string> allowDraggablesWithName;

    bool Refuses(KTDraggableObject* thing) override {
        return !NameContainsAny(thing, allowDraggablesWithName, Letters::Exact);
    }
};
DESCRIBE(KTESocketOnlyReceiveDragsWithName, allowDraggablesWithName);

// A socket that takes only things with this name. In a dispenser, it makes the display notice sooner what was put back.
class KTCAllowSocketWithName : public KTResponse {
    COMPONENT(KTCAllowSocketWithName, KTResponse)
    std::string allowDraggableWithName;

    bool Refuses(KTDraggableObject* thing) override { return !NameContains(thing, allowDraggableWithName); }
    void BeforeSave() override { ResetDelay(); }
    void OnBeforeReceivedObject(KTDraggableObject*) override {
        display = Above<KTESpawnerContentDisplay>();
        if (!display || HasDelayedCalls()) return;
        contentOldDelay = std::exchange(display->delay, 0.05f);
        After(0.15f, &Self::ResetDelay);
    }

  private:
    void ResetDelay() {
        if (display) display->delay = contentOldDelay;
        display = nullptr;
    }

    Ref<KTESpawnerContentDisplay> display;
    float contentOldDelay = 0;
};
DESCRIBE(KTCAllowSocketWithName, allowDraggableWithName);
METHODS(KTCAllowSocketWithName, ResetDelay);

// Refuses the things whose KTEDataHolder has a listed number, or takes only those.
class KTCIgnoreObject : public KTResponse {
    COMPONENT(KTCIgnoreObject, KTResponse)
    List<int> ignoreList;
    bool acceptOnlyList = false;

    bool Refuses(KTDraggableObject* thing) override {
        auto data = thing->Get<KTEDataHolder>();
        if (!data) return acceptOnlyList;
        bool isListed = IsListed(ignoreList, data->ints);
        return isListed != acceptOnlyList;
    }
};
DESCRIBE(KTCIgnoreObject, ignoreList, acceptOnlyList);

// Lets things fall out again whose name isn't listed.
class KTCAllowDraggablesWhitName : public KTBehaviour {
    COMPONENT(KTCAllowDraggablesWhitName, KTBehaviour)
    List<std::string> list;

    void Start() override {
        if (auto socket = Get<KTSocket>()) Listen(socket->OnBeforeReceivedObject, &Self::Socket_OnBeforeReceivedObject);
    }

  private:
    void Socket_OnBeforeReceivedObject(KTDraggableObject* thing) {
        if (!NameContainsAny(thing, list, Letters::Exact)) Get<KTSocket>()->Discard(thing);
    }
};
DESCRIBE(KTCAllowDraggablesWhitName, list);

// The base of filters. A listed tag decides at once: with ignoreTag the object is refused. Otherwise its number or text
// counts: with ignoreInt or ignoreString listed ones are refused, without it all others. Lists are in small letters.
class ObjectFilter : public KTBehaviour {
    COMPONENT(ObjectFilter, KTBehaviour)
    bool useTag = false;
    List<std::string> tagName;
    bool ignoreTag = false, useInt = false;
    List<std::string> intVal;
    bool ignoreInt = false, useString = false;
    List<std::string> stringVal;
    bool ignoreString = false;

  protected:
    ObjectFilter() = default;
    bool Refuses(const Component* object) const {
        if (useTag && Holds(tagName, object->gameObject->tag)) return ignoreTag;
        auto data = object->Get<KTEDataHolder>();
        if (!data) return false;
        if (useInt) return Holds(intVal, std::to_string(data->ints)) == ignoreInt;
        if (useString) return Holds(stringVal, data->strings) == ignoreString;
        return false;
    }

  private:
    static bool Holds(const List<std::string>& list, const std::string& text) {
        return IsListed(list, InSmallLetters(text));
    }
};
DESCRIBE(ObjectFilter);

// On a socket: filters the things that it takes.
class KTEAllowDraggable : public ObjectFilter {
    COMPONENT(KTEAllowDraggable, ObjectFilter)
    void Start() override {
        if (auto socket = Get<KTSocket>()) socket->draggableIgnoreInterogations.Add(this, &Self::HandleIgnore);
    }

    bool HandleIgnore(KTDraggableObject* thing) { return Refuses(thing); }
};
DESCRIBE(KTEAllowDraggable, useTag, tagName, ignoreTag, useInt, intVal, ignoreInt, useString, stringVal, ignoreString);

// On a thing: filters the sockets into which it can go.
class KTEAllowSocket : public ObjectFilter {
    COMPONENT(KTEAllowSocket, ObjectFilter)
    void Start() override {
        if (auto thing = Get<KTDraggableObject>()) thing->socketIgnoreInterogations.Add(this, &Self::HandleIgnore);
    }

    bool HandleIgnore(KTSocket* socket) { return Refuses(socket); }
};
DESCRIBE(KTEAllowSocket, useTag, tagName, ignoreTag, useInt, intVal, ignoreInt, useString, stringVal, ignoreString);

// A seat for people only. Pets that fall into it jump out again.
class KTCFireStationNoPets : public KTResponse {
    COMPONENT(KTCFireStationNoPets, KTResponse)
    void WhenLoaded() override {
        if (auto board = Own<KTPlacementCollider>()) Listen(board->OnLayerUpdate, &Self::PutOutSoon);
    }

    bool Refuses(KTDraggableObject* thing) override { return bool(thing->Get<KTEPetController>()); }

  private:
    void PutOutSoon() { After(0.2f, &Self::PutOut); }
    void PutOut() {
        constexpr float kInFrontOfSeat = 1.4f;  // units
        for (auto* pet : Own<KTPlacementCollider>()->gameObject->AllWithin<KTEPetController>()) {
            pet->SetWorldPositionY(WorldPosition().y - kInFrontOfSeat);
            pet->DraggableObject()->BeginDrop();
        }
    }
};
DESCRIBE(KTCFireStationNoPets);

}  // namespace
