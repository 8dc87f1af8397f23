#pragma once
#include "core/subjects.h"
#include "engine/scene/node.h"

// Notifications that only concern one node:
//   node->GetOrAdd<ComponentSubject>()->Subscribe(this, &Door::OnKnock)
class ComponentSubject : public engine::Component, public SubjectAggregation {};
