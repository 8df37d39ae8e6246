set(LINKS analysis alloys regression services_fixture refdata simulated_spectrum installed_data)
