#pragma once
#include "behaviours/characters/figure.h"

class KTECharacterController;

// A character's face. Held still or tapped twice, it opens a bubble of small portraits to choose a mood from.
class KTEEmotions : public KTInteractive {
    COMPONENT(KTEEmotions, KTInteractive)

    struct EmotionsObjects {
        RECORD(EmotionsObjects)
        Ref<GameObject> objectUI;                // the bubble
        std::vector<Ref<Transform>> postitions;  // of the portraits; a finger is measured against their first children
    };
    struct EmotionData {
        RECORD(EmotionData)
        Ref<Sprite> exterior, interior;  // lips and mouth; "laugh", "sad" and "angry" in the mouth's name move the rest
        Ref<AudioClip> clip;
    };
    // How content orders its moods: others ask for them by number.
    enum Mood { Angry, Laugh, Normal, Sad, Smile, Surprise };

    EmotionsObjects emotionsObjects;
    Ref<BoxCollider2D> spriteCollider;  // of the bubble
    Ref<AudioClip> selectClip, showUIClip;
    std::string eyes = "OnCharacterController";  // only kept
    Ref<SpriteRenderer> eyebrowsRenderer, cry, noseRenderer, exterior, interior;
    std::string eyebrowsSpriteSetID, mouthSpriteSetID;  // for the character builder
    Ref<Sprite> angryEyebrow, normalEyebrow, sadEyebrow;
    float offsetMouths = 0, offsetEyes = 0, offsetTears = 0, offsetEyebrows = 0, offsetNose = 0;  // upwards
    std::vector<EmotionData> datas;                                                               // three at least
    Ref<Sprite> maskSprite;  // cuts out the portraits

    static std::vector<KTEEmotions*> emotions;  // all there are

    void UpdateFace(int index = -1);  // the last one again
    void Express(int index);          // the same, and it is heard
    int LastEmotion() const { return lastEmotion; }
    void Personality();  // places brows, nose and tears by their offsets
    static float GetEyesDefaultPosition() { return 0.4f; }

    // Opens the bubble; or, while it is open, chooses the portrait nearest to a place of the world.
    void HandleBegin(Vector2 position = {});
    bool IsActive() const { return isActive; }  // the bubble is open

    void Awake() override;
    void Start() override;
    void OnDisable() override { Close(); }
    void OnDestroy() override { std::erase(emotions, this); }

  private:
    Ref<KTECharacterController> Character();
    void HandleCharacterStatehanged(CharState state);

    // The bubble, in mood_bubble.cpp.
    void ListenForBubble();
    int GetClosestToClick(Vector2 position) const;  // -1 when none is near
    Routine ActivateEmotionsUI();
    Routine DesactivateEmotionsUI();
    Routine YStayBeside();
    void TakePortraits();
    void HandleOpen() { HandleBegin(); }
    void HandleChoice(Object*, Vector2 position) { HandleBegin(position); }
    void HandleCharacterMouseDown();
    void HandleOtherTouch();
    void BeginClosing();
    void Close();

    int lastEmotion = -1;
    Ref<KTECharacterController> character;
    bool isActive = false, animating = false;  // open; growing or shrinking
    float cooldown = 0;                        // nothing begins before that time
    std::vector<Ref<GameObject>> faceCopy;     // the portraits
};
