#pragma once

#include <QIcon>
#include <QImage>

class JOV_GfxContext2d;
class JOV_Icon;
class JOV_Image;

/// The pixels of a drawing context, sharp on the screen that it was made for. They are shared, so
/// the context must outlive the result.
QImage ShareQImage(JOV_GfxContext2d& context);
QImage ToQImage(const JOV_Image& image);
QIcon ToQIcon(const JOV_Icon& icon);
