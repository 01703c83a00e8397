#pragma once
#include "support/desk/clerk.h"
#include "support/desk/hands.h"
#include "track/meeting_fixture.h"

namespace track {

using test::click;
using test::control;
using test::typeOn;

/// The windows of a meeting, whose questions are answered by `clerk_`.
class MeetingWindows : public test::OnTheTrack {
protected:
    test::Clerk clerk_;
};

}
