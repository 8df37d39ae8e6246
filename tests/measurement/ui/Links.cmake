set(LINKS program_fixture simulated_instrument)
