#include "engine/object/state_machine.h"

#include <string>
#include <vector>

namespace {

enum class Room { Street, House, Kitchen, Cellar, Garden };
enum class Step { In, Down, Out, Again };
using Notes = std::vector<std::string>;

struct Walk {
  StateMachine<Room, Step> machine{Room::Street};
  Notes notes;

  Walk() {
    const std::pair<Room, const char*> rooms[] = {
        {Room::Street, "street"}, {Room::House, "house"}, {Room::Kitchen, "kitchen"}, {Room::Cellar, "cellar"}};
    for (auto [room, name] : rooms) {
      machine.Configure(room).OnEntry(Note(std::string("+") + name)).OnExit(Note(std::string("-") + name));
    }
    machine.Configure(Room::Street).Permit(Step::In, Room::Kitchen);
    machine.Configure(Room::House).Permit(Step::Out, Room::Street).Permit(Step::Again, Room::Kitchen);
    machine.Configure(Room::Kitchen).SubstateOf(Room::House).Permit(Step::Down, Room::Cellar);
    machine.Configure(Room::Cellar).SubstateOf(Room::House);
  }
  std::function<void()> Note(std::string text) {
    return [this, text] { notes.push_back(text); };
  }
  Notes Fire(Step step) {
    notes.clear();
    machine.Fire(step);
    return notes;
  }
};

}  // namespace

TEST(StateMachine, LeavesAndEntersTheStatesAlongATransition) {
  Walk walk;
  EXPECT_EQ(walk.Fire(Step::In), (Notes{"-street", "+house", "+kitchen"}));
  EXPECT_TRUE(walk.machine.IsIn(Room::House));
  EXPECT_FALSE(walk.machine.IsIn(Room::Cellar));
  EXPECT_EQ(walk.Fire(Step::Again), (Notes{"-kitchen", "+kitchen"}));
  EXPECT_EQ(walk.Fire(Step::Down), (Notes{"-kitchen", "+cellar"}));
  EXPECT_EQ(walk.Fire(Step::Out), (Notes{"-cellar", "-house", "+street"}));  // as configured for its super-state
}

TEST(StateMachine, UnhandledTriggerChangesNothing) {
  Walk walk;
  EXPECT_EQ(walk.Fire(Step::Down), Notes{});
  Step told = Step::In;
  walk.machine.SetUnhandled([&](Room room, Step step) { told = room == Room::Street ? step : told; });
  walk.Fire(Step::Out);
  EXPECT_EQ(told, Step::Out);
  EXPECT_EQ(walk.machine.Current(), Room::Street);
}

TEST(StateMachine, EntryActionsRunInTheOrderInWhichTheyWereAdded) {
  Walk walk;
  auto& cellar = walk.machine.Configure(Room::Cellar);
  cellar.OnEntryFrom(Step::Down, walk.Note("by the stairs")).OnEntryFrom(Step::In, walk.Note("by the hatch"));
  cellar.OnEntry(walk.Note("light"));
  walk.machine.Configure(Room::Street).Permit(Step::Again, Room::Cellar);
  walk.machine.Configure(Room::House).OnEntryFrom(Step::In, walk.Note("greet"));
  EXPECT_EQ(walk.Fire(Step::In), (Notes{"-street", "+house", "greet", "+kitchen"}));
  EXPECT_EQ(walk.Fire(Step::Down), (Notes{"-kitchen", "+cellar", "by the stairs", "light"}));
}

TEST(StateMachine, TriggerInAnEntryActionIsProcessedAtOnce) {
  Walk walk;
  walk.machine.Configure(Room::Kitchen).OnEntry([&] { walk.machine.Fire(Step::Down); }).OnEntry(walk.Note("cook"));
  EXPECT_EQ(walk.Fire(Step::In), (Notes{"-street", "+house", "+kitchen", "-kitchen", "+cellar", "cook"}));
  EXPECT_EQ(walk.machine.Current(), Room::Cellar);
}
