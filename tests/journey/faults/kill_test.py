"""Usage: kill_test.py BUILD [KILLS [SEED]]

Kills the installed terminal at random moments of one sitting, on a display of its own: at any time,
amid its downloads, and amid its saves. Each time it must start again, and everything that the user
has made must be as it was before the sitting or as it is after it.
"""
import configparser
import random
import shutil
import sys
import threading
import time

sys.dont_write_bytecode = True
from installed_terminal import FRAME, Home, Killed, User, Watch, at_home, wait_until

QUESTION, WARNING = "确认", "警告"
BLOCKS, ALARM = "加入自选板块", "修改预警条件"


class MarketWatcher(User):
    def add_to_block_and_alarms(self):
        self.in_window(FRAME, "Down", "ctrl+z")
        self.in_window(BLOCKS, "Return")
        self.in_window(FRAME, "Menu", "a")
        self.in_window(ALARM, "space", *"999999", "Return")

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


class RestorableHome(Home):
    def __init__(self, root, build, address):
        super().__init__(root, build, address)
        shutil.copytree(self.programs / "cfg", root / "shipped")
        (self.user / "Setting.ini").write_text("[Parameter]\nAutoSavePage=1\n")
        # On leaving the default page, the user is asked to save it as a page of their own.
        (self.user / "LP3.DAT").write_text("..\\CFG\\Default.vpg")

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

    def belongings(self):
        """Each file of the user's; of the settings, which are saved one by one, each value."""
        found = {file.name: file.read_bytes() for file in self.user.iterdir()
                 if file.is_file() and file.suffix != ".new"}
        settings = configparser.RawConfigParser()
        settings.read_string(found.pop("Setting.ini").decode("gbk"))
        return found | {(section, key): value for section in settings
                        for key, value in settings[section].items()}


class Trial:
    """Goes through the sitting once undisturbed, to learn its length and what it changes."""

    def __init__(self, home):
        self.home = home
        with home.run("vexa") as terminal:
            MarketWatcher(terminal).first_sitting()
        home.keep()
        self.old = home.belongings()

        home.put_back()
        watches, start = [Watch(home.programs), Watch(home.user)], time.monotonic()
        with home.run("vexa") as terminal:
            for watch in watches:
                watch.follow(terminal)
            MarketWatcher(terminal).sitting()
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
                MarketWatcher(terminal).sitting()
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
            user = MarketWatcher(terminal)
            user.log_in()
            with self.home.run("vexa") as second:
                MarketWatcher(second).in_window(WARNING, "Return")
                MarketWatcher(second).await_end()
            user.in_window(FRAME, "ctrl+p")
            user.add_to_block_and_alarms()
            user.in_window(FRAME)
            terminal.terminate()
            user.await_end()
        place = ("Parameter", "wndpos")
        assert self.home.belongings()[place] == self.new[place], "the frame's place was not saved"

    def check_next_start(self):
        self.home.await_no_window()
        with self.home.run("vexa") as terminal:
            MarketWatcher(terminal).log_in()
            self.check_old_or_new()
            wait_until(lambda: not self.home.unfinished_saves(), "unfinished saves to be removed")
        self.home.await_no_window()


def main(build, kills="3", seed="1"):
    with at_home(RestorableHome, build) as home:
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
    main(*sys.argv[1:]) if 2 <= len(sys.argv) <= 4 else sys.exit(__doc__)
