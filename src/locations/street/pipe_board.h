#pragma once
#include "core/script.h"
#include "engine/animate/tween.h"

class KTCStreetPipeGameManager;
class ParticleSystem;

// A piece of pipe that a tap turns a quarter turn clockwise, until water has been in it. Sides are 0 up, 1 right, 2
// down and 3 left.
class KTCStreetPipeGameTile : public KTInteractive {
    COMPONENT(KTCStreetPipeGameTile, KTInteractive)
    enum class TileType { None, Straight, Curve, DoubleCurve, Cross, Start, End };

    TileType tileType{};
    int rotation = 0;  // quarter turns
    float speed = 1;   // of water; units a second
    bool full = false;
    Ref<SpriteRenderer> topSR, botSR;  // the glass, and the empty pipe behind the water
    Ref<GameObject> waterGo;           // a line, of which every stream is a copy

    void Lay(TileType type, const Ref<Sprite>& top, const Ref<Sprite>& bottom);  // unturned and empty
    bool IsOpen(int side) const;
    void StartWater(int side);  // where it comes in
    void StopFlowingWater();

    void OnPointerDown(Object* sender, Vector2 position) override;

  private:
    int Own(int side) const { return (side + 4 - rotation) % 4; }
    Routine YFlow(int from);

    int timesEntered = 0;
    std::vector<Ref<GameObject>> streams;
};

// The board of the pipe game. There is always a way from the valve to the end, through pieces that lie the wrong way.
class KTCStreetPipeGameSpawner : public KTBehaviour {
    COMPONENT(KTCStreetPipeGameSpawner, KTBehaviour)
    using TileType = KTCStreetPipeGameTile::TileType;
    static constexpr int kColumns = 9, kRows = 6;

    std::vector<Ref<Sprite>> tileSprites, backTileSprites;  // two straight, two curved, two curves, a crossing
    Ref<Sprite> startTileSprite, startBackTileSprite, endTileSprite, endBackTileSprite;
    std::vector<Ref<ParticleSystem>> endWaterInsts;  // out of an open end, by its side

    void StartSpawn();
    void StartWater();
    void StopParticles();
    void StopWater();  // in all pipes

    // For its tiles: the water leaves through that side.
    void OnTileFilled(KTCStreetPipeGameTile* tile, int side);

  private:
    std::vector<Vector2Int> Generate();  // the way, without the start
    void NewSetTile(int number);

    TileType tileTypes[kColumns][kRows]{};
    std::vector<Ref<KTCStreetPipeGameTile>> tiles;  // row by row from the top left
};

// The valve on the first tile.
class KTCStreetStartTileHandle : public KTBehaviour {
    COMPONENT(KTCStreetStartTileHandle, KTBehaviour)
    void Rotate() { Tween::RotateBy(this, 2); }
};

// The bathtub on the last one: it fills when the water arrives.
class KTCStreetEndTileHandler : public KTBehaviour {
    COMPONENT(KTCStreetEndTileHandler, KTBehaviour)
    Ref<GameObject> water;
    void ScaleUp() { Tween::ScaleTo(water, {1, 1}); }
    void ScaleDown() {
        Tween::Stop(water);
        water->transform->SetLocalScale({1, 0, 1});
    }
};
