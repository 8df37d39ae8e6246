#pragma once

#include "platform/Questions.h"
#include "products/MethodDatabases.h"
#include "products/Product.h"
#include "regression/AccuracyPlot.h"
#include "regression/TermGrid.h"
#include "services/Services.h"

#include <filesystem>
#include <map>
#include <optional>

class CMethodSolver;

// The numbers that are typed. The total belongs to the method, the others to the selected element.
enum class EMethodField { MaxTerms, NormMin, NormMax, IntensityMin, IntensityMax, Total };

struct TFieldError {
    EMethodField field;
    TMessageText message;
};

// What the user may do at the moment. The method "Default" can be looked at and solved, but keeps its settings. An
// imported method brings its own model, which these settings do not describe: only what lies around it can be edited.
struct TMethodAbilities {
    bool editMethod = false; // its name, its database, the elements of its analysis by fundamental parameters
    bool editModel = false;  // its basis, and whether it normalises to a total
    bool editTotal = false;
    bool editInput = false; // the kinds of intensity and normalisation of the selected element
    bool editIntensityWindow = false;
    bool editNormWindow = false;
    bool editAccuracyControl = false;
    bool editRegression = false; // its type
    bool editWeighting = false;
    bool editMaxTerms = false;
    bool chooseAutoTerms = false;
    bool solve = false;
};

// Edits the current method of the active product, on a copy. Solve, SwitchMethod and Accept store the copy; until then
// the product keeps the method with its fit and its intensities, whatever the edits have done to those of the copy.
// Only a new name and changed reference data reach the product at once.
class CMethodEditor {
  public:
    // A product must be active, and have a current method. A new method begins with one term for each analyte.
    CMethodEditor(const TServices& services, CMethodSolver& solver, bool isNew);

    const CProduct& Product() const { return m_product; }
    const CProductMethod& Method() const { return m_method; }
    TMethodAbilities Abilities() const;

    // These three need the typed texts to be committed and the windows to be right.
    bool Solve();                               // true when a new fit was made
    void SwitchMethod(const std::string& name); // the former one stays when the other's database cannot be opened
    void Accept();                              // also fits a method that is not calibrated, if that needs no question
    void Cancel();
    bool WasMethodSwitched() const { return m_methodSwitched; }

    // False when the name is refused; the user knows why.
    bool RenameMethod(const std::string& name);
    // Opens it as the method's database. False, and nothing changed, when it cannot be used.
    bool MakeDatabaseCurrent(const std::filesystem::path& path);
    // The same for one of the method's recent databases; an unusable one is reported and forgotten.
    void ChooseRecentDatabase(const std::filesystem::path& path);
    void ForgetMissingDatabases() { RemoveMissingDatabases(m_method, true); }
    // The data of the open database have been changed. False when it cannot be opened again, so that the work cannot go
    // on; the user knows.
    bool OnReferenceDataChanged();

    void SetBasedOnFpa(bool based) { Change(m_method.BaseModelOnFpaResults, based); }
    void SetFpaMode(EFpaBasis mode) { Change(m_method.FpaBasisMode, mode); }
    void SetNormalizeToTotal(bool normalize) { m_method.NormalizeToTotal = normalize; }

    // The elements of the product, in its order: those that a standard sample certifies, and the others.
    const std::vector<TElementIndex>& Analytes() const { return m_analytes; }
    const std::vector<TElementIndex>& Uncertified() const { return m_uncertified; }
    std::optional<TElementIndex> SelectedElement() const { return m_method.SelectedAnalyte; } // none: there is none
    std::optional<TElementIndex> SelectedAnalyte() const;
    // Commits the typed texts first. After an error the former element stays selected.
    std::optional<TFieldError> SelectElement(TElementIndex element);

    // Of the selected element, which must be there.
    void SetIntensityKind(EEceIntensityKind kind) { Change(m_method.Inputs[*SelectedElement()], kind); }
    void SetNormKind(EMethodNorm kind) { Change(m_method.Norm[*SelectedElement()], kind); }
    void SetRegressionType(ERegressionType type) { Change(m_method.RegressionType[*SelectedElement()], type); }
    void SetWeighting(bool weighting) { Change(m_method.UseWeightRegression[*SelectedElement()], weighting); }
    void SetACUse(bool use) { m_method.ACUse[*SelectedElement()] = use; }
    std::optional<double> ACFactor() const; // none where it changes nothing

    // MethodEditorFields.cpp. A typed text waits until it is committed; one that is refused goes on waiting.
    std::string FieldText(EMethodField field) const;
    void TypeField(EMethodField field, std::string text);
    std::optional<TFieldError> CommitField(EMethodField field);
    std::optional<TFieldError> CommitFields();
    // The first window in use that does not begin below its end; its element is then the selected one. Not checked with
    // the fields, because a user types one end after the other.
    std::optional<TFieldError> CheckWindows();
    std::optional<TFieldError> StepMaxTerms(int steps);

    // MethodEditorTerms.cpp. All this is about the selected analyte, and does nothing without one.
    const TAnalyteFit* SelectedFit() const; // null too when the analyte has got no term
    bool HasManualTerms() const;
    void SetAutoTerms(bool automatic);
    const std::vector<int>& GridInputs() const { return m_gridInputs; }
    std::vector<TTermCell> GridCells() const;
    void ToggleTerm(int row, int column); // of manual terms only
    void SortGridByCoefficient(bool sorted);
    TAccuracyData AccuracyData() const;
    bool HasExcludedSamples() const;
    // The fit stays until the copy is stored, so that the user can pick several samples in its plot.
    void ToggleSample(const std::string& sample);
    void UseAllSamples();

  private:
    CProductMethod& StoredMethod() const { return *m_product.CurrentMethod(); }
    void LoadMethod();
    void SetDefaultWindows();
    void StoreMethod();
    void DiscardFit();
    // Of a setting on which the fit rests.
    template<class T>
    void Change(T& setting, T value) {
        if (std::exchange(setting, value) != value)
            DiscardFit();
    }
    bool IsInclusionChanged() const;
    bool HasOtherDatabase() const; // than the stored method
    TStatus OpenDatabase();

    bool CanEdit(EMethodField field) const;
    int MaxTermLimit() const;
    std::optional<TMessageText> TakeMaxTerms(const std::string& text);
    std::optional<TMessageText> TakeEnergy(EMethodField field, const std::string& text);
    std::optional<TMessageText> TakeTotal(const std::string& text);

    const TAnalyteFit* FindFit(std::optional<TElementIndex> analyte) const;
    void ResetMatricesToFit();
    void OrderGrid();

    TServices m_services;
    CMethodSolver& m_solver;
    CProduct& m_product;
    const std::vector<TElementIndex> m_analytes;
    std::vector<TElementIndex> m_uncertified;
    const bool m_weightingAllowed;

    CProductMethod m_method;
    bool m_matricesChanged = false;
    std::map<EMethodField, std::string> m_typed;
    std::vector<int> m_gridInputs;
    bool m_sorted = false;
    bool m_methodSwitched = false;
};
