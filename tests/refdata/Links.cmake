set(LINKS simulated_spectrum)
