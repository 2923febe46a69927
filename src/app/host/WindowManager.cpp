#include "app/host/WindowManager.h"

#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>

namespace Kavrel::Orvo {

bool HasWindowManager(QGuiApplication const& application) {
  auto const* const x11 = application.nativeInterface<QNativeInterface::QX11Application>();
  xcb_connection_t* const server = x11 ? x11->connection() : nullptr;  // null with the platform "offscreen", too
  if (!server || xcb_connection_has_error(server) != 0) return true;   // after an error, Qt ends the application
  xcb_window_t const root = xcb_setup_roots_iterator(xcb_get_setup(server)).data->root;
  std::unique_ptr<xcb_get_window_attributes_reply_t, decltype(&std::free)> const attributes(
      xcb_get_window_attributes_reply(server, xcb_get_window_attributes(server, root), nullptr), &std::free);
  // Only one client at a time can redirect the windows: the window manager.
  return attributes && (attributes->all_event_masks & XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT) != 0;
}

}  // namespace Kavrel::Orvo
