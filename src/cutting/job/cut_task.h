#pragma once

#include "cutting/job/cut_order.h"
#include "cutting/job/placement.h"

/// All that a driver needs for one job. It shares nothing with the page, and goes to the worker.
struct CutTask {
  /// With the settings as they are now.
  JOV_VektCutter cutter;
  CutLayout layout;
  JOV_VektCutOrderOptions order;
  std::vector<JOV_VektCutterSettingsToolData> vTools;
  /// The job, and those that go on from it without a stop. Each is ordered by itself; the folds of
  /// all are in the first.
  std::vector<std::vector<CutOutline>> vParts;
  /// Its place in the run, from 1.
  int nJobNumber = 1;
  int nJobCount = 1;
  /// An earlier job of the run has worked on this piece of material.
  bool bSheetBegun = false;
  /// The material would be fed on after it, were there not more to do on this piece.
  bool bFeedPutOff = false;
  /// Another run cuts this piece, and has to begin where this one did.
  bool bCutsWait = false;
  /// The user has passed it over: nothing is cut, and only the move after the cut is made.
  bool bSkipped = false;
  /// The largest blade offset and overcut of the run, in millimetres.
  double dBladeOffsetMm = 0;
  double dOvercutMm = 0;
  /// Around what earlier jobs of the run have left on this piece. Document units.
  JOV_Rect<double> begun;

  CutOrderSetting GetOrderSetting() const {
    const JOV_Rect<double> mat = layout.GetMatRect();
    const JOV_VektCutterSettings& settings = cutter.GetSettings();
    CutOrderSetting setting{order,
                            cutter.GetOriginConvention(),
                            layout.bVertical,
                            {mat.right, mat.bottom},
                            settings.GetToolCount() > 1 || settings.DrawsAndCutsInOneJob()};
    if (layout.tile || settings.m_bCutMirrorH || settings.m_bCutMirrorV) {
      CutLayout one = layout;
      one.copies = {};
      setting.place = JobPlacement(cutter, one).GetPreviewMatrices()[0];
    }
    return setting;
  }
};
