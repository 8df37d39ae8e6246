#pragma once

#include "analysis/AnalysisDocument.h"
#include "document/Comparison.h"
#include "document/DocumentProperties.h"
#include "document/IncomingSpectrum.h"
#include "document/ShownResult.h"
#include "document/SpectrumNames.h"
#include "platform/Document.h"
#include "platform/Files.h"
#include "spectrum/SpectrumFile.h"

#include <QObject>

#include <functional>
#include <optional>

class COpenSpectra;
struct TServices;

// One measurement as the user holds it: its spectrum, what is known of the sample, the spectra that it is compared
// with, and its analysis. Every operation leaves all that is derived from these up to date and emits Changed, and the
// document follows changed settings and products by itself. It lives on the thread of the windows.
class CWyvDoc : public QObject, public CDocument, public CAnalysisDocument {
    Q_OBJECT

  public:
    explicit CWyvDoc(COpenSpectra& spectra);

    COpenSpectra& Spectra() const { return m_spectra; }
    const TServices& Services() const { return m_services; }
    // Never given twice in a run of the program. A document that is reset for a measurement gets a new one.
    int GetDocumentNumber() const { return m_documentNumber; }
    // False until a file is opened into it, a measurement begins, or another spectrum is laid over it.
    bool HasSpectrum() const { return m_hasSpectrum; }
    // Whether it was ever more than a place for a measurement to come, since it was made or reset for one.
    bool HasHeldCounts() const { return m_hasHeldCounts; }

    // The two measurements of a dual task are twins: a usual one and one of the light elements.
    bool IsLight() const override { return m_spectrum.task == SPECTRUM_TASK_LIGHT; }
    ECondition GetCondition() const { return IsLight() ? ECondition::Light : ECondition::Main; }
    // The title's extension follows.
    void SetLight(bool isLight);
    CWyvDoc* GetTwin() override { return m_twin; }
    const CWyvDoc* GetTwin() const { return m_twin; }
    // This document and, after it, its twin if it has one.
    std::vector<CWyvDoc*> WithTwin();
    std::vector<const CWyvDoc*> WithTwin() const;
    // Whether the file's name says that it is not of this document's kind.
    bool IsOtherKind(const std::filesystem::path& path) const;

    // Files. Failures are told to the user and leave files and document as they were.

    bool OnNewDocument() override;
    bool OnOpenDocument(const std::filesystem::path& path) override;
    bool OnSaveDocument(const std::filesystem::path& path) override { return SaveToFile(path); }
    // Without a path it is "Save As".
    bool DoSave(const std::filesystem::path& path) override;
    // Stops a measurement and offers to save, both after a question.
    bool SaveModified() override;
    // An acquisition ends only after a question of its own.
    bool IsSavedWith(const CDocument& other) const override { return m_twin == &other && !IsAcquiring(); }
    void OnCloseDocument() override;
    // To its file, or where the user says when it has none.
    bool Save();
    // Saves the twin too, under the same name, unless told not to. A wrong extension is corrected after a question. The
    // file at `path` is replaced; about any other that is not the document's own the user is asked first.
    bool SaveToFile(const std::filesystem::path& path, bool saveTwin = true);
    // The bytes of a file with this spectrum and without the comparison. The document stays unsaved.
    std::string MakeCopy() const;
    // Writes a copy of what it and its twin have measured and not saved, or brings that up to date, so that the next
    // start of the program finds it. From then on the copy follows what is known of the sample, until the document is
    // saved. It stays behind when the document closes or holds another measurement. A failure leaves a former copy.
    TStatus KeepCopy(EFlush flush = EFlush::Yes);
    // The same in another folder than that of the copies.
    TStatus KeepCopyIn(const std::filesystem::path& folder, EFlush flush = EFlush::Yes);
    // Offers to save what is unsaved, before the content is replaced. False when the user cancels or saving fails.
    bool OfferToSave();
    void DiscardAndClose();

    // The spectrum. A real time of -1 is not known; temperatures are in kelvin.

    const TSpectrum& GetSpectrum() const override { return m_spectrum; }
    const std::string& GetInstrument() const override { return m_properties.deviceSerial; }
    bool IsCalculated() const override { return m_properties.deviceDescription == CALCULATED; }
    // A whole spectrum that was not measured into this document. The document's kind stays.
    void SetSpectrum(const TSpectrum& spectrum);
    // A spectrum that the program has computed takes the place of all that the document holds but its comparison. It is
    // an untitled, unsaved one then, without a twin and with a new number. The title gets the extension of its kind.
    void HoldComputed(const TSpectrum& spectrum, const std::string& title, const TElementList& markedElements);
    void SetCalibration(const TSpectrumCalibration& calibration);
    bool IsCalibrationAdjusted() const override { return m_properties.calibrationAdjusted; }
    void AdjustCalibration(const TSpectrumCalibration& calibration) override;

    // Atomic numbers.
    const TElementList& GetMarkedElements() const override { return m_markedElements; }
    // As the user marks them, in the twin too. The next new spectra begin with them, unless the marks here
    // began with those of a product or a file: then they concern this measurement alone.
    void MarkElements(const TElementList& elements);
    // Shows them as the program's selection.
    void CopyElementsToApp() const;

    // Measuring.

    // A measurement into this document is starting, running or stopping.
    bool IsAcquiring() const;
    // What the instrument gives, and how far it has come.
    CIncomingSpectrum& Incoming() { return m_incoming; }
    const CIncomingSpectrum& Incoming() const { return m_incoming; }
    // Makes it an untitled, unsaved document of the product's task, with nothing left of what it held. Until it has
    // held counts, though, the description of the sample and the comparison are meant for this measurement, and stay.
    // The twin of a dual task is reset too and becomes the light one; with another task the two part.
    void ResetForAcquisition();

