// Tests the library SOUND. The sound is written to a file instead of the sound card.
#include "desktop/classes/sound/sound.h"

#include "platform/control/modules/modules.h"
#include "platform/control/processes/test_process.h"
#include "platform/multimedia/mci.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include <fstream>

namespace {

using Samples = std::vector<int16_t>;

// Returns the four bytes of a number, lowest byte first, as wave files store them. Little(16)
// gives the bytes 16, 0, 0, 0.
std::string Little(uint32_t number) {
    return {char(number), char(number >> 8), char(number >> 16), char(number >> 24)};
}

// Returns a 16-bit wave file with two channels. SDL 3 would convert the samples at any other rate than
// 44,100.
std::string WaveFile(const Samples& samples, uint32_t rate = 44'100) {
    const std::string data(reinterpret_cast<const char*>(samples.data()), samples.size() * 2);
    // Two 16-bit fields are packed into one number, with the first in the low half: format 1 (PCM)
    // with 2 channels, then 4 bytes per frame with 16 bits per sample. At 44,100 frames, a second
    // takes 176,400 bytes.
    const std::string chunks = "WAVEfmt " + Little(16) + Little(1 | 2 << 16) + Little(rate) +
                               Little(rate * 4) + Little(4 | 16 << 16) + "data" +
                               Little(uint32_t(data.size())) + data;
    return "RIFF" + Little(uint32_t(chunks.size())) + chunks;
}

// Loads the library as a client would, and keeps one device variable that is 0 at the start of
// each test.
class Sound : public testing::Test {
protected:
    void SetUp() override {
        setenv("PM_SCREEN", "64x48", 1);
        // SDL reads these variables when it opens the audio device, so they must be set before the
        // first sound is opened.
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", platform::HostPath("C:\\CARD")->c_str(), 1);
        platform::Module* module = platform::LoadModule("SOUND.DLL");
        ASSERT_TRUE(module);
        open = reinterpret_cast<decltype(open)>(platform::ModuleEntry(module, 1));
        play = reinterpret_cast<decltype(play)>(platform::ModuleEntry(module, 2));
        stop = reinterpret_cast<decltype(stop)>(platform::ModuleEntry(module, "sndStopSound"));
        thread = WinInitialize();
        queue = WinCreateMsgQueue();
        WinRegisterClass("Listener", WinDefWindowProc, 0, 0);
        window = WinCreateWindow(HWND_OBJECT, "Listener", "", 0, 0, 0, 0, 0, 0, HWND_TOP, 0);
        ASSERT_TRUE(window);
    }
    void TearDown() override {
        WinDestroyMsgQueue(queue);
        WinTerminate(thread);
    }

    uint32_t Open(const std::string& bytes) {
        // The temporary stream is closed at the end of this statement, so the file is complete
        // before it is opened as a sound.
        std::ofstream(*platform::HostPath("C:\\A.WAV")) << bytes;
        return open(window, &device, "C:\\A.WAV");
    }
    void ExpectNotice(uint16_t outcome, uint16_t from) {
        QMSG message = {};
        // Waits until a notice arrives, and takes no other kind of message from the queue.
        WinGetMsg(&message, window, MM_MCINOTIFY, MM_MCINOTIFY);
        EXPECT_EQ(message.mp1, outcome);
        EXPECT_EQ(message.mp2, Words(from, MCI_PLAY));
    }
    // Returns the samples written so far without zeros, because the number of silent samples
    // around a sound is not predictable. Sounds to be compared must therefore contain no zeros,
    // even after the volume is applied.
    static Samples HeardWithoutSilence() {
        std::ifstream card(*platform::HostPath("C:\\CARD"));
        Samples heard;
        for (int16_t sample; card.read(reinterpret_cast<char*>(&sample), 2);) {
            if (sample) heard.push_back(sample);
        }
        return heard;
    }

    decltype(&sndOpenSound) open;
    decltype(&sndPlaySound) play;
    decltype(&sndStopSound) stop;
    HAB thread = 0;
    HMQ queue = 0;
    HWND window = 0;
    uint16_t device = 0;
};

TEST_F(Sound, PlaysTheSamplesAtTheVolumeAndTellsTheWindow) {
    Samples samples, expected;
    // Odd samples go to the left channel and are positive, even ones go to the right and are
    // negative, so swapped channels would be noticed. The extremes, 32,288 and -30,300, fit in 16
    // bits. Half the volume gives whole numbers: 32 becomes 16, and -60 becomes -30.
    for (int i = 1; i <= 1010; i++) samples.push_back(int16_t(i % 2 ? i * 32 : i * -30));
    ASSERT_EQ(Open(WaveFile(samples)), MCIERR_SUCCESS);
    for (int volume : {50, 100}) {
        ASSERT_EQ(play(window, &device, uint32_t(volume)), MCIERR_SUCCESS);
        ExpectNotice(MCI_NOTIFY_SUCCESSFUL, device);
        for (int16_t sample : samples) expected.push_back(int16_t(sample * volume / 100));
    }
    EXPECT_EQ(stop(&device), &device);
    EXPECT_EQ(device, 0);
    EXPECT_EQ(HeardWithoutSilence(), expected);
}

TEST_F(Sound, APlayThatIsCutShortSaysWhy) {
    ASSERT_EQ(Open(WaveFile(Samples(200'000, 1), 1000)), MCIERR_SUCCESS); // 100 seconds
    // Opening another file overwrites `device`, but the notices still carry the old identifier.
    uint16_t first = device;
    play(window, &device, 100);
    play(window, &device, 100);
    ExpectNotice(MCI_NOTIFY_SUPERSEDED, first);
    // The playing sound is closed before the new file is looked for, so it is aborted even though
    // this call fails.
    EXPECT_EQ(open(window, &device, "C:\\NONE.WAV"), MCIERR_FILE_NOT_FOUND);
    ExpectNotice(MCI_NOTIFY_ABORTED, first);
    EXPECT_EQ(device, 0);
    EXPECT_EQ(play(window, &first, 100), MCIERR_INVALID_DEVICE_ID);
}

TEST_F(Sound, RefusesWhatCannotBePlayed) {
    const std::string good = WaveFile({1, 2});
    // The third file ends after 10 of the 16 bytes of its format chunk. The last two are well
    // formed, but have impossible sample rates.
    for (const std::string& bytes : {std::string(), std::string("no sound"), good.substr(0, 30),
                                     WaveFile({1, 2}, 0), WaveFile({1, 2}, 500'000'000)}) {
        EXPECT_EQ(Open(bytes), MCIERR_INVALID_MEDIA_TYPE) << bytes;
        EXPECT_EQ(device, 0);
    }
    // SDL has no driver of this name, so even a good file finds no sound device. SetUp restores
    // the variable for the next test.
    setenv("SDL_AUDIODRIVER", "none", 1);
    EXPECT_EQ(Open(good), MCIERR_HARDWARE);
    EXPECT_EQ(play(window, &device, 100), MCIERR_INVALID_DEVICE_ID);
}

} // namespace
