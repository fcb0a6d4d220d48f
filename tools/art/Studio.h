// Writes finished art into the game's files, and contact sheets to look at. There is one function for each kind of art.
#pragma once
#include <map>

#include "Draw.h"
#include "Humanoid.h"

namespace art {
class Studio {
 public:
  // No contact sheets are made if `sheets` is empty.
  Studio(std::filesystem::path art, std::filesystem::path sheets);

  // Stores a model with its shade, and remembers it for icons and sprites.
  Model& Keep(const std::string& name, Model model, Shade shade = {});
  Model& Keep(const std::string& name, Mesh mesh, Shade shade = {}) {
    return Keep(name, Model{{}, {{name, std::move(mesh)}}, {}}, shade);
  }
  void Show(const std::string& name, Model model) { models[name] = std::move(model); }  // only for sheets and icons
  const Model& Get(const std::string& name) const;
  const Picture& GetPicture(const std::string& folder, const std::string& name) const;
  void Keep(const std::string& folder, const std::string& name, const Picture& picture);
  void Write(const std::string& file, const std::string& text) const;
  std::filesystem::path Path(const std::string& file) const { return art / file; }

  // All models named so, side by side.
  void Sheet(const std::string& name, const std::vector<std::string>& models, int size = 220,
             vec3 from = {0.6f, 0.45f, 1}) const;
  // All pictures of a folder on a quiet ground.
  void Board(const std::string& name, const std::string& folder, int factor = 1) const;
  void Board(const std::string& name, const std::vector<std::pair<std::string, Picture>>& all, int factor = 1) const;
  // Clips as strips, seen from the side and from the front; `held` hangs on the right hand.
  void Strip(const std::string& name, const Model& model, const std::vector<Clip>& clips, const std::string& held = "",
             int frames = 10, const std::string& leftHeld = "") const;
  bool Sheets() const { return !sheets.empty(); }

 private:
  std::filesystem::path art, sheets;
  std::map<std::string, Model> models;
  std::map<std::string, std::vector<std::pair<std::string, Picture>>> pictures;
};

void MakeFigures(Studio& studio);
void MakeBeasts(Studio& studio);
void MakeEquipment(Studio& studio);
void MakeNature(Studio& studio);
void MakeBuildings(Studio& studio);
void MakeCastles(Studio& studio);
void MakeThings(Studio& studio);
void MakeWilds(Studio& studio);
void MakeInterface(Studio& studio);
void MakeIcons(Studio& studio);
void MakeParticles(Studio& studio);
void MakeSprites(Studio& studio);
void MakeSounds(Studio& studio);
void MakeMusic(Studio& studio);
void MakeScene(Studio& studio);
Picture GameName();
}  // namespace art
