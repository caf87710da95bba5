// A town of equal blocks, seen from above. A car drives to the place that a finger touches. ./play "Road grid" opens
// it.
#include <cmath>
#include <optional>

#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/draw/camera.h"
#include "engine/draw/mesh.h"
#include "engine/draw/written.h"
#include "engine/ui/canvas.h"
#include "engine/ui/selectable.h"
#include "engine/ui/slider.h"
#include "map/prototype/map_grid.h"
#include "map/prototype/path_line.h"

namespace {

// Lays out the blocks, with the roads as one mesh, and the grid on which cars find their way.
class GenerateMap : public Component {
    COMPONENT(GenerateMap, Component)
    int columns = 3, rows = 3;
    float islandWidth = 100, islandHeight = 100;  // of a block
    float roadWidth = 10;
    float intersectionRadius = 3;
    Ref<Material> mat;   // of the roads; null: that of the renderer
    Ref<Texture2D> tex;  // of mat

    float mapWidth = 0, mapHeight = 0;
    RoadLines lines;

    Vector2 BlockSpacing() const { return {islandWidth + roadWidth, islandHeight + roadWidth}; }
    Vector2 BlockMiddle(int column, int row) const {
        return Vector2((float(column) + 0.5f) * BlockSpacing().x, (float(row) + 0.5f) * BlockSpacing().y) +
               Vector2(roadWidth - mapWidth, roadWidth - mapHeight) / 2;
    }

    // The road in front of the block at this place; none when there is no block.
    std::optional<Vector2> RoadBefore(Vector2 position) const {
        for (int column = 0; column < columns; ++column) {
            for (int row = 0; row < rows; ++row) {
                Vector2 middle = BlockMiddle(column, row);
                Vector2 away = position - middle;
                if (std::abs(away.x) < islandWidth / 2 && std::abs(away.y) < islandHeight / 2)
                    return middle - Vector2(0, BlockSpacing().y / 2);
            }
        }
        return {};
    }

    // Merges the meshes of an object and of all below it into one mesh, with a part for each material. Then the objects
    // below are gone, except for houses and the floor, which only isn't drawn any more.
    void Combine(Ref<GameObject> target) {
        MergeMeshes(target);
        for (Ref<Transform> part : target->AllWithin<Transform>(Inactive::Include)) {
            if (!part || part == target->transform || part->gameObject->tag == "house") continue;
            if (part->gameObject->Layer() != Layers::Number("L_FLOOR"))
                DestroyNow(part->gameObject);
            else if (auto renderer = part->Get<MeshRenderer>())
                Destroy(renderer);
        }
    }

    void Combine2() { MergeMeshes(gameObject); }  // those of the map itself; all objects stay

    void Awake() override {
        mapWidth = roadWidth + BlockSpacing().x * float(columns);
        mapHeight = roadWidth + BlockSpacing().y * float(rows);
        int wide = int(roadWidth) + int(islandWidth), high = int(roadWidth) + int(islandHeight);
        Get<vMapGrid>()->CreateGrid(columns * wide + 3, rows * high + 3, {-mapWidth / 2, -mapHeight / 2 - 0.5f},
                                    wide - 1, high - 1);
        List<float> across, along;
        for (int i = 0; i <= columns; ++i) across.push_back((roadWidth - mapWidth) / 2 + BlockSpacing().x * float(i));
        for (int i = 0; i <= rows; ++i) along.push_back((roadWidth - mapHeight) / 2 + BlockSpacing().y * float(i));
        lines.ProcessLines(across, along, intersectionRadius);
        GenerateRoadMesh(across, along);
        if (mat && tex) mat->SetTexture(tex);
        if (mat) Get<MeshRenderer>()->SetSharedMaterial(mat);
    }

