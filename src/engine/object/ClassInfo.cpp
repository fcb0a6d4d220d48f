#include "engine/object/ClassInfo.h"

#include <algorithm>
#include <unordered_map>

#include "engine/base/Log.h"
#include "engine/object/Hooks.h"

namespace engine {

// ---------------------------------------------------------------- classes by name

namespace {

// Filled before main() by the Register objects; read only afterwards.
std::vector<const ClassInfo& (*)()>& Registered() {
  static std::vector<const ClassInfo& (*)()> classes;
  return classes;
}

const std::unordered_map<std::string_view, const ClassInfo*>& ClassesByName() {
  static const auto byName = [] {
    std::unordered_map<std::string_view, const ClassInfo*> made;
    for (const auto info : Registered())
      if (!made.emplace(info().name, &info()).second && made[info().name] != &info())
        LogError("Classes", Str("two classes are called ", info().name, ": files can only name one"));
    return made;
  }();
  return byName;
}

}  // namespace

void detail::AddClass(const ClassInfo& (*info)()) { Registered().push_back(info); }

const ClassInfo* FindClass(std::string_view name) {
  const auto found = ClassesByName().find(name);
  return found == ClassesByName().end() ? nullptr : found->second;
}

std::vector<const ClassInfo*> ClassesDerivedFrom(const ClassInfo& base) {
  std::vector<const ClassInfo*> found;
  for (const auto& [name, info] : ClassesByName())
    if (info->Is(base)) found.push_back(info);
  std::sort(found.begin(), found.end(), [](auto* a, auto* b) { return a->name < b->name; });
  return found;
}

ClassInfo::ClassInfo(std::string_view name, const std::type_info& type, void (*describe)(ClassInfo& made))
    : name(name), type(&type) {
  describe(*this);
}
ClassInfo::~ClassInfo() = default;

void ClassInfo::SetBase(const ClassInfo& other) {
  base = &other;
  remoteCalls = other.remoteCalls;
}
void ClassInfo::Add(const FieldInfo& field) { fields.push_back(field); }
void ClassInfo::Add(const MethodInfo& method) { methods.push_back(method); }
void ClassInfo::Add(const RemoteCallInfo& call) {
  remoteCalls.push_back(call);
  remoteCalls.back().index = static_cast<uint32_t>(remoteCalls.size() - 1);
}
void ClassInfo::AddNeeded(const ClassInfo& (*other)()) { needs.push_back(other); }

bool ClassInfo::Is(const ClassInfo& other) const {
  for (const ClassInfo* at = this; at; at = at->base)
    if (at == &other) return true;
  return false;
}

namespace {
template <class Entry, class Fits>
const Entry* FindEntry(const ClassInfo* at, std::vector<Entry> ClassInfo::* list, const Fits& fits) {
  for (; at; at = at->base)
    for (const Entry& entry : at->*list)
      if (fits(entry)) return &entry;
  return nullptr;
}
}  // namespace

const FieldInfo* ClassInfo::FindField(std::string_view wanted) const {
  return FindEntry(this, &ClassInfo::fields, [&](const FieldInfo& field) { return field.name == wanted; });
}
const MethodInfo* ClassInfo::FindMethod(std::string_view wanted) const {
  return FindEntry(this, &ClassInfo::methods, [&](const MethodInfo& method) { return method.name == wanted; });
}
const RemoteCallInfo* ClassInfo::FindRemoteCall(std::string_view wanted) const {
  for (auto call = remoteCalls.rbegin(); call != remoteCalls.rend(); ++call)
    if (call->name == wanted) return &*call;
  return nullptr;
}

// ---------------------------------------------------------------- hooks

namespace {
using HookKey = std::pair<const std::type_info*, std::string>;
struct HookTable {
  std::vector<std::pair<HookKey, detail::HookEntry>> declared;
  // What FindHooks has worked out, by class, then by point.
  std::unordered_map<const std::type_info*, std::vector<std::pair<std::string, std::vector<detail::HookEntry>>>> known;
};
HookTable& Hooks() {
  static HookTable table;
  return table;
}
}  // namespace

void detail::AddHook(const std::type_info& type, std::string_view name, HookEntry entry) {
  Hooks().declared.push_back({{&type, std::string(name)}, std::move(entry)});
  Hooks().known.clear();
}

const std::vector<detail::HookEntry>* detail::FindHooks(const std::type_info& type, const ClassInfo* info,
                                                        std::string_view name) {
  HookTable& table = Hooks();
  if (table.declared.empty()) return nullptr;
  auto& points = table.known[&type];
  for (auto& [point, hooks] : points)
    if (point == name) return hooks.empty() ? nullptr : &hooks;

  std::vector<HookEntry> found;
  const auto collect = [&](const std::type_info& declaring) {
    for (const auto& [key, entry] : table.declared)
      if (*key.first == declaring && key.second == name) found.push_back(entry);
  };
  if (!info) collect(type);
  for (; info; info = info->base) collect(*info->type);
  points.emplace_back(std::string(name), std::move(found));
  return points.back().second.empty() ? nullptr : &points.back().second;
}

void detail::RunHooks(const std::vector<HookEntry>& hooks, std::string_view name, void* self,
                      const std::type_info& arguments, void* const* values) {
  const std::vector<HookEntry> snapshot = hooks;  // a hook may be the first to ask for another point
  try {
    for (const HookEntry& hook : snapshot) {
      if (*hook.arguments != arguments) {
        LogError("Hooks", Str("a hook of \"", name, "\" takes other arguments than are passed"));
        return;
      }
      hook.run(self, values);
    }
  } catch (...) {
    LogException("Hooks", Str("the hooks of \"", name, "\""));
  }
}

}  // namespace engine
