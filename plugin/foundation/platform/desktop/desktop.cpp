#include "plugin/foundation/platform/desktop/desktop.h"

#include <gdk/gdkx.h>
#include <gtk/gtk.h>

static void* newRootWindow(bool decorated) {
  // Numbers must not follow the user's locale, which GTK would set.
  gtk_disable_setlocale();
  if (!gtk_init_check(nullptr, nullptr)) return nullptr;
  GtkWidget* window = gtk_window_new(GTK_WINDOW_TOPLEVEL);
  gtk_window_set_position(GTK_WINDOW(window), GTK_WIN_POS_CENTER);
  gtk_widget_set_size_request(window, 1, 1);
  gtk_window_set_decorated(GTK_WINDOW(window), decorated);
  gtk_widget_realize(window);
  return window;
}

static GdkWindow* windowOf(void* widget) {
  gtk_widget_realize(GTK_WIDGET(widget));
  return gtk_widget_get_window(GTK_WIDGET(widget));
}

const DesktopFunctions veraneDesktop{
    newRootWindow,
    [](void* widget) -> void* { return GDK_WINDOW_XDISPLAY(windowOf(widget)); },
    [](void* widget) { return GDK_WINDOW_XID(windowOf(widget)); },
    [](void* widget) -> void* { return GDK_SCREEN_XSCREEN(gtk_widget_get_screen(GTK_WIDGET(widget))); },
};
