// Texts of other players: checking names, breaking lines and drawing; and JSON from the network.
#include "core/GenericUtils.h"
#include "core/NewNames.h"
#include "engine/base/NameRules.h"
#include "engine/data/Json.h"
#include "engine/object/App.h"
#include "engine/object/Colors.h"
#include "engine/ui/TextLayout.h"
#include "engine/ui/Theme.h"
#include "gamedata/GuildRecords.h"
#include "net/manager/DadEzuNetworkManager.h"
#include "tests/fuzz/Fuzz.h"

using namespace Kalvora;

namespace {

std::string_view TextOf(std::span<const uint8_t> bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

const FuzzTarget words("words", [](std::span<const uint8_t> bytes) {
  engine::App app;
  const std::string line = GenericUtils::OneLine(TextOf(bytes));
  NameError(line);
  if (!engine::AreConfusable(line, line)) std::abort();

  engine::TextLayout layout;
  layout.SetMarked(engine::Theme::Current().Text({}).Family(), TextOf(bytes), {});
  for (const float width : {0.0f, 3.0f, 20.0f}) {
    layout.Break(width);
    for (const engine::TextLine& each : layout.Lines())
      if (each.begin > each.end || each.end > layout.Text().size() ||
          each.firstGlyph + each.glyphCount > layout.Glyphs().size())
        std::abort();
    const auto at = layout.PlaceOf(static_cast<uint32_t>(layout.Text().size() / 2));
    if (layout.ByteAt(at.line, at.x) > layout.Text().size()) std::abort();
  }
  for (const engine::Glyph& glyph : layout.Glyphs()) engine::Fonts::Current().Draw(glyph.face, glyph.index, 18, 0);
});

// What could be read must be written as the same text.
const FuzzTarget json("json", [](std::span<const uint8_t> bytes) {
  DiscoveryData::Read(std::string(TextOf(bytes)));
  GuildOptions::Read(TextOf(bytes));
  std::string error;
  const engine::Json read = engine::Json::Parse(TextOf(bytes), error);
  if (!error.empty()) return;
  for (const bool pretty : {false, true})
    if (engine::Json::Parse(read.Write(pretty), error).Write() != read.Write() || !error.empty()) std::abort();
});

}  // namespace
