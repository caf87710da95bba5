#pragma once
#include "behaviours/characters/builder/builder_options.h"

// The record of a person who was made in the character builder: all that was chosen there, as names and colours. What a
// new person wears and looks like at first is decided in KTBuilderUI::CreateCharacter.
struct MadePerson {
    RECORD(MadePerson)
    static constexpr int kIdsPerPerson = 1000;  // how many identifiers belong to one person and their clothes
    int id = 0;           // the person's identifier in the town; the next numbers belong to their clothes
    int change = 0;       // number of the last change; they count up over all people
    bool isGone = false;  // deleted; the town may still show the person
    std::string name;
    CharacterBodyType age = CharacterBodyType::Child;
    CharacterGender gender = CharacterGender::Female;
    std::string hair, head, eyes, eyebrows, nose, mouth, clothes, shoes;
    Color hairColor, skinColor, lipsColor;
    Color makeupColor;                                                   // transparent: no make-up
    Color eyebrowsColor;                                                 // the hair's colour until another is chosen
    Vector2 hairPlace, eyesPlace, eyebrowsPlace, nosePlace, mouthPlace;  // offsets from their usual places on a head
    Vector2 headPlace;                                                   // offset from its usual place on a body

    BuilderOptions::CharCompatibility Kind() const { return {gender, age}; }
    static List<MadePerson> All();                               // all people who were ever made, also the deleted ones
    static MadePerson Of(const KTECharacterController& person);  // looks like that person or template; without an id
    // Stores them, after one of them has changed. This happens at once, not together with the saved rooms.
    static void Store(List<MadePerson>& people, MadePerson& changed);
    static void Delete(int id);  // called when the town deletes a person; ignores those who weren't made here
    static void ForgetAll();

    // Puts the person into the town.
    KTECharacterController* Create(Transform* parent, Vector2 position) const;
    void PlaceFace(KTECharacterController& person) const;
    bool HasBrought(const KTBehaviour& thing) const {
        return thing.IdentifierID() >= id && thing.IdentifierID() < id + kIdsPerPerson;
    }
};
