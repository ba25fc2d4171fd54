/*
 * Draws the empty mat and handles its zoom and scrolling. Drawing is measured in inches from the
 * corner of the grid: MatOrigin tells where that corner lies in the viewport, and Grid turns
 * inches into pixels. Zooming, fitting and resizing end in UpdateScrollBars, which sets the ranges
 * for the new size and asks for a repaint. While m_bFits holds, a resize also chooses the zoom.
 */
#include "app/main/mat_view.h"

#include <QPainter>
#include <QScrollBar>
#include <QWheelEvent>

#include "ui/native/form_loader.h"

namespace {

const FormView<JOVNS_VektMatNSView> s_formView;

constexpr double kPixelsPerInch = 96;
constexpr int kInches = 12;
constexpr double kBorder = 0.5;  // around the grid, in inches; holds the rulers
// 12 inches of grid with half an inch on either side make 13.
constexpr double kMatSize = kInches + 2 * kBorder;
constexpr double kMargin = 0.36;  // of ground around the mat
constexpr double kMinimumZoom = 0.1;
constexpr double kMaximumZoom = 20;

// GetColors fills these by position, so a colour added or moved here needs the same place in both
// of its lists.
struct Colors {
  QColor ground, shadow, mat, edge, sheet, fine, line, ruler;
};

Colors GetColors(const QPalette& palette) {
  // Lightness runs from 0 to 255, so the palette counts as dark below the middle.
  const bool dark = palette.color(QPalette::Window).lightness() < 128;
  if (dark)
    return {QColor(0x24272a), QColor(0, 0, 0, 90), QColor(0x1f5265), QColor(0x2f6c82),
            QColor(0x2c3236), QColor(0x353c41),    QColor(0x46525a), QColor(0xd3e7ee)};
  return {QColor(0xe4e7e9), QColor(30, 50, 60, 60), QColor(0x2b7a99), QColor(0x1f6580),
          QColor(0xfbfdfd), QColor(0xe6eff2),       QColor(0xbcd3dc), QColor(0xf2fafc)};
}

// Lays lines one device pixel wide onto whole device pixels, so that they are sharp at every zoom.
class Grid {
 public:
  Grid(QPainter& painter, QPointF origin, double inch)
      : m_painter(painter),
        m_origin(origin),
        m_inch(inch),
        m_pixel(1 / painter.device()->devicePixelRatio()) {}

  QRectF Area(double left, double top, double width, double height) const {
    // Both corners are snapped, rather than one corner and the size, so that areas sharing an edge
    // in inches meet exactly.
    const QPointF from = Snap(left, top), to = Snap(left + width, top + height);
    return {from, to};
  }

  void Lines(double step, QColor color) {
    const QRectF area = Area(0, 0, kInches, kInches);
    // The outer edges are left out: a step of 0.25 gives 47 lines each way.
    for (int i = 1; i * step < kInches; ++i) {
      const QPointF at = Snap(i * step, i * step);
      m_painter.fillRect(QRectF(at.x(), area.top(), m_pixel, area.height()), color);
      m_painter.fillRect(QRectF(area.left(), at.y(), area.width(), m_pixel), color);
    }
  }

  /// Marks along the four edges, outwards.
  void Marks(double step, double length, QColor color) {
    const QRectF area = Area(0, 0, kInches, kInches);
    const double size = length * m_inch;
    // Here both ends count: a step of 0.5 gives 25 marks on each edge, from 0 to 12.
    for (int i = 0; i * step <= kInches; ++i) {
      const QPointF at = Snap(i * step, i * step);
      m_painter.fillRect(QRectF(at.x(), area.top() - size, m_pixel, size), color);
      m_painter.fillRect(QRectF(at.x(), area.bottom(), m_pixel, size), color);
      m_painter.fillRect(QRectF(area.left() - size, at.y(), size, m_pixel), color);
      m_painter.fillRect(QRectF(area.right(), at.y(), size, m_pixel), color);
    }
  }

