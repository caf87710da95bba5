#include "behaviours/animation/blink.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/things/looks_by_place.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/first_children.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/while_shown.h"
#include "core/basics/touch_lock.h"
#include "core/game/general_game_manager.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

// Tickets and other paper: the machines that print them, and the one that checks them at the gate.
namespace {

// The ticket machine. Arrows choose between first and second class, and a button prints a ticket into the tray. The
// next ticket can be printed when the tray is empty.
class KTCAirportTicketMachine : public KTBehaviour {
    COMPONENT(KTCAirportTicketMachine, KTBehaviour)
    Ref<KTCMallSoundManager> printSound;
    Ref<KTClickableObject> rightButton, leftButton, printButton;
    RComponent rSpawnerFirstClass, rSpawnerSecondClass;  // their target is the tray; without one, tickets wait on them
    Ref<GameObject> firstClassPic, secondClassPic;

    void Start() override {
        for (auto& arrow : {rightButton, leftButton})
            if (arrow) Listen(arrow->OnPointerDown, &Self::ChangeClass);
        if (printButton) Listen(printButton->OnPointerDown, &Self::ClickedPrint);
        ShowClass();
    }

    void WhenLoaded() override { WatchTicket(); }

  private:
    static constexpr float kPrinting = 0.5f;                  // seconds
    static constexpr Vector2 kTicketScaleInTray{0.8f, 0.8f};  // until a finger touches the ticket

    // The ticket that nobody has taken yet, or null.
    Ref<KTDraggableObject> WaitingTicket() const {
        for (auto* holder : {&rSpawnerFirstClass, &rSpawnerSecondClass}) {
            auto tickets = holder->GetTarget<KTClickSpawner>();
            if (!tickets) continue;
            auto tray = GetFrom<KTSocket>(tickets->spawnTarget);
            if (tray && tray->Count()) return tray->FirstChild();
            auto ticket = tickets->SpawnedDraggable();
            if (ticket && ticket->transform->Parent() == tickets->spawnTarget) return ticket;
        }
        return nullptr;
    }

    void ChangeClass() {
        firstClass = !firstClass;
        ShowClass();
    }

    void ShowClass() { ShowOnly({firstClassPic, secondClassPic}, firstClass ? 0 : 1); }

    void ClickedPrint() {
        auto printer = (firstClass ? rSpawnerFirstClass : rSpawnerSecondClass).GetTarget<KTClickableObject>();
        if (!printer || WaitingTicket()) return;
        printer->SimulatePointerDown({1, 1});
        auto ticket = WaitingTicket();
        if (!ticket) return;
        PlayOrStop(printSound, true);
        auto looks = ticket->Get<KTESpriteManager>();
        if (looks && looks->inSocket) ShowPicture(ticket, looks->inSocket);  // the printed side, until it is taken
        ticket->Sprites()->SetWorldRotation(0);
        ticket->Sprites()->SetScale(kTicketScaleInTray);
        Tween::ScaleFrom(ticket->Sprites(), OnlyY(0), kPrinting).Ease(Ease::Linear);
        WatchTicket();
    }

    void WatchTicket() {
        if (auto ticket = WaitingTicket()) Listen(ticket->OnPointerDown, &Self::RemovedDraggable);
    }

    void RemovedDraggable(Object* ticket) {
        auto pictures = As<KTDraggableObject>(ticket)->Sprites();
        Tween::Stop(pictures);
        pictures->SetScale({1, 1});
    }

    bool firstClass = true;
};
DESCRIBE(KTCAirportTicketMachine, printSound, rightButton, leftButton, printButton, rSpawnerFirstClass,
         rSpawnerSecondClass, firstClassPic, secondClassPic)
    .NotSaved();

// A printer. It prints on a blank sheet in its tray. As long as the lamp blinks, the sheet can be taken out again.
class KTCAirportPrinter : public KTResponse {
    COMPONENT(KTCAirportPrinter, KTResponse)
    Ref<SpriteRenderer> led;
    Ref<Sprite> ledOn, ledOff;
    Ref<SpriteRenderer> printerSpr;
    List<Ref<Sprite>> printAnimSprites;
    Ref<Sprite> emptySprite, printedPaper;
    Ref<AudioClip> printingSound;

    bool Refuses(KTDraggableObject* sheet) override { return !IsBlank(sheet); }
    void OnReceivedObject(KTDraggableObject* sheet) override {
        if (IsBlank(sheet))
            StartRoutine(PrintingProcess(sheet));
        else if (!KTSocket::isQuiet)  // a script put it in
            Socket()->Discard(sheet);
    }

