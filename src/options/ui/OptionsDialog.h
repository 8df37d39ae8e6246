#pragma once

class AlloyDbList;
class QWidget;
struct TServices;

enum class EOptionPages {
    Application, // what each user chooses for the program's windows
    Product,     // how the active product measures and processes
};

// Runs the options dialog, at the page with this dialog number or else where it was left. True when it ended with OK:
// the settings are then stored, the product is saved and CChanges has told everybody. Otherwise nothing has changed.
// The product's pages need an active product and the right to change products.
bool ShowOptionsDialog(QWidget* parent, const TServices& services, AlloyDbList& alloys, EOptionPages pages,
                       int startPage = 0);
