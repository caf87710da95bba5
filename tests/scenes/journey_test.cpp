#include "engine/particles/particle_system.h"
#include "visit.h"

namespace {

struct Journey : Visit {
    // Carries the held thing from room to room. The finger doesn't let it go.
    static void CarryThrough(const std::vector<std::string>& arrows) {
        for (auto& path : arrows) {
            auto arrow = At<KTRoomNavigator>(path);
            Move({Finger().x, 0.6f}, 4);  // away from the arrow that waits there
            Show(arrow);
            Move(*TouchPlaceOf(arrow), 8);
            Wait(KTDraggableObject::ChangeRoomTime + 0.1f);
            ASSERT_EQ(Room(), arrow->goToRoom.RoomName) << path;
        }
    }

    // People are in a room only while it is in view. Otherwise they wait in the menu strip.
    static void LookAt(const std::string& room, float x) {
        GoTo(room, Place(room).x + x);
        Wait(0.5f);
    }

    static void Through(const std::string& arrow) {
        Touch(arrow);
        Wait(1);
    }

    static void ExpectAllTogether(const std::string& place) {
        EXPECT_TRUE(IsThere(place + leftHand + "/Cat")) << place;
        EXPECT_TRUE(IsThere(place + rightHand + "/Suitcase")) << place;
    }

    // ---- the chapters of his journey
    static void GiveHimTheCat();
    static void GoToTheAirport();
    static void SendTheSuitcaseThroughTheXray();
    static void OpenTheGateWithATicket();
    static void BoardTheAircraft();
    static void JumpOutWithAParachute();
    static void GoHome();

    static inline const std::string leftHand = "/Boy/Pictures/Left hand", rightHand = "/Boy/Pictures/Right hand",
                                    seat = "Cabin/Things/First class seat/Sitting/Seat";
    static inline const std::vector<std::string> toTheGate{"Airport/To security", "Security/To the shops",
                                                           "Airport shops/To the gate"};
};

// A boy flies from the street to the sky and comes home. He has a suitcase and a cat with him, and sleeps on the way.
TEST_F(Journey, FromTheStreetToTheSkyAndBack) {
    Open("Street", {"Driveway", "Play garden", "Avenue", "Airport", "Baggage", "Runway", "Security", "Airport shops",
                    "Gate", "Cabin", "Cockpit", "Control room", "Sky"});
    GiveHimTheCat();
    GoToTheAirport();
    SendTheSuitcaseThroughTheXray();
    OpenTheGateWithATicket();
    BoardTheAircraft();
    ExpectAllTogether(seat);
    OpenAgain();
    LookAt("Cabin", 0);
    ExpectAllTogether(seat);
    JumpOutWithAParachute();
    ExpectAllTogether("Airport/Things/Floor");
    GoHome();
    ExpectAllTogether("Street/Things/Floor");
}

void Journey::GiveHimTheCat() {
    Take("Play garden/Things/Floor/Cat");
    CarryThrough({"Play garden/To the driveway", "Driveway/To the avenue", "Avenue/To the street"});
    CarryTo("Street/Things/Floor" + leftHand);
    Drop();
}

void Journey::GoToTheAirport() {
    Take("Street/Things/Floor/Boy");
    CarryThrough({"Street/To the avenue", "Avenue/airport/Door"});
    CarryTo(Place("Airport/Things") + Vector2(9.25f, 0.5f));
    Drop();
}

void Journey::SendTheSuitcaseThroughTheXray() {
    Put("Airport/Things/Floor/Suitcase", "Airport/Things/Check-in desk/Scale");
    Through("Airport/To the luggage");
    ASSERT_TRUE(IsThere("Baggage/Things/Conveyor/Belt/Suitcase"));
    Touch("Baggage/Things/Lever/Left");
    Wait(6);
    LookAt("Airport", 8);
    Put("Airport/Things/Floor/Suitcase", "Airport/Things/Floor" + rightHand);
}

void Journey::OpenTheGateWithATicket() {
    Touch("Airport/Things/Ticket machine/Print");
    Wait(1);
    Take("Airport/Things/Ticket machine/Tray/Ticket");
    CarryThrough(toTheGate);
    CarryTo("Gate/Things/Ticket gate/Slot");
    Drop();
    WaitUntilThere("Gate/Things/Ticket gate/Monitor", 5);
}

void Journey::BoardTheAircraft() {
    LookAt("Airport", 8);
    Take("Airport/Things/Floor/Boy");
    CarryThrough(toTheGate);
    CarryThrough({"Gate/To the aircraft"});
    CarryTo(seat);
    Drop();
}

void Journey::JumpOutWithAParachute() {
    Through("Cabin/To the cockpit");
    Touch("Cockpit/Console/Engine");
    Touch("Cockpit/Console/Speed lever");
    Wait(6);
    Through("Cockpit/To the cabin");
    Touch("Cabin/Entrance/Door");
    Wait(2.5f);
    LookAt("Cabin", 0);
    Take(seat + "/Boy");
    CarryThrough({"Cabin/Entrance/Way out/Into the sky"});
    Release();
    Wait(15);  // until he has come down
}

void Journey::GoHome() {
    Take("Airport/Things/Floor/Boy");
    CarryThrough({"Airport/To the avenue", "Avenue/To the street"});
    CarryTo(Place("Street/Things") + Vector2(0, 0.6f));
    Drop();
}

// All rooms go on while one is in view. But things that happen only once wait until the player looks at the room.
TEST_F(Journey, NothingIsOverBeforeSomebodyComes) {
    OpenRooms({"Start", "Family bedroom", "Farm kitchen", "Sky"});
    std::string stars = "Family bedroom/Glowing stars", fire = "Farm kitchen/Things/Fireplace/Flame 1/Flames(Clone)";
    Wait(130);
    EXPECT_FALSE(IsThere(stars + "/1"));
    LookAt("Family bedroom", 0);
    EXPECT_FALSE(IsThere(stars + "/1"));
    WaitUntilThere(stars + "/1", 10);

    LookAt("Farm kitchen", 0);
    Wait(100);
    EXPECT_TRUE(At<ParticleSystem>(fire)->IsPlaying());
    Wait(25);
    EXPECT_FALSE(At<ParticleSystem>(fire)->IsPlaying());

    LookAt("Sky", 0);
    EXPECT_TRUE(IsThere("Sky/Gift/Parachute"));
    WaitUntilGone("Sky/Gift/Parachute", 11);
}

}  // namespace
