/*
 * Draws a hose as a curve from this object to its end piece. While the end is held, each hold
 * event redraws the curve; starting, letting go or being enabled again runs a routine that follows
 * the end until it has come to rest. Each redraw goes through MoveRope, which keeps the curve in
 * points, relative to this object, shares it out between the two lines and updates the water.
 */
#include "behaviours/tools/hose.h"

#include "behaviours/toolkit/effect.h"

DESCRIBE(KTEHose, backLine, frontLine, ysin, xcos, ampx, ampy, minPoint, layerName, layerOrder, end, cutRadius,
         lineWidth, isFlowing, particle);
METHOD_AS(KTEHose, SetParticle,
          [](KTEHose& hose, std::optional<bool> flow) { hose.SetParticle(flow.value_or(hose.isFlowing)); });

void KTEHose::Start() {
    if (!end) return;
    Listen(end->OnPointerHold, &Self::HandleHold);
    Listen(end->OnPointerUp, &Self::HandleRelease);
    SetParticle(isFlowing);
    HandleRelease();  // so that it is seen from the beginning
}

// A hose that was rolled up while a hand held its end was last drawn to that hand. So it must be drawn anew.
void KTEHose::OnEnable() {
    // Without points nothing was drawn yet, and end may even be unset, which the routine would
    // need.
    if (!points.empty()) HandleRelease();
}

void KTEHose::FollowEnd() { MoveRope(end->WorldPosition() - WorldPosition()); }

void KTEHose::HandleRelease() {
    settling.Stop();
    settling = StartRoutine(YMoveRope());
}

// Redraws the hose as long as its end falls, and a little longer.
Routine KTEHose::YMoveRope() {
    constexpr float kSettled = 1.5f;  // seconds
    for (float stillFor = 0; stillFor < kSettled; stillFor += Time::Delta()) {
        // The 1.5 seconds count from the last frame in which the end was neither on the ground nor
        // kinematic.
        if (!end->Physics()->IsOnGround() && !end->Physics()->Kinematic()) stillFor = 0;
        FollowEnd();
        co_await NextFrame();
    }
}

void KTEHose::MoveRopeEnd(Vector2 endPos, bool isKinematic) {
    end->Physics()->SetKinematic(isKinematic);
    end->SetWorldPosition(endPos);
    MoveRope(end->LocalPosition());
}

void KTEHose::MoveRope(Vector2 endPos) {
    // With the end at (4, 0) the sag is 3.1 and the middle control point (2, -3.1); a minPoint of
    // -2 lifts that to (2, -2).
    float sag = Clamp(endPos.Length(), 2.1f, 3.1f);
    Vector2 lowest = endPos / 2 - Vector2(0, sag);
    lowest.y = std::max(lowest.y, minPoint);
    points = MakeSmoothCurve({{}, lowest, endPos}, 3);

    List<Vector3> back, front;
    for (auto& point : points) {
        if (Vector2(point).Length() <= cutRadius) {
            back.push_back(point);
        } else {
            if (front.empty() && !back.empty()) front.push_back(back.back());  // so that both lines join
            front.push_back(point);
        }
    }
    // If the curve comes back within cutRadius after leaving it, back ends in a later point than
    // the one front began with, and the front line is hidden.
    bool isSplitOnce = front.empty() || back.empty() || front.front() == back.back();
    DrawLine(backLine, back, layerOrder);
    DrawLine(frontLine, isSplitOnce ? front : List<Vector3>(), end->SortingOrder());
    ShowWater();
}

void KTEHose::DrawLine(const Ref<LineRenderer>& line, const List<Vector3>& points, int order) const {
    if (!line) return;
    line->SetEnabled(!points.empty());
    if (points.empty()) return;
    line->SetSortingLayer(std::string(NameOf(layerName)));
    line->SetSortingOrder(order);
    line->SetWidth(lineWidth, lineWidth);
    line->SetPositions(points);
}

List<Vector3> KTEHose::Points() const {
    auto worldPoints = points;
    for (auto& point : worldPoints) point += WorldPosition3();
    return worldPoints;
}

List<Vector3> KTEHose::MakeSmoothCurve(const List<Vector2>& points, float smoothness) {
    int count = int(points.size()) * int(std::nearbyint(std::max(smoothness, 1.f)));
    List<Vector3> curve;
    for (int k = 0; k < count; ++k) {
        float along = count > 1 ? float(k) / float(count - 1) : 0;
        auto q = points;
        // Each pass replaces neighbours by a point between them until one is left, which gives a
        // Bezier curve. Halfway along, (0, 0), (2, -2), (4, 0) become (1, -1), (3, -1) and then
        // (2, -1).
        for (size_t left = q.size() - 1; left > 0; --left)
            for (size_t i = 0; i < left; ++i) q[i] = Lerp(q[i], q[i + 1], along);
        curve.emplace_back(q.front());
    }
    return curve;
}

void KTEHose::SetParticle(bool flow) {
    isFlowing = flow;
    ShowWater();
}

void KTEHose::ShowWater() const {
    PlayOrStop(particle.get(), isFlowing);
    if (particle && end) particle->SetSortingOrder(end->SortingOrder());
}
