#pragma once
#include <condition_variable>
#include <deque>
#include <future>
#include <thread>

// A second thread for tasks that would take longer than a frame, such as decoding images. It runs one task after the
// other. Tests don't create it: each task then runs at once, in Run(), so that the result doesn't depend on chance.
class BackgroundThread {
 public:
  BackgroundThread() : thread_([this] { RunTasks(); }) { now_ = this; }
  ~BackgroundThread();  // waits for the task that is running, and drops the others

  template <class F>
  static std::future<std::invoke_result_t<F>> Run(F function) {
    std::packaged_task<std::invoke_result_t<F>()> task(std::move(function));
    std::future<std::invoke_result_t<F>> result = task.get_future();
    if (now_)
      now_->Add(Task(std::move(task)));
    else
      task();
    return result;
  }

  static bool IsRunning() { return now_; }

 private:
  using Task = std::packaged_task<void()>;
  void Add(Task task);
  void RunTasks();

  static inline BackgroundThread* now_ = nullptr;
  std::mutex mutex_;
  std::condition_variable changed_;
  std::deque<Task> tasks_;
  bool ends_ = false;
  std::thread thread_;  // declared last, because it uses the other members as soon as it starts
};

// Whether the screen still shows the previous page, because the next one isn't complete yet.
inline bool is_page_loading = false;

template <class T>
bool IsReady(const T& future) {
  return future.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}
