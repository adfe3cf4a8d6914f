#pragma once

// Is asked to give memory back, for as long as it lives. Main thread.
class Hook {
public:
  Hook();
  virtual ~Hook();
  Hook(Hook const&) = delete;
  // 3: free what isn't in use. 4: free all. Other codes: nothing. True: there is nothing more to free
  virtual bool handleMemoryPressure(int code) = 0;
  static bool raiseMemoryPressure(int code);  // asks every hook; true when all answered true
private:
  int m_id;
};
