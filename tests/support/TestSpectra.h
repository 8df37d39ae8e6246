#pragma once

#include "support/TestServices.h"

#include "document/Acquirer.h"
#include "document/OpenSpectra.h"
#include "document/WyvDoc.h"
#include "refdata/SimulatedMeasurement.h"

// For tests that work with spectrum documents. Their Links.cmake says: set(LINKS spectra_fixture).

// Open spectra without windows.
class CTestSpectra : public COpenSpectra {
  public:
    explicit CTestSpectra(const TServices& services)
        : COpenSpectra(services, m_recent), m_recent(services.settings, RECENT_FILES) {}

    std::deque<std::filesystem::path> savePaths; // the user's answers to AskSavePath; without one they cancel
    std::vector<TSavePathRequest> saveRequests;
    int tilings = 0;

    std::vector<CWyvDoc*> All() const override { return m_open; }
    CWyvDoc* Active() const override { return m_active; }
    void Activate(CWyvDoc& document) override { SetActive(&document); }
    void Tile() override { tilings++; }
    void Tile(CWyvDoc&, CWyvDoc&) override { tilings++; }

    bool Close(CWyvDoc& document, bool ask = true) override {
        if (ask && !document.SaveModified())
            return false;
        document.OnCloseDocument();
        std::erase(m_open, &document);
        if (m_active == &document)
            SetActive(m_open.empty() ? nullptr : m_open.back());
        return true;
    }

    std::filesystem::path AskSavePath(const TSavePathRequest& request) override {
        saveRequests.push_back(request);
        if (savePaths.empty())
            return {};
        const std::filesystem::path path = savePaths.front();
        savePaths.pop_front();
        return path;
    }

    using COpenSpectra::Open;
    // Null after a failure.
    CWyvDoc* Open(const std::filesystem::path& file) {
        Open(std::vector{file});
        return FindByPath(file);
    }

    // A new, unsaved document that holds the spectrum; with `main` it is that one's light-element twin.
    CWyvDoc& Add(const TSpectrum& spectrum, CWyvDoc* main = nullptr) {
        CWyvDoc& document = *New(main);
        document.SetSpectrum(spectrum);
        document.Incoming().FillDefaults();
        return document;
    }

    // A minute of the simulated instrument on a sample like "Fe 68 Cr 17 Ni 12 Mo 3", whose elements are marked. With a
    // kind it is analysed too, and shows its result.
    CWyvDoc& Measure(const char* sample, EResultKind analysis = EResultKind::Empty) {
        CWyvDoc& document = *New();
        Fill(document, sample);
        Analyse(document, analysis);
        return document;
    }

    // The same under both conditions. Gives the main document; the light one is its twin.
    CWyvDoc& MeasurePair(const char* sample, EResultKind analysis = EResultKind::Empty) {
        CWyvDoc& main = Measure(sample);
        Fill(*New(&main), sample);
        Activate(main);
        Analyse(main, analysis);
        return main;
    }

  protected:
    CWyvDoc* NewWindow() override {
        std::unique_ptr<CWyvDoc> document = MakeSpectrumDocument();
        if (!document->OnNewDocument())
            return nullptr;
        SetActive(TakeIn(std::move(document)));
        return m_active;
    }

    CWyvDoc* Read(const std::filesystem::path& path) override {
        std::unique_ptr<CWyvDoc> document = MakeSpectrumDocument();
        if (!document->OnOpenDocument(path))
            return nullptr;
        document->SetPathName(path);
        return TakeIn(std::move(document));
    }

  private:
    static constexpr size_t RECENT_FILES = 4;

    CWyvDoc* TakeIn(std::unique_ptr<CWyvDoc> document) {
        return m_open.emplace_back(m_made.emplace_back(std::move(document)).get());
    }

    void SetActive(CWyvDoc* document) {
        m_active = document;
        OnActiveChanged();
    }

    static void Fill(CWyvDoc& document, const char* sample) {
        document.SetSpectrum(SimulateMeasurement(document.IsLight() ? LightTubeSetting() : UsualTubeSetting(), sample));
        document.Incoming().FillDefaults();
        document.EditProperties([&](TDocumentProperties& properties) {
            properties.acquisitionStart = CurrentLocalTime();
            DescribeInstrument(document.Services().workplace.GetCurrentProfile(), properties);
        });
        TElementList elements;
        for (const auto& [element, share] : ParseSample(sample))
            elements.push_back(element);
        std::ranges::sort(elements);
        document.MarkElements(elements);
    }

    static void Analyse(CWyvDoc& document, EResultKind kind) {
        EXPECT_TRUE(kind == EResultKind::Empty || document.ShownResult().ToggleResult(kind, false));
    }

    CRecentFiles m_recent;
    std::vector<std::unique_ptr<CWyvDoc>> m_made; // closed ones too: their code may still be running
    std::vector<CWyvDoc*> m_open;
    CWyvDoc* m_active = nullptr;
};

template<class T>
void SetProperty(CWyvDoc& document, T TDocumentProperties::*property, std::type_identity_t<T> value) {
    document.EditProperties([&](TDocumentProperties& properties) { properties.*property = std::move(value); });
}

// An instrument that measures into whichever document a test names.
class CTestAcquirer : public CAcquirer {
  public:
    explicit CTestAcquirer(COpenSpectra& spectra) : m_spectra(spectra) { m_spectra.SetAcquirer(this); }
    ~CTestAcquirer() override { m_spectra.SetAcquirer(nullptr); }

    const CWyvDoc* measuring = nullptr;
    const CWyvDoc* counted = nullptr; // whose counts it holds after a stop

    bool IsIdle() const override { return !measuring; }
    bool IsAcquiring(const CWyvDoc& document) const override { return &document == measuring; }
    bool HoldsCountsOf(const CWyvDoc& document) const override { return IsAcquiring(document) || &document == counted; }
    void Stop() override { counted = std::exchange(measuring, nullptr); }

  private:
    COpenSpectra& m_spectra;
};
