// Writes small .glb files for tests: numbers go in through Add, the rest is the file's own JSON.
//
//   GlbWriter glb;
//   const int times = glb.Add({0, 1}, "SCALAR");
//   glb.json.Set("animations", ...);
//   const std::string bytes = glb.Bytes();
#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <vector>

#include "engine/base/Text.h"
#include "engine/data/Json.h"

class GlbWriter {
 public:
  engine::Json json;  // everything but buffers, buffer views and accessors

  // The number of the accessor. Types are SCALAR, VEC2, VEC3, VEC4 and MAT4.
  int Add(const std::vector<float>& numbers, const char* type) { return AddBytes(numbers, type, 5126); }
  int AddWhole(const std::vector<uint16_t>& numbers, const char* type) { return AddBytes(numbers, type, 5123); }

  std::string Bytes() const {
    engine::Json whole = json;
    std::string error;
    whole.Set("asset", engine::Json::Parse(R"({"version": "2.0"})", error));
    whole.Set("buffers", engine::Json::Parse(engine::Str("[{\"byteLength\": ", binary_.size(), "}]"), error));
    whole.Set("bufferViews", views_);
    whole.Set("accessors", accessors_);
    std::string text = whole.Write();
    text.resize((text.size() + 3) / 4 * 4, ' ');
    std::string out = "glTF";
    Append(out, {2, static_cast<uint32_t>(28 + text.size() + binary_.size())});
    Append(out, {static_cast<uint32_t>(text.size()), 0x4E4F534A});
    out += text;
    Append(out, {static_cast<uint32_t>(binary_.size()), 0x004E4942});
    return out + binary_;
  }

 private:
  template <class T>
  int AddBytes(const std::vector<T>& numbers, const char* type, int kind) {
    const std::string_view name = type;
    const size_t parts = name == "SCALAR" ? 1 : name == "VEC2" ? 2 : name == "VEC3" ? 3 : name == "VEC4" ? 4 : 16;
    engine::Json view, accessor;
    view.Set("buffer", 0);
    view.Set("byteOffset", binary_.size());
    view.Set("byteLength", numbers.size() * sizeof(T));
    accessor.Set("bufferView", views_.size());
    accessor.Set("componentType", kind);
    accessor.Set("count", numbers.size() / parts);
    accessor.Set("type", type);
    views_.push_back(view);
    accessors_.push_back(accessor);
    binary_.append(reinterpret_cast<const char*>(numbers.data()), numbers.size() * sizeof(T));
    binary_.resize((binary_.size() + 3) / 4 * 4);
    return static_cast<int>(accessors_.size()) - 1;
  }
  static void Append(std::string& out, std::initializer_list<uint32_t> numbers) {
    for (const uint32_t number : numbers) out.append(reinterpret_cast<const char*>(&number), 4);
  }

  std::string binary_;
  engine::Json::Array views_, accessors_;
};
