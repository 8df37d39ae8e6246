set(LINKS refdata simulated_spectrum resources)
