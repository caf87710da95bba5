/*
 * Translates the settings of small components, such as a button and a socket, into rows of
 * conditions that Reporter watches. The rows are made when Reporter loads; by then the references
 * must lead to their objects, as a row whose object is missing is passed over. The room triggers
 * give only conditions, and their base adds event name, room and text to each row; the buttons
 * over the rooms build complete rows. Some classes listen by themselves and call SendEvent
 * instead, past the rows.
 */
#include "analytics/reports.h"
#include "behaviours/garden/seed_hole.h"
#include "behaviours/play/sticker.h"
#include "core/objects/camera_manager.h"
#include "core/objects/share_item.h"
#include "engine/machine/state_machine.h"
#include "engine/ui/selectable.h"
#include "shell/analytics.h"

// Single reports for content that has a component for each, and not a table of Reports.
namespace {

constexpr auto kTable = "a row in the Reports of a room does the same";

// The names of these values are sent as text through NameOf, so renaming one changes what is
// reported.
enum class RoomsEvents { room, room_sessions };
enum class HUDParameters { MainScreen, InGameScreen };

// ---- things in rooms

// Tells its text about a room, whenever content calls SendEvent. The others send it by themselves.
class FB_RoomsEventBase : public Reporter {
    COMPONENT(FB_RoomsEventBase, Reporter)
    RoomsEvents eventName{};
    RoomInformations parameterName;  // unset: the room that is seen
    std::string parameterValue;

    // Sends at once: no condition is asked, and the text is parameterValue itself, even in a class
    // that overrides Value.
    void SendEvent() {
        auto seen = KTCameraManager::Instance()->CurrentRoom();
        auto& room = parameterName.RoomName.empty() && seen ? seen->RoomName : parameterName.RoomName;
        FBManager::LogEvent(std::string(NameOf(eventName)), room, parameterValue);
    }

  protected:
    virtual List<Report> Conditions() const { return {}; }  // when it tells it
    List<Report> Rows() const override {
        auto rows = Conditions();
        for (auto& row : rows) {
            // These three fields are written over in every row, so Conditions leaves them out; a
            // class that needs another text overrides Value.
            row.event = NameOf(eventName);
            // When this is empty, HandleEvent puts in the room above this component, which needn't
            // be the one in view that SendEvent would take.
            row.parameter = parameterName.RoomName;
            row.value = Value();
        }
        return rows;
    }

