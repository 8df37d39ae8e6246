set(LINKS regression_ui spectra_fixture)
