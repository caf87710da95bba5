#include "core/script.h"

// A board with tracks: one along the top, and four that lead down from it. Twelve circles slide in the tracks.
namespace {

constexpr float kStepLength = 0.4f;  // units that a finger moves to take a circle to the next place

// One of the circles.
class MontesoriCircles : public KTInteractive {
    COMPONENT(MontesoriCircles, KTInteractive)
    Ref<AudioClip> sound;
    // Units between two places of the board. The middle of the board is the place of the circle's parent. 0: the board
    // has its usual places in the world, for towns of one large scene.
    float space = 0;

    void Start() override { stepSound = KeepSound(sound); }
    void OnPointerDown(Vector2 finger) override { refPos = finger; }
    void OnPointerDrag(Vector2 finger) override {
        Vector2 moved = finger - refPos;
        bool isAcross = std::abs(moved.x) > std::abs(moved.y);
        float length = isAcross ? moved.x : moved.y;
        auto place = FindPlace();
        if (!place || std::abs(length) <= kStepLength) return;
        int forward = length > 0 ? 1 : -1;
        Place next = isAcross ? Place{place->row, place->column + forward} : Place{place->row - forward, place->column};
        if (!next.IsOnTrack() || IsTaken(next)) return;
        SetWorldPosition(PositionOf(next));
        refPos = WorldPosition();
        stepSound.Play();
    }

  private:
    static constexpr int kColumns = 9, kRows = 5;
    struct Place {
        int row, column;

        bool IsOnTrack() const {
            return row >= 0 && row < kRows && column >= 0 && column < kColumns && (row == 0 || column % 2 == 1);
        }
    };

    Vector2 PositionOf(Place place) const {  // in the world
        if (space > 0) {
            Vector3 onBoard((float(place.column) - 4) * space, (2 - float(place.row)) * space, 0);
            return transform->Parent() ? Vector2(transform->Parent()->TransformPoint(onBoard)) : Vector2(onBoard);
        }
        // For towns of one large scene.
        static constexpr float kColumnX[kColumns] = {202.641f, 202.941f, 203.241f, 203.541f, 203.781f,
                                                     204.041f, 204.341f, 204.621f, 204.941f};
        return {kColumnX[place.column], 6.181f - 0.325f * float(place.row)};
    }

    static bool Lies(const KTBehaviour* circle, Vector2 position) {
        constexpr float kNear = 0.05f;
        return Distance(circle->WorldPosition(), position) < kNear;
    }

    std::optional<Place> FindPlace() const {  // of this circle
        for (Place place{0, 0}; place.row < kRows; ++place.row)
            for (place.column = 0; place.column < kColumns; ++place.column)
                if (place.IsOnTrack() && Lies(this, PositionOf(place))) return place;
        return {};
    }

    bool IsTaken(Place place) const {
        auto circles = GameObject::FindAll<MontesoriCircles>();
        return std::ranges::any_of(circles, [&](auto* circle) { return Lies(circle, PositionOf(place)); });
    }

    Vector2 refPos;  // where the finger took the circle, and later where the circle jumped last
    OwnSound stepSound;
};
DESCRIBE(MontesoriCircles, sound, space)
    .NotSaved()
    .Ignores({"positionMatrix", "clickable", "pos", "refPos", "soundCtrl"});
WITHOUT_EFFECT(Matrix);  // the circles themselves tell which places are free

}  // namespace
