set(LINKS simulated_instrument)
