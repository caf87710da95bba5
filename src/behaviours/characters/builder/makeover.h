#pragma once
#include "behaviours/characters/character.h"

// Changes how a person looks, even before the person's Awake. BuilderOptions lists the names of hair, eyes and so on.
// The person may lack some of these parts.
struct Makeover {
    KTECharacterController& person;

    void SetHair(const std::string& name) const;
    void SetHead(const std::string& name) const;
    void SetEyes(const std::string& name) const;
    void SetEyebrows(const std::string& name) const;
    void SetNose(const std::string& name) const;
    void SetMouth(const std::string& name) const;
    void SetHairColor(Color color) const;  // also colours the eyebrows
    void SetSkinColor(Color color) const;
    static void Paint(std::initializer_list<Ref<SpriteRenderer>> parts, Color color);
    // Replaces what is worn in that place by a copy of the thing. null: the place is empty afterwards.
    void PutOn(const Ref<KTSocket>& socket, const GameObject* thing) const;
    void PutOn(const GameObject* thing) const;  // in the first place that takes the thing
};
