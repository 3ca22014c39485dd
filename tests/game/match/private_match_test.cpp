#include "tests/game/match/private_party.h"

#include "engine/network/relay_client.h"

TEST(PrivateMatch, GoesFromTheLobbyToTheResultAndIntoTheNext) {
  PrivateParty party;
  party.Host("anna");
  party.Join("ben");
  party.AddBots(2);
  for (int match = 1; match <= 2; ++match) {
    party.StartMatch();
    party.Pass(5);
    for (Friend* one : party.Friends()) {
      Peers::In(one->app, [&] {
        EXPECT_EQ(one->Manager().ActiveCars().size(), 4u);
        for (int slot = 0; slot < 4; ++slot) EXPECT_TRUE(one->CarOf(slot)) << slot;
      });
    }
    party.Until(
        [&] {
          return Peers::In(party.Master().app, [&] {
            return party.Master().Room().CurrentRoomState() == PrivateGameRoom::RoomState::Lobby;
          });
        },
        70);
  }
}
