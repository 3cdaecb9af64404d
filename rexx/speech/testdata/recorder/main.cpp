// event_recorder PROGRAM: prints its process id, then the events of that program until it is killed.
#include "rexx/speech/testdata/recorder/recorder.h"

#include <cstdio>

int main(int count, char** words) {
    if (count != 2) return 2;
    Recorder recorder(words[1], 256);
    for (std::string line = std::to_string(platform::CurrentProcess());; line = recorder.Next()) {
        puts(line.c_str());
        fflush(stdout);
    }
}
