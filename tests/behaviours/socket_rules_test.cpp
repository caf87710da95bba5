/*
 * Drops a red and a blue ball into a basket whose acceptance rule changes from row to row, and
 * checks which of them stay. Each row supplies a piece of JSON that is spliced into the basket's
 * own object, so a rule may be a script on the basket or a child that points back to it with "..".
 * The balls go in one after the other, and the basket is emptied between them.
 */
#include "behaviours/characters/character.h"
#include "visit.h"

namespace {

struct SocketRules : Visit, testing::WithParamInterface<std::tuple<const char*, const char*, bool, bool>> {};

// Two balls are put into a basket. Only the red one has a number.
TEST_P(SocketRules, SayWhatGoesIn) {
    auto [name, rule, takesRed, takesBlue] = GetParam();
    Open(R"({"use": "Place", "name": "Basket", "at": [0, 3], "KTSocket": {"socketTag": "Home\\Plate"}, )" +
         std::string(rule) + R"(},
        {"use": "Thing", "name": "Red ball", "picture": "toys/ball", "at": [-4, 1], "KTEDataHolder": {"ints": 7}},
        {"use": "Thing", "name": "Blue ball", "picture": "toys/ball", "at": [4, 1]})");
    for (auto [ball, isTaken] : {std::pair("Red ball", takesRed), {"Blue ball", takesBlue}}) {
        // The ball is looked up before the move, because a ball that was taken hangs below the
        // basket and has another path.
        auto thing = At<KTDraggableObject>(ball);
        Put(ball, "Basket");
        EXPECT_EQ(thing->HaveASocketParent(), isTaken) << ball;
        // The flag counts as 0 or 1 here, which holds for the second ball only if the first was
        // discarded.
        EXPECT_EQ(At<KTSocket>("Basket")->Count(), isTaken);
        if (isTaken) At<KTSocket>("Basket")->DiscardAll();
    }
}

// The two rows with ignoreList [7] mirror each other: acceptOnlyList lets in only the red ball
// with its 7, and without it just that ball is refused.
INSTANTIATE_TEST_SUITE_P(
    All, SocketRules,
    testing::Values(
        std::tuple("OnlyNames", R"("KTESocketOnlyReceiveDragsWithName": {"allowDraggablesWithName": ["Green", "Red"]})",
                   true, false),
        std::tuple("NoNames", R"("KTESocketOnlyReceiveDragsWithName": {})", false, false),
        std::tuple("OneName", R"("KTCAllowSocketWithName": {"allowDraggableWithName": "ball"})", true, true),
        std::tuple("LettersMatter", R"("KTCAllowSocketWithName": {"allowDraggableWithName": "red"})", false, false),
        std::tuple("ThrownOut", R"("KTCAllowDraggablesWhitName": {"list": ["Blue"]})", false, true),
        std::tuple("OnlyNumbers", R"("KTCIgnoreObject": {"ignoreList": [7], "acceptOnlyList": true})", true, false),
        std::tuple("NotNumbers", R"("KTCIgnoreObject": {"ignoreList": [7]})", false, true),
        std::tuple("NotScripts", R"("children": [{"name": "Guard", "KTCMallSocketIgnore": {
            "socket": "..", "ignoreComponent": ["KTEDataHolder"]}}])",
                   false, true),
        std::tuple("OnlyBalloons", R"("children": [{"name": "Blower", "KTCBlowBalloon": {"socket": ".."}}])", false,
                   false)),
    [](auto& rule) { return std::get<0>(rule.param); });

}  // namespace
