// Icons of the user interface by file name. A letter N, D or H before the extension stands for the normal,
// disabled and highlighted image: all three that exist are in the bundle.
#pragma once

struct _t_QVIconBundleRec6;

// The same bundle each time, which lives as long as the process; null when there is no image.
_t_QVIconBundleRec6* miGetIconBundle6FromName(const char* name);
