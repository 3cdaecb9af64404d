.asciz "application/pdf"
