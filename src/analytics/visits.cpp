#include "analytics/parameters.h"
#include "behaviours/pets/wearable.h"
#include "behaviours/wearables/clothing.h"
#include "core/game/game_manager.h"
#include "core/game/saved_references.h"
#include "core/objects/camera_manager.h"
#include "core/objects/share_item.h"
#include "core/script.h"
#include "shell/analytics.h"

namespace {

// ---- visits

// Measures how long a room is visited.
struct VisitClock {
    // Minutes and seconds since the last call, to the nearest ten: "1_20".
    std::string TakeTimeSpent() {
        int seconds = int(std::ceil(Time::Now() - entryTime));
        int rounded = (seconds + 5) / 10 * 10;
        entryTime = Time::Now();
        return std::to_string(rounded / 60) + "_" + std::to_string(rounded % 60);
    }

  private:
    double entryTime = 0;
};

// Tells which rooms are visited, and for how long. Going to the background ends a visit.
class FB_RoomsEventsHelper : public KTBehaviour {
    COMPONENT(FB_RoomsEventsHelper, KTBehaviour)

    void Start() override {
        Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleOnRoomChanged);
        Listen(KTGameManager::Instance()->unfocused, &Self::HandleOnPause);  // raised before the room changes
    }

  private:
    void HandleOnPause() { isInterrupted = true; }
    void HandleOnRoomChanged(RoomInformations* entered) {
        if (entered->RoomName == room && !isInterrupted) return;
        std::string time = clock.TakeTimeSpent();
        if (!room.empty()) FBManager::LogEvent("room_sessions", room, time);
        isInterrupted = false;
        bool isStart = KTGeneralGameManager::Instance()->IsStartRoom(entered);
        room = isStart ? "" : entered->RoomName;
        if (!isStart) FBManager::LogEvent("room", room, "_inside");
    }

    std::string room;  // the room that is visited; "" in the start room
    VisitClock clock;
    bool isInterrupted = false;  // the app was in the background meanwhile
};
DESCRIBE(FB_RoomsEventsHelper).NotSaved();

// Tells how long the sessions in each room are. A visit that is interrupted by another app isn't told, because the
// child may have stopped playing there.
class AnalyticsRoomSessionHandler : public KTBehaviour {
    COMPONENT(AnalyticsRoomSessionHandler, KTBehaviour)
    std::string menuRoom = "MainMenu";  // isn't told

    void Start() override {
        Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleOnRoomChanged);
        Listen(KTGameManager::Instance()->unfocused, &Self::HandleOnPause);
    }

  private:
    void HandleOnPause() { lastRoom = ""; }
    void HandleOnRoomChanged(RoomInformations* entered) {
        if (entered->RoomName == lastRoom) return;
        std::string time = clock.TakeTimeSpent();
        std::string event = "room_session_" + lastRoom;
        std::transform(event.begin(), event.end(), event.begin(), [](unsigned char c) { return std::tolower(c); });
        auto pipe = AnalyticsEventsManager::Instance();
        if (pipe && !lastRoom.empty()) pipe->InvokeCustomEvent(event, {{"timespent", time}});
        lastRoom = entered->RoomName == menuRoom ? "" : entered->RoomName;
    }

    std::string lastRoom;  // "" in the menu, and after an interruption
    VisitClock clock;
};
DESCRIBE(AnalyticsRoomSessionHandler, menuRoom).NotSaved();

// ---- clothes

// The base: tells which outfits of this app somebody puts on. The names of those from other apps mean nothing here.
class OutfitReporter : public KTBehaviour {
    COMPONENT(OutfitReporter, KTBehaviour)
    std::string eventName;
    bool tellsAll = false;  // also outfits that never travel to other apps, or have no fixed number

  protected:
    OutfitReporter() = default;
    void Tell(std::string_view kind, const KTBehaviour* outfit) const {
        auto shared = outfit->Get<KTShareItem>();
        if (shared && !shared->IsFromThisGame()) return;
        bool isKnown = shared && shared->enabledSharing && shared->shareInformations.staticObjectID;
        if (isKnown || tellsAll) FBManager::LogEvent(eventName, std::string(kind), outfit->GetName());
    }
};
DESCRIBE(OutfitReporter, eventName, tellsAll);

class FB_WearablesClothEvent : public OutfitReporter {
    COMPONENT(FB_WearablesClothEvent, OutfitReporter)
    WearablesParameters parameterName{};
    void Start() override { Listen(KTEClothing::ShouldSendAnalyticsEvent, &Self::HandleAnalyticsEvent); }

  private:
    void HandleAnalyticsEvent(KTEClothing* outfit) { Tell(NameOf(parameterName), outfit); }
};
DESCRIBE(FB_WearablesClothEvent, parameterName).NotSaved();

class FB_PetsOutfitsEvets : public OutfitReporter {
    COMPONENT(FB_PetsOutfitsEvets, OutfitReporter)
    PetsParameters parameterName{};
    void Start() override { Listen(KTEPetWearable::ShouldSendAnalyticsEvent, &Self::HandleAnalyticsEvent); }

  private:
    void HandleAnalyticsEvent(KTEPetWearable* outfit) { Tell(NameOf(parameterName), outfit); }
};
DESCRIBE(FB_PetsOutfitsEvets, parameterName).NotSaved();

// Tells only of some chosen outfits, with a parameter name of its own.
class FB_Outfit_UsageEvent : public OutfitReporter {
    COMPONENT(FB_Outfit_UsageEvent, OutfitReporter)
    std::string parameterName;
    List<RShareItem> trackedOutfits;

    void Start() override { Listen(KTEClothing::ShouldSendAnalyticsEvent, &Self::HandleWearableAnalyticsEvent); }

  private:
    void HandleWearableAnalyticsEvent(KTEClothing* outfit) {
        auto shared = outfit->Get<KTShareItem>();
        auto isIt = [&](auto& tracked) { return tracked.IsAssigned() && tracked.Target() == shared; };
        if (std::ranges::any_of(trackedOutfits, isIt)) Tell(parameterName, outfit);
    }
};
DESCRIBE(FB_Outfit_UsageEvent, parameterName, trackedOutfits).NotSaved();

WITHOUT_EFFECT(FBHelper, ShareableReplacer);

}  // namespace
