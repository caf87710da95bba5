#pragma once
#include "behaviours/characters/figure.h"

class KTECharacterController;

// A person's face. When the person is held still or tapped twice, a bubble opens with a small portrait for each mood.
class KTEEmotions : public KTInteractive {
    COMPONENT(KTEEmotions, KTInteractive)

    struct EmotionsObjects {
        RECORD(EmotionsObjects)
        Ref<GameObject> objectUI;         // the bubble
        List<Ref<Transform>> postitions;  // one for each portrait, with a child that marks its middle
    };
    struct EmotionData {
        RECORD(EmotionData)
        Ref<Sprite> exterior, interior;  // lips, mouth; a mouth named "laugh", "sad" or "angry" changes eyes and brows
        Ref<AudioClip> clip;
    };
    // The moods in the order of `datas`: scripts ask for a mood by its number.
    enum Mood { Angry, Laugh, Normal, Sad, Smile, Surprise };

    EmotionsObjects emotionsObjects;
    Ref<BoxCollider2D> spriteCollider;  // of the bubble
    Ref<AudioClip> selectClip, showUIClip;
    Ref<SpriteRenderer> eyebrowsRenderer, cry, noseRenderer, exterior, interior;
    Ref<Sprite> angryEyebrow, normalEyebrow, sadEyebrow;
    float offsetMouths = 0, offsetEyes = 0, offsetTears = 0, offsetEyebrows = 0, offsetNose = 0;  // upwards
    List<EmotionData> datas;  // the face and the sound of each mood
    Ref<Sprite> maskSprite;   // the shape of the portraits

    static List<KTEEmotions*> emotions;  // every face in the town

    void UpdateFace(int index = -1);  // -1: shows the present mood again
    void Express(int index);          // the same, with the sound of that mood
    int CurrentMood() const { return lastEmotion; }
    void Personality();  // places brows, nose and tears by their offsets
    static float GetEyesDefaultPosition() { return 0.4f; }
    // The local place of a part of the face that is `offset` above its usual height.
    static Vector3 PersonalityShifter(Vector3 place, float usualHeight, float offset) {
        return {0, usualHeight + offset, place.z};
    }
    Ref<Texture2D> GetEmotionTexture(int index);  // a photograph of the head as it is now, whatever the index

    // Opens the bubble. While it is open: chooses the portrait nearest to the position, in world units.
    void HandleBegin(Vector2 position = {});
    void HandleBeginForced() { HandleBegin(); }  // for buttons
    bool IsActive() const { return isActive; }   // the bubble is open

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
    Routine StayBeside(float aside);
    void TakePortraits();
    void HandleOpen() { HandleBegin(); }
    void HandleChoice(Vector2 position) { HandleBegin(position); }
    void HandleCharacterMouseDown();
    void HandleOtherTouch();
    void StartClosing();
    void Close();

    int lastEmotion = -1;
    bool Initialized = false;  // the bubble was opened before
    Vector3 bubblePlace;       // on the face, while the bubble is closed
    Ref<KTECharacterController> character;
    bool isActive = false, animating = false;  // the bubble is open; it grows or shrinks
    double cooldown = 0;                       // the time before which the bubble ignores every touch
    List<Ref<GameObject>> faceCopy;            // the portraits
};
