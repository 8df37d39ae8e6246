#pragma once

#include "platform/Commands.h"
#include "series/SamplesToMeasure.h"

#include <QObject>

class CAcquisition;
class CDiaBar;
class CFrameWindow;
class CMeasurement;
struct TReportSources;

// The commands of the menu "Measure", and the report.
class CMeasurementCommands : public QObject, public CCommandTarget {
  public:
    CMeasurementCommands(CFrameWindow& frame, const TReportSources& sources, const CAcquisition& acquisition,
                         CDiaBar& bar, CMeasurement& measurement);

    // A list as its dialog has filled it; without one, the user has cancelled.
    struct TSeries {
        std::unique_ptr<TSamplesToMeasure> list;
        TRunOptions options;
    };
    // Declares the command that asks for a list of this kind and starts it, or ends such a list while it runs.
    void OnSeriesCommand(int id, std::string kind, std::function<TSeries()> ask);

  private:
    void AddModeCommands();
    void AddAveragingCommands();
    void SetAveragingCount(int32_t count);
    int CurrentAveragingCommand() const;
    bool IsFreeToChange() const;

    CFrameWindow& m_frame;
    const TReportSources& m_sources;
    CDiaBar& m_bar;
    CMeasurement& m_measurement;
};
