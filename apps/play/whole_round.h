// The game played by itself, for checks without a person: from the logo over the home page through a life, its end and
// back to the home page, where it closes.
#pragma once

class App;
class GameManager;

class WholeRound {
 public:
  // `people`: so many must be in the match, this player included.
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
