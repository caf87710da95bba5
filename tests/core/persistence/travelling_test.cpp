#include "sibling_app.h"

namespace {

using TravellingTest = SavedTown;

Traveller* Anna() { return SavedTown::Find("Anna")->Get<Traveller>(); }
const std::string& AppOf(Component* thing) { return thing->Get<KTShareItem>()->shareInformations.currentGame; }

// As a finger takes her from the menu into the room.
void TakeAnna() {
    auto draggable = Anna()->Get<KTDraggableObject>();
    draggable->OnPointerDown(draggable, draggable->WorldPosition());
    draggable->transform->SetParent(SavedTown::Floor("Cellar"));
    draggable->transform->SetPosition({25, 1, 0});
}

TEST_F(TravellingTest, ACharacterVisitsAnotherAppAndComesHome) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Do([] {
        SavedTown::Open();
        EXPECT_EQ(Anna()->mood, "0");
        SavedTown::Pause();
    });
    away.Do([] {
        SavedTown::Open();
        EXPECT_EQ(AppOf(Anna()), "home") << "she only waits here";
        SavedTown::Pause();
        EXPECT_EQ(SavedTown::Count("Anna"), 0) << "and isn't saved here";
        SavedTown::Resume();
        Frame::Advance(5);
        TakeAnna();
        EXPECT_EQ(AppOf(Anna()), "away");
        Anna()->mood = "wild";
        SavedTown::Pause();
    });
    home.Do([] {
        SavedTown::Resume();
        Frame::Advance(5);
        EXPECT_EQ(Anna()->mood, "wild");
        EXPECT_EQ(AppOf(Anna()), "away");
        SavedTown::Pause();
        SavedTown::OpenAgain();
        EXPECT_EQ(AppOf(Anna()), "away");
        Frame::Advance(5);
        TakeAnna();
        Anna()->mood = "tired";
        SavedTown::Pause();
    });
    away.Do([] {
        SavedTown::Resume();
        EXPECT_EQ(Anna()->mood, "tired");
        EXPECT_EQ(AppOf(Anna()), "home");
        SavedTown::Pause();
        SavedTown::OpenAgain();
        EXPECT_EQ(Anna()->mood, "tired");
        EXPECT_EQ(AppOf(Anna()), "home");
    });
    home.Do([] {
        SavedTown::OpenAgain();
        EXPECT_EQ(Anna()->mood, "tired");
        EXPECT_EQ(Anna()->transform->Parent(), SavedTown::Floor("Cellar"));
    });
}

TEST_F(TravellingTest, WhatIsThrownAwayGoesHome) {
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Do([] { SavedTown::Open(), SavedTown::Pause(); });
    away.Do([] {
        SavedTown::Open();
        Frame::Advance(5);
        TakeAnna();
        Anna()->mood = "dizzy";
        SavedTown::Pause();
        SavedTown::Resume();
        Anna()->DestroyMe();
        Frame::Advance();
        EXPECT_EQ(SavedTown::Count("Anna"), 0);
        // It is ended before it can save: what it saved last still has her, but she has left.
        SavedTown::OpenAgain();
        EXPECT_EQ(SavedTown::Count("Anna"), 0);
    });
    home.Do([] {
        SavedTown::Resume();
        EXPECT_EQ(Anna()->mood, "dizzy");
        EXPECT_EQ(AppOf(Anna()), "home");
        EXPECT_NEAR(Anna()->transform->Position().x, 11, 1e-3) << "where she belongs";
        Anna()->mood = "glad";
        SavedTown::Pause();
        SavedTown::OpenAgain();
        EXPECT_EQ(Anna()->mood, "glad");
    });
}

}  // namespace
