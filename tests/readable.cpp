#include "readable.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/fill.h"
#include "engine/font.h"
#include "engine/graphic.h"

// The smallest readable font size, in points. With the environment variable READABLE=30, the tests list all texts
// below 30.
static int SmallestFont() {
  const char* given = std::getenv("READABLE");
  return given ? std::stoi(given) : 24;
}

static std::string Complaint(const Text& text) {
  static const int readable = SmallestFont();
  const Area area = text.node().World();
  const float size = text.font * area.matrix.y.Length();  // 0: the text is scaled down to nothing
  if (size > 0 && std::lround(size) < readable) return Fill("{0} points instead of {1}", std::lround(size), readable);
  if (!text.fit || text.plain) return "";
  // The text is made smaller until it fits, but never smaller than this.
  TextLook look{.text = text.text, .font = std::min(text.font, readable), .bold = text.bold};
  const Vec2 space = area.box.Size();
  if (Measure(look).x <= space.x) return "";
  look.width = space.x;
  return Measure(look).y <= space.y ? "" : Fill("too long for {0} points", space.x);
}

static void CheckTextsBelow(const Node& node, const std::string& path) {
  static std::set<std::string> reported;
  if (!node.Shown()) return;
  const std::string here = path + "/" + node.name;
  for (const auto& component : node.Components()) {
    const Text* text = dynamic_cast<const Text*>(component.get());
    if (!text || !text->color.a || text->text.empty()) continue;
    const std::string complaint = Complaint(*text);
    if (!complaint.empty() && reported.insert(here).second)
      ADD_FAILURE() << here << ": " << text->text << ": " << complaint;
  }
  for (int i = 0; i < node.Count(); ++i) CheckTextsBelow(node.Child(i), here);
}

void ExpectReadableTexts(const Node& top) { CheckTextsBelow(top, ""); }
