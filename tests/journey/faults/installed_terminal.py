"""The installed terminal on a display of its own, its simulator, and a user with mouse and keys."""
import contextlib
import ctypes
import os
import random
import select
import signal
import subprocess
import sys
import tempfile
import threading
import time
from pathlib import Path

SCRIPTS = Path(__file__).parents[3] / "scripts"
PATIENCE_SECONDS = 180
POLL_SECONDS = 0.05
LOGIN, FRAME = "连接至服务器", "韦萨期货"


class Killed(Exception):
    pass


def wait_until(done, what):
    deadline = time.monotonic() + PATIENCE_SECONDS
    while not done():
        assert time.monotonic() < deadline, f"waited in vain for {what}"
        time.sleep(POLL_SECONDS)


def xdotool(*words):
    return subprocess.run(["xdotool", *words], capture_output=True, text=True).stdout.strip()


def click(place):
    xdotool("mousemove", *place.split(), "click", "1")


def shows(area, colour):
    command = ("import", "-silent", "-window", "root", "-crop", area, "-depth", "8", "txt:-")
    return colour in subprocess.run(command, capture_output=True, text=True).stdout


@contextlib.contextmanager
def running(*command, **options):
    with subprocess.Popen(command, **options) as process:
        try:
            yield process
        finally:
            process.kill()


class User:
    def __init__(self, terminal):
        self.terminal = terminal

    def wait_until(self, done, what):
        def done_by_now():
            if self.terminal.poll() == -signal.SIGKILL:
                raise Killed
            assert self.terminal.returncode is None, f"it ended with {self.terminal.returncode}"
            return done()

        wait_until(done_by_now, what)

    def in_window(self, is_wanted, *keys):
        def has_the_keyboard():
            title = xdotool("getwindowfocus", "getwindowname")
            return is_wanted(title) if callable(is_wanted) else title == is_wanted

        self.wait_until(has_the_keyboard, f"the window {is_wanted}")
        if keys:
            xdotool("key", *keys)

    def log_in(self):
        self.in_window(LOGIN)
        xdotool("key", *"ctrl+a u Return ctrl+a p Return".split())
        self.in_window(FRAME)

    def await_end(self):
        if self.terminal.wait(PATIENCE_SECONDS) == -signal.SIGKILL:
            raise Killed
        assert self.terminal.returncode == 0, f"it ended with {self.terminal.returncode}"


class Watch(threading.Thread):
    """Counts the files made, written and renamed in a tree, but for the folders named `unseen`, and
    kills at the last one allowed."""
    MODIFY, MOVED_TO, CREATE = 0x2, 0x80, 0x100
    HEAD_BYTES, NAME_SIZE_AT = 16, 12

    def __init__(self, tree, allowed=None, unseen=None):
        super().__init__(daemon=True)
        self.count, self.allowed, self.terminal = 0, allowed, None
        libc = ctypes.CDLL(None)
        self.events = libc.inotify_init()
        for folder, _, _ in os.walk(tree):
            if os.path.basename(folder) != unseen:
                libc.inotify_add_watch(self.events, os.fsencode(folder),
                                       self.MODIFY | self.MOVED_TO | self.CREATE)

    def follow(self, terminal):
        self.terminal = terminal
        self.start()

    def run(self):
        while self.terminal.returncode is None:
            if select.select([self.events], [], [], POLL_SECONDS)[0]:
                self.take(os.read(self.events, 4096))
        os.close(self.events)

    def take(self, events):
        while events:
            self.count += 1
            if self.count == self.allowed:
                self.terminal.kill()
            name_size = int.from_bytes(events[self.NAME_SIZE_AT:self.HEAD_BYTES], sys.byteorder)
            events = events[self.HEAD_BYTES + name_size:]


class Home:
    def __init__(self, root, build, address):
        self.root, self.programs, self.user = root, root / "Vexa", root / "VexaUser"
        self.build, self.address = build, address
        subprocess.run([SCRIPTS / "install", build, root, address], check=True)
        self.user.mkdir()

    def start(self, program, *arguments, **options):
        return running(f"./{program}", *arguments, cwd=self.programs / "bin", **options)

    @contextlib.contextmanager
    def run(self, program, *arguments, **options):
        """A failure leaves a picture in the build folder."""
        with self.start(program, *arguments, **options) as process:
            try:
                yield process
            except AssertionError:
                picture = Path(self.build) / "killed.png"
                subprocess.run(["import", "-silent", "-window", "root", picture])
                raise

    def unfinished_saves(self):
        return list(self.root.rglob("*.new"))

    def await_no_window(self):
        wait_until(lambda: not xdotool("search", "--name", f"{LOGIN}|{FRAME}"), "its windows to go")


def start_desktop(stack):
    quiet = {"stdout": subprocess.DEVNULL, "stderr": subprocess.DEVNULL}
    xvfb = stack.enter_context(running("Xvfb", "-displayfd", "1", "-screen", "0", "1366x768x24",
                                       "-nolisten", "tcp", **quiet | {"stdout": subprocess.PIPE}))
    stack.callback(lambda: (xvfb.terminate(), xvfb.wait()))  # Killed, it would leave its socket.
    os.environ |= {"DISPLAY": f":{int(xvfb.stdout.readline())}", "QT_QPA_PLATFORM": "xcb"}
    stack.enter_context(running("openbox", "--sm-disable", **quiet))
    wait_until(lambda: xdotool("get_num_desktops"), "the window manager")


@contextlib.contextmanager
def at_home(kind, build):
    """A new home of that kind, its simulator and a display."""
    signal.signal(signal.SIGTERM, signal.default_int_handler)
    with contextlib.ExitStack() as stack:
        root = Path(stack.enter_context(tempfile.TemporaryDirectory()))
        os.environ |= {"HOME": str(root), "XDG_RUNTIME_DIR": str(root), "TZ": "Asia/Shanghai",
                       "LC_ALL": "C.UTF-8"}
        address = "127." + ".".join(str(random.randint(1, 250)) for _ in range(3))
        home = kind(root, build, address)
        start_desktop(stack)
        simulator = home.start("vexa-sim", "--address", address, stdout=subprocess.PIPE)
        assert stack.enter_context(simulator).stdout.readline(), "the simulator did not start"
        yield home