  private:
    static void MergeMeshes(const Ref<GameObject>& target) {
        auto merged = Make<Mesh>();
        merged->parts.clear();
        std::vector<Ref<Material>> materials;  // one for each part
        for (auto* filter : target->AllWithin<MeshFilter>()) {
            auto mesh = filter->GetMesh();
            auto renderer = filter->Get<MeshRenderer>();
            if (!mesh || !renderer || mesh->parts.size() > renderer->moreMaterials.size() + 1) {
                LogError(filter->Describe() + " needs a MeshRenderer with a material for each part", filter);
                continue;
            }
            int firstVertex = int(merged->vertices.size());
            for (auto& vertex : mesh->vertices) {
                auto place = filter->transform->TransformPoint(vertex);
                merged->vertices.push_back(target->transform->InverseTransformPoint(place));
            }
            merged->uv.insert(merged->uv.end(), mesh->uv.begin(), mesh->uv.end());
            merged->uv.resize(merged->vertices.size());
            merged->colors.insert(merged->colors.end(), mesh->colors.begin(), mesh->colors.end());
            merged->colors.resize(merged->vertices.size(), kWhite);
            for (size_t i = 0; i < mesh->parts.size(); ++i) {
                auto material = i ? renderer->moreMaterials[i - 1] : renderer->SharedMaterial();
                size_t part = std::ranges::find(materials, material) - materials.begin();
                if (part == materials.size()) {
                    materials.push_back(material);
                    merged->parts.emplace_back();
                }
                for (int vertex : mesh->parts[i]) merged->parts[part].push_back(firstVertex + vertex);
            }
        }
        if (materials.empty()) return;
        if (!target->Get<MeshRenderer>()) target->Add<MeshRenderer>();
        if (!target->Get<MeshFilter>()) target->Add<MeshFilter>();
        target->Get<MeshRenderer>()->SetSharedMaterial(materials[0]);
        target->Get<MeshRenderer>()->moreMaterials.assign(materials.begin() + 1, materials.end());
        target->Get<MeshFilter>()->SetMesh(merged);
    }

    // The quarters of the roads' picture, from its lower left corner.
    static constexpr Vector2 kRoad{0, 0}, kCorner{0.5f, 0.5f}, kCrosswalk{0.5f, 0}, kIntersection{0, 0.5f};

    // Adds equal pieces of road side by side, and turns them together around their middle. turns: number of quarter
    // turns.
    void AddRoad(Vector2 middle, int turns, int segments, float length, Vector2 picture) {
        auto turned = [&](Vector2 offset) {
            for (int i = 0; i < turns; ++i) offset = {offset.y, -offset.x};
            return middle + offset;
        };
        float piece = length / float(segments), half = roadWidth / 2;
        for (int i = 0; i < segments; ++i) {
            float left = piece * float(i) - length / 2;
            int firstCorner = int(mesh->vertices.size());
            for (Vector2 corner : {Vector2(0, 0), Vector2(1, 0), Vector2(0, 1), Vector2(1, 1)}) {
                mesh->vertices.push_back(turned({left + corner.x * piece, (corner.y * 2 - 1) * half}));
                mesh->uv.push_back(picture + Vector2(0.01f, 0.01f) + corner * 0.48f);  // clear of its neighbours
            }
            for (int corner : {0, 2, 1, 1, 2, 3}) mesh->Triangles().push_back(firstCorner + corner);
        }
    }

    void GenerateRoadMesh(const List<float>& across, const List<float>& along) {
        mesh = Make<Mesh>();
        for (int x = 0; x <= columns; ++x) {
            for (int y = 0; y <= rows; ++y) {
                Vector2 crossing{across[x], along[y]};
                bool isLeft = x == 0, isRight = x == columns, isLow = y == 0, isHigh = y == rows;
                bool isAtSide = isLeft || isRight, isAtEnd = isLow || isHigh;
                int turns = isHigh ? 2 : 3;
                if (isLeft) turns = isHigh ? 1 : 0;
                if (isAtSide && isAtEnd)
                    AddRoad(crossing, turns, 1, roadWidth, kCorner);
                else  // the roads around the town go straight on
                    AddRoad(crossing, isAtSide, 1, roadWidth, isAtSide || isAtEnd ? kRoad : kIntersection);
                if (!isRight) {  // with a crosswalk before the middle of each block
                    float side = (islandWidth - roadWidth) / 2, away = (side + roadWidth) / 2;
                    Vector2 middle = crossing + Vector2(BlockSpacing().x / 2, 0);
                    AddRoad(middle - Vector2(away, 0), 0, 2, side, kRoad);
                    AddRoad(middle, 0, 1, roadWidth, isHigh ? kRoad : kCrosswalk);
                    AddRoad(middle + Vector2(away, 0), 0, 2, side, kRoad);
                }
                if (!isHigh) AddRoad(crossing + Vector2(0, BlockSpacing().y / 2), 1, 3, islandHeight, kRoad);
            }
        }
        Get<MeshFilter>()->SetMesh(mesh);
    }

