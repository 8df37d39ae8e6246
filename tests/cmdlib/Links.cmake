set(LINKS Wyv_USB serial_port simulated_instrument)
