#pragma once

#include <QProxyStyle>

namespace platform {

/// The style that the user has chosen, or the one of this name. A click in a file dialog only shows
/// the file's preview, or takes its name, where some desktops would have it opened or saved.
class ChosenStyle : public QProxyStyle {
 public:
  using QProxyStyle::QProxyStyle;
  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* answer) const override;
};

/// How the program's windows look: Qt's Fusion style, drawn flat and with rounded corners in the
/// colours of the palette, so that light and dark come from the palette alone.
class WindowStyle : public ChosenStyle {
 public:
  WindowStyle();

  using QProxyStyle::polish;
  void polish(QApplication* application) override;
  void polish(QWidget* view) override;
  void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override;
  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override;
  void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                          QPainter* painter, const QWidget* widget) const override;
  QRect subElementRect(SubElement element, const QStyleOption* option,
                       const QWidget* widget) const override;
  QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                       const QWidget* widget) const override;
  QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                         const QWidget* widget) const override;
  int pixelMetric(PixelMetric metric, const QStyleOption* option,
                  const QWidget* widget) const override;
  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* answer) const override;
};

}  // namespace platform
