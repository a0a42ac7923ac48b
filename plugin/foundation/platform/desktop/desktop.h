// What the plug-in needs of GTK 2 and Xlib. It stands in a shared object of its own beside the plug-in,
// "verane-desktop.so", so that nobody needs the two libraries who doesn't call it.
#pragma once

struct DesktopFunctions {
  // A centred, realised window of one pixel, never shown. Null without a display.
  void* (*newRootWindow)(bool decorated);
  // The X display, window and screen of a GTK widget, which is realised first when needed.
  void* (*xdisplay)(void* widget);
  unsigned long (*xwindow)(void* widget);
  void* (*xscreen)(void* widget);
};

extern "C" __attribute__((visibility("default"))) const DesktopFunctions veraneDesktop;
