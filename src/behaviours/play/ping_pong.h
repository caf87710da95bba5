#pragma once
#include "behaviours/animation/frame_animation.h"

class KTCPingPongTableSide;
class KTCPingPongTableSocket;

// A ping-pong table. People with rackets play there by themselves: with each other, against a folded half, or alone.
// There is no score and no end. Each change at the table begins a new game.
class KTCPingPongTable : public KTBehaviour {
    COMPONENT(KTCPingPongTable, KTBehaviour)

    Event<> OnPingPongStart;  // not called when a single player lets the ball hop

    bool foldable = false;  // its halves can be folded up
    Ref<AudioClip> ballSound;
    int ballSpeed = 0, ballHeight = 0;  // an arc lasts 0.5 s / ballSpeed, and is ballHeight / 2 high
    Ref<KTCPingPongTableSocket> leftSocket, rightSocket;
    Ref<GameObject> ballPrefab;
    Ref<KTCPingPongTableSide> leftSide, rightSide;

    void SetPath(const Ref<KTCPingPongTableSocket>& changed);
    void StopPlaying();

    void Start() override;

  private:
    using Points = List<Ref<Transform>>;  // the points that the ball touches, in order; it begins again after the last
    Ref<KTCPingPongTableSide> FoldedSide(const KTCPingPongTableSocket* player) const;  // null unless it is folded up
    bool HasPlayer(const KTCPingPongTableSocket* player) const;
    Points PathFrom(const Ref<KTCPingPongTableSocket>& player, const Ref<KTCPingPongTableSocket>& opposite) const;
    bool IsOnTable(const Ref<Transform>& point) const;
    Vector2 RandomizePoint(const Ref<Transform>& point) const;
    Routine YBounce(Points path);

    Ref<GameObject> ball;
    OwnSound knock;
    float shift = 0;  // minus the ball's last sideways offset on the table
};
