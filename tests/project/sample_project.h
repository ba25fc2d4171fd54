#pragma once

#include "document/appearance/material_preset.h"
#include "document/attachments/rhinestones.h"
#include "document/data.h"
#include "document/objects/canvas_object.h"
#include "document/objects/folder.h"
#include "document/pages/page.h"
#include "document/pictures/image_object.h"
#include "document/pictures/pattern_fill.h"
#include "document/text/arch_text.h"
#include "document/text/text_on_path.h"
#include "document/text/vertical_text.h"
#include "support/source_folder.h"

inline JOV_Path SamplePicture(const std::string& name) {
  return InSourceTree("tests/imaging/data/" + name);
}

inline JOV_VektObject* AddOval(JOV_VektObject& parent, double x, double y) {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  shape->GetOwnPaths().AddOval({x, y, x + 90.1, y + 200.0 / 3});
  shape->RotateAboutCenter(17);
  return parent.AddChild(std::move(shape));
}

inline void AddSampleShapes(JOV_VektObject& parent) {
  JOV_VektGradient gradient;
  gradient.SetStop(JOV_Color::kRed, 0.3f, 0.7f);
  gradient.AddStop({0.3f, JOV_Color::kBlue, 0.2f});
  JOV_VektObject* shaded = AddOval(parent, 0, 0);
  const JOV_Rect<double> box = shaded->GetBounds();
  shaded->SetFillType(FillType::kGradient);
  shaded->SetGradient(&gradient, &box);
  shaded->SetName(std::string(200, 'n') + " <\"é\"\n>");
  shaded->SetFillRule(ObjectFillRule::kWinding);
  shaded->AddZ(12);

  JOV_VektPatternFill pattern{
      .m_nDataId4 = 9, .m_fWidth = 0.2, .m_fRotate = 30, .m_bMirrorH = true};
  pattern.SetImageFile(SamplePicture("plain.bmp"));
  JOV_VektObject* tiled = AddOval(parent, 100, 0);
  tiled->SetFillType(FillType::kPattern);
  tiled->SetPatternFill(&pattern);

  JOV_VektStrokeDash dash{.m_bCustom = true};
  dash.Set({1, 2, 3, 4, 5, 6, 7, 8, 9, 10});
  const JOV_VektCutMaterialPreset material("Vinyl", 5, 80, kCutTool);
  JOV_Color inks;
  inks.SetColorMode(JOV_Color::kCmyk);
  inks.SetCMYK(0.5, 0.25, 0, 0);
  JOV_VektObject* scored = AddOval(parent, 200, 0);
  scored->SetDashSettings(&dash);
  scored->SetCutMaterialPreset(&material);
  scored->SetCutDrawType(CutDrawType::kScore);
  scored->SetTypeAlone(CutDrawType::kCut);
  scored->SetStrokeColor(inks);
  scored->SetStyle(ObjectStyle::kShadowBlackout);

  double x = 0;
  for (const JOV_VektAttachment& attachment :
       {JOV_VektAttachment{JOV_VektRhinestoneSettings{.nAutoAdjustSpacingThreshold = 9}},
        {JOV_VektLatticeSettings{}},
        {JOV_VektLineFillSettings{}},
        {JOV_VektPierceData{}}})
    AddOval(parent, x += 100, 100)->SetAttachment(&attachment);
  parent.AddChild(std::make_unique<JOV_VektObjectRhinestone>())
      ->GetOwnPaths()
      .AddOval({0, 0, 9, 9});
}

inline void AddSampleTexts(JOV_VektObject& parent) {
  JOV_VektObjectGroupText* texts[] = {
      parent.AddChild(std::make_unique<JOV_VektObjectGroupText>()),
      parent.AddChild(std::make_unique<JOV_VektObjectGroupTextVertical>()),
      parent.AddChild(std::make_unique<JOV_VektObjectGroupTextArch>()),
      JOV_VektObjectGroupPath::CreateAround(*AddOval(parent, 0, 300), {45, 300})->GetTextChild()};
  for (JOV_VektObjectGroupText* text : texts) text->InsertText("AV e\u0301\nb", {.size = 0.3});
  texts[0]->SetJustify(TextJustify::kFull);
  texts[2]->RotateAboutCenter(20);
}

/// Two pages with every kind of object, fill and attachment.
inline void FillSampleProject(JOV_VektData& data) {
  data.SetMatSize(12, 24);
  data.SetMaterialSizeRaw(8290, 11000);
  data.SetUnits(DocumentUnits::kMillimeter);
  data.GetProjectInfo().title = "Sample";
  JOV_VektPage& page = data.AppendNewPage();
  auto* layer = page.GetRoot().AddChild(std::make_unique<JOV_VektObjectGroupFolder>());
  auto* group = layer->AddChild(std::make_unique<JOV_VektObjectGroup>());
  AddSampleShapes(*group);
  group->Rotate(10, 20, {1, 1});
  AddSampleTexts(*layer);
  auto* pair = layer->AddChild(std::make_unique<JOV_VektObjectGroup>());
  auto* image = pair->AddChild(std::make_unique<JOV_VektObjectImage>());
  image->LoadFromFile(SamplePicture("orientation6.jpg"));
  image->SetSize(2, 3);
  image->SetPosition(2, 2);
  AddOval(*pair, 200, 200);
  AddOval(*layer, 400, 400)->SetVisible(false);
  page.GetSelection().Select({pair, group->GetChild(1)});
  page.GetGuides().Add({.kind = JOV_VektGuideline::kVertical, .x = 1.0 / 3});
  page.GetTilingData().FitToPage(page.GetRoot().GetBounds(), 12, 24);
  page.GetTilingData().SetRows({.nEven = 2});
  page.GetPrintedLayout() = {{7.5, -11}, 40, false};
  page.GetMaterialPlaces()[pair->GetObjectId()] = 1;
  page.GetRegistration() = {JOV_VektRegistrationArea::kRectangle, {1, 2, 3, 4}};
  auto canvas = std::make_unique<JOV_VektObjectCanvas>();
  AddOval(*canvas, 0, 0);
  canvas->ApplySettings({.viewName = "Front", .width = 3, .angle = 30});
  page.SetCanvasObject(std::move(canvas));

  JOV_VektPage& scanned = data.AppendNewPage();
  AddOval(scanned.GetRoot(), 0, 0)->SetLocked(true);
  JOV_VektRegistrationArea& area = scanned.GetRegistration();
  area = {area.kCorners, {}, {1, 1}, {4, 1}, {4, 5}, {1, 5}, {0, 0, 8.5, 11}};
}
