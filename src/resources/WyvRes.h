#pragma once

#include "platform/Resources.h"

// The main program's resource library. Start-up makes it the current one.
const CResourceLibrary& WyvRes();

// Its tables, one file for each subsystem.
extern const std::span<const TDialogResource> AcquisitionDialogs;
extern const std::span<const TDialogResource> EvaluationDialogs;
extern const std::span<const TDialogResource> AppDialogs;
extern const std::span<const TDialogResource> CommonDialogs;
extern const std::span<const TDialogResource> CameraDialogs;
extern const std::span<const TDialogResource> PeriodicDialogs;
extern const std::span<const TDialogResource> DeviceDialogs;
extern const std::span<const TDialogResource> DocumentDialogs;
extern const std::span<const TDialogResource> OptionsDialogs;
extern const std::span<const TDialogResource> HandheldDialogs;
extern const std::span<const TDialogResource> ProductDialogs;
extern const std::span<const TDialogResource> ProfileDialogs;
extern const std::span<const TDialogResource> RegressionDialogs;
extern const std::span<const TDialogResource> SeriesDialogs;
extern const std::span<const TDialogResource> ServicesDialogs;
extern const std::span<const TDialogResource> ReportDialogs;
extern const std::span<const TPictureResource> AppPictures;
extern const std::span<const TPictureResource> CameraPictures;
extern const std::span<const TPictureResource> CommonPictures;
extern const std::span<const TPictureResource> DocumentPictures;
extern const std::span<const TPictureResource> RegressionPictures;
extern const std::span<const TPictureResource> HandheldPictures;
extern const std::span<const TPictureResource> ViewPictures;
extern const std::span<const TTextResource> AcquisitionTexts;
extern const std::span<const TTextResource> AlloyTexts;
extern const std::span<const TTextResource> AnalysisTexts;
extern const std::span<const TTextResource> CameraTexts;
extern const std::span<const TTextResource> AppTexts;
extern const std::span<const TTextResource> EvaluationTexts;
extern const std::span<const TTextResource> CommonTexts;
extern const std::span<const TTextResource> MeasurementTexts;
extern const std::span<const TTextResource> PeriodicTexts;
extern const std::span<const TTextResource> DeviceTexts;
extern const std::span<const TTextResource> DocumentTexts;
extern const std::span<const TTextResource> OptionsTexts;
extern const std::span<const TTextResource> HandheldTexts;
extern const std::span<const TTextResource> ProductTexts;
extern const std::span<const TTextResource> ProfileTexts;
extern const std::span<const TTextResource> RegressionTexts;
extern const std::span<const TTextResource> ReportTexts;
extern const std::span<const TTextResource> ResultTexts;
extern const std::span<const TTextResource> SeriesTexts;
extern const std::span<const TTextResource> ServicesTexts;
extern const std::span<const TTextResource> ViewTexts;
extern const std::span<const TTextResource> XrayDataTexts;
extern const std::span<const TMenuResource> HandheldMenus;
extern const std::span<const TAcceleratorResource> HandheldAccelerators;
extern const std::span<const TAcceleratorResource> ReportAccelerators;

// Of the main window.
extern const std::span<const TMenuItem> Commands;
extern const std::span<const TMenuResource> DocumentMenus;
extern const std::span<const TMenuResource> Menus;
extern const std::span<const TMenuResource> PeriodicMenus;
extern const std::span<const TToolbarResource> Toolbars;
extern const std::span<const THelpTopicResource> AppHelpTopics;
