#!/usr/bin/python3
"""A phone's screen: web views of WebKit, which a program steers by lines of JSON. See screen.ts."""

import ctypes
import itertools
import json
import os
import signal
import subprocess
import sys
import tempfile
import threading
from pathlib import Path

# It ends with the last program that shows something on it.
display = subprocess.Popen(
    ['Xvfb', '-terminate', '-displayfd', '1', '-screen', '0', '1700x900x24'],
    stdout=subprocess.PIPE, stderr=subprocess.DEVNULL)
os.environ.update(DISPLAY=':' + display.stdout.readline().decode().strip(), NO_AT_BRIDGE='1', GTK_MODULES='')

import gi  # noqa: E402

gi.require_version('Gtk', '3.0')
gi.require_version('WebKit2', '4.1')
from gi.repository import Gdk, GLib, Gtk, JavaScriptCore, WebKit2  # noqa: E402

WIDTH, HEIGHT = 390, 844
SETTINGS = {
    # As in Safari, which opens none once a tap is over.
    'javascript-can-open-windows-automatically': False,
    'enable-media-stream': True,
    'enable-mock-capture-devices': True,
    'media-playback-requires-user-gesture': False,
}
# A phone's scroll bars take no taps, and its fields for numbers have no arrows.
STYLE = '''::-webkit-scrollbar { display: none !important }
::-webkit-inner-spin-button { -webkit-appearance: none !important; display: none !important }'''

contexts, pages, calls = {}, {}, {}
new_id = itertools.count(1).__next__


def tell(**message):
    print(json.dumps(message), flush=True)


class Context:
    """What the pages of a phone share."""

    def __init__(self, proxy, language):
        self.disk = tempfile.TemporaryDirectory(ignore_cleanup_errors=True)
        data = WebKit2.WebsiteDataManager(base_data_directory=self.disk.name, base_cache_directory=self.disk.name)
        settings = WebKit2.NetworkProxySettings.new(proxy, [])
        data.set_network_proxy_settings(WebKit2.NetworkProxyMode.CUSTOM, settings)
        self.web = WebKit2.WebContext.new_with_website_data_manager(data)
        self.web.set_preferred_languages([language])
        self.preparations = []
        self.id = new_id()
        contexts[self.id] = self

    def prepare(self, preparation):
        """Does something with every page, also with those to come."""
        self.preparations.append(preparation)
        for page in pages.values():
            if page.context is self:
                preparation(page)


class Page:
    def __init__(self, context, view):
        self.context, self.view = context, view
        self.id = new_id()
        self.loaded = self.chooser = None
        pages[self.id] = self
        for name, value in SETTINGS.items():
            view.get_settings().set_property(name, value)
        self.content = view.get_user_content_manager()
        self.content.add_style_sheet(WebKit2.UserStyleSheet.new(
            STYLE, WebKit2.UserContentInjectedFrames.ALL_FRAMES, WebKit2.UserStyleLevel.USER, None, None))
        for preparation in context.preparations:
            preparation(self)

        view.connect('create', self.open_another)
        view.connect('close', lambda _: self.close())
        view.connect('load-changed', self.load_changes)
        view.connect('load-failed', self.load_fails)
        view.connect('notify::uri', lambda *_: tell(event='url', page=self.id, url=view.get_uri() or ''))
        view.connect('permission-request', lambda _, request: request.allow() or True)
        view.connect('run-file-chooser', self.open_chooser)
        view.connect('web-process-terminated', lambda *_: self.close())

        # Beside the others: what is covered isn't drawn.
        self.window = Gtk.Window(decorated=False, default_width=WIDTH, default_height=HEIGHT)
        view.set_size_request(WIDTH, HEIGHT)
        self.window.add(view)
        self.window.move(len(pages) % 4 * (WIDTH + 10), 0)
        self.window.show_all()
        self.come_to_front()

    def come_to_front(self):
        self.window.present()
        self.view.grab_focus()

    def open_another(self, view, action):
        page = Page(self.context, WebKit2.WebView.new_with_related_view(view))
        tell(event='page', context=self.context.id, page=page.id, url=action.get_request().get_uri())
        return page.view

    def load_changes(self, _, event):
        if event == WebKit2.LoadEvent.FINISHED and self.loaded:
            answer, self.loaded = self.loaded, None
            answer()

    def load_fails(self, _view, _event, _url, error):
        # Another page takes its place.
        if self.loaded and not error.matches(WebKit2.network_error_quark(), WebKit2.NetworkError.CANCELLED):
            answer, self.loaded = self.loaded, None
            answer(error=error.message)
        return False

    def open_chooser(self, _, request):
        self.chooser = request
        tell(event='chooser', page=self.id)
        return True

    def close(self):
        if pages.pop(self.id, None):
            self.window.destroy()
            tell(event='closed', page=self.id)