    // An empty text lets HandleEvent send the name of the draggable thing in the event, unless
    // that thing is a character.
    virtual std::string Value() const { return parameterValue; }
    // For a condition that isn't met while its object is missing: then it asks this object, which holds nothing.
    RGameObject Needed(RGameObject thing) const {
        // HandleEvent skips a condition whose object is unset, so without this a missing socket
        // would let every press through. The component's own object must therefore stay without a
        // filled socket, a cup or a draggable thing within it.
        if (!thing.IsAssigned()) thing.target = gameObject;
        return thing;
    }
};
DESCRIBE(FB_RoomsEventBase, eventName, parameterName, parameterValue).NotSaved().NotInContent(kTable);
METHODS(FB_RoomsEventBase, SendEvent);

// One trigger: its class, the settings for its objects in parentheses, and rows of conditions that name these settings.
#define UNPACK(...) __VA_ARGS__
// The parentheses keep the commas of SETTINGS within one macro argument, and UNPACK takes them off
// again: (a, b) becomes the fields "RGameObject a, b;" and the list "a, b" for DESCRIBE. Commas in
// the rows do split them, but __VA_ARGS__ joins the pieces again in order. Every setting is an
// RGameObject, so a class with a setting of another type is written out, like
// FB_RoomsRCHelicopter.
#define TRIGGER(Class, SETTINGS, ...)                                      \
    class Class : public FB_RoomsEventBase {                               \
        COMPONENT(Class, FB_RoomsEventBase)                                \
        RGameObject UNPACK SETTINGS;                                       \
                                                                           \
      protected:                                                           \
        List<Report> Conditions() const override { return {__VA_ARGS__}; } \
    };                                                                     \
    DESCRIBE(Class, UNPACK SETTINGS).NotSaved().NotInContent(kTable);

// The object to which a setting of the thing refers: PartOf(machine, "rhead").
RGameObject PartOf(const RGameObject& thing, std::string_view setting) {
    // Stays unassigned when the thing or the setting is missing. As the object of a row it then
    // makes Watch pass the row over; as a condition it is left out, unless Needed is put around
    // it.
    RGameObject part;
    if (!thing.IsAssigned()) return part;
    for (auto* component : thing.Target()->Components()) {
        auto* field = component->GetType().FindField(setting);
        if (!field) continue;
        // If several references turn up, in one field or in several components, the last one
        // stays. A component stands for the object that it is on.
        EachReference(field->In(component), *field->value, [&](void* reference, const ValueType& type) {
            if (auto* object = As<GameObject>(type.get(reference))) part.target = object;
            if (auto* other = As<Component>(type.get(reference))) part.target = other->gameObject;
        });
    }
    return part;
}

// The first T on the thing or below.
template <class T>
RGameObject Inside(const RGameObject& thing) {
    RGameObject part;
    // Without a T the result is unassigned, so FB_RoomsHeliumTank and FB_RoomsXRayReading watch
    // nothing when there is no clickable part.
    if (auto found = GetWithin<T>(thing.Target())) part.target = found->gameObject;
    return part;
}

// The object in a variable of the thing's machine.
RGameObject Variable(const RGameObject& thing, std::string_view name) {
    RGameObject object;
    // A missing machine or variable, or a value that is no component, gives an unassigned result.
    // FB_RoomsCastBowl has a row for each of its two variables, so one that is missing doesn't
    // silence the other.
    auto machine = GetFrom<StateMachineFSM>(thing.Target());
    auto* variable = machine ? machine->Find<FsmObject>(name) : nullptr;
    if (auto* component = variable ? As<Component>(variable->value.get()) : nullptr)
        object.target = component->gameObject;
    return object;
}

// A script's name: MatchesReceivedThing finds the type and accepts a thing that has this script,
// whatever the thing is called.
constexpr auto kPerson = "KTECharacterController";

// The rows of one trigger are alternatives, while the conditions within a row must all hold. In
// FB_RoomsManicure, if the sitting socket is filled first, its row fails because the polish is
// missing, and the polish arriving later meets the second row; in the other order the first row
// reports. An unset field is no condition, so this first trigger tells of each release, and the
// next only of a release after a drag: two taps and one drag give three reports here and one
// there. Rows on "OnReceivedObject" stay silent while KTSocket::isQuiet is set.
TRIGGER(FB_RoomClickableEvent, (clickableReference), {.of = clickableReference, .on = "OnPointerUp"})
TRIGGER(FB_RoomDraggableEvent, (draggableReference),
        {.of = draggableReference, .on = "OnPointerUp", .after = "OnPointerDrag"})
TRIGGER(FB_RoomsShoppingCart, (clickableReference),
        {.of = clickableReference, .on = "OnPointerUp", .after = "OnPointerDrag"})
TRIGGER(FB_RoomsPoliceCarousel, (clickableReference), {.of = clickableReference, .on = "OnPointerDown"})

// Something comes into a socket.
TRIGGER(FB_RoomsBakeryHeliumTank, (heliumTankSocketReference),
        {.of = heliumTankSocketReference, .on = "OnReceivedObject"})
TRIGGER(FB_RoomsBathtub, (socketReference), {.of = socketReference, .on = "OnReceivedObject"})
TRIGGER(FB_RoomsDogsExercise, (exerciseSocketReference), {.of = exerciseSocketReference, .on = "OnReceivedObject"})
TRIGGER(FB_RoomsFishPedicure, (sittingSocketReference), {.of = sittingSocketReference, .on = "OnReceivedObject"})
TRIGGER(FB_RoomsHomeSwing, (socketReference), {.of = socketReference, .on = "OnReceivedObject"})
TRIGGER(FB_RoomsPickUpPlayer, (pickupSocketReference), {.of = pickupSocketReference, .on = "OnReceivedObject"})
TRIGGER(FB_RoomsPolicePhoto, (photoSocketReference), {.of = photoSocketReference, .on = "OnReceivedObject"})
TRIGGER(FB_RoomsScale, (scaleSocketReference), {.of = scaleSocketReference, .on = "OnReceivedObject"})
TRIGGER(FB_RoomsFeetMassage, (sittingSocketReference),
        {.of = sittingSocketReference, .on = "OnReceivedObject", .received = kPerson})
TRIGGER(FB_RoomsSocketReceivesCharacter, (socketReference),
        {.of = socketReference, .on = "OnReceivedObject", .received = kPerson})
TRIGGER(FB_RoomsSauna, (saunaSocketReference),
        {.of = saunaSocketReference, .on = "OnDraggableEnterOverMe", .received = "196_others_saunaSpoon"})
TRIGGER(FB_RoomsManicure, (sittingSocketReference, nailPolishSocketReference),
        {.of = sittingSocketReference, .on = "OnReceivedObject", .full = Needed(nailPolishSocketReference)},
        {.of = nailPolishSocketReference, .on = "OnReceivedObject", .full = Needed(sittingSocketReference)})

// A machine does its work.
TRIGGER(FB_RoomsBabySwing, (babySwingReference), {.of = babySwingReference, .on = "OnSwingStart"})
TRIGGER(FB_RoomsBlender, (blenderReference), {.of = blenderReference, .on = "OnBlenderDone"})
TRIGGER(FB_RoomsCakeDeco, (cakeSocketReference), {.of = cakeSocketReference, .on = "OnCakeReceive"})
TRIGGER(FB_RoomsCakeMachine, (machineReference), {.of = machineReference, .on = "OnProductBaked"})
TRIGGER(FB_RoomsCarJack, (carJackReference), {.of = carJackReference, .on = "OnCarJackSet"})
TRIGGER(FB_RoomsCeilingCarousel, (ceilingCarouselReference), {.of = ceilingCarouselReference, .on = "OnCarouselStart"})
TRIGGER(FB_RoomsCottonCandy, (cottonCandyMachineReference),
        {.of = cottonCandyMachineReference, .on = "OnCottonCandyMade"})
TRIGGER(FB_RoomsEscapeRoute, (policeBricksReference), {.of = policeBricksReference, .on = "OnEscapeRouteRevealed"})
TRIGGER(FB_RoomsFishing, (fishingManagerReference), {.of = fishingManagerReference, .on = "OnFishingStart"})
TRIGGER(FB_RoomsFoodSpawner, (spawnerReference), {.of = spawnerReference, .on = "OnDraggableSpawned"})
TRIGGER(FB_RoomsHairConditioner, (hairConditionerReference),
        {.of = hairConditionerReference, .on = "OnConditionerStart"})
TRIGGER(FB_RoomsHalvornCloset, (halvornClosetReference),
        {.of = halvornClosetReference, .on = "OnClosetMannequinRevealed"})
TRIGGER(FB_RoomsHiddenLever, (hiddenLeverReference), {.of = hiddenLeverReference, .on = "OnLadderActivated"})
TRIGGER(FB_RoomsHomeOven, (ovenReference), {.of = ovenReference, .on = "OnOvenCooking"})
TRIGGER(FB_RoomsIceCream, (icesCreamMachineReference), {.of = icesCreamMachineReference, .on = "OnIceCreamMade"})
TRIGGER(FB_RoomsPhoto, (photographerReference), {.of = photographerReference, .on = "OnPhotoTaken"})
TRIGGER(FB_RoomsPhotoBackground, (photoBackgroundReference),
        {.of = photoBackgroundReference, .on = "OnBackgroundChanged"})
TRIGGER(FB_RoomsPinata, (pinataReference), {.of = pinataReference, .on = "OnPinataDestroyed"})
TRIGGER(FB_RoomsPingPong, (pingPongTableReference), {.of = pingPongTableReference, .on = "OnPingPongStart"})
TRIGGER(FB_RoomsPoliceHelicopter, (helicopterReference), {.of = helicopterReference, .on = "OnHelicopterTakeOff"})
TRIGGER(FB_RoomsPolicePrinter, (policePrinterReference), {.of = policePrinterReference, .on = "OnPrintItem"})
TRIGGER(FB_RoomsPopcorn, (popcornMachineReference), {.of = popcornMachineReference, .on = "OnPopcornGenerated"})
TRIGGER(FB_RoomsStoresBlender, (blenderReference), {.of = blenderReference, .on = "OnPourJuice"})
TRIGGER(FB_RoomsSurpriseGift, (clickSpawnerReference), {.of = clickSpawnerReference, .on = "OnDraggableSpawned"})
TRIGGER(FB_RoomsTrampoline, (trampolineReference), {.of = trampolineReference, .on = "OnAddObject"})
TRIGGER(FB_RoomsWashingMachine, (washingMachineReference), {.of = washingMachineReference, .on = "OnWashingMachineOn"})
TRIGGER(FB_RoomsWindsurfBoard, (windsurfBoardReference), {.of = windsurfBoardReference, .on = "OnRelease"})

// A button is pressed while its machine is ready for it.
TRIGGER(FB_RoomsDrinksDispenser, (clickableReference, socketReference),
        {.of = clickableReference, .on = "OnPointerDown", .toFill = Needed(socketReference)})
TRIGGER(FB_RoomsFoodLift, (clickableReference, socketReference),
        {.of = clickableReference, .on = "OnPointerDown", .full = Needed(socketReference)})
TRIGGER(FB_RoomsHairMachine, (socketReference, clickableReference),
        {.of = clickableReference, .on = "OnPointerUp", .full = Needed(socketReference)})
TRIGGER(FB_RoomsHeliumTank, (heliumTankReference),
        {.of = Inside<KTClickableObject>(heliumTankReference),
         .on = "OnPointerDown",
         .full = Needed(PartOf(heliumTankReference, "target"))})
TRIGGER(FB_RoomsIncubator, (clickableReference, socketReference),
        {.of = clickableReference, .on = "OnPointerUp", .flag = "R_on", .full = Needed(socketReference)})
TRIGGER(FB_RoomsJacuzzi, (jacuzziReference), {.of = jacuzziReference, .on = "OnPointerUp", .flag = "isOn"})
TRIGGER(FB_RoomsMRI, (mriButtonReference, mriBedSocketReference),
        {.of = mriButtonReference, .on = "OnPointerUp", .flag = "!isOn", .full = Needed(mriBedSocketReference)})
TRIGGER(FB_RoomsOwnersBed, (bedReference), {.of = bedReference, .on = "OnPointerDown", .flag = "!isOpen"})
TRIGGER(FB_RoomsXRayMachine, (xrayMachineReference, xrayBedSocketReference),
        {.of = PartOf(xrayMachineReference, "rhead"),
         .on = "OnPointerUp",
         .after = "OnPointerDrag",
         .full = Needed(xrayBedSocketReference)})
TRIGGER(FB_RoomsXRayReading, (xrayDisplayReference),
        {.of = Inside<KTClickableObject>(xrayDisplayReference),
         .on = "OnPointerUp",
         .flag = "!isOn",
         .flagOf = xrayDisplayReference,
         .full = Needed(Inside<KTSocket>(xrayDisplayReference))})
TRIGGER(
    FB_RoomsCastBowl, (fsmReference),
    {.of = Variable(fsmReference, "legclick"), .on = "OnPointerUp", .flag = "hasDust hasWater", .flagOf = fsmReference},
    {.of = Variable(fsmReference, "armclick"), .on = "OnPointerUp", .flag = "hasDust hasWater", .flagOf = fsmReference})
TRIGGER(FB_RoomsBirthCurtain, (birthCurtainReference),
        {.of = birthCurtainReference,
         .on = "OnPointerUp",
         .flag = "preg",
         .flagOf = PartOf(birthCurtainReference, "RbedSocket"),
         .full = Needed(PartOf(birthCurtainReference, "RbedSocket")),
         .empty = PartOf(birthCurtainReference, "RbabySocket")})

// A thing comes over or into a certain kind of socket.
constexpr auto kMaskTag = R"(Unique\Unique8)";  // isn't listed in data/tags, because only other towns have it
// The tag is compared with the socket among the arguments of this same event. In
// FB_RoomsInstruments the earlier event is compared as well: the second thing over a socket tagged
// "Default\CharHat" prepares its row, while the first thing over that socket prepares nothing.
TRIGGER(FB_RoomsOxygenMask, (oxygenMaskReference),
        {.of = oxygenMaskReference, .on = "OnBeforeSocketReceieve", .tags = {kMaskTag}})
TRIGGER(
    FB_RoomsInstruments, (draggableOneReference, draggableTwoReference, draggableThreeReference),
    {.of = draggableOneReference, .on = "OnPointerUp", .after = "OnOverSocketEnter", .tags = {"Default\\CharOutfit"}},
    {.of = draggableTwoReference,
     .on = "OnPointerUp",
     .after = "OnOverSocketEnter",
     .tags = {"Default\\CharHat", "Default\\CharOutfit"}},
    {.of = draggableThreeReference, .on = "OnPointerUp", .after = "OnOverSocketEnter", .tags = {"Default\\CharOutfit"}})

// Tells the name of the siren that the police car gets.
class FB_RoomsPoliceCarSiren : public FB_RoomsEventBase {
    COMPONENT(FB_RoomsPoliceCarSiren, FB_RoomsEventBase)
    RGameObject sirenSocketReference;

