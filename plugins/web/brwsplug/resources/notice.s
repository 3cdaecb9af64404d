.asciz "Copyright Tarvo. All rights reserved."