class TouchEvent(ctypes.Structure):
    """GdkEventTouch: Python can't say which finger it is."""
    _fields_ = [
        ('type', ctypes.c_int), ('window', ctypes.c_void_p), ('send_event', ctypes.c_int8), ('time', ctypes.c_uint32),
        ('x', ctypes.c_double), ('y', ctypes.c_double), ('axes', ctypes.c_void_p), ('state', ctypes.c_uint),
        ('sequence', ctypes.c_void_p), ('emulating_pointer', ctypes.c_int), ('device', ctypes.c_void_p),
        ('x_root', ctypes.c_double), ('y_root', ctypes.c_double)]


gdk, gtk, gobject = (ctypes.CDLL(name) for name in ('libgdk-3.so.0', 'libgtk-3.so.0', 'libgobject-2.0.so.0'))
gdk.gdk_event_new.restype = gobject.g_object_ref.restype = ctypes.c_void_p
gdk.gdk_event_set_device.argtypes = gdk.gdk_event_set_source_device.argtypes = [ctypes.c_void_p, ctypes.c_void_p]
gtk.gtk_main_do_event.argtypes = gobject.g_object_ref.argtypes = [ctypes.c_void_p]
ctypes.pythonapi.PyCapsule_GetPointer.restype = ctypes.c_void_p
ctypes.pythonapi.PyCapsule_GetPointer.argtypes = [ctypes.py_object, ctypes.c_char_p]


def pointer(thing):
    return ctypes.pythonapi.PyCapsule_GetPointer(thing.__gpointer__, None)


def now():
    return GLib.get_monotonic_time() // 1000 % 2**32


def seat():
    return Gdk.Display.get_default().get_default_seat()


