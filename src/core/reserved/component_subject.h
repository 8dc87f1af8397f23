#pragma once
#include "core/subjects.h"
#include "engine/scene/node.h"

// Subscriptions that concern only one node:
//   node->GetOrAdd<ComponentSubject>()->Subscribe(this, &Door::OnKnock)
class ComponentSubject : public engine::Component, public SubjectAggregation {};
