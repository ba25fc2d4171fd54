#pragma once

#include <functional>
#include <string>

/// A form of the gallery's own, for DoModal.
#define GALLERY_FORM(name) (GetGalleryFolder() + name).c_str()
std::string GetGalleryFolder();

/// One page of the gallery, which stands in a file of its own:
///
///     const GalleryPage s_page("colour_picker", [] { ... });
///
/// The function shows a modal window and returns when it is closed.
struct GalleryPage {
  GalleryPage(const char* name, std::function<void()> show);
};
