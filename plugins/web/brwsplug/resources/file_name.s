.asciz "BRWSPLUG.DLL"