  protected:
    // Leaves out parameterValue: the empty text makes HandleEvent send the thing's name, so
    // dropping "bigSiren" sends "bigSiren".
    std::string Value() const override { return ""; }
    List<Report> Conditions() const override {
        List<Report> rows;
        // A row's received field holds one name, so each siren gets a row of its own on the same
        // socket. As long as no script is called so, the thing's name is compared, and a drop
        // meets at most one row.
        for (auto* siren : {"smallSiren", "bigSiren", "doubleSiren"})
            rows.push_back({.of = sirenSocketReference, .on = "OnReceivedObject", .received = siren});
        return rows;
    }
};
DESCRIBE(FB_RoomsPoliceCarSiren, sirenSocketReference).NotSaved().NotInContent(kTable);

// Tells that the toy helicopter, which travels between the apps, flies here.
class FB_RoomsRCHelicopter : public FB_RoomsEventBase {
    COMPONENT(FB_RoomsRCHelicopter, FB_RoomsEventBase)
    RShareItem helicopterReference;

  protected:
    List<Report> Conditions() const override {
        Report row{.on = "OnHelicopterTurnOn"};
        // While the toy isn't here, the row keeps an unset object and Watch passes it over without
        // an error. The next load asks again.
        if (auto toy = helicopterReference.Target()) row.of.target = toy->gameObject;
        return {row};
    }
};
DESCRIBE(FB_RoomsRCHelicopter, helicopterReference).NotSaved().NotInContent(kTable);

// Tells that a pizza in this oven is done.
class FB_RoomsPizzaOven : public FB_RoomsEventBase {
    COMPONENT(FB_RoomsPizzaOven, FB_RoomsEventBase)
    RGameObject socketReference;