    Ref<Mesh> mesh;
};
DESCRIBE(GenerateMap, columns, rows, islandWidth, islandHeight, roadWidth, intersectionRadius, mat, tex)
    .Order(-1)
    .NotSaved()
    .Needs<vMapGrid, vMapPathfinding, MeshFilter, MeshRenderer>()
    .Ignores({"houseMat", "houseSprites", "houseHeight", "renderHouses", "islandMat", "sideWalkMat", "sidewalkWidth",
              "roadMaterial", "roadLineMat", "roadTexLine", "roadTexCorner", "roadTexIntersect", "roadTexCross",
              "mapHeight", "mapWidth", "intersectionPoints"});
METHODS(GenerateMap, Combine, Combine2);

// Everything lies flat before the camera, so nothing needs to turn to it.
WITHOUT_EFFECT(LookAtCamera);

// Puts the objects below it onto the blocks, one after the other.
class MapBuildings : public Component {
    COMPONENT(MapBuildings, Component)
    void Start() override {
        auto map = GameObject::FindAny<GenerateMap>();
        for (int i = 0; i < transform->ChildCount() && i < map->columns * map->rows; ++i)
            transform->Child(i)->SetPosition(map->BlockMiddle(i % map->columns, i / map->columns));
    }
};
DESCRIBE(MapBuildings).NotSaved();

// A building of several pictures, each drawn in front of the one before it.
class MapBuilding : public Component {
    COMPONENT(MapBuilding, Component)
    int sortingOrder = 0;  // of the first picture

    void Start() override {
        for (auto* picture : gameObject->AllWithin<SpriteRenderer>()) picture->SetSortingOrder(sortingOrder++);
    }
};
DESCRIBE(MapBuilding, sortingOrder).NotSaved().NotInContent("the buildings here have one picture");

// Shows the value of a slider in a text.
void ShowValue(const Ref<IText>& text, float value) {
    char words[32];
    std::snprintf(words, sizeof words, "%.2f", value);
    if (text) text->SetText(words);
}

// The car of the road map. It drives along the path that was found for it. A finger can pull it along, and fling it.
class MapCar : public Component {
    COMPONENT(MapCar, Component)
    Ref<GameObject> frontRenderer, backRenderer, forwardRenderer, backwardRenderer;  // down, up, right, left
    Ref<GenerateMap> map;
    Ref<Transform> target;        // marks the place to which the car drives
    float carSpeed = 20;          // units a second
    float targetMinDistance = 2;  // from the finger that the car follows
    List<Ref<GameObject>> wheels;

    // How fingers drive it. The widgets change that: each calls the method that reads it.
    bool navigateByClick = false;    // the car drives to a tap; else it follows the finger
    bool getCamFocus = false;        // the view follows a held car instead of the finger
    bool navigateCamReturn = false;  // after a look elsewhere, the view returns to a driving car
    Ref<Toggle> navigateWithClick, followTheCar, navigateReturnCam;
    Ref<Slider> carStartDistance;
    Ref<IText> carStartText;

    void NavigateByClick() {
        navigateByClick = navigateWithClick->IsOn();
        if (followTheCar) followTheCar->transform->Parent()->gameObject->SetActive(!navigateByClick);
        if (navigateReturnCam) navigateReturnCam->transform->Parent()->gameObject->SetActive(navigateByClick);
    }

    void FollowTheCar() { getCamFocus = followTheCar->IsOn(); }
    void NavigateReturn() { navigateCamReturn = navigateReturnCam->IsOn(); }
    void CarStartDistance() {
        targetMinDistance = carStartDistance->Value();
        ShowValue(carStartText, targetMinDistance);
    }

    void Start() override {
        pathfinding = map->Get<vMapPathfinding>();
        pathfinding->seeker = transform;
        pathfinding->target = target;
        Vector2 start = transform->Position();
        std::optional<Vector2> nearestRoad;
        for (auto& line : map->lines.processedLines) {
            Vector2 road = line->NearestTo(start);
            if (!nearestRoad || Distance(road, start) < Distance(*nearestRoad, start)) nearestRoad = road;
        }
        transform->SetPosition(nearestRoad.value_or(start));
        FaceDirection({1, 0});
    }

