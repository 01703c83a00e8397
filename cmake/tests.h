#pragma once
#include "upper.h"
#include <gtest/gtest.h>
