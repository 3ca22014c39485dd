// Automated playthrough for tests: from the logo to the home page, through one life to its end screen, and back to the
// home page, where the game closes.
#pragma once

class App;
class GameManager;

class WholeRound {
 public:
  // The life begins when this number of players, including this one, is in the match.
  WholeRound(App& app, int people);
  WholeRound(const WholeRound&) = delete;
  bool IsPlayed() const { return _next == Stage::Done; }

 private:
  enum class Stage { Home, Life, End, HomeAgain, Done };
  void Look();
  bool HasCome(GameManager& manager);

  App& _app;
  int _people;
  Stage _next = Stage::Home;
  double _lifeBegan = 0;
};
