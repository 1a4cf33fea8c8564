"""Usage: kill_test.py BUILD [KILLS [SEED]]

Kills the installed terminal at random moments of one sitting, on a display of its own: at any time,
amid its downloads, and amid its saves. Each time it must start again, and everything that the user
has made must be as it was before the sitting or as it is after it.
"""
import configparser
import contextlib
import ctypes
import os
import random
import select
import shutil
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
LOGIN, FRAME, QUESTION, WARNING = "连接至服务器", "韦萨期货", "确认", "警告"
BLOCKS, ALARM = "加入自选板块", "修改预警条件"


class Killed(Exception):
    pass


def wait_until(done, what):
    deadline = time.monotonic() + PATIENCE_SECONDS
    while not done():
        assert time.monotonic() < deadline, f"waited in vain for {what}"
        time.sleep(POLL_SECONDS)


def xdotool(*words):
    return subprocess.run(["xdotool", *words], capture_output=True, text=True).stdout.strip()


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

    def in_window(self, is_wanted, *keys):
        def has_the_keyboard():
            if self.terminal.poll() == -signal.SIGKILL:
                raise Killed
            assert self.terminal.returncode is None, f"it ended with {self.terminal.returncode}"
            title = xdotool("getwindowfocus", "getwindowname")
            return is_wanted(title) if callable(is_wanted) else title == is_wanted

        wait_until(has_the_keyboard, f"the window {is_wanted}")
        if keys:
            xdotool("key", *keys)

    def log_in(self):
        self.in_window(LOGIN)
        xdotool("key", *"ctrl+a u Return ctrl+a p Return".split())
        self.in_window(FRAME)

    def add_to_block_and_alarms(self):
        self.in_window(FRAME, "Down", "ctrl+z")
        self.in_window(BLOCKS, "Return")
        self.in_window(FRAME, "Menu", "a")
        self.in_window(ALARM, "space", *"999999", "Return")

    def await_end(self):
        if self.terminal.wait(PATIENCE_SECONDS) == -signal.SIGKILL:
            raise Killed
        assert self.terminal.returncode == 0, f"it ended with {self.terminal.returncode}"

    def first_sitting(self):
        self.log_in()
        self.add_to_block_and_alarms()
        self.in_window(FRAME, "alt+F4")
        self.in_window(QUESTION, "alt+y")
        self.in_window(lambda title: "页面" in title, *"mine", "Return")
        self.await_end()

    def sitting(self):
        self.log_in()
        self.add_to_block_and_alarms()
        self.in_window(FRAME, "ctrl+p", "alt+F4")
        self.in_window(QUESTION, "alt+y")
        self.await_end()


class Watch(threading.Thread):
    """Counts the files made, written and renamed in a tree, and kills at the last one allowed."""
    MODIFY, MOVED_TO, CREATE = 0x2, 0x80, 0x100
    HEAD_BYTES, NAME_SIZE_AT = 16, 12

    def __init__(self, tree, allowed=None):
        super().__init__(daemon=True)
        self.count, self.allowed, self.terminal = 0, allowed, None
        libc = ctypes.CDLL(None)
        self.events = libc.inotify_init()
        for folder, _, _ in os.walk(tree):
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
        subprocess.run([SCRIPTS / "install", build, root, address], check=True)
        shutil.copytree(self.programs / "cfg", root / "shipped")
        self.user.mkdir()
        (self.user / "Setting.ini").write_text("[Parameter]\nAutoSavePage=1\n")
        # On leaving the default page, the user is asked to save it as a page of their own.
        (self.user / "LP3.DAT").write_text("..\\CFG\\Default.vpg")

    def run(self, program, *arguments, **options):
        return running(f"./{program}", *arguments, cwd=self.programs / "bin", **options)

    def keep(self):
        shutil.copytree(self.user, self.root / "kept")

    def put_back(self):
        """The user's files as they were kept, and everything to be downloaded again."""
        for source, target in (("kept", self.user), ("shipped", self.programs / "cfg")):
            shutil.rmtree(target)
            shutil.copytree(self.root / source, target)
        for file in self.programs.glob("data/*/**/*"):
            if file.is_file():
                file.unlink()

    def unfinished_saves(self):
        return list(self.root.rglob("*.new"))

    def belongings(self):
        """Each file of the user's; of the settings, which are saved one by one, each value."""
        found = {file.name: file.read_bytes() for file in self.user.iterdir()
                 if file.is_file() and file.suffix != ".new"}
        settings = configparser.RawConfigParser()
        settings.read_string(found.pop("Setting.ini").decode("gbk"))
        return found | {(section, key): value for section in settings
                        for key, value in settings[section].items()}