 private:
  QPointF Snap(double x, double y) const {
    // At a device pixel ratio of 2, m_pixel is 0.5 and 10.3 becomes 10.5.
    const auto snap = [this](double value) { return std::round(value / m_pixel) * m_pixel; };
    return {snap(m_origin.x() + x * m_inch), snap(m_origin.y() + y * m_inch)};
  }

  QPainter& m_painter;
  QPointF m_origin;
  double m_inch;
  double m_pixel;
};

// Soft at its edge: layers of growing size, each as strong as it is near.
void DrawShadow(QPainter& painter, const QRectF& mat, double radius, double reach, QColor color) {
  constexpr int kLayers = 16;
  // The layers weigh 16 down to 1, together 136. With the factor 2 / 256 that makes 1.06, so
  // beside the mat, where all of them overlap, the shadow comes to about the alpha of its colour.
  const float strength = color.alphaF() * 2 / (kLayers * kLayers);
  for (int layer = 1; layer <= kLayers; ++layer) {
    const double grow = reach * layer / kLayers;
    color.setAlphaF(strength * static_cast<float>(kLayers - layer + 1));
    painter.setBrush(color);
    painter.drawRoundedRect(mat.adjusted(-grow, -grow, grow, grow).translated(0, reach * 0.25),
                            radius + grow, radius + grow);
  }
}

void DrawNumbers(QPainter& painter, const Grid& grid, double inch, QColor color) {
  QFont font = painter.font();
  // QFont takes no pixel size of 0, hence the lower limit. An inch of 96 pixels gives 16.
  font.setPixelSize(std::max(static_cast<int>(inch * 0.17), 1));
  font.setWeight(QFont::DemiBold);
  painter.setFont(font);
  painter.setPen(color);
  constexpr double kRoom = kBorder - 0.1;  // beyond the marks
  for (int i = 0; i <= kInches; ++i) {
    const QString text = QString::number(i);
    // The box is 0.4 inches wide and centred on its mark: for 3 it runs from 2.8 to 3.2.
    const double middle = i - kRoom / 2;
    for (const double edge : {-kBorder, kInches + 0.1}) {
      painter.drawText(grid.Area(middle, edge, kRoom, kRoom), Qt::AlignCenter, text);
      painter.drawText(grid.Area(edge, middle, kRoom, kRoom), Qt::AlignCenter, text);
    }
  }
}

}  // namespace

JOVNS_VektMatNSView::JOVNS_VektMatNSView(QWidget* parent) : QAbstractScrollArea(parent) {
  setFrameShape(QFrame::NoFrame);
}

void JOVNS_VektMatNSView::SetZoom(double zoom) {
  ZoomAt(zoom, QRectF(viewport()->rect()).center());
}

void JOVNS_VektMatNSView::ZoomToFit() {
  m_bFits = true;
  m_zoom = FitZoom();
  UpdateScrollBars();
}

double JOVNS_VektMatNSView::FitZoom() const {
  // This is the size without scroll bars, so the result doesn't depend on whether they are
  // showing. The shorter side decides.
  const QSize size = maximumViewportSize();
  const double room =
      std::min(size.width(), size.height()) / ((kMatSize + 2 * kMargin) * kPixelsPerInch);
  return std::clamp(room, kMinimumZoom, kMaximumZoom);
}

void JOVNS_VektMatNSView::ZoomAt(double zoom, QPointF kept) {
  // Taken with the old zoom and the old scroll position, so it has to come before both change.
  const QPointF inches = (kept - MatOrigin()) / (m_zoom * kPixelsPerInch);
  m_zoom = std::clamp(zoom, kMinimumZoom, kMaximumZoom);
  // Cleared before UpdateScrollBars, which would otherwise leave the bars no range to scroll in.
  m_bFits = false;
  UpdateScrollBars();
  // How far the kept point has slipped; scrolling by as much brings it back. The bars limit this
  // at their ends, and a mat that fits the view stays centred instead.
  const QPointF moved = MatOrigin() + inches * m_zoom * kPixelsPerInch - kept;
  horizontalScrollBar()->setValue(horizontalScrollBar()->value() + qRound(moved.x()));
  verticalScrollBar()->setValue(verticalScrollBar()->value() + qRound(moved.y()));
}

