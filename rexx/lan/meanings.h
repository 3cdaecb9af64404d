// Tables that several functions use: the texts of coded values, the letters for bits, and the elements of
// stems.
// Internal to rexx/lan.
#pragma once

#include "platform/network/access.h"
#include "platform/network/accounts.h"
#include "platform/network/shares.h"
#include "rexx/lan/elements.h"

namespace lan {

inline constexpr Meaning kPrivileges[] = {{USER_PRIV_GUEST, kGuest, "GUEST"},
                                          {USER_PRIV_USER, kUser, "USER"},
                                          {USER_PRIV_ADMIN, kAdministrator, "ADMIN", "Admin"}};
inline constexpr Letter kAccountFlags[] = {
    {'S', UF_SCRIPT},           {'D', UF_ACCOUNTDISABLE}, {'U', UF_DELETE_PROHIBITED},
    {'H', UF_HOMEDIR_REQUIRED}, {'N', UF_PASSWD_NOTREQD}, {'C', UF_PASSWD_CANT_CHANGE}};
inline constexpr Letter kOperatorRights[] = {
    {'P', AF_OP_PRINT}, {'C', AF_OP_COMM}, {'S', AF_OP_SERVER}, {'A', AF_OP_ACCOUNTS}};
inline constexpr char kAnyServer[] = "\\\\*";
inline constexpr uint32_t kSecondsOfDay = 86400;

inline constexpr Meaning kAliasTypes[] = {
    {ALIAS_TYPE_FILE, kFiles}, {ALIAS_TYPE_PRINTER, kPrinter}, {ALIAS_TYPE_SERIAL, kSerial}};
inline constexpr Meaning kLocations[] = {{ALIAS_LOCATION_INTERNAL, kWithinDomain},
                                         {ALIAS_LOCATION_DOS, kExternalForDos, "EXTERNAL_DOS"},
                                         {ALIAS_LOCATION_OS2, kExternalForOs2, "EXTERNAL_OS2"},
                                         {ALIAS_LOCATION_BOTH, kExternalForDosAndOs2, "EXTERNAL_BOTH"}};
inline constexpr Meaning kModes[] = {{ALIAS_MODE_STARTUP, kAtServerStartup, "STARTUP"},
                                     {ALIAS_MODE_BYADMIN, kByAdministrator, "BYADMIN"},
                                     {ALIAS_MODE_DYNAMIC, kAtRequesterUse, "DYNAMIC"}};

inline constexpr Meaning kApplicationTypes[] = {
    {APP_DOS_PUBLIC, kPublicDosApplication, "PUBLIC_DOS", "DOS_PUBLIC"},
    {APP_OS2_PUBLIC, kPublicOs2Application},
    {APP_OS2_PRIVATE, kPrivateOs2Application, "PRIVATE_OS2", "OS2_PRIVATE"}};
inline constexpr Meaning kInterfaces[] = {
    {APP_PM, kPresentationManager}, {APP_FULLSCREEN, kFullscreen, "FS"}, {APP_WINDOWED, kWindowed, "WIN"}};
inline constexpr Meaning kPrompts[] = {{0, kDoNotPromptUserForParameters},
                                       {1, kPromptUserForParameters, "Yes"}};

inline constexpr Meaning kShareTypes[] = {{STYPE_DISKTREE, kDiskDrive, "DISKTREE"},
                                          {STYPE_PRINTQ, kSpoolerQueue, "PRINTQ"},
                                          {STYPE_DEVICE, kSerialDevice, "DEVICE"},
                                          {STYPE_IPC, kIpc, "IPC"}};
inline constexpr Meaning kUseTypes[] = {{STYPE_DISKTREE, kDiskDevice, "DISKDEV"},
                                        {STYPE_PRINTQ, kSpooledPrinter, "SPOOLDEV"},
                                        {STYPE_DEVICE, kSerialDevice, "CHARDEV"},
                                        {STYPE_IPC, kIpc, "IPC"},
                                        {USE_WILDCARD, kUnknown, "UNC"}};
inline constexpr Meaning kUseStates[] = {{0, kConnectionValid},        {1, kPausedByLocalRequester},
                                         {2, kConnectionDisconnected}, {3, kNetworkError},
                                         {4, kConnectionBeingMade},    {5, kReconnecting}};

inline constexpr Element<DirLimit> kDirLimit[] = {{"resource_name", &DirLimit::path},
                                                  {"max", &DirLimit::max},
                                                  {"use", &DirLimit::use},
                                                  {"thresh", &DirLimit::threshold},
                                                  {"delta", &DirLimit::delta}};

} // namespace lan