    void OnRemovedObject(KTDraggableObject*) override {
        StopAllRoutines();
        lock.Open();
        ShowSprite(printerSpr, emptySprite);
    }

  private:
    bool IsBlank(KTDraggableObject* sheet) const {
        return NameContains(sheet, "Blank_Paper") && sheet->Sprites()->MainSprite()->GetSprite() != printedPaper;
    }

    Routine PrintingProcess(Ref<KTDraggableObject> sheet) {
        if (!printAnimSprites.empty()) ShowSprite(printerSpr, printAnimSprites.front());
        for (int blink = 0; blink < 3; ++blink) {
            ShowSprite(led, ledOff);
            co_await Seconds(0.2f);
            ShowSprite(led, ledOn);
            co_await Seconds(0.3f);
        }
        lock.Close(sheet);
        PlaySoundHere(printingSound);
        for (auto& picture : printAnimSprites) {
            ShowSprite(printerSpr, picture);
            co_await Seconds(0.4f);
        }
        lock.Open();
        ShowSprite(sheet->Sprites()->MainSprite(), printedPaper);
    }

    TouchLock lock;
};
DESCRIBE(KTCAirportPrinter, led, ledOn, ledOff, printerSpr, printAnimSprites, emptySprite, printedPaper, printingSound);

// A pack of blank paper, which gets thinner. Sheets that were thrown away come back into the pack, and are blank again.
class KTCAirportPaperPack : public KTBehaviour {
    COMPONENT(KTCAirportPaperPack, KTBehaviour)
    Ref<KTClickSpawner> spawner;
    RGameObject unopenedState, fullState, halfState, emptyState;  // pictures of the pack
    Ref<Sprite> blankPaper;

    void WhenLoaded() override {
        if (!spawner) return;
        Listen(spawner->OnDraggableSpawned, &Self::ChangeSprite);
        Listen(spawner->OnDraggableAdded, &Self::ReceivedPaper);
    }

  private:
    static constexpr int kHalfPack = 5;  // sheets

    void ReceivedPaper(KTBehaviour* sheet) {
        auto thing = sheet->Get<KTDraggableObject>();
        if (thing && blankPaper) thing->Sprites()->MainSprite()->SetSprite(blankPaper);
        ChangeSprite();
    }

    void ChangeSprite() {
        enum { Unopened, Full, Half, Empty } state = Empty;
        int sheets = spawner->AvailItemsCount();
        if (sheets > 0) state = sheets > kHalfPack ? Full : Half;
        ShowOnly({unopenedState.target, fullState.target, halfState.target, emptyState.target}, state);
    }
};
DESCRIBE(KTCAirportPaperPack, spawner, unopenedState, fullState, halfState, emptyState, blankPaper);

// The ticket scanner at the gate. It turns a ticket, pulls it in, moves a laser over it, and shows the country of the
// journey. Arrows blink towards it.
class KTCAirportWaitingRoomTicketScanner : public RoomFollower<KTResponse> {
    COMPONENT(KTCAirportWaitingRoomTicketScanner, RoomFollower<KTResponse>)
    RComponent RscanLaser;
    float botCoordinate = 0,
          topCoordinate = 0;         // the laser's way; all heights here are in the parent's space
    RComponent RticketResultScreen;  // its first five children, and those of the monitor, are the countries
    float screenTopCoord = 0, screenBotCoord = 0;
    List<RGameObject> arrows;
    RComponent goldenTicket, Rmonitor;
    Ref<AudioClip> scanSound, printSound;
    RoomInformations room;  // while it's shown, the arrows blink; see RoomFollower

    void Start() override { home = LocalPosition().y; }
    void WhenLoaded() override {
        Super::WhenLoaded();
        auto countries = Countries(RticketResultScreen);
        for (int country = 0; country < int(countries.size()); ++country)
            if (countries[country]->ActiveSelf()) lastCountry = country;
        if (!scanning) SetResultShown(Socket()->Count() > 0, 0);
    }

    void BeforeSave() override {
        SettleSlot();
        auto ticket = Socket()->FirstChild();
        if (!scanning || !ticket) return;
        scanning.Stop();
        Straighten(ticket, kTicketScaleInScanner);
        if (!isResultShown) ShowResult();
        laserLock.Open();
    }

    void OnBeforeReceivedObject(KTDraggableObject*) override { Socket()->recieveVolume = 0; }  // it's heard later
    void OnBroughtObject(KTDraggableObject* ticket) override { scanning = StartRoutine(Scan(ticket)); }

    void OnRemovedObject(KTDraggableObject* ticket) override {
        scanning.Stop();
        laserLock.Open();
        Straighten(ticket, {1, 1});
        SettleSlot();
        SetResultShown(false, 0.5f);
    }

