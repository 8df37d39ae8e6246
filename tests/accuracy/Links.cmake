set(LINKS analysis alloys refdata simulated_spectrum installed_data)
