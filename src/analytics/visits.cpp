#include "behaviours/garden/seed_hole.h"
#include "behaviours/pets/wearable.h"
#include "behaviours/play/sticker.h"
#include "behaviours/wearables/clothing.h"
#include "core/game/game_manager.h"
#include "core/game/saved_references.h"
#include "core/objects/camera_manager.h"
#include "core/objects/share_item.h"
#include "core/script.h"
#include "shell/analytics.h"

// Tells which rooms are visited, and for how long. Going to the background ends a visit. Such a visit isn't told as a
// whole session, because the child may have stopped playing there.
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
        std::string time = TakeTimeSpent();
        if (!room.empty()) FBManager::LogEvent("room_sessions", room, time);
        if (!room.empty() && !isInterrupted) ReportSession(time);
        isInterrupted = false;
        bool isStart = KTGeneralGameManager::Instance()->IsStartRoom(entered);
        room = isStart ? "" : entered->RoomName;
        if (!isStart) FBManager::LogEvent("room", room, "_inside");
    }

    void ReportSession(const std::string& time) const {
        std::string event = "room_session_" + room;
        std::transform(event.begin(), event.end(), event.begin(), [](unsigned char c) { return std::tolower(c); });
        if (auto pipe = AnalyticsEventsManager::Instance()) pipe->InvokeCustomEvent(event, {{"timespent", time}});
    }

    // Minutes and seconds since the last call, to the nearest ten: "1_20".
    std::string TakeTimeSpent() {
        int seconds = int(std::ceil(Time::Now() - entryTime));
        int rounded = (seconds + 5) / 10 * 10;
        entryTime = Time::Now();
        return std::to_string(rounded / 60) + "_" + std::to_string(rounded % 60);
    }

    std::string room;  // the room that is visited; "" in the start room
    float entryTime = 0;
    bool isInterrupted = false;  // the app was in the background meanwhile
};
DESCRIBE(FB_RoomsEventsHelper).NotSaved();

// Tells what happens in all rooms: which of the town's clothes somebody puts on, and that a seed is planted or a
// sticker used.
class FB_WearablesClothEvent : public KTBehaviour {
    COMPONENT(FB_WearablesClothEvent, KTBehaviour)

    void Start() override {
        Listen(KTEClothing::ShouldSendAnalyticsEvent, &Self::HandleClothing);
        Listen(KTEPetWearable::ShouldSendAnalyticsEvent, &Self::HandlePetWearable);
        Listen(KTESeedHole::OnSeedPlanted, &Self::HandleSeedPlanted);
        Listen(KTESticker::OnStickerApplied, &Self::HandleStickerApplied);
    }

  private:
    void HandleClothing(KTEClothing* clothing) { ReportOutfit("wearables", "Cloth", clothing); }
    void HandlePetWearable(KTEPetWearable* outfit) { ReportOutfit("pets", "Outfits", outfit); }
    void HandleSeedPlanted() {
        FBManager::LogEvent("room", KTCameraManager::Instance()->CurrentRoom()->RoomName, "seeds");
    }
    void HandleStickerApplied() {
        FBManager::LogEvent("room", KTCameraManager::Instance()->CurrentRoom()->RoomName, "stickers");
    }

    // Clothes from another app aren't told, because their names mean nothing here.
    static void ReportOutfit(const std::string& event, const std::string& kind, const KTBehaviour* outfit) {
        auto shared = outfit->Get<KTShareItem>();
        if (!shared || shared->IsFromThisGame()) FBManager::LogEvent(event, kind, outfit->GetName());
    }
};
DESCRIBE(FB_WearablesClothEvent).NotSaved();

namespace {

// Tells, with event names of its own, how often somebody puts on one of some chosen outfits.
class FB_Outfit_UsageEvent : public KTBehaviour {
    COMPONENT(FB_Outfit_UsageEvent, KTBehaviour)
    std::string eventName, parameterName;
    List<RGameObject> trackedOutfits;

    void Start() override { Listen(KTEClothing::ShouldSendAnalyticsEvent, &Self::HandleWearableAnalyticsEvent); }

  private:
    void HandleWearableAnalyticsEvent(KTEClothing* outfit) {
        bool isTracked =
            std::ranges::any_of(trackedOutfits, [&](auto& tracked) { return tracked.Target() == outfit->gameObject; });
        if (isTracked) FBManager::LogEvent(eventName, parameterName, outfit->GetName());
    }
};
DESCRIBE(FB_Outfit_UsageEvent, eventName, parameterName, trackedOutfits).NotSaved();

}  // namespace
