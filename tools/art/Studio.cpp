/*
 * Prepares models and pictures, writes them under the art folder and keeps them in memory by name
 * for later drawing. A model is stripped of hidden faces, shaded and written before it is stored;
 * `Sheet` and `Strip` pose such models and draw them side by side, while `Board` lays out flat
 * pictures. `Get` and `GetPicture` throw for names not stored yet. An empty `sheets` path turns
 * off the overviews only, not the art.
 */
#include "Studio.h"

#include <cmath>
#include <fstream>
#include <stdexcept>

namespace art {
namespace fs = std::filesystem;
static const vec4 GROUND = Rgb(0x9FC4DC);

Studio::Studio(fs::path art, fs::path sheets) : art(std::move(art)), sheets(std::move(sheets)) {
  // The parameters hide the fields of the same names and have been moved from, hence `this->`.
  for (const char* folder : {"models", "textures", "icons", "sounds", "music"})
    fs::create_directories(this->art / folder);
  if (!this->sheets.empty()) fs::create_directories(this->sheets);
}

Model& Studio::Keep(const std::string& name, Model model, Shade shade) {
  // The ground counts as hiding faces only for models without bones.
  for (Part& p : model.parts) DropHidden(p.mesh, shade.ground && model.skeleton.empty());
  if (shade.strength > 0) {
    std::vector<Mesh*> all;
    for (Part& p : model.parts) all.push_back(&p.mesh);
    Occlude(all, shade);
  }
  // Must come before the move below, which empties `model`.
  WriteGlb(model, art / "models" / (name + ".glb"));
  // A model of the same name is replaced. Map entries stay in place, so the returned reference
  // survives later additions.
  return models[name] = std::move(model);
}
const Model& Studio::Get(const std::string& name) const {
  const auto it = models.find(name);
  if (it == models.end()) throw std::runtime_error("no model named " + name);
  return it->second;
}
void Studio::Keep(const std::string& folder, const std::string& name, const Picture& picture) {
  picture.Save(art / folder / (name + ".png"));
  pictures[folder].push_back({name, picture});
}
const Picture& Studio::GetPicture(const std::string& folder, const std::string& name) const {
  // Equal titles are all kept in order, so the first one wins. An unknown folder throws from `at`.
  for (const auto& [title, picture] : pictures.at(folder))
    if (title == name) return picture;
  throw std::runtime_error("no picture named " + name);
}
void Studio::Write(const std::string& file, const std::string& text) const { std::ofstream(art / file) << text; }

void Studio::Sheet(const std::string& name, const std::vector<std::string>& names, int size, vec3 from) const {
  if (sheets.empty()) return;
  // Ten names at size 220 give min(10, 7) = 7 columns and (10 + 6) / 7 = 2 rows.
  const int columns = std::min<int>(int(names.size()), 1600 / size), rows = (int(names.size()) + columns - 1) / columns;
  Picture sheet(columns * size, rows * size, GROUND);
  for (size_t i = 0; i < names.size(); i++) {
    const Model& model = Get(names[i]);
    const Surface s = Posed(model, Rest(model.skeleton));
    const int x = int(i) % columns * size, y = int(i) / columns * size;
    View view;
    view.from = from;
    sheet.Lay(Draw(s, size, size - 16, Fit(s, view)), x, y + 14);
    Letters(sheet, x + 4, y + 3, names[i] + " " + std::to_string(model.Triangles()));
  }
  sheet.Save(sheets / (name + ".png"));
}

void Studio::Board(const std::string& name, const std::string& folder, int factor) const {
  if (pictures.contains(folder)) Board(name, pictures.at(folder), factor);
}
void Studio::Board(const std::string& name, const std::vector<std::pair<std::string, Picture>>& all, int factor) const {
  if (sheets.empty() || all.empty()) return;
  int x = 8, y = 8, row = 0;
  Picture sheet(1400, 1600, Rgb(0x5E6E62));
  for (const auto& [title, picture] : all) {
    const Picture p = picture.Larger(factor);
    // Pictures 64 wide advance by 72: the nineteenth starts at 1304 and still fits in 1400, the
    // twentieth would start at 1376 and wraps. The extra 24 leaves room for titles.
    if (x + p.width > sheet.width) x = 8, y += row + 24, row = 0;
    sheet.Lay(p, x, y);
    Letters(sheet, x, y + p.height + 3, title.substr(0, size_t(std::max(p.width, 56)) / 8));
    x += std::max(p.width, 56) + 8, row = std::max(row, p.height);
  }
  sheet.Part(0, 0, sheet.width, std::min(sheet.height, y + row + 20)).Save(sheets / (name + ".png"));
}

void Studio::Strip(const std::string& name, const Model& figure, const std::vector<Clip>& clips,
                   const std::string& held, int frames, const std::string& leftHeld) const {
  if (sheets.empty()) return;
  Model model = figure;
  if (!held.empty()) model.parts.push_back({held, Get(held).parts[0].mesh, Find(model.skeleton, "hand_r_socket")});
  if (!leftHeld.empty())
    model.parts.push_back({leftHeld, Get(leftHeld).parts[0].mesh,
                           Find(model.skeleton, leftHeld == "shield" ? "shield_socket" : "hand_l_socket")});
  Surface rest = Posed(model, Rest(model.skeleton));
  View front = Fit(rest, View{.from = {0.25f, 0.25f, 1}});
  // The larger height serves both views, so the figure keeps one scale throughout.
  front.height = std::max(front.height, Fit(rest, View{.from = {-1, 0.15f, 0.05f}}).height);
  const int w = 1600 / frames, h = int(float(w) * 1.15f);
  Picture sheet(frames * w, h * 2 * int(clips.size()), GROUND);
  for (size_t k = 0; k < clips.size(); k++)
    for (int i = 0; i < frames; i++) {
      const auto& all = clips[k].frames;
      // A loop stops short of its last pose, other clips reach it: with 31 poses and 10 columns a
      // loop shows 0, 3 ... 27, the others 0, 3, 7 ... 30.
      const auto at = std::lround(float(all.size() - 1) * float(i) / float(clips[k].loop ? frames : frames - 1));
      const Surface s = Posed(model, all[size_t(at)]);
      for (int v = 0; v < 2; v++) {
        View view{.from = v ? vec3(0.25f, 0.25f, 1) : vec3(-1, 0.15f, 0.05f),
                  .middle = front.middle,
                  .height = front.height * 1.15f,
                  .samples = 3};
        // Only the height of the middle is kept, so both views aim at the axis through the origin.
        view.middle.x = view.middle.z = 0;
        sheet.Lay(Draw(s, w, h, view), i * w, int(k * 2 + v) * h);
      }
      Letters(sheet, 4, int(k * 2) * h + 4, clips[k].name);
    }
  sheet.Save(sheets / (name + ".png"));
}
}  // namespace art
