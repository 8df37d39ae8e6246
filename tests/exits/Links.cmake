set(LINKS simulated_instrument key_presser_fixture platform Qt6::DBus)
