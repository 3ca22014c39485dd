#include "engine/device/texts.h"

#include "engine/device/device.h"
#include "engine/device/letters.h"
#include "tests/support/content_folder.h"

namespace {

// The first language is missing, and the last one is based on another.
class Languages : public testing::Test {
 protected:
  Languages() { options.preferences = options.content + "/preferences"; }

  ContentFolder folder{{
      {"texts/languages.json",
       R"({ "type": "LanguageList", "languages": ["texts/none", "texts/en", "texts/es", "texts/mx"] })"},
      {"texts/en.json", R"({ "type": "LanguageTexts", "language": "English", "texts": {"car": "car", "go": "go"} })"},
      {"texts/es.json", R"({ "type": "LanguageTexts", "language": "Spanish",
          "deviceLanguages": ["Spanish", "Catalan"], "texts": {"car": "coche", "go": "vamos"} })"},
      {"texts/mx.json", R"({ "base": "texts/es", "language": "Mexican", "texts": {"car": "carro"} })"},
  }};
  App::Options options = folder.Options();
};

}  // namespace

TEST_F(Languages, AreChosenByTheDeviceThenByThePlayer) {
  {
    App app(options);
    app.Part<Device>().SetLanguage(DeviceLanguage::Catalan);
    auto& texts = app.Part<Texts>();
    EXPECT_TRUE(app.log.Expect(Log::Level::Error, "texts/none"));
    EXPECT_EQ(texts.Languages(), (std::vector<std::string>{"English", "Spanish", "Mexican"}));
    EXPECT_EQ(texts.CurrentLanguage(), "Spanish");
    EXPECT_FALSE(texts.SetCurrentLanguage("mexican"));
    EXPECT_TRUE(texts.SetCurrentLanguage("Mexican"));
  }
  App app(options);
  EXPECT_TRUE(app.Part<Texts>().CurrentLanguage() == "Mexican" && app.log.Expect(Log::Level::Error, "texts/none"));
  std::string car, go;
  EXPECT_TRUE(app.Part<Texts>().Find("car", car) && app.Part<Texts>().Find("go", go));
  EXPECT_EQ(car + " " + go, "carro vamos");
  EXPECT_FALSE(app.Part<Texts>().Find("stop", go));
}

TEST(Texts, MayBeMissingAltogether) {
  const ContentFolder folder({});
  App app(folder.Options());
  std::string text;
  EXPECT_FALSE(app.Part<Texts>().Find("car", text));
  EXPECT_FALSE(app.Part<Texts>().SetCurrentLanguage(""));
  EXPECT_EQ(app.Part<Texts>().CurrentLanguage(), "");
}

TEST(Device, KeepsItsId) {
  const ContentFolder folder({});
  App::Options options = folder.Options();
  options.preferences = options.content;
  std::string id;
  {
    App app(options);
    id = app.Part<Device>().Id();
    EXPECT_EQ(id.size(), 32u);
    EXPECT_EQ(app.Part<Device>().Id(), id);
    App other;
    EXPECT_NE(other.Part<Device>().Id(), id);
  }
  App app(options);
  EXPECT_EQ(app.Part<Device>().Id(), id);
}

TEST(Letters, HaveAnUpperCaseInAllScripts) {
  EXPECT_EQ(UpperCase("abc{z} äÿ ñ жук ωμέγα ß 车"), "ABC{Z} ÄŸ Ñ ЖУК ΩΜΈΓΑ ß 车");
  EXPECT_EQ(UpperCase("a\xC3"), "A\xC3");  // ends inside of a character
  EXPECT_EQ(UpperCase("\xFF\x80z"), "\xFF\x80Z");
  EXPECT_EQ(UpperCase(std::string_view("a\0b", 3)), std::string("A\0B", 3));
}

TEST(Letters, AreNotCutInTwo) {
  for (const size_t most : {4, 5, 6}) EXPECT_EQ(BeginningOf("né漢字", most), most < 6 ? "né" : "né漢") << most;
  EXPECT_EQ(WithoutUnreadable("né 漢\n\x1b\x7f\xc2\x9b\xff字\xe5"), "né 漢??????字?");
}