void JOVNS_VektMatNSView::UpdateScrollBars() {
  // At zoom 1 this is 13.72 inches, or 1317 pixels.
  const int size = qRound((kMatSize + 2 * kMargin) * m_zoom * kPixelsPerInch);
  const QSize room = maximumViewportSize();
  const auto update = [&](QScrollBar* bar, int page) {
    bar->setPageStep(page);
    bar->setSingleStep(qRound(m_zoom * kPixelsPerInch / 4));
    // While the mat is to fit there is no scrolling, even in a view too small for the least zoom.
    bar->setRange(0, m_bFits ? 0 : std::max(size - page, 0));
  };
  update(horizontalScrollBar(), room.width());
  update(verticalScrollBar(), room.height());
  viewport()->update();
}

// Where the grid begins. A mat smaller than the view lies in its middle.
QPointF JOVNS_VektMatNSView::MatOrigin() const {
  const double inch = m_zoom * kPixelsPerInch;
  const double whole = (kMatSize + 2 * kMargin) * inch;
  const auto origin = [&](double room, const QScrollBar* bar) {
    // A smaller mat gets half of the spare room, and a larger one is shifted by the bar. The grid
    // begins 0.86 inches inside the ground: margin plus border.
    return std::max((room - whole) / 2, 0.0) - bar->value() + (kMargin + kBorder) * inch;
  };
  return {origin(viewport()->width(), horizontalScrollBar()),
          origin(viewport()->height(), verticalScrollBar())};
}

void JOVNS_VektMatNSView::paintEvent(QPaintEvent*) {
  const Colors colors = GetColors(palette());
  const double inch = m_zoom * kPixelsPerInch;
  QPainter painter(viewport());
  painter.fillRect(viewport()->rect(), colors.ground);
  painter.setRenderHint(QPainter::Antialiasing);
  Grid grid(painter, MatOrigin(), inch);

  const QRectF mat = grid.Area(-kBorder, -kBorder, kMatSize, kMatSize);
  const double radius = 0.3 * inch;
  painter.setPen(Qt::NoPen);
  DrawShadow(painter, mat, radius, 0.3 * inch, colors.shadow);
  painter.setBrush(colors.mat);
  painter.drawRoundedRect(mat, radius, radius);

  // Grid has already put its edges on whole device pixels, so smoothing is needed only for the
  // round corners above.
  painter.setRenderHint(QPainter::Antialiasing, false);
  painter.fillRect(grid.Area(0, 0, kInches, kInches), colors.sheet);
  // The quarter lines appear from a zoom of 0.3125, where they are 7.5 pixels apart. The inch
  // lines come later and cover every fourth of them.
  if (inch >= 30) grid.Lines(0.25, colors.fine);
  grid.Lines(1, colors.line);
  if (inch >= 60) grid.Marks(0.125, 0.04, colors.ruler);
  grid.Marks(0.5, 0.06, colors.ruler);
  grid.Marks(1, 0.1, colors.ruler);
  DrawNumbers(painter, grid, inch, colors.ruler);
}

void JOVNS_VektMatNSView::resizeEvent(QResizeEvent*) {
  if (m_bFits) m_zoom = FitZoom();
  UpdateScrollBars();
}

void JOVNS_VektMatNSView::wheelEvent(QWheelEvent* event) {
  if (!(event->modifiers() & Qt::ControlModifier)) return QAbstractScrollArea::wheelEvent(event);
  // A usual notch is 120 and multiplies the zoom by 1.2, two by 1.44. A notch back divides by the
  // same, so it undoes the first unless a limit was reached.
  ZoomAt(m_zoom * std::pow(1.2, event->angleDelta().y() / 120.0), event->position());
}