def start_desktop(stack):
    quiet = {"stdout": subprocess.DEVNULL, "stderr": subprocess.DEVNULL}
    xvfb = stack.enter_context(running("Xvfb", "-displayfd", "1", "-screen", "0", "1366x768x24",
                                       "-nolisten", "tcp", **quiet | {"stdout": subprocess.PIPE}))
    stack.callback(lambda: (xvfb.terminate(), xvfb.wait()))  # Killed, it would leave its socket.
    os.environ |= {"DISPLAY": f":{int(xvfb.stdout.readline())}", "QT_QPA_PLATFORM": "xcb"}
    stack.enter_context(running("openbox", "--sm-disable", **quiet))
    wait_until(lambda: xdotool("get_num_desktops"), "the window manager")


class Trial:
    """Goes through the sitting once undisturbed, to learn its length and what it changes."""

    def __init__(self, home):
        self.home = home
        with home.run("vexa") as terminal:
            User(terminal).first_sitting()
        home.keep()
        self.old = home.belongings()

        home.put_back()
        watches, start = [Watch(home.programs), Watch(home.user)], time.monotonic()
        with home.run("vexa") as terminal:
            for watch in watches:
                watch.follow(terminal)
            User(terminal).sitting()
        self.seconds = time.monotonic() - start
        self.downloads, self.saves = (watch.count for watch in watches)
        self.new = home.belongings()
        changed = {name for name in self.new if self.new[name] != self.old.get(name)}
        assert changed >= {"blocks.ini", "ALARM.SET", ("Parameter", "wndpos")}, changed
        assert any(str(name).endswith(".vpg") for name in changed), changed

    def at_any_time(self, dice):
        seconds = dice.uniform(0, self.seconds)
        return lambda terminal: threading.Timer(seconds, terminal.kill).start()

    def amid_downloads(self, dice):
        return Watch(self.home.programs, dice.randint(1, self.downloads)).follow

    def amid_saves(self, dice):
        return Watch(self.home.user, dice.randint(1, self.saves)).follow

    def kill(self, moment, dice):
        """False when the sitting was over first."""
        self.home.put_back()
        arm = moment(dice)
        with self.home.run("vexa") as terminal:
            arm(terminal)
            try:
                User(terminal).sitting()
            except Killed:
                return True
        return False

    def check_old_or_new(self):
        found = self.home.belongings()
        for name in found | self.old:
            assert found.get(name) in (self.old.get(name), self.new.get(name)), f"{name} is neither"

    def check_second_terminal_and_stop(self):
        """A second terminal asks first, and a request to end saves as a close does."""
        self.home.put_back()
        with self.home.run("vexa") as terminal:
            user = User(terminal)
            user.log_in()
            with self.home.run("vexa") as second:
                User(second).in_window(WARNING, "Return")
                User(second).await_end()
            user.in_window(FRAME, "ctrl+p")
            user.add_to_block_and_alarms()
            user.in_window(FRAME)
            terminal.terminate()
            user.await_end()
        place = ("Parameter", "wndpos")
        assert self.home.belongings()[place] == self.new[place], "the frame's place was not saved"

    def check_next_start(self):
        wait_until(lambda: not xdotool("search", "--name", f"{LOGIN}|{FRAME}"), "its windows to go")
        with self.home.run("vexa") as terminal:
            User(terminal).log_in()
            self.check_old_or_new()
            wait_until(lambda: not self.home.unfinished_saves(), "unfinished saves to be removed")
        wait_until(lambda: not xdotool("search", "--name", FRAME), "its windows to go")


def main(build, kills="3", seed="1"):
    with contextlib.ExitStack() as stack:
        root = Path(stack.enter_context(tempfile.TemporaryDirectory()))
        os.environ |= {"HOME": str(root), "XDG_RUNTIME_DIR": str(root), "TZ": "Asia/Shanghai",
                       "LC_ALL": "C.UTF-8"}
        address = "127." + ".".join(str(random.randint(1, 250)) for _ in range(3))
        home = Home(root, build, address)
        start_desktop(stack)
        simulator = home.run("vexa-sim", "--address", address, stdout=subprocess.PIPE)
        assert stack.enter_context(simulator).stdout.readline(), "the simulator did not start"

        trial, dice = Trial(home), random.Random(int(seed))
        trial.check_second_terminal_and_stop()
        moments = (trial.at_any_time, trial.amid_downloads, trial.amid_saves)
        for number in range(int(kills)):
            moment = moments[number % len(moments)]
            while not trial.kill(moment, dice):
                pass
            print(f"Seed {seed}, kill {number + 1}, {moment.__name__}: "
                  f"{len(home.unfinished_saves())} saves cut short", flush=True)
            trial.check_old_or_new()
            trial.check_next_start()


if __name__ == "__main__":
    if not 2 <= len(sys.argv) <= 4:
        sys.exit(__doc__)
    signal.signal(signal.SIGTERM, signal.default_int_handler)
    main(*sys.argv[1:])
