#pragma once

#include <sys/resource.h>

#include <csignal>

namespace Kavrel::Orvo {

// While it exists, writing more than `bytes` to one file fails, as on a full disk. One at a time.
class FullDisk {
 public:
  explicit FullDisk(rlim_t bytes) : m_Handler(std::signal(SIGXFSZ, SIG_IGN)) {
    getrlimit(RLIMIT_FSIZE, &m_Before);
    rlimit const limit{bytes, m_Before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
  }
  ~FullDisk() {
    setrlimit(RLIMIT_FSIZE, &m_Before);
    std::signal(SIGXFSZ, m_Handler);
  }
  FullDisk(FullDisk const&) = delete;
  FullDisk& operator=(FullDisk const&) = delete;

 private:
  void (*m_Handler)(int);
  rlimit m_Before{};
};

}  // namespace Kavrel::Orvo
