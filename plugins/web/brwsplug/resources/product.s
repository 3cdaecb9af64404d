.asciz "Vellixa"
