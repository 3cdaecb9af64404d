.asciz "Netscape Navigator Plug-in for Vellixa."
