#pragma once

#include <memory>

/// What Workspace::Subscribe answers: the receiver is called as long as this is kept. It may go at
/// any time, also during a call and after the workspace.
using Subscription = std::shared_ptr<void>;
