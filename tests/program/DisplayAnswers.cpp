#include "program/DisplayAnswers.h"

#include <QAbstractNativeEventFilter>
#include <QEvent>
#include <QGuiApplication>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <span>
#include <string_view>

#include <dlfcn.h>
#include <xcb/xcb.h>

namespace {

template<class T>
using TReply = std::unique_ptr<T, decltype(&std::free)>;

xcb_atom_t FindAtom(xcb_connection_t* connection, std::string_view name) {
    const auto request = xcb_intern_atom(connection, false, static_cast<uint16_t>(name.size()), name.data());
    return TReply<xcb_intern_atom_reply_t>(xcb_intern_atom_reply(connection, request, nullptr), &std::free)->atom;
}

// The server and the window manager serve their requests in order. So a harmless question to the latter, how wide the
// frame of a window would be, is answered after all that they had to do before. They may have done it for each other,
// therefore only a second answer counts.
class CDisplayAnswers final : public QObject, public QAbstractNativeEventFilter {
  public:
    explicit CDisplayAnswers(xcb_connection_t* program)
        : m_program(program), m_own(xcb_connect(nullptr, nullptr)),
          m_root(xcb_setup_roots_iterator(xcb_get_setup(m_own)).data->root), m_window(xcb_generate_id(m_own)) {
        xcb_create_window(m_own, XCB_COPY_FROM_PARENT, m_window, m_root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                          XCB_COPY_FROM_PARENT, 0, nullptr);
        m_question = FindAtom(m_own, "_NET_REQUEST_FRAME_EXTENTS");
        m_answer = FindAtom(m_own, "_NET_FRAME_EXTENTS");
        if (!IsQuestionKnown())
            return; // there is no window manager, or a very simple one
        // Both the test and the program hear the answer.
        const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
        for (xcb_connection_t* connection : {m_own, m_program})
            xcb_change_window_attributes(connection, m_window, XCB_CW_EVENT_MASK, &events);
        qApp->installNativeEventFilter(this);
        qApp->installEventFilter(this);
        Ask();
    }
    ~CDisplayAnswers() override { xcb_disconnect(m_own); }

    bool HaveCome() {
        if (m_heard < m_asked)
            return false;
        const bool isQuiet = CountRequest() == ++m_requests && !m_hasNews;
        m_quietAnswers = isQuiet ? m_quietAnswers + 1 : 0;
        if (m_quietAnswers >= ENOUGH || m_asked == 0)
            return true;
        Ask();
        return false;
    }

  private:
    static constexpr int ENOUGH = 2;

    // When a window closes, the window manager looks for another one that gets the focus. Which are left must not
    // depend on how fast it hears of them, so windows come and go one by one.
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (watched->isWindowType() && (event->type() == QEvent::Show || event->type() == QEvent::Hide))
            for (int answer = 0; answer < ENOUGH; answer++)
                Ask();
        return false;
    }

    // What the program hears from the display.
    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override {
        const bool isOwn = IsOfOwnWindow(*static_cast<const xcb_generic_event_t*>(message));
        m_heard += isOwn && IsAnswer(*static_cast<const xcb_generic_event_t*>(message));
        m_hasNews |= !isOwn;
        return isOwn;
    }

    static const xcb_property_notify_event_t& AsProperty(const xcb_generic_event_t& event) {
        return reinterpret_cast<const xcb_property_notify_event_t&>(event);
    }
    bool IsOfOwnWindow(const xcb_generic_event_t& event) const {
        return (event.response_type & 0x7F) == XCB_PROPERTY_NOTIFY && AsProperty(event).window == m_window;
    }
    bool IsAnswer(const xcb_generic_event_t& event) const { return AsProperty(event).atom == m_answer; }

