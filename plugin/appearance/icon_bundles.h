// Icons of the user interface, made of the images that the plug-in carries. They live as long as the process.
#pragma once

#include "host/api/types.h"

struct _t_QVIconBundleRec6;

// By file name. A letter N, D or H before the extension stands for the normal, disabled and highlighted
// image: all three that exist are in the bundle. The same bundle each time; null when there is no image.
_t_QVIconBundleRec6* miGetIconBundle6FromName(const char* name);

// A new one of the images that exist; names may be null. A file ".bundle" holds all states by itself. Null
// when there is no image.
_t_QVIconBundleRec6* mdCreateIconBundle6FromName(const char* normal, const char* disabled,
                                                 const char* highlighted);
// The same by the numbers of images, on a platform where they have any.
_t_QVIconBundleRec6* mdCreateIconBundle6(i32 kind, i32 normal, i32 disabled, i32 highlighted);
