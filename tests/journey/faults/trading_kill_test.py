"""Usage: trading_kill_test.py BUILD [KILLS [SEED]]

Kills the installed terminal at random moments while its user trades and draws, and while stops and
condition orders fire: at any time, amid saves, and just as something fires. Each time it must
start again; lines, stops, conditions and settings must be as they were or as they were being made;
what has fired must never send a second order; and each lot that is held must have its stop, or be
named after the login.
"""
import configparser
import contextlib
import random
import re
import shutil
import subprocess
import sys
import threading
import time
from pathlib import Path

sys.dont_write_bytecode = True
sys.path.append(str(Path(__file__).parents[2] / "sim" / "broker"))
from installed_terminal import (FRAME, SCRIPTS, Home, Killed, User, Watch, at_home, click, shows,
                                xdotool)
from protocol_client import Client
from trade_log import TradeLog

ACCOUNT, PASSWORD = "trader", "secret"
TO_CONFIRM, CONDITION, DOUBT, NOTICES = "下单提示", "条件单设置", "提示", "通知"
# Of the broker's position.
SIDE, LONG, LOTS = 2, "2", 4
SECONDS_BETWEEN_ANSWERS, SECONDS_TO_OPEN, SECONDS_TO_READ = 0.3, 0.5, 0.7

# What lies where on the screen.
LOGIN_EDGE, ITS_COLOUR = "1x1+407+600", "#BAC8DD"
ACCOUNT_FIELD, CODE_AREA = "760 556", "80x26+857+607"
FIRST_ROW = "220 95"
INTRADAY_CHART, ITS_FILLING = "20x5+90+330", "#16233A"
KLINE_CHART, ITS_CHOSEN_AXIS = "10x100+25+370", "#4C8DF0"
VOLUME_FIELD, BUY, ADD_CONDITION = "230 607", "232 656", "413 719"
AT_A_TIME, ITS_SECONDS = "503 286", "664 287"
CLOSE_NOTICES = "284 171"  # In their window.
HORIZONTAL_LINE, SNAP_TO_PRICES = "1203 111", "1176 445"
CHART_WIDTHS, CHART_HEIGHTS = (100, 1060), (100, 300)


class TradingHome(Home):
    """Each lot that is bought gets stops so near that they fire within seconds."""
    LINES_HEAD, LINE = 8, 480
    MOST_LINES = 200
    CHANGED_BY_THE_USER = {"linesnap", "condno"}

    def __init__(self, root, build, address):
        super().__init__(root, build, address)
        shutil.copy(Path(build) / "stage" / "bin" / "Gateway.ini", self.programs / "bin")
        (self.user / ACCOUNT / "stoporder").mkdir(parents=True)
        (self.user / ACCOUNT / "Consign.ini").write_text("[AutoBuyStop]\ncu=1,1,0\n")
        self.lines, self.settings, self.bare_lots = b"", {}, 0

    @contextlib.contextmanager
    def broker(self):
        """As another terminal of the same account sees it, with the trading day."""
        certificate = self.programs / "bin" / "simulator.crt"
        with contextlib.closing(Client(self.address, "vexa-sim", certificate)) as client:
            [[_, _, _, day, *_]] = client.ask("login", ACCOUNT, PASSWORD, "")
            yield client, day

    def stored_lines(self):
        file = self.user / "linerec.dat"
        return file.read_bytes()[self.LINES_HEAD:] if file.exists() else b""

    def stored_settings(self):
        files = [self.user / "defui.ini", self.user / ACCOUNT / "Consign.ini"]
        settings = configparser.RawConfigParser()
        settings.read(files, "gbk")
        return {(section, key): value for section in settings
                for key, value in settings[section].items() if key not in self.CHANGED_BY_THE_USER}

    def check_old_or_new(self):
        lines, settings = self.stored_lines(), self.stored_settings()
        assert self.lines in (lines, lines[:-self.LINE]), "lines are lost"
        assert self.settings.items() <= settings.items(), (self.settings, settings)
        if len(lines) > self.MOST_LINES * self.LINE:
            (self.user / "linerec.dat").unlink()
        self.lines, self.settings = self.stored_lines(), settings


