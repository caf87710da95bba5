#pragma once
#include "behaviours/generic/frame_animation.h"

class KTCPingPongTableSide;
class KTCPingPongTableSocket;

// A table at which people play by themselves as soon as they have rackets: with each other, against a folded half, or
// alone. There is no score and no end. Whatever changes there begins a new game.
class KTCPingPongTable : public KTBehaviour {
    COMPONENT(KTCPingPongTable, KTBehaviour)

    Event<> OnPingPongStart;  // not for somebody who only lets the ball hop

    bool foldable = false;  // has two sides
    Ref<AudioClip> ballSound;
    int ballSpeed = 0, ballHeight = 0;  // half arcs a second; units above the middle of an arc
    Ref<KTCPingPongTableSocket> leftSocket, rightSocket;
    Ref<GameObject> ballPrefab;
    Ref<KTCPingPongTableSide> leftSide, rightSide;

    void SetPath(const Ref<KTCPingPongTableSocket>& changed);
    void StopPlaying();

    void Start() override;

  private:
    using Points = std::vector<Ref<Transform>>;  // which the ball touches one after the other
    Ref<KTCPingPongTableSide> Folded(const KTCPingPongTableSocket* place) const;  // null while that half is open
    Points ChoosePath(const Ref<KTCPingPongTableSocket>& a, const Ref<KTCPingPongTableSocket>& b,
                      bool isSecondTry = false) const;
    bool IsOnTable(const Ref<Transform>& point) const;
    Vector2 RandomizePoint(const Ref<Transform>& point) const;
    Routine YBounce(Points path);

    Ref<GameObject> ball;
    OwnSound knock;
    float shift = 0;  // how far aside the ball last touched the table, the other way round
};
