.asciz "pdf"
