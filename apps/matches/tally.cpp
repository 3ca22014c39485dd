#include "apps/matches/tally.h"

#include <algorithm>
#include <cstdio>

namespace {

void PrintLives(const char* title, const std::map<std::string, Tally::Lives>& table) {
  std::printf("\n%-18s %7s %7s %15s %16s %13s %8s\n", title, "ends", "life s", "crowns a life", "kills a minute",
              "% falls alone", "% still");
  for (auto& [name, lives] : table) {
    const int ends = std::max(lives.ends, 1);
    std::printf("%-18s %7d %7.0f %15.1f %16.2f %13.1f %8.1f\n", name.c_str(), lives.ends, lives.seconds / ends,
                static_cast<double>(lives.crowns) / ends, 60 * lives.kills / lives.seconds, 100.0 * lives.falls / ends,
                100 * lives.still / lives.seconds);
  }
}

}  // namespace

void Tally::Print() const {
  PrintLife();
  if (leader.ends > 0) PrintLeader();
  PrintWeapons();
  if (arenas.size() > 1) PrintLives("arena", arenas);
  PrintLives("family", families);
  PrintLives("vehicle", vehicles);
  PrintLives("character", characters);
}

void Tally::PrintLife() const {
  std::printf("%d lives have ended after %.0f s on average\ndeaths:", all.ends, all.seconds / std::max(all.ends, 1));
  for (auto& [cause, count] : ends) std::printf("  %s %d", cause.c_str(), count);
  std::vector<int> crowns = crownsOfLives;
  std::sort(crowns.begin(), crowns.end());
  auto part = [&crowns](double share) {
    return crowns.empty() ? 0 : crowns[static_cast<size_t>(share * static_cast<double>(crowns.size() - 1))];
  };
  std::printf("\ncrowns per car and minute %.1f; of a life %d or less in half of them, more than %d in a tenth\n",
              60 * all.crowns / all.seconds, part(0.5), part(0.9));
  std::printf("speed %.1f m/s; standing still: %.1f %% of the time, %d times for long, at most %.0f s\n",
              metres / all.seconds, 100 * all.still / all.seconds, longStands, longestStand);
  std::printf("hit by another every %.0f s, and in %.1f %% of lives at once\n", all.seconds / std::max(touches, 1),
              100.0 * ambushes / std::max(all.ends, 1));
}

void Tally::PrintLeader() const {
  std::printf("the crown goes over every %.0f s; who wears it ends after %.0f s, by", leader.seconds / leader.changes,
              leader.seconds / leader.ends);
  for (auto& [weapon, count] : leaderEnds) std::printf("  %s %d", weapon.c_str(), count);
  std::printf("\n");
}

void Tally::PrintWeapons() const {
  int damage = 0;
  for (auto& [name, weapon] : weapons) damage += weapon.damage;
  std::printf("\n%-26s %6s %6s %9s %14s %7s %18s\n", "weapon", "shots", "hits", "% damage", "damage a shot", "kills",
              "kills in 10 shots");
  for (auto& [name, weapon] : weapons) {
    std::printf("%-26s %6d %6d %9.1f", name.c_str(), weapon.shots, weapon.hits, 100.0 * weapon.damage / damage);
    if (weapon.shots == 0) {
      std::printf(" %14s %7d\n", "", weapon.kills);
      continue;
    }
    const double uses = weapon.shots;
    std::printf(" %14.0f %7d %18.1f\n", weapon.damage / uses, weapon.kills, 10 * weapon.kills / uses);
  }
}
