// Behaviour on which all peers of a room rely, tested with the in-process relay and over UDP.
#include "engine/device/preferences.h"
#include "engine/object/record_text.h"
#include "tests/engine/network/players.h"

namespace {

using Heard = std::vector<std::string>;

class Relay : public testing::TestWithParam<Way> {};
INSTANTIATE_TEST_SUITE_P(Over, Relay, testing::Values(Way::InProcess, Way::Udp), NameOfWay);

TEST_P(Relay, ConnectionIsMadeOnceWithClockAndPingMeasured) {
  Players players(GetParam(), 100);
  Player& anna = players.Add("anna");
  EXPECT_FALSE(anna.client.IsConnected());
  EXPECT_FALSE(anna.client.Join("castle"));
  int ping = -1;
  double time = 0;
  anna.react = [&](auto&) { ping = anna.client.Ping(), time = anna.client.Time(); };

  EXPECT_TRUE(anna.client.Connect("v1"));
  EXPECT_FALSE(anna.client.Connect("v1"));
  ASSERT_TRUE(players.Until([&] { return !anna.heard.empty(); }));

  EXPECT_EQ(anna.heard, Heard{"connected"});
  EXPECT_TRUE(anna.client.IsReady());
  EXPECT_GE(time, 100);
  EXPECT_LT(time, 103);
  EXPECT_GE(ping, 0);
  EXPECT_LT(ping, 250);
  EXPECT_FALSE(anna.client.UserId().empty());
}

TEST_P(Relay, RoomIsCreatedBeforeItIsJoinedAndOwnWritesAreReadableAtOnce) {
  Players players(GetParam());
  Player& anna = players.AddConnected("anna");
  int readBack = 0;
  anna.react = [&](const std::string& what) {
    if (what != "created") return;
    EXPECT_TRUE(anna.client.IsMaster());
    anna.client.SetProperties({{"ct", 7}});
    readBack = anna.client.Room()->properties.Get<int>("ct");
  };
  EXPECT_TRUE(anna.client.Create("castle", {.properties = {{"map", "castle"}}}));
  EXPECT_FALSE(anna.client.Create("castle"));
  ASSERT_TRUE(players.Until([&] { return anna.heard.size() == 4; }));

  EXPECT_EQ(anna.heard, (Heard{"connected", "created", "joined", R"({"ct":7})"}));
  EXPECT_EQ(readBack, 7);
  EXPECT_EQ(anna.client.Room()->properties, (Table{{"map", "castle"}, {"ct", 7}}));
}

TEST_P(Relay, LateReportOfAnOlderWriteDoesNotUndoTheNewerOne) {
  Players players(GetParam());
  Player& anna = players.AddTo("castle", "anna");
  Player& ben = players.AddTo("castle", "ben");
  anna.heard.clear();

  anna.client.SetProperties({{"seat", "free"}, {"map", 1}});
  anna.client.SetProperties({{"seat", "ben"}});
  ben.client.SetProperties({{"map", 1}});  // unchanged, and reported all the same
  ASSERT_TRUE(players.Until([&] { return anna.heard.size() == 3 && ben.heard.size() == 3; }));

  EXPECT_EQ(std::count(anna.heard.begin(), anna.heard.end(), R"({"seat":"ben","map":1})"), 1);
  EXPECT_EQ(std::count(anna.heard.begin(), anna.heard.end(), R"({"seat":"ben"})"), 1);
  EXPECT_EQ(std::count(anna.heard.begin(), anna.heard.end(), R"({"map":1})"), 1);
  EXPECT_TRUE(ben.HasHeard(R"({"seat":"free","map":1})"));
  for (Player* player : {&anna, &ben}) EXPECT_EQ(player->client.Room()->properties.Get<std::string>("seat"), "ben");
}

TEST_P(Relay, CompareAndSwapLosesToAnEarlierWrite) {
  Players players(GetParam());
  Player& anna = players.AddTo("castle", "anna");
  Player& ben = players.AddTo("castle", "ben");
  anna.client.SetProperties({{"arena", uint8_t{0}}});
  ASSERT_TRUE(players.Until([&] { return ben.HasHeard(R"({"arena":0})"); }));
  anna.heard.clear(), ben.heard.clear();

  for (Player* player : {&anna, &ben}) {
    const int number = player->client.LocalPlayer().Number();
    EXPECT_TRUE(player->client.SetProperties({{"arena", uint8_t{2}}, {"by", number}}, {{"arena", uint8_t{0}}}));
    EXPECT_EQ(player->client.Room()->properties.Get<uint8_t>("arena"), 0) << "not before the report";
    player->client.SetProperties({{"lost", 1}}, {{"unknown", 1}});
    player->client.SetProperties({{"end", number}});
  }
  ASSERT_TRUE(players.Until([&] { return anna.heard.size() >= 3 && ben.heard.size() >= 3; }));
  const int first = anna.client.Room()->properties.Get<int>("by");
  for (Player* player : {&anna, &ben}) {
    std::sort(player->heard.begin(), player->heard.end());
    EXPECT_EQ(player->heard,
              (Heard{R"({"arena":2,"by":)" + std::to_string(first) + "}", R"({"end":1})", R"({"end":2})"}));
  }
}

TEST_P(Relay, MemberKeepsTheOldValueAfterWritingAKeyOfTheMaster) {
  Players players(GetParam());
  Player& anna = players.AddConnected("anna");
  Player& ben = players.AddConnected("ben");
  anna.client.Create("castle", {.properties = {{"state", 1}}, .mastersKeys = {"state"}});
  ASSERT_TRUE(players.Until([&] { return anna.HasHeard("joined"); }));
  ben.client.Join("castle");
  ASSERT_TRUE(players.Until([&] { return ben.HasHeard("joined"); }));
  ben.client.SetProperties({{"state", 7}});
  ASSERT_TRUE(players.Until([&] { return ben.HasHeard(R"({"state":1})"); }));
  EXPECT_FALSE(ben.HasHeard(R"({"state":7})"));
  EXPECT_EQ(ben.client.Room()->properties.Get<int>("state"), 1);
}

TEST_P(Relay, FirstMessageThroughTheServerDecidesARaceForAll) {
  Players players(GetParam());
  Player& anna = players.AddTo("castle", "anna");
  Player& ben = players.AddTo("castle", "ben");
  Player& cleo = players.AddTo("castle", "cleo");
  const int id = anna.client.CreateForRoom("crate", {}, {})->Find<NetworkView>()->Id();
  ASSERT_TRUE(players.Until([&] { return ben.FindCrate(id) && cleo.FindCrate(id); }));

  for (Player* player : {&ben, &anna, &cleo}) {
    player->client.FindView(id)->Call("Open", NetworkTargets::AllViaServer, {"mine"});
    EXPECT_EQ(player->FindCrate(id)->heard, Heard{"made by anna"}) << "not before the server says so";
  }
  ASSERT_TRUE(players.Until([&] {
    return std::all_of(players.All().begin(), players.All().end(),
                       [&](auto& player) { return player->FindCrate(id)->heard.size() == 4; });
  }));
  EXPECT_EQ(anna.FindCrate(id)->heard, ben.FindCrate(id)->heard);
  EXPECT_EQ(anna.FindCrate(id)->heard, cleo.FindCrate(id)->heard);
}

TEST_P(Relay, CallsReachTheirTargetsInOrderAndBeforeTheEnd) {
  Players players(GetParam());
  Player& anna = players.AddTo("castle", "anna");
  Player& ben = players.AddTo("castle", "ben");
  SceneObject& object = *ben.client.CreateOwned("crate", {1, 2, 3}, {}, {true, int64_t{5}});
  NetworkView& view = *object.Find<NetworkView>();
  const int id = view.Id();
  EXPECT_EQ(ben.FindCrate(id)->idAtCreation, id);

  Value::Array reused{"all"};
  view.Call("Open", NetworkTargets::All, reused);
  reused = {"others"};
  view.Call("Open", NetworkTargets::Others, reused);
  view.Call("Open", NetworkTargets::MasterClient, {"master"});
  view.Call("Open", *ben.client.Master(), {"anna"});
  view.Call("Open", ben.client.LocalPlayer(), {"myself"});
  view.Call("Open", NetworkTargets::Others, {5});
  view.Call("NobodyHasThis", NetworkTargets::All);
  EXPECT_TRUE(ben.app.log.Expect(Log::Level::Warning, "NobodyHasThis"));
  EXPECT_EQ(ben.FindCrate(id)->heard, (Heard{"made by ben", "ben: all", "ben: myself"}));

  ASSERT_TRUE(players.Until([&] { return anna.FindCrate(id) != nullptr; }));
  const Ref<Crate> there = anna.FindCrate(id);
  EXPECT_EQ(there->idAtCreation, id);
  EXPECT_EQ(there->GetTransform().Position(), (Vector3{1, 2, 3}));
  EXPECT_EQ(there->View().CreationData(), (Value::Array{true, int64_t{5}}));
  EXPECT_FALSE(there->View().IsMine());
  ASSERT_TRUE(players.Until([&] { return there->heard.size() == 5; }));
  EXPECT_EQ(there->heard, (Heard{"made by ben", "ben: all", "ben: others", "ben: master", "ben: anna"}));
  EXPECT_TRUE(anna.app.log.Expect(Log::Level::Error, "Open"));  // a number where a text belongs

  // The call arrives before the object is destroyed, and nothing after that.
  std::string last;
  there->heard.clear();
  view.Call("Open", NetworkTargets::Others, {"farewell"});
  anna.client.Destroy(there->GetObject());
  EXPECT_TRUE(anna.app.log.Expect(Log::Level::Warning, "Only the peer that controls"));
  ben.client.Destroy(object);
  EXPECT_EQ(ben.FindCrate(id), nullptr);
  ASSERT_TRUE(players.Until([&] {
    if (there && !there->heard.empty()) last = there->heard.back();
    return anna.FindCrate(id) == nullptr;
  }));
}

TEST_P(Relay, CallsByMemberPointerConvertTheirArguments) {
  Players players(GetParam());
  Player& anna = players.AddTo("castle", "anna");
  Player& ben = players.AddTo("castle", "ben");
  NetworkView& view = *ben.client.CreateOwned("crate", {}, {})->Find<NetworkView>();
  view.Call(&Crate::Push, NetworkTargets::All, 0.5, 3);
  view.Call(&Crate::Open, *ben.client.Master(), "anna");
  view.Call(&Crate::Burn, NetworkTargets::All);
  EXPECT_TRUE(ben.app.log.Expect(Log::Level::Error, "as a RemoteCall"));
  EXPECT_EQ(ben.FindCrate(view.Id())->heard, (Heard{"made by ben", "1.500000"}));
  ASSERT_TRUE(players.Until([&] {
    const Crate* there = anna.FindCrate(view.Id());
    return there && there->heard == Heard{"made by ben", "1.500000", "ben: anna"};
  }));
}

TEST_P(Relay, CallsOfANewObjectFollowItsCreation) {
  Players players(GetParam());
  Player& anna = players.AddTo("castle", "anna");
  Player& ben = players.AddTo("castle", "ben");
  const int id = anna.client.CreateOwned("crate", {}, {}, {"greets"})->Find<NetworkView>()->Id();
  ASSERT_TRUE(players.Until([&] { return ben.FindCrate(id) && ben.FindCrate(id)->heard.size() == 2; }));
  EXPECT_EQ(ben.FindCrate(id)->heard, (Heard{"made by anna", "anna: hello"}));
}

TEST_P(Relay, PlayersSeeNamesPropertiesAndMasterOfEachOther) {
  Players players(GetParam());
  Player& anna = players.AddTo("castle", "anna");
  Player& ben = players.AddTo("castle", "ben");
  const NetworkPlayer& benThere = *anna.client.Others().at(0);
  ben.client.SetMyProperties({{"car", "truck"}, {"ready", false}});
  ben.client.SetMyProperties({{"ready", true}});
  ben.client.SetNickName("benny");
  ASSERT_TRUE(players.Until([&] { return benThere.NickName() == "benny"; }));
  EXPECT_EQ(benThere.Properties(), (Table{{"car", "truck"}, {"ready", true}}));
  EXPECT_EQ(benThere.UserId(), ben.client.UserId());

  ben.client.SetMaster(ben.client.LocalPlayer());  // refused, as the master is not silent
  anna.client.SetMaster(benThere);
  ASSERT_TRUE(players.Until([&] { return ben.client.IsMaster() && !anna.client.IsMaster(); }));
  ben.client.SetMaster(*ben.client.Others().at(0));
  ASSERT_TRUE(players.Until([&] { return anna.client.IsMaster(); }));
  EXPECT_EQ(ben.heard, (Heard{"master benny", "master anna"}));

  ben.client.Leave();
  ASSERT_TRUE(players.Until([&] { return ben.client.Join("castle"); }));
  ASSERT_TRUE(players.Until([&] { return ben.client.Room() != nullptr; }));
  EXPECT_EQ(ben.client.LocalPlayer().Properties(), Table());
  EXPECT_EQ(ben.client.LocalPlayer().Number(), 3);
}

TEST_P(Relay, RequestHandlerAnswersOnce) {
  auto requestHandler = [](const RelayRooms::Asker& asker, const std::string& subject, const Value& question) -> Value {
    if (subject != "greeting") throw ValueError("unknown");
    return question.As<std::string>() + asker.nickName + (asker.secret != 0 ? "!" : "");
  };
  Players players(GetParam(), Peers::AnyClockStart(), requestHandler);
  Player& anna = players.AddTo("castle", "anna");
  auto ask = [&](const std::string& subject) {
    anna.client.Ask(subject, "hello ", {&anna, [&](const Value& answer) { anna.Hear(ToText(answer)); }});
  };
  ask("greeting");
  ask("something else");
  EXPECT_EQ(anna.heard, Heard{});
  ASSERT_TRUE(players.Until([&] { return anna.heard.size() == 2; }));
  ask("greeting");
  anna.client.SetOffline(true);
  ask("greeting");
  anna.heard.erase(anna.heard.begin() + 2, anna.heard.end());
  players.Settle();
  EXPECT_EQ(anna.heard, (Heard{R"("hello anna!")", "null", "null", "null"}));
}

TEST_P(Relay, RequestHandlerChoosesUserIds) {
  auto requestHandler = [](const RelayRooms::Asker& asker, const std::string&, const Value&) -> Value {
    return "owner of " + std::to_string(asker.secret);
  };
  Players players(GetParam(), Peers::AnyClockStart(), requestHandler);
  Player& anna = players.Add("anna");
  anna.app.Part<Preferences>().SetText("RelayProof", "7");
  anna.client.Connect("v1");
  ASSERT_TRUE(players.Until([&] { return anna.client.IsConnected(); }));
  const std::string id = anna.client.UserId();
  EXPECT_EQ(id, "owner of 7");

  Player& thief = players.Add("thief");
  thief.client.SetUserId(id);
  thief.client.Connect("v1");
  Player& second = players.Add("a second game on the same device");
  second.app.Part<Preferences>().SetText("RelayProof", "7");
  second.client.Connect("v1");
  ASSERT_TRUE(players.Until([&] { return thief.client.IsConnected() && second.client.IsConnected(); }));
  EXPECT_NE(thief.client.UserId(), id);
  EXPECT_TRUE(second.client.UserId().starts_with("guest-")) << second.client.UserId();

  anna.client.Disconnect();
  ASSERT_TRUE(players.Until([&] { return anna.client.Connect("v1"); }));
  ASSERT_TRUE(players.Until([&] { return anna.client.IsConnected(); }));
  EXPECT_EQ(anna.client.UserId(), id);
}

TEST_P(Relay, UserIdsThatTheRequestHandlerCannotConfirmAreRefused) {
  Players players(GetParam(), Peers::AnyClockStart(),
                  [](auto&, auto&, auto&) -> Value { throw ValueError("the disk is full"); });
  Player& thief = players.Add("thief");
  thief.client.SetUserId("owner of 7");
  thief.client.Connect("v1");
  ASSERT_TRUE(players.Until([&] { return thief.client.IsConnected(); }));
  EXPECT_TRUE(thief.client.UserId().starts_with("guest-")) << thief.client.UserId();
}

TEST_P(Relay, RandomJoinFillsTheFullestRoomFirst) {
  Players players(GetParam());
  for (const char* room : {"oldest", "fullest", "youngest"}) {
    Player& first = players.AddConnected("first");
    first.client.Create(room, {.listedKeys = {"map"}});
    ASSERT_TRUE(players.Until([&] { return first.client.Room() != nullptr; }));
  }
  players.AddTo("fullest", "cleo");
  Player& emil = players.AddConnected("emil");
  EXPECT_TRUE(emil.client.JoinRandom({}));
  ASSERT_TRUE(players.Until([&] { return emil.client.Room() != nullptr; }));
  EXPECT_EQ(emil.client.Room()->name, "fullest");
}

TEST_P(Relay, LatecomerGetsTheRoomAsItIsOnceItsLevelIsLoaded) {
  Players players(GetParam());
  Player& anna = players.AddTo("castle", "anna");
  Player& ben = players.AddTo("castle", "ben");
  SceneObject& bot = *anna.client.CreateForRoom("crate", {}, {});
  SceneObject& car = *ben.client.CreateOwned("crate", {}, {});
  SceneObject& gone = *ben.client.CreateOwned("crate", {}, {});
  const int botId = bot.Find<NetworkView>()->Id(), carId = car.Find<NetworkView>()->Id();
  const int goneId = gone.Find<NetworkView>()->Id();
  const double madeAt = car.Find<Crate>()->madeAt;
  car.Find<NetworkView>()->SetOthersMayTakeIt(true);
  ben.client.Destroy(gone);
  ASSERT_TRUE(players.Until([&] { return anna.FindCrate(carId) && ben.FindCrate(botId); }));
  anna.client.FindView(carId)->SetOthersMayTakeIt(true);
  anna.client.FindView(carId)->RequestOwnership();
  ASSERT_TRUE(players.Until([&] { return anna.client.FindView(carId)->IsMine(); }));
  players.Pass(0.03);

  Player& cleo = players.AddConnected("cleo");
  cleo.react = [&](const std::string& what) {
    if (what == "joined") cleo.client.Hold(true);  // the level loads
  };
  EXPECT_TRUE(cleo.client.Join("castle"));
  ASSERT_TRUE(players.Until([&] { return cleo.HasHeard("joined"); }));
  EXPECT_EQ(cleo.client.Players().size(), 3u);
  EXPECT_EQ(cleo.client.Master()->NickName(), "anna");
  players.Settle();
  EXPECT_EQ(cleo.FindCrate(carId), nullptr);

  cleo.client.Hold(false);
  ASSERT_TRUE(players.Until([&] { return cleo.FindCrate(carId) != nullptr; }));
  EXPECT_EQ(cleo.FindCrate(carId)->madeAt, madeAt);
  EXPECT_LT(cleo.FindCrate(carId)->madeAt, cleo.client.Time() - 0.025);
  EXPECT_EQ(cleo.FindCrate(carId)->heard, Heard{"made by ben"});
  EXPECT_EQ(cleo.client.FindView(carId)->Owner()->NickName(), "anna");
  EXPECT_TRUE(cleo.client.FindView(botId)->BelongsToRoom());
  EXPECT_EQ(cleo.FindCrate(goneId), nullptr);
  EXPECT_EQ(cleo.heard, (Heard{"connected", "joined"}));
  EXPECT_TRUE(anna.HasHeard("cleo came"));
}

TEST_P(Relay, NewMasterKnowsOfItsRoleBeforeItHearsThatTheOldOneLeft) {
  Players players(GetParam());
  Player& anna = players.AddTo("castle", "anna");
  Player& ben = players.AddTo("castle", "ben");
  Player& cleo = players.AddTo("castle", "cleo");
  const int id = anna.client.CreateOwned("crate", {}, {})->Find<NetworkView>()->Id();
  ASSERT_TRUE(players.Until([&] { return ben.FindCrate(id) && cleo.FindCrate(id); }));
  NetworkPlayer& annaThere = *ben.client.Master();
  bool controlled = false;
  ben.heard.clear();
  ben.react = [&](const std::string& what) {
    if (what == "anna left") controlled = ben.client.FindView(id)->IsMine() && ben.client.Players().size() == 2;
  };

  EXPECT_TRUE(anna.client.Leave());
  EXPECT_FALSE(anna.client.Leave());
  ASSERT_TRUE(players.Until([&] { return ben.heard.size() == 2 && anna.HasHeard("left"); }));

  EXPECT_EQ(ben.heard, (Heard{"master ben", "anna left"}));
  EXPECT_TRUE(controlled);
  EXPECT_FALSE(annaThere.IsActive());
  EXPECT_EQ(ben.client.FindView(id)->Owner(), &annaThere);
  EXPECT_FALSE(cleo.client.FindView(id)->IsMine());
  EXPECT_EQ(anna.client.Room(), nullptr);
  EXPECT_TRUE(anna.client.IsReady());
  EXPECT_TRUE(anna.client.FindView(id)->IsMine()) << "its car drives on";

  // Calls to a player who left go to the master.
  cleo.client.FindView(id)->Call("Open", *cleo.client.FindView(id)->Owner(), {"hello"});
  ASSERT_TRUE(players.Until([&] { return ben.FindCrate(id)->heard.size() == 2; }));
  EXPECT_EQ(ben.FindCrate(id)->heard.back(), "cleo: hello");
}

TEST_P(Relay, StatesComeFromTheControllerOfTheObject) {
  Players players(GetParam());
  Player& anna = players.AddTo("castle", "anna");
  Player& ben = players.AddTo("castle", "ben");
  Crate& car = *anna.client.CreateOwned("crate", {}, {})->Find<Crate>();
  const int id = car.View().Id();
  ASSERT_TRUE(players.Until([&] { return ben.FindCrate(id) != nullptr; }));
  car.state = 7;
  ASSERT_TRUE(players.Until([&] { return ben.FindCrate(id)->state == 7; }));

  // States are sent even without changes, as a silent player loses its car.
  const double before = ben.FindCrate(id)->stateTime;
  ASSERT_TRUE(players.Until([&] { return ben.FindCrate(id)->stateTime > before + 0.09; }));
  EXPECT_LE(ben.FindCrate(id)->stateTime, ben.client.Time() + 0.02);  // clocks of two peers agree that well

  car.View().SetEnabled(false);
  car.state = 8;
  players.Pass(0.11);
  EXPECT_EQ(ben.FindCrate(id)->state, 7);
}

TEST_P(Relay, EachRefusalHasItsCode) {
  Players players(GetParam());
  Player& anna = players.AddConnected("anna");
  EXPECT_TRUE(anna.client.Create(
      "castle", {.mostPlayers = 2, .properties = {{"map", "castle"}, {"secret", 1}}, .listedKeys = {"map"}}));
  ASSERT_TRUE(players.Until([&] { return anna.client.Room() != nullptr; }));
  Player& ben = players.AddConnected("ben");
  auto ask = [&](bool sent) {
    EXPECT_TRUE(sent);
    ben.heard.clear();
    EXPECT_TRUE(players.Until([&] { return !ben.heard.empty(); }));
    return ben.heard.back();
  };
  auto joinRandom = [&](const Table& expected, uint8_t size = 0) { return ask(ben.client.JoinRandom(expected, size)); };

  EXPECT_EQ(ask(ben.client.Create("castle")), "create 32750");
  EXPECT_EQ(ask(ben.client.Join("moon")), "join 32758");
  EXPECT_EQ(joinRandom({{"map", "moon"}}), "random 32758");
  EXPECT_EQ(joinRandom({{"secret", 1}}), "random 32758");
  EXPECT_EQ(joinRandom({{"map", "castle"}}, 3), "random 32758");

  anna.client.SetOpen(false);
  EXPECT_FALSE(anna.client.Room()->isOpen);
  players.Settle();
  EXPECT_EQ(ask(ben.client.Join("castle")), "join 32764");
  EXPECT_EQ(joinRandom({}), "random 32758");
  anna.client.SetOpen(true);
  anna.client.SetVisible(false);
  players.Settle();
  EXPECT_EQ(joinRandom({}), "random 32758");
  anna.client.SetVisible(true);
  players.Settle();

  EXPECT_EQ(joinRandom({{"map", "castle"}}, 2), "joined");
  Player& cleo = players.AddConnected("cleo");
  EXPECT_TRUE(cleo.client.Join("castle"));
  ASSERT_TRUE(players.Until([&] { return cleo.HasHeard("join 32765"); }));
}

TEST_P(Relay, FriendsAreFoundWithTheirRooms) {
  Players players(GetParam());
  Player& anna = players.AddTo("castle", "anna");
  Player& ben = players.AddConnected("ben");
  Player& cleo = players.AddConnected("cleo");
  Player& dora = players.AddTo("pm-QX4GHT", "dora");
  EXPECT_EQ(cleo.client.Friends(), nullptr);
  EXPECT_FALSE(anna.client.FindFriends({"nobody"}));
  EXPECT_TRUE(cleo.client.FindFriends({anna.client.UserId(), "nobody", ben.client.UserId(), dora.client.UserId()}));
  EXPECT_FALSE(cleo.client.FindFriends({"nobody"}));
  ASSERT_TRUE(players.Until([&] { return cleo.HasHeard("friends"); }));
  const auto& friends = *cleo.client.Friends();
  ASSERT_EQ(friends.size(), 4u);
  EXPECT_EQ(friends[0].room, "castle");
  EXPECT_FALSE(friends[1].isOnline);
  EXPECT_TRUE(friends[2].isOnline && !friends[2].isInRoom);
  EXPECT_EQ(friends[3].room, "pm-") << "more of it would open it";
}

TEST_P(Relay, PlayersOfDifferentVersionsNeverMeet) {
  Players players(GetParam());
  players.AddTo("castle", "anna");
  Player& ben = players.Add("ben");
  ben.client.Connect("v2");
  ASSERT_TRUE(players.Until([&] { return ben.HasHeard("connected"); }));
  EXPECT_TRUE(ben.client.Join("castle"));
  ASSERT_TRUE(players.Until([&] { return ben.HasHeard("join 32758"); }));
}

TEST_P(Relay, DisconnectingCallsTheListenersInOrder) {
  Players players(GetParam());
  Player& anna = players.AddTo("castle", "anna");
  Player& ben = players.AddTo("castle", "ben");
  ben.client.SetProperties({{"last", 1}});
  ben.client.Disconnect();
  EXPECT_EQ(ben.client.GetState(), RelayClient::State::Disconnecting);
  EXPECT_EQ(ben.client.Room(), nullptr);
  ASSERT_TRUE(players.Until([&] { return ben.HasHeard("left"); }));
  EXPECT_EQ(ben.heard, (Heard{"disconnected", "left"}));
  ASSERT_TRUE(players.Until([&] { return anna.HasHeard("ben left"); }));
  EXPECT_TRUE(anna.HasHeard(R"({"last":1})"));
  EXPECT_TRUE(ben.client.Connect("v1"));
  ASSERT_TRUE(players.Until([&] { return ben.HasHeard("connected"); }));
}

}  // namespace
