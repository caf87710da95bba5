#include "behaviours/toolkit/lists.h"
#include "core/script.h"
#include "engine/animate/tween.h"

namespace {

// A musical note. It sounds and rises while a finger holds it. A piano has one for every key.
class KTCApartmentMusicNotesPiano : public KTInteractive {
    COMPONENT(KTCApartmentMusicNotesPiano, KTInteractive)
    Ref<AudioClip> noteToPlay;
    float moveToY = 0, timeToMove = 0.3f;  // the local y to which it rises, and the seconds for it
    List<Color> noteColors;

    void Start() override {
        note = KeepSound(noteToPlay);
        startPos = LocalPosition();
    }

    void OnPointerHold(Vector2) override {
        if (!note || note.IsPlaying()) return;
        note.Play();
        if (!noteColors.empty()) Get<SpriteRenderer>()->SetColor(RandomOf(noteColors));
        Tween::MoveTo(this, OnlyY(moveToY), timeToMove).Local();
    }

    void OnPointerUp(Vector2) override {
        Tween::MoveTo(this, startPos, timeToMove).Local();
        note.Stop();
    }

  private:
    Vector2 startPos;
    OwnSound note;
};
DESCRIBE(KTCApartmentMusicNotesPiano, noteToPlay, moveToY, timeToMove, noteColors).NotSaved();

}  // namespace