    // Replaces Reporter's loading, so no rows are made or watched here. The thing to watch isn't
    // known until a pizza comes into the oven; HandleReceived then listens to that pizza.
    void WhenLoaded() override {
        if (auto oven = GetFrom<KTSocket>(socketReference.Target()))
            Listen(oven->OnReceivedObject, &Self::HandleReceived);
    }

  private:
    void HandleReceived(KTDraggableObject* pizza) {
        for (auto* component : pizza->gameObject->Components()) {
            auto* cooked = NamedEvent::Find(component->GetType(), "OnPizzaCooked");
            if (!cooked) continue;
            // A pizza that is taken out and put back before it is done would otherwise be listened
            // to twice; this leaves one listener.
            cooked->stopListening(component, this);
            cooked->listen(component, this, [this, component, cooked](auto&) {
                // Unless parameterName is set, the report names the room in view at this moment,
                // which needn't be the oven's.
                SendEvent();
                cooked->stopListening(component, this);
            });
        }
    }
};
DESCRIBE(FB_RoomsPizzaOven, socketReference).NotSaved().NotInContent(kTable);

// ---- all rooms

// Tells that a seed is planted, in any room.
class FB_RoomsSeeds : public FB_RoomsEventBase {
    // OnSeedPlanted belongs to the class KTESeedHole and not to one hole, so a single component
    // hears of all holes. SendEvent names the room in view unless parameterName is set.
    COMPONENT(FB_RoomsSeeds, FB_RoomsEventBase)
    void Start() override { Listen(KTESeedHole::OnSeedPlanted, &Self::SendEvent); }
};
DESCRIBE(FB_RoomsSeeds).NotSaved();

// Tells that a sticker is used, in any room.
class FB_RoomsStickers : public FB_RoomsEventBase {
    // The event is shared by all stickers, so one component is enough; a second one would report
    // each sticker again.
    COMPONENT(FB_RoomsStickers, FB_RoomsEventBase)
    void Start() override { Listen(KTESticker::OnStickerApplied, &Self::SendEvent); }
};
DESCRIBE(FB_RoomsStickers).NotSaved();

// ---- the buttons over the rooms

// The base: tells its text about a screen.
class ScreenReporter : public Reporter {
    COMPONENT(ScreenReporter, Reporter)
    HUDParameters parameterName{};
    std::string parameterValue;

