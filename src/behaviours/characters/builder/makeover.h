#pragma once
#include "behaviours/characters/character.h"

// Changes how a person looks, even before the person's Awake. BuilderOptions lists the names of hair, eyes and so on.
struct Makeover {
    KTECharacterController& person;

    void Hair(const std::string& name) const;
    void Head(const std::string& name) const;
    void Eyes(const std::string& name) const;
    void Eyebrows(const std::string& name) const;
    void Nose(const std::string& name) const;
    void Mouth(const std::string& name) const;
    void HairColor(Color color) const;  // also colours the eyebrows
    void SkinColor(Color color) const;
    // Replaces what is worn in that place by a copy of the thing. null: the place is empty afterwards.
    void Wear(const Ref<KTSocket>& socket, const GameObject* thing) const;
    void Wear(const GameObject* thing) const;  // in the first place that takes the thing
};
