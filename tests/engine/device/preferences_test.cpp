#include "engine/device/preferences.h"

#include <filesystem>
#include <fstream>

#include "engine/object/app.h"

namespace {

class PreferencesFile : public testing::Test {
 protected:
  ~PreferencesFile() override { std::filesystem::remove_all(folder); }

  void Save(int number, const std::string& text) {
    App app({.preferences = folder});
    app.Part<Preferences>().SetInt("number", number);
    app.Part<Preferences>().SetText("text", text);
    ASSERT_TRUE(app.Part<Preferences>().Flush());
  }
  std::string Read() {
    App app({.preferences = folder});
    auto& preferences = app.Part<Preferences>();
    return std::to_string(preferences.GetInt("number")) + preferences.GetText("text");
  }
  std::string Whole(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }
  void Write(const std::string& path, const std::string& text) { std::ofstream(path, std::ios::binary) << text; }

  std::string folder = testing::TempDir() + "/preferences." + std::to_string(getpid());
  std::string file = folder + "/preferences.json";
};

}  // namespace

TEST_F(PreferencesFile, KeepsTheOldValuesWhenAWriteIsInterrupted) {
  Save(1, "old");
  const std::string old = Whole(file);
  Save(2, "new");
  const std::string next = Whole(file);
  Write(file, old);
  for (size_t length = 0; length <= next.size(); ++length) {
    Write(file + ".new", next.substr(0, length));
    ASSERT_EQ(Read(), "1old") << length;
  }
  std::filesystem::rename(file + ".new", file);
  EXPECT_EQ(Read(), "2new");
}

TEST_F(PreferencesFile, FallsBackToTheBackupOfADamagedFile) {
  Save(1, "old");
  Write(file, Whole(file).substr(0, 9));
  EXPECT_EQ(Read(), "0");
  const std::string damaged = Whole(file + ".damaged");
  Save(1, "old");
  Save(2, "new");
  Write(file, Whole(file).substr(0, 9));
  EXPECT_EQ(Read(), "1old");
  EXPECT_EQ(Whole(file + ".damaged"), damaged) << "it may be all that is left";
  Save(3, "again");
  EXPECT_EQ(Read(), "3again");
}

TEST_F(PreferencesFile, NoticesAChangedBitInAnyByte) {
  Save(1, "old");
  Save(2, "new");
  const std::string whole = Whole(file), former = Whole(file + ".old");
  for (size_t i = 0; i < whole.size(); ++i) {
    std::string damaged = whole;
    damaged[i] = static_cast<char>(damaged[i] ^ (1 << i % 8));
    std::filesystem::remove(file + ".damaged");
    Write(file, damaged);
    Write(file + ".old", former);
    const std::string read = Read();
    ASSERT_TRUE(read == "1old" || read == "2new") << damaged;
    ASSERT_EQ(Read(), read) << "the next time: " << damaged;
    ASSERT_TRUE(read == "2new" || Whole(file + ".damaged") == damaged) << damaged;
  }
  // Without an undamaged file, readable values are better than none.
  std::filesystem::remove(file + ".old");
  std::string damaged = whole;
  damaged.replace(damaged.find("new"), 3, "now");
  Write(file, damaged);
  EXPECT_EQ(Read(), "2now");
  EXPECT_EQ(Read(), "2now");
}

TEST_F(PreferencesFile, RemovesTheTemporaryFilesOfKilledGames) {
  Save(1, "old");
  for (const char* end : {".123.new", ".123.old", ".damaged", ".new"}) Write(file + end, "{}");
  EXPECT_EQ(Read(), "1old");
  EXPECT_FALSE(std::filesystem::exists(file + ".123.new") || std::filesystem::exists(file + ".123.old"));
  EXPECT_TRUE(std::filesystem::exists(file + ".damaged") && std::filesystem::exists(file + ".new"));
}

TEST_F(PreferencesFile, ReportsWhenItCannotBeWritten) {
  Write(folder, "a file where the folder should be");
  App app({.preferences = folder});
  app.Part<Preferences>().SetInt("number", 1);
  EXPECT_FALSE(app.Part<Preferences>().Flush());
  EXPECT_TRUE(app.log.Expect(Log::Level::Error, "could not be written"));
  std::filesystem::remove(folder);
}

TEST_F(PreferencesFile, IsLeftAloneWhenItCannotBeRead) {
  std::filesystem::create_directories(file);  // can be opened, but not read
  {
    App app({.preferences = folder});
    app.Part<Preferences>().SetInt("number", 1);
    EXPECT_TRUE(app.log.Expect(Log::Level::Error, "cannot be read"));
  }
  EXPECT_TRUE(std::filesystem::is_directory(file));
  EXPECT_FALSE(std::filesystem::exists(file + ".damaged"));
}

TEST_F(PreferencesFile, IsNotOverwrittenAfterAnotherMachineHasWrittenIt) {
  Save(1, "old");
  App here({.preferences = folder});
  here.Part<Preferences>().SetInt("number", 5);
  EXPECT_TRUE(here.Part<Preferences>().Flush());
  std::filesystem::remove(folder + "/lock");  // as the lock does not work across machines
  Save(7, "there");
  here.Part<Preferences>().SetInt("number", 6);
  here.Part<Preferences>().Flush();
  EXPECT_TRUE(here.log.Expect(Log::Level::Warning, "Another game has written"));
  EXPECT_TRUE(here.Part<Preferences>().IsOfSecondGame());
  EXPECT_EQ(Read(), "7there");
}

TEST_F(PreferencesFile, IsWrittenOnlyByTheFirstOfTwoGames) {
  Save(1, "old");
  App first({.preferences = folder});
  first.Part<Preferences>().SetInt("number", 5);
  {
    App second({.preferences = folder});
    auto& preferences = second.Part<Preferences>();
    EXPECT_EQ(preferences.GetInt("number"), 1);
    EXPECT_TRUE(second.log.Expect(Log::Level::Warning, "Another game is running"));
    preferences.SetInt("number", 7);
    EXPECT_TRUE(preferences.Flush());
  }
  first.Part<Preferences>().Flush();
  EXPECT_EQ(Read(), "5old");
}
