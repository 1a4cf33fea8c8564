#!/usr/bin/python3
"""Writes figures.inc: made-up bars, and what pandas and R's TTR calculate on them.

Run it by hand; it needs Debian's python3-pandas and r-cran-ttr, which the tests do not.
"""

import io
import pathlib
import random
import subprocess

import pandas as pd

BAR_COUNT = 600
DIVISOR = 100
# On both sides of each average's first value, and some later ones.
CHOSEN = [0, 1, 2, 3, 4, 8, 9, 18, 19, 48, 49, 57, 58, 59, 200, 599]
# TTR starts its averages at a mean, which has worn off by then.
CHOSEN_LATE = [501, 550, 599]

TTR_SCRIPT = """
close <- scan(file("stdin"), quiet = TRUE)
macd <- TTR::MACD(close, 12, 26, 9, percent = FALSE)
rsi <- sapply(c(6, 12, 24), function(n) TTR::RSI(close, n))
write.table(cbind(macd, 2 * (macd[, 1] - macd[, 2]), rsi), row.names = FALSE, col.names = FALSE)
"""


def make_bars():
    dice = random.Random(7)
    close, rows = 380_000, []
    for i in range(BAR_COUNT):
        close += 0 if i == 1 else dice.randint(-4000, 4000)
        volume = dice.randint(50_000, 900_000)
        # A bar holds its amount in single precision.
        rows.append((close, volume, int(pd.Series(volume * close / 10, dtype="float32")[0])))
    return pd.DataFrame(rows, columns=["close", "volume", "amount"])


def by_pandas(bars):
    def ma(x, n):
        return x.rolling(n).mean()

    def ema(x, n):
        return x.ewm(span=n, adjust=False).mean()

    def sma(x, n):
        return x.ewm(alpha=1 / n, adjust=False).mean()

    close = bars.close / DIVISOR
    change = close.diff()
    diff = ema(close, 12) - ema(close, 26)
    ddd = ma(close, 10) - ma(close, 50)
    return {
        "MA": [ma(close, n) for n in (5, 10, 20, 60)],
        "VOL": [bars.volume, ma(bars.volume, 5), ma(bars.volume, 10)],
        "AMOUNT": [bars.amount, ma(bars.amount, 5), ma(bars.amount, 10)],
        "MACD": [diff, ema(diff, 9), 2 * (diff - ema(diff, 9))],
        "RSI": [100 * sma(change.clip(lower=0), n) / sma(change.abs(), n) for n in (6, 12, 24)],
        "DMA": [ddd, ma(ddd, 10)],
    }


def by_ttr(bars):
    closes = "\n".join(str(close / DIVISOR) for close in bars.close)
    script = TTR_SCRIPT.strip().replace("\n", ";")
    output = subprocess.check_output(["Rscript", "-e", script], input=closes, text=True)
    table = pd.read_csv(io.StringIO(output), sep=" ", header=None)
    return {"MACD": [table[i] for i in (0, 1, 2)], "RSI": [table[i] for i in (3, 4, 5)]}


def figure_rows(formulas, chosen):
    for name, lines in formulas.items():
        for bar in chosen:
            cells = ("kEmptyCell" if pd.isna(line[bar]) else f"{line[bar]:.15g}" for line in lines)
            yield f'    {{"{name}", {bar}, {{{", ".join(cells)}}}}},'


def main():
    bars = make_bars()
    cells = [f"{{{close}, {volume}, {amount}}}," for close, volume, amount in bars.values]
    lines = [
        "// Written by make_figures.py.",
        f"constexpr int kOutsideDivisor = {DIVISOR};",
        "constexpr OutsideBar kOutsideBars[] = {",
        *("    " + " ".join(cells[i : i + 3]) for i in range(0, len(cells), 3)),
        "};",
        "constexpr OutsideFigures kByPandas[] = {",
        *figure_rows(by_pandas(bars), CHOSEN),
        "};",
        "constexpr OutsideFigures kByTtr[] = {",
        *figure_rows(by_ttr(bars), CHOSEN_LATE),
        "};",
    ]
    pathlib.Path(__file__).with_name("figures.inc").write_text("\n".join(lines) + "\n")


if __name__ == "__main__":
    main()
