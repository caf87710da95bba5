#include "core/script.h"

// A board with tracks: one along the top, and four that lead down from it. Twelve circles slide in the tracks.
namespace {

constexpr int kColumns = 9, kRows = 5;
constexpr float kStepLength = 0.4f;  // units that a finger moves to take a circle to the next place

// One of the circles. It is a child of the board. The board's own place is the middle of the board.
class MontesoriCircles : public KTInteractive {
    COMPONENT(MontesoriCircles, KTInteractive)
    Ref<AudioClip> sound;

    void Start() override { stepSound = KeepSound(sound); }
    void OnPointerDown(Vector2 finger) override { refPos = finger; }
    void OnPointerDrag(Vector2 finger) override {
        Vector2 moved = finger - refPos;
        bool isAcross = std::abs(moved.x) > std::abs(moved.y);
        float length = isAcross ? moved.x : moved.y;
        if (std::abs(length) <= kStepLength) return;
        int forward = length > 0 ? 1 : -1;
        Place place = Nearest(LocalPosition());
        Place nextPlace =
            isAcross ? Place{place.row, place.column + forward} : Place{place.row - forward, place.column};
        if (!nextPlace.IsOnTrack() || IsTaken(nextPlace)) return;
        SetLocalPosition(nextPlace.Middle());
        refPos = WorldPosition();
        stepSound.Play();
    }

  private:
    struct Place {
        int row, column;

        bool IsOnTrack() const {
            return row >= 0 && row < kRows && column >= 0 && column < kColumns && (row == 0 || column % 2 == 1);
        }

        Vector2 Middle() const { return {(float(column) - 4) * kSpace, (2 - float(row)) * kSpace}; }
        bool operator==(const Place&) const = default;
    };
    static constexpr float kSpace = 0.5f;  // between two places

    static Place Nearest(Vector2 position) {
        return {int(std::lround(2 - position.y / kSpace)), int(std::lround(position.x / kSpace + 4))};
    }

    bool IsTaken(Place place) const {
        if (!transform->Parent()) return false;
        for (auto* circle : transform->Parent()->Children())
            if (circle->Get<MontesoriCircles>() && Nearest(circle->LocalPosition()) == place) return true;
        return false;
    }

    Vector2 refPos;  // where the finger took the circle, and later where the circle jumped last
    OwnSound stepSound;
};
DESCRIBE(MontesoriCircles, sound).NotSaved();

}  // namespace