    // Returns when the answer is there. The program hears it later.
    void Ask() {
        m_asked++;
        m_hasNews = false;
        std::free(xcb_get_input_focus_reply(m_program, xcb_get_input_focus(m_program), nullptr));
        m_requests = CountRequest();
        xcb_client_message_event_t question{};
        question.response_type = XCB_CLIENT_MESSAGE;
        question.format = 32;
        question.window = m_window;
        question.type = m_question;
        xcb_send_event(m_own, false, m_root, XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                       reinterpret_cast<const char*>(&question));
        xcb_flush(m_own);
        for (bool isAnswered = false; !isAnswered;) {
            const TReply<xcb_generic_event_t> event(xcb_wait_for_event(m_own), &std::free);
            isAnswered = !event || IsAnswer(*event);
        }
    }

    // The number of requests that the program has ever made, with this one.
    unsigned CountRequest() const { return xcb_no_operation(m_program).sequence; }

    bool IsQuestionKnown() const {
        const xcb_atom_t supported = FindAtom(m_own, "_NET_SUPPORTED");
        const auto request = xcb_get_property(m_own, false, m_root, supported, XCB_ATOM_ATOM, 0, 1000);
        const TReply<xcb_get_property_reply_t> reply(xcb_get_property_reply(m_own, request, nullptr), &std::free);
        const std::span known(static_cast<const xcb_atom_t*>(xcb_get_property_value(reply.get())), reply->value_len);
        return std::ranges::find(known, m_question) != known.end();
    }

    xcb_connection_t* m_program;
    xcb_connection_t* m_own;
    xcb_window_t m_root;
    xcb_window_t m_window;
    xcb_atom_t m_question = 0;
    xcb_atom_t m_answer = 0;
    int m_asked = 0;
    int m_heard = 0; // answers, by the program
    int m_quietAnswers = 0;
    unsigned m_requests = 0; // of the program, at the last question
    bool m_hasNews = false;  // the program has heard something else since then
};

} // namespace

// Qt tells the window manager when the user has last done something. That would refuse the focus to another window for
// one second of real time, so the linker takes this in place of the library's function, and it is not told. A time of
// zero says that a new window does not want the focus.
extern "C" xcb_void_cookie_t xcb_change_property(xcb_connection_t* connection, uint8_t mode, xcb_window_t window,
                                                 xcb_atom_t property, xcb_atom_t type, uint8_t format, uint32_t count,
                                                 const void* data) {
    static const auto change =
        reinterpret_cast<decltype(&xcb_change_property)>(dlsym(RTLD_NEXT, "xcb_change_property"));
    static const xcb_atom_t userTime = FindAtom(connection, "_NET_WM_USER_TIME");
    if (property == userTime && count == 1 && *static_cast<const uint32_t*>(data) != 0)
        return {};
    return change(connection, mode, window, property, type, format, count, data);
}

// The server ignores a request for the focus that is older than the last change, and a busy machine mixes them up. So
// requests for the focus have no time.
extern "C" xcb_void_cookie_t xcb_send_event(xcb_connection_t* connection, uint8_t propagate, xcb_window_t destination,
                                            uint32_t mask, const char* event) {
    static const auto send = reinterpret_cast<decltype(&xcb_send_event)>(dlsym(RTLD_NEXT, "xcb_send_event"));
    static const xcb_atom_t activate = FindAtom(connection, "_NET_ACTIVE_WINDOW");
    xcb_client_message_event_t message;
    std::memcpy(&message, event, sizeof message);
    if (message.response_type == XCB_CLIENT_MESSAGE && message.type == activate)
        message.data.data32[1] = XCB_CURRENT_TIME;
    return send(connection, propagate, destination, mask, reinterpret_cast<const char*>(&message));
}

bool HasDisplayAnswered() {
    static const std::unique_ptr<CDisplayAnswers> answers = [] {
        const auto* display = qApp->nativeInterface<QNativeInterface::QX11Application>();
        xcb_connection_t* connection = display ? display->connection() : nullptr;
        return connection ? std::make_unique<CDisplayAnswers>(connection) : nullptr;
    }();
    return !answers || answers->HaveCome();
}
