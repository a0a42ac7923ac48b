// Dates of the host as Date objects of scripts and back.
#pragma once

#include "host/api/script.h"

// Null for a date that there is not, such as signed files may have.
void JVValSetTime(_s_JVValRec* value, const _t_QSTimeRec* record);
// In local time. False for anything but a Date.
bool JVValGetTime(_s_JVValRec* value, _t_QSTimeRec* record);