    void DriveTo(Vector2 position) {
        speed = {};
        target->SetPosition(position);
        if (pathfinding->FindPath()) return;
        target->SetPosition(position - Vector2(0, 1));  // tries a place beside the block
        pathfinding->FindPath();
    }

    void Follow(Vector2 finger) {
        if (Distance(finger, transform->Position()) > targetMinDistance) DriveTo(finger);
    }

    void Stop() { map->Get<vMapGrid>()->path.clear(); }
    void Fling(Vector2 pull) {  // along the road on which the car stands
        if (IsDriving()) return;
        float force = std::min(6 * pull.Length(), 4.f);
        (isAcross ? pull.y : pull.x) = 0;
        if (pull.Length() > 0) speed = pull * (force / pull.Length());
    }

    bool IsDriving() const { return nextNode < map->Get<vMapGrid>()->path.size(); }

    void Update() override {
        auto& grid = *map->Get<vMapGrid>();
        if (grid.newPath) nextNode = 0;
        grid.newPath = false;
        Vector2 position = transform->Position();
        if (IsDriving()) {
            Vector2 nodePlace = grid.path[nextNode]->worldPosition;
            Vector2 newPlace = MoveTowards(position, nodePlace, carSpeed * Time::Delta());
            if (newPlace != position) FaceDirection(newPlace - position);
            TurnWheels(newPlace.x - position.x);
            transform->SetPosition(newPlace);
            if (Distance(newPlace, nodePlace) < 0.3f) ++nextNode;
            if (!IsDriving()) target->SetPosition(Vector2(10000, 0));  // hides the mark
        } else if (speed.Length() > 0.01f) {
            transform->SetPosition(position + speed * Time::Delta());
            speed = speed * std::max(0.f, 1 - 10 * Time::Delta());
        }
    }

  private:
    void FaceDirection(Vector2 direction) {
        isAcross = std::abs(direction.x) >= std::abs(direction.y);
        frontRenderer->SetActive(!isAcross && direction.y < 0);
        backRenderer->SetActive(!isAcross && direction.y >= 0);
        forwardRenderer->SetActive(isAcross && direction.x >= 0);
        backwardRenderer->SetActive(isAcross && direction.x < 0);
    }

    void TurnWheels(float way) {
        constexpr float kTurn = 120;  // degrees for each unit
        for (auto& wheel : wheels)
            if (wheel) wheel->transform->SetLocalEuler({0, 0, wheel->transform->LocalEuler().z - way * kTurn});
    }

    Ref<vMapPathfinding> pathfinding;
    size_t nextNode = 0;  // of the path
    Vector2 speed;        // after a fling, in units a second
    bool isAcross = true;
};
DESCRIBE(MapCar, frontRenderer, backRenderer, forwardRenderer, backwardRenderer, map, target, carSpeed,
         targetMinDistance, wheels, navigateByClick, getCamFocus, navigateCamReturn, navigateWithClick, followTheCar,
         navigateReturnCam, carStartDistance, carStartText)
    .NotSaved()
    .Ignores({"lerpSpeed", "carDirection", "cameraDelta", "deltaLerped", "follow", "lastPos", "offset", "followPath",
              "blockFollow", "lastCarPosition", "targetCarDistance", "mousePosOnMap", "targetIndex", "following"});
METHODS(MapCar, NavigateByClick, FollowTheCar, NavigateReturn, CarStartDistance);

// Handles the finger on the road map: it holds the car, sends it somewhere, or moves the view. Otherwise the view
// follows the car.
class MapNavigator : public Component {
    COMPONENT(MapNavigator, Component)
    Ref<MapCar> car;
    // How far the view may go: at rest, and while a finger moves it.
    Vector2 minX{-20, -24}, maxX{20, 24}, minZ{-8, -11}, maxZ{8, 11};
    float camDragSpeed = 0.1f, camReturnSpeed = 0.9f;
    float camDragEdgePercent = 0.5f;  // share of the screen around its middle where a held car doesn't move the view
    Ref<Slider> panStartDistance;     // for camDragEdgePercent
    Ref<IText> panStartText;

