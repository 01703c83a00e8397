#pragma once
#include "lower.h"
#include <QtWidgets/QtWidgets>