    // Properties.

    const TDocumentProperties& GetProperties() const { return m_properties; }
    // What the file held when it was last opened or saved, with the keys of other programs.
    const CPropertyStore& GetPropertyStore() const { return m_store; }
    // The start of the measurement, else the time of the file, else now.
    TLocalTime GetSpectrumTime() const;
    // A change marks the document as modified. What describes the sample changes in its twin too.
    void EditProperties(const std::function<void(TDocumentProperties&)>& edit);
    // No file keeps it, so there is nothing new to save.
    void SetMeasurementNumber(int32_t number) { m_properties.measurementNumber = number; }

    // The analysis.

    // Null when there is none.
    const TExarResult* GetResult() const { return m_result ? &*m_result : nullptr; }
    // The kept copy gets its document information from this document, and follows it.
    void SetResult(const TExarResult& result, const TDrawnResult& shown) override;
    // The same result, logged or edited since. A document that has dropped its own as out of date does not get it back,
    // and one that was analysed in another way since keeps its new one.
    void UpdateResult(const TExarResult& result);
    void ClearResult() override { m_result.reset(); }
    // Whether all elements were ever looked for in this document, whatever result it holds now.
    bool HasHadAutomaticResult() const { return m_hadAutomaticResult; }
    CShownResult& ShownResult() { return m_shownResult; }
    const CShownResult& ShownResult() const { return m_shownResult; }

    // The curves.

    const CComparison& Comparison() const { return m_comparison; }
    // Changes the comparison as the user wants it, and so marks the document as modified. One that would become too
    // large stays as it is, which the user is told.
    void EditComparison(const std::function<void(CComparison&)>& edit);
    // Which curves are drawn and how, and which is selected. That is no change worth saving.
    void ShowCurves(const std::function<void(CComparison&)>& choose);
    // Writes a spectrum that was calculated from its own. The user is told of a failure.
    bool SaveCalculatedSpectrum(const TSpectrum& spectrum, const std::filesystem::path& path) const;
    // Adds a curve that the program has computed. The document does not count as modified.
    void AppendCompareSpectrum(TCompareSpectrum entry);
    // Switches the comparison display, and asks for the legend to be shown or hidden with it.
    void SetComparisonShown(bool shown);
    const TScaleSettings& GetScaleSettings() const { return m_scale; }
    // This starts from the user's settings. Setting it touches neither the settings nor the twin.
    bool IsBackgroundSubtracted() const { return m_subtractBackground; }
    void SetBackgroundSubtracted(bool subtracted);
    // Tells the user, once, of spectra that lack the time by which they should be scaled. The view calls it after it
    // has painted, from the event loop.
    void WarnUnscalableItems();
    void RefreshViews() override { Q_EMIT Changed(); }

  Q_SIGNALS:
    // Title, kind, curves, result or properties may be new.
    void Changed();
    // What Incoming().Status() gives may be new.
    void ProgressChanged();

  private:
    friend class CIncomingSpectrum;
    friend class COpenSpectra;
    enum class EWrongExtension { Ask, Correct };

    const CProductSettings& ProductSettings() const;
    void FollowChanges();
    void SetModified();
    void TakeInitialElements();
    void SetMarkedElements(const TElementList& elements);
    void LinkTwins(CWyvDoc& other);
    void UnlinkTwin();
    void BecomeLightTwinOf(CWyvDoc& main);

    void StartUntitled(bool isLight, int untitledNumber);
    void Reset(bool isLight, int untitledNumber);
    void DropMeasurement();
    void StopAcquisition();

    bool SaveWhereAsked(std::string name, EWrongExtension wrongExtension);
    bool SaveWithTwin(const std::filesystem::path& path, const std::filesystem::path& confirmed, bool saveTwin,
                      EWrongExtension wrongExtension);
    bool OwnsFile(const std::filesystem::path& path) const;
    // Whether somebody else has written its file since.
    bool HasFileChanged() const;
    // A window that shows what the file held before must neither pass for the file nor write over it unasked: it
    // becomes untitled, but for the owner of the new content.
    bool ReplaceFile(const std::filesystem::path& target, const std::string& image, const CWyvDoc* owner) const;
    void LoseFile();
    void LoseFileOfCopy();
    bool Write(const std::filesystem::path& target);
    std::filesystem::path CopyOfPair() const;

    void KeepResult(const TExarResult& result);
    void CaptureDocumentInfo();

    void ResetComparison();
    void DeriveCurves();
    void UpdateCurves();
    void Rescale();
    void ApplyViewDefaults();

    COpenSpectra& m_spectra;
    const TServices& m_services;
    int m_documentNumber;
    int m_untitledNumber = 0; // in its title; 0 when it never was untitled
    CWyvDoc* m_twin = nullptr;

    bool m_hasSpectrum = false;
    bool m_hasHeldCounts = false;
    TSpectrum m_spectrum;
    TElementList m_markedElements;
    bool m_hasForeignMarks = false; // they began with those of a product, a file or a computation
    TDocumentProperties m_properties;
    CPropertyStore m_store;
    int32_t m_back = 0;                   // a number of the file's header, carried from file to file
    std::optional<TLocalTime> m_fileTime; // none until its file has been read or written
    std::string m_fileDigest;             // of what it held then
    std::filesystem::path m_copy;         // see KeepCopy; empty when there is none
    CIncomingSpectrum m_incoming{*this};

    CComparison m_comparison;
    TScaleSettings m_scale;
    EDrawMode m_defaultDrawMode; // of the settings
    bool m_subtractBackground = false;
    std::string m_unscalableNames;

    std::optional<TExarResult> m_result;
    bool m_hadAutomaticResult = false;
    CShownResult m_shownResult{*this};
};