    void PanStartDistance() {
        camDragEdgePercent = panStartDistance->Value();
        ShowValue(panStartText, camDragEdgePercent);
    }

    void Start() override {
        camera = Camera::Main();
        goal = camera->transform->Position();
    }

    void Update() override {
        bool isTouched = mode == Mode::Slides || mode == Mode::PullsCar;
        if (!isTouched) goal = {StepBack(goal.x, minX.x, maxX.x), StepBack(goal.y, minZ.x, maxZ.x)};
        Vector3 view = camera->transform->Position();
        Vector2 nearer = Lerp(Vector2(view), goal, camDragSpeed);
        camera->transform->SetPosition({nearer.x, nearer.y, view.z});
        if (Input::Touches().empty()) return;
        auto& touch = Input::Touches()[0];
        Vector2 ground = camera->ScreenToWorld(touch.position);
        bool isLifted = touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
        if (touch.phase == TouchPhase::Began && !Canvas::FrontGraphicAt(touch.position))
            HandlePressed(touch.position, ground);
        else if (isTouched && isLifted)
            HandleLifted(touch.position, ground);
        else if (mode == Mode::PullsCar)
            PullCar(touch.position, ground);
        else if (mode == Mode::Slides)
            LookAt(goal - (ground - last));
    }

    void LateUpdate() override {
        if (mode == Mode::FollowsCar) LookAt(car->transform->Position());
    }

  private:
    // The finger is at a place on the screen, and at a place on the ground below it.
    void HandlePressed(Vector2 finger, Vector2 ground) {
        constexpr float kNear = 2;
        pressed = finger;
        last = ground;
        grip = ground - Vector2(car->transform->Position());
        bool isOnCar = Distance(ground, car->transform->Position()) < kNear;
        mode = isOnCar && !car->navigateByClick ? Mode::PullsCar : Mode::Slides;
    }

    void HandleLifted(Vector2 finger, Vector2 ground) {
        constexpr float kTap = 100;  // pixels; a longer way is no tap
        bool wasPulled = std::exchange(mode, Mode::Rests) == Mode::PullsCar;
        if (wasPulled && car->getCamFocus) car->Stop();  // else the car drives on to the finger's last place
        if (wasPulled) car->Fling(ground - grip - Vector2(car->transform->Position()));
        if (!car->navigateByClick) return;
        bool isTap = Distance(pressed, finger) <= kTap;
        if (isTap) car->DriveTo(car->map->RoadBefore(ground).value_or(ground));
        if (isTap || (car->navigateCamReturn && car->IsDriving())) mode = Mode::FollowsCar;
    }

    void PullCar(Vector2 finger, Vector2 ground) {
        car->Follow(ground);
        Vector2 half = Vector2(float(Device::ScreenSize().x), float(Device::ScreenSize().y)) / 2;
        Vector2 away = finger - half;
        if (std::abs(away.x) > half.x * camDragEdgePercent || std::abs(away.y) > half.y * camDragEdgePercent)
            LookAt(car->getCamFocus ? Vector2(car->transform->Position()) : ground);
    }

    void LookAt(Vector2 position) { goal = {Clamp(position.x, minX.y, maxX.y), Clamp(position.y, minZ.y, maxZ.y)}; }

    float StepBack(float position, float min, float max) const {  // towards the area in which the view rests
        float inside = Clamp(position, min, max);
        return inside + (position - inside) * camReturnSpeed;
    }

    enum class Mode { Rests, Slides, PullsCar, FollowsCar };  // the second and the third with a finger on the map
    Mode mode = Mode::Rests;
    Vector2 goal, pressed, last;
    Vector2 grip;  // where the finger holds the car, seen from its middle
    Ref<Camera> camera;
};
DESCRIBE(MapNavigator, car, minX, maxX, minZ, maxZ, camDragSpeed, camReturnSpeed, camDragEdgePercent, panStartDistance,
         panStartText)
    .NotSaved()
    .Ignores({"speed", "camFollowSpeed", "startPos", "rayHit", "camNewPos", "mouseDownPosition", "mouseDown",
              "lastTargetBuilding", "lastClickPoint"});
METHODS(MapNavigator, PanStartDistance);

}  // namespace
