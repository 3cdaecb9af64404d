// Declares the functions of libcurl that the browser calls. The library is loaded when the first web address
// is fetched.
#pragma once

#include "platform/control/modules/late_library.h"

#include <curl/curl.h>

#undef curl_easy_getinfo
#undef curl_easy_setopt

namespace browser {

inline constinit platform::LateLibrary libcurl("libcurl.so.4");
LATE_FUNCTION(libcurl, curl_easy_cleanup);
LATE_FUNCTION(libcurl, curl_easy_getinfo);
LATE_FUNCTION(libcurl, curl_easy_init);
LATE_FUNCTION(libcurl, curl_easy_setopt);
LATE_FUNCTION(libcurl, curl_easy_strerror);
LATE_FUNCTION(libcurl, curl_global_init);
LATE_FUNCTION(libcurl, curl_multi_add_handle);
LATE_FUNCTION(libcurl, curl_multi_info_read);
LATE_FUNCTION(libcurl, curl_multi_init);
LATE_FUNCTION(libcurl, curl_multi_perform);
LATE_FUNCTION(libcurl, curl_multi_remove_handle);
LATE_FUNCTION(libcurl, curl_slist_append);
LATE_FUNCTION(libcurl, curl_slist_free_all);

} // namespace browser
