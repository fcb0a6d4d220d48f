#include "engine/object/Object.h"

#include <vector>

#include "engine/object/ClassInfo.h"
#include "engine/task/Task.h"

namespace engine {

Object::~Object() {
  if (!life_) return;  // nothing has ever referred to it
  EndLife();
  if (--life_->references == 0) delete life_;
}

const ClassInfo& Object::Class() const { return ClassOf<Object>(); }

const std::string& Object::Name() const {
  static const std::string none;
  return none;
}

int32_t Object::InstanceId() const {
  static int32_t last = 0;
  if (instanceId_ == 0) instanceId_ = --last;
  return instanceId_;
}

void Object::EndLife() {
  GetLife()->alive = false;       // a Ref made from here on reads none as well
  std::vector<TaskState*> tasks;  // ending one may end others
  for (TaskState* task = life_->tasks; task; task = task->Next()) {
    task->Retain();
    tasks.push_back(task);
  }
  for (TaskState* task : tasks) {
    task->Stop();
    task->Release();
  }
}

}  // namespace engine