class Trader(User):
    def __init__(self, terminal, home, log, dice):
        super().__init__(terminal)
        self.home, self.log, self.dice = home, log, dice

    def log_in_to_broker(self):
        self.wait_until(lambda: shows(LOGIN_EDGE, ITS_COLOUR), "the trade login")
        click(ACCOUNT_FIELD)
        xdotool("key", "ctrl+a")
        xdotool("type", f"{ACCOUNT}\r{PASSWORD}\r")
        code = subprocess.run([SCRIPTS / "read-code", CODE_AREA], capture_output=True, text=True)
        xdotool("type", code.stdout.strip() + "\r")
        last_login = self.log.read().logins

        def has_accepted_all():
            if self.log.read().logins > last_login:
                return True
            xdotool("key", "Return")
            time.sleep(SECONDS_TO_READ)
            return False

        self.wait_until(has_accepted_all, "the broker")

    def await_rest(self):
        self.wait_until(lambda: not self.home.unfinished_saves(), "unfinished saves to be removed")
        self.wait_until(lambda: self.log.read().at_rest(), "the stops to fire")

    def check_broker(self):
        with self.home.broker() as (broker, _):
            orders, positions = broker.ask("orders"), broker.ask("positions")
        assert len(orders) <= self.log.read().orders_sent, "an order is not in the log"
        assert all(position[SIDE] == LONG for position in positions), "a position was turned round"

    def check_lots(self):
        """All stops have fired, so once their orders have filled, the rest has none. A condition
        order may bring more at any time, but each with its stop."""
        self.home.bare_lots += self.log.take_named_lots()
        self.wait_until(lambda: self.lots_held() <= self.home.bare_lots,
                        "each lot to have its stop or be named")
        self.home.bare_lots = min(self.home.bare_lots, self.lots_held())

    def lots_held(self):
        with self.home.broker() as (broker, _):
            return sum(int(position[LOTS]) for position in broker.ask("positions"))

    def open_chart(self):
        click(FIRST_ROW)
        xdotool("key", "Return")
        self.wait_until(lambda: shows(INTRADAY_CHART, ITS_FILLING), "the intraday chart")
        xdotool("key", "F5")
        self.wait_until(lambda: shows(KLINE_CHART, ITS_CHOSEN_AXIS), "the K-line chart")
        xdotool("key", "alt+F12")

    def close_notices(self):
        """Beside them, a dialog opens in another place. They take no click as they come up."""
        def are_closed():
            find = ["search", "--onlyvisible", "--name", f"^{NOTICES}$"]
            if not xdotool(*find):
                return True
            xdotool(*find, "mousemove", "--window", "%1", *CLOSE_NOTICES.split(), "click", "1")
            return False

        self.wait_until(are_closed, "the notices to close")

    def press(self, button, title):
        """Again if need be: while a stop sends its order, its progress takes the buttons' place."""
        def opens():
            click(button)
            time.sleep(SECONDS_TO_OPEN)
            return xdotool("getwindowfocus", "getwindowname") == title

        self.wait_until(opens, title)

    def trade_and_draw(self):
        for act in (self.buy, self.add_condition, self.draw_line, self.change_setting):
            self.close_notices()
            self.in_window(lambda title: title.startswith(FRAME))
            act()

    def buy(self):
        click(VOLUME_FIELD)
        xdotool("type", str(self.dice.randint(1, 5)))
        self.press(BUY, TO_CONFIRM)
        xdotool("key", "Return")

    def add_condition(self):
        self.press(ADD_CONDITION, CONDITION)
        click(AT_A_TIME)
        click(ITS_SECONDS)
        xdotool("key", *["Up"] * self.dice.randint(1, 20), "Return")

        def has_accepted():
            title = xdotool("getwindowfocus", "getwindowname")
            if title == DOUBT:  # After 59 come the seconds of the minute that has begun.
                xdotool("key", "Left", "Return")
                time.sleep(SECONDS_BETWEEN_ANSWERS)
            return title.startswith(FRAME)

        self.wait_until(has_accepted, "the condition order")

    def draw_line(self):
        click(HORIZONTAL_LINE)
        click(f"{self.dice.randint(*CHART_WIDTHS)} {self.dice.randint(*CHART_HEIGHTS)}")
        self.wait_until(lambda: self.home.stored_lines() != self.home.lines, "the line")
        self.home.lines = self.home.stored_lines()

    def change_setting(self):
        click(SNAP_TO_PRICES)


class FiringWatch(Watch):
    """Counts what fires, and kills about when the last one allowed sends its order."""
    FIRED = re.compile(rb" 30(?:09 [78]|10 7)\|")

    def __init__(self, log, allowed, delay):
        super().__init__(log.path.parent, allowed)
        self.log, self.delay = log.path.open("rb"), delay
        self.log.seek(0, 2)

    def take(self, events):
        for _ in self.FIRED.findall(self.log.read()):
            self.count += 1
            if self.count == self.allowed:
                time.sleep(self.delay)
                self.terminal.kill()


def at_any_time(home, log, dice):
    seconds = dice.uniform(0, 25)
    return lambda terminal: threading.Timer(seconds, terminal.kill).start()


def amid_saves(home, log, dice):
    return Watch(home.user, dice.randint(1, 80), unseen="tradelog").follow


def at_a_firing(home, log, dice):
    return FiringWatch(log, dice.randint(1, 4), dice.uniform(0, 0.01)).follow


def sitting(trader, is_last):
    trader.log_in()
    trader.log_in_to_broker()
    trader.await_rest()
    trader.check_broker()
    trader.check_lots()
    trader.open_chart()
    while not is_last:
        trader.trade_and_draw()


def main(build, kills="3", seed="1"):
    dice, moments = random.Random(int(seed)), (at_a_firing, amid_saves, at_any_time)
    with at_home(TradingHome, build) as home:
        with home.broker() as (_, day):
            log = TradeLog(home.user / ACCOUNT / "tradelog" / f"{day}.phl")
        for number in range(int(kills)):
            moment = moments[number % len(moments)]
            arm = moment(home, log, dice)
            with contextlib.suppress(Killed), home.run("vexa") as terminal:
                arm(terminal)
                sitting(Trader(terminal, home, log, dice), is_last=False)
            print(f"Seed {seed}, kill {number + 1}, {moment.__name__}: "
                  f"{len(home.unfinished_saves())} saves cut short, "
                  f"{log.kill()} fired without an order", flush=True)
            home.check_old_or_new()
            home.await_no_window()
        with home.run("vexa") as terminal:
            sitting(Trader(terminal, home, log, dice), is_last=True)


if __name__ == "__main__":
    main(*sys.argv[1:]) if 2 <= len(sys.argv) <= 4 else sys.exit(__doc__)
