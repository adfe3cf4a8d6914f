#pragma once
#include <pthread.h>

// While it lives, the system gives no thread.
class NoThreads {
public:
  NoThreads() {
    pthread_getattr_default_np(&m_usual);
    pthread_attr_t huge;
    pthread_attr_init(&huge);
    pthread_attr_setstacksize(&huge, std::size_t(1) << 47);  // more than there is room for
    pthread_setattr_default_np(&huge);
  }
  NoThreads(NoThreads const&) = delete;
  ~NoThreads() { pthread_setattr_default_np(&m_usual); }
private:
  pthread_attr_t m_usual;
};
