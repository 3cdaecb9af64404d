// A command of pagerun: one source file each, and a row in the table of main.cpp.
#pragma once

#include "support/error.h"

#include <string>
#include <vector>

struct Arguments {
    std::vector<std::string> words; // behind the command's name, as the user typed them
    std::string password;           // of -password
};

// Answers the exit code: 0, or 1 after saying on the error output what went wrong. An
// error that is raised is reported by main and gives 1 too. Host paths among the words go
// through platform::DrivePath, texts for the terminal through platform::ToUtf8.
using CommandProc = int (*)(const Arguments& arguments);

int DrawPages(const Arguments& arguments);
int ShowInfo(const Arguments& arguments);
int ShowObjects(const Arguments& arguments);
int SaveDocument(const Arguments& arguments);
int ShowText(const Arguments& arguments);
int ShowWords(const Arguments& arguments);
int TracePage(const Arguments& arguments);

char* ErrorText(RTErrorCode code, char* buffer, int32_t size); // for RTRegisterErrorStringProc