class Commands:
    """Each calls `answer` once, with a value or an error."""

    def context(self, answer, proxy, language):
        answer(Context(proxy, language).id)

    def add_script(self, answer, source, world, context=None, page=None):
        frames, start = WebKit2.UserContentInjectedFrames.ALL_FRAMES, WebKit2.UserScriptInjectionTime.START
        script = (WebKit2.UserScript.new_for_world(source, frames, start, world, None, None) if world
                  else WebKit2.UserScript.new(source, frames, start, None, None))
        if page:
            page.content.add_script(script)
        else:
            contexts[context].prepare(lambda page: page.content.add_script(script))
        answer()

    def add_function(self, answer, context, name):
        """One that the pages can call; `reply` gives them its answer."""
        def prepare(page):
            def call(_, value, reply):
                call_id = new_id()
                calls[call_id] = value.get_context(), reply
                tell(event='call', page=page.id, name=name, call=call_id, given=value.to_json(0))
                return True
            page.content.register_script_message_handler_with_reply(name, None)
            page.content.connect('script-message-with-reply-received::' + name, call)
        contexts[context].prepare(prepare)
        answer()

    def reply(self, answer, call, value):
        context, reply = calls.pop(call)
        reply.return_value(JavaScriptCore.Value.new_from_json(context, value))
        answer()

    def clear(self, answer, context):
        data = contexts[context].web.get_website_data_manager()
        data.clear(WebKit2.WebsiteDataTypes.ALL, 0, None, lambda *_: answer())

    def lose_databases(self, answer):
        """As on an iPhone whose memory other apps want: another process holds them, and what it has written stays."""
        for child in Path(f'/proc/self/task/{os.getpid()}/children').read_text().split():
            if 'NetworkProcess' in Path(f'/proc/{child}/cmdline').read_text():
                os.kill(int(child), signal.SIGKILL)
        answer()

    def close_context(self, answer, context):
        for page in [page for page in pages.values() if page.context.id == context]:
            page.close()
        del contexts[context]
        answer()

    def page(self, answer, context):
        shared = contexts[context]
        answer(Page(shared, WebKit2.WebView.new_with_context(shared.web)).id)

    def go(self, answer, page, url):
        page.loaded = answer
        page.view.load_uri(url)

    def go_back(self, answer, page):
        page.view.go_back()
        answer()

    def run(self, answer, page, body, world):
        def done(view, result):
            try:
                value = view.call_async_javascript_function_finish(result)
                answer(value.to_string() if value.is_string() else None)
            except GLib.Error as error:
                answer(error=error.message)
        page.view.call_async_javascript_function(body, -1, None, world, None, None, done)

    def touch(self, answer, page, type, x=0, y=0):
        window = page.view.get_window()
        device = pointer(seat().get_pointer())
        event = gdk.gdk_event_new(int(getattr(Gdk.EventType, 'TOUCH_' + type)))
        touch = ctypes.cast(event, ctypes.POINTER(TouchEvent)).contents
        touch.window, touch.time, touch.sequence, touch.emulating_pointer = gobject.g_object_ref(pointer(window)), now(), 1, 1
        touch.x, touch.y = x, y
        _, left, top = window.get_origin()
        touch.x_root, touch.y_root = left + x, top + y
        gdk.gdk_event_set_device(event, device)
        gdk.gdk_event_set_source_device(event, device)
        gtk.gtk_main_do_event(event)
        answer()

    def key(self, answer, page, type, name, state):
        event = Gdk.Event.new(getattr(Gdk.EventType, 'KEY_' + type))
        event.window, event.time, event.state = page.window.get_window(), now(), Gdk.ModifierType(state)
        event.keyval = Gdk.keyval_from_name(name) if len(name) > 1 else Gdk.unicode_to_keyval(ord(name))
        _, keys = Gdk.Keymap.get_for_display(Gdk.Display.get_default()).get_entries_for_keyval(event.keyval)
        if keys:
            event.hardware_keycode = keys[0].keycode
        event.set_device(seat().get_keyboard())
        Gtk.main_do_event(event)
        answer()

    def choose(self, answer, page, files):
        page.chooser.select_files(files)
        answer()

    def come_to_front(self, answer, page):
        page.come_to_front()
        answer()

    def take_picture(self, answer, page, path):
        window = page.window.get_window()
        Gdk.pixbuf_get_from_window(window, 0, 0, WIDTH, HEIGHT).savev(path, 'png', [], [])
        answer()

    def close(self, answer, page):
        page.close()
        answer()


commands = Commands()


def follow(id, command, page=None, **details):
    def answer(value=None, error=None):
        tell(id=id, value=value, error=error)
    if page is not None:
        if page not in pages:
            return answer(error='The page has been closed')
        details['page'] = pages[page]
    try:
        getattr(commands, command)(answer, **details)
    except Exception as error:
        answer(error=repr(error))


def listen():
    for line in sys.stdin:
        GLib.idle_add(lambda message: follow(**message), json.loads(line), priority=GLib.PRIORITY_DEFAULT)
    GLib.idle_add(Gtk.main_quit)


threading.Thread(target=listen, daemon=True).start()
tell(event='ready')
Gtk.main()