  protected:
    ScreenReporter() = default;
    // The parameter is the name of a screen and so isn't empty; otherwise HandleEvent would put in
    // the name of a room above. With an unset button the list still has its row, but Watch passes
    // it over.
    List<Report> RowsFor(RGameObject button, std::string event) const {
        return {{.of = std::move(button),
                 .on = std::move(event),
                 .event = "hud",
                 .parameter = std::string(NameOf(parameterName)),
                 .value = parameterValue}};
    }
};
DESCRIBE(ScreenReporter, parameterName, parameterValue);

class HUD_Clickable_EventDispatcher : public ScreenReporter {
    COMPONENT(HUD_Clickable_EventDispatcher, ScreenReporter)
    RGameObject rGameObject;

  protected:
    List<Report> Rows() const override { return RowsFor(rGameObject, "OnPointerUp"); }
};
DESCRIBE(HUD_Clickable_EventDispatcher, rGameObject).NotSaved().NotInContent(kTable);

class HUD_Reset_EventDispatcher : public ScreenReporter {
    COMPONENT(HUD_Reset_EventDispatcher, ScreenReporter)
    RGameObject rGameObject;

  protected:
    // Only a long press counts here, so a short tap on the same object sends nothing.
    List<Report> Rows() const override { return RowsFor(rGameObject, "onLongPress"); }
};
DESCRIBE(HUD_Reset_EventDispatcher, rGameObject).NotSaved().NotInContent(kTable);

class HUD_InGameButtonEvent : public ScreenReporter {
    COMPONENT(HUD_InGameButtonEvent, ScreenReporter)
    Ref<Button> button;

  protected:
    List<Report> Rows() const override {
        RGameObject target;
        // Rows name objects, not components, so the button's object is given; Watch then finds
        // "onClick" on it, which EVENTS declares for Button in reports.cpp. An unset button leaves
        // the row without an object.
        if (button) target.target = button->gameObject;
        return RowsFor(target, "onClick");
    }
};
DESCRIBE(HUD_InGameButtonEvent, button).NotSaved().NotInContent(kTable);

// The click event of the banner calls HandleOnPointerClick.
class HUD_OrvellaBanner_EventDispatcher : public ScreenReporter {
    COMPONENT(HUD_OrvellaBanner_EventDispatcher, ScreenReporter)
    void HandleOnPointerClick() { FBManager::LogEvent("hud", std::string(NameOf(parameterName)), parameterValue); }

  protected:
    // Reporter demands Rows, but loading has nothing to watch here: a row for the same click would
    // tell of it twice.
    List<Report> Rows() const override { return {}; }
};
DESCRIBE(HUD_OrvellaBanner_EventDispatcher).NotSaved().NotInContent(kTable);
// The banner's click event in content refers to the method by this name, so both must be changed
// together.
METHODS(HUD_OrvellaBanner_EventDispatcher, HandleOnPointerClick);

}  // namespace
