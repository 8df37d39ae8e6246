#pragma once

#include "platform/Questions.h"
#include "services/Services.h"

#include <QPoint>

class CImportedProducts;
class QWidget;

// The commands of the handheld menu in the products window. What they give back is for ShowResultBalloon; none: the
// user has cancelled, or has seen the failure.
using TModeNotice = std::optional<TMessageText>;

TModeNotice RunModeImportDialog(QWidget* parent, const TServices& services, CImportedProducts& products);
void RunModeDeleteDialog(QWidget* parent, const TServices& services);
void RunMeasDownloadDialog(QWidget* parent, const TServices& services);

// These two need an active product.
TResult<TModeNotice> SendProductToHandheld(const TServices& services);
TResult<TModeNotice> ChooseModePicture(QWidget* parent, const TServices& services);

// The first line of the text is the balloon's title.
void ShowResultBalloon(const QWidget* control, TMessageText message, std::optional<QPoint> point = {});