  private:
    static constexpr Vector2 kTicketScaleInScanner{0.83f, 0.83f};
    static constexpr float kPull = 0.4f;  // seconds

    Rooms NamedRooms() const override { return {room}; }
    void Follow(bool isShown) override {
        float delay = 0;
        for (auto& arrow : arrows) SetBlinking(arrow.Target(), isShown, 0.3f, delay += 0.3f);
        SetBlinking(goldenTicket.GetTarget<Transform>(), isShown);
    }

    static List<Ref<GameObject>> Countries(const RComponent& screen) {
        auto pictures = screen.GetTarget<Transform>();
        return pictures ? FirstChildren(pictures.get(), 5) : List<Ref<GameObject>>();
    }

    Routine Scan(Ref<KTDraggableObject> ticket) {
        SetResultShown(false, 0);
        auto pictures = ticket->Sprites();
        float height = ticket->Physics()->DraggableCollider()->GetBounds().Size().y;
        picturesBeforeTurn = pictures->LocalPosition();
        Tween::RotateTo(pictures, -90.f, kPull).Local().Ease(Ease::Linear);
        Tween::MoveBy(pictures, Vector2(-0.6f, 0.5f) * height, kPull).Local().Ease(Ease::Linear);  // about its middle
        Tween::ScaleTo(pictures, {0.76f, 1.2f}, kPull).Ease(Ease::Linear);
        co_await MoveSlot(-0.2f, kPull).Ease(Ease::Linear);
        Straighten(ticket, pictures->Scale());
        Socket()->recieveVolume = 1;
        Socket()->PlayReceiveSound(ticket, ticket->CurrentSocketTag());  // it is in
        Tween::ScaleTo(pictures, kTicketScaleInScanner, 0.1f).Ease(Ease::Linear);
        co_await MoveSlot(0, kPull).Ease(Ease::Linear);
        laserLock.Close(ticket);
        co_await MoveSlot(0.21f).Ease(Ease::InSine);  // under the laser
        auto laser = RscanLaser.GetTarget<Transform>();
        for (int leg = 0; laser && leg < 4; ++leg) {
            Tween::MoveTo(laser, OnlyY(leg % 2 ? botCoordinate : topCoordinate)).Local();
            co_await Seconds(0.25f);
            PlaySound(scanSound);
            co_await Seconds(0.25f);
        }
        ShowResult();
        co_await MoveSlot(0);
        laserLock.Open();
    }

    void ShowResult() {
        lastCountry = Random::Index(int(Countries(RticketResultScreen).size()));
        PlaySound(printSound);
        SetResultShown(true, 0.3f);
    }

    void Straighten(KTDraggableObject* ticket, Vector2 scale) {  // it may be on its way into the slot
        Tween::Stop(ticket->Sprites());
        if (picturesBeforeTurn) ticket->Sprites()->SetLocalPosition(*picturesBeforeTurn);
        picturesBeforeTurn.reset();
        ticket->Sprites()->SetLocalRotation(0);
        ticket->Sprites()->SetScale(scale);
    }

    Tween MoveSlot(float height, float seconds = 1) {
        return Tween::MoveTo(this, OnlyY(home + height), seconds).Local();
    }

    void SetResultShown(bool on, float seconds) {
        isResultShown = on;
        auto screen = RticketResultScreen.GetTarget<Transform>();
        auto monitor = Rmonitor.GetTarget<Transform>();
        ShowOnly(Countries(RticketResultScreen), lastCountry);
        ShowOnly(Countries(Rmonitor), lastCountry);
        SetShown(monitor, on);
        if (!screen) return;
        Tween::MoveTo(screen, OnlyY(on ? screenTopCoord : screenBotCoord), seconds).Local().Ease(Ease::Linear);
        Tween::ScaleTo(screen, OnlyY(on), seconds).Ease(Ease::Linear);
    }

    void SettleSlot() {
        Tween::Stop(this);
        SetLocalPositionY(home);
    }

    int lastCountry = 0;
    float home = 0;  // height of the slot
    bool isResultShown = false;
    std::optional<Vector2> picturesBeforeTurn;  // their place; null unless a ticket turns
    RoutineHandle scanning;
    TouchLock laserLock;  // closed while the ticket is under the laser
};
DESCRIBE_WITH_UNUSED(KTCAirportWaitingRoomTicketScanner, RscanLaser, botCoordinate, topCoordinate, RticketResultScreen,
                     screenTopCoord, screenBotCoord, arrows, goldenTicket, Rmonitor, scanSound, printSound, room,
                     UNUSED_FIELD(bool, animating));

}  // namespace
