#pragma once

#include "platform/Text.h"

// A user whose language takes another code page, for one test.
class CCodePage {
  public:
    explicit CCodePage(int codePage) : m_before(AnsiCodePage()) { SetAnsiCodePage(codePage); }
    ~CCodePage() { SetAnsiCodePage(m_before); }
    CCodePage(const CCodePage&) = delete;
    CCodePage& operator=(const CCodePage&) = delete;

  private:
    int m_before;
};
