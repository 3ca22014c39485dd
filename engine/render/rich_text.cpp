#include "engine/render/rich_text.h"

#include <hb.h>

#include <algorithm>

namespace {

std::optional<Colour> ColourOf(std::string_view name) {
  static constexpr std::pair<std::string_view, Colour> names[] = {
      {"white", {1, 1, 1}},           {"black", {0, 0, 0}},         {"red", {1, 0.25f, 0.2f}},
      {"green", {0.3f, 0.85f, 0.3f}}, {"blue", {0.25f, 0.5f, 1}},   {"lightblue", {0.6f, 0.85f, 1}},
      {"yellow", {1, 0.85f, 0.2f}},   {"orange", {1, 0.6f, 0.15f}}, {"gray", {0.76f, 0.78f, 0.84f}},
      {"grey", {0.76f, 0.78f, 0.84f}}};
  const auto* found = std::find_if(std::begin(names), std::end(names), [&](auto& one) { return one.first == name; });
  return found == std::end(names) ? Colour::FromHex(name) : found->second;
}

// The stack of open tags, each with the style that applies within it.
class Marks {
 public:
  Marks() : _open{{"", {}}} {}
  const TextStyle& Style() const { return _open.back().second; }

  // Returns false if it is no known tag.
  bool Take(std::string_view mark) {
    if (mark.starts_with('/')) return End(mark.substr(1));
    TextStyle style = Style();
    if (mark == "b") {
      style.isBold = true;
    } else if (mark == "s") {
      style.isStruck = true;
    } else if (mark.starts_with("color=")) {
      const auto colour = ColourOf(mark.substr(6));
      if (!colour) return false;
      style.colour = colour;
    } else {
      return false;
    }
    _open.emplace_back(mark.substr(0, mark.find('=')), style);
    return true;
  }

 private:
  bool End(std::string_view name) {
    auto found =
        std::find_if(_open.rbegin(), _open.rend(), [&](auto& one) { return !name.empty() && one.first == name; });
    if (found == _open.rend()) return name == "b" || name == "s" || name == "color";
    _open.erase(found.base() - 1, _open.end());
    return true;
  }
  std::vector<std::pair<std::string_view, TextStyle>> _open;
};

}  // namespace

RichText RichText::Read(std::string_view marked) {
  RichText rich;
  Marks marks;
  rich.spans.push_back({0, {}});
  for (size_t at = 0; at < marked.size();) {
    const size_t end = marked[at] == '<' ? marked.find('>', at) : marked.npos;
    if (end != marked.npos && marks.Take(marked.substr(at + 1, end - at - 1))) {
      rich.spans.push_back({rich.text.size(), marks.Style()});
      at = end + 1;
    } else {
      rich.text += marked[at++];
    }
  }
  return rich;
}

std::string RichText::Literal(std::string_view text) {
  constexpr const char* Unseen = "\u2060";  // word joiner: invisible, and makes a tag unknown
  std::string literal;
  for (const char letter : text) {
    literal += letter;
    if (letter == '<') literal += Unseen;
  }
  return literal;
}

const TextStyle& RichText::StyleAt(size_t byte) const {
  auto after =
      std::upper_bound(spans.begin(), spans.end(), byte, [](size_t at, const Span& span) { return at < span.first; });
  return (after - 1)->style;
}

TextRun FirstNumber(std::string_view text) {
  hb_buffer_t* letters = hb_buffer_create();
  const int size = static_cast<int>(text.size());
  hb_buffer_add_utf8(letters, text.data(), size, 0, size);
  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(letters, &count);
  TextRun run;
  for (unsigned i = 0; i < count; ++i) {
    const auto kind = hb_unicode_general_category(hb_unicode_funcs_get_default(), infos[i].codepoint);
    const bool isNumber = kind == HB_UNICODE_GENERAL_CATEGORY_DECIMAL_NUMBER ||
                          kind == HB_UNICODE_GENERAL_CATEGORY_LETTER_NUMBER ||
                          kind == HB_UNICODE_GENERAL_CATEGORY_OTHER_NUMBER;
    if (!isNumber && run.end > 0) break;
    if (!isNumber) continue;
    if (run.end == 0) run.first = infos[i].cluster;
    run.end = i + 1 < count ? infos[i + 1].cluster : text.size();
  }
  hb_buffer_destroy(letters);
  return run;
}
