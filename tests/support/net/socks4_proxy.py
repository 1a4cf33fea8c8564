#!/usr/bin/env python3
"""Usage: socks4_proxy.py ADDRESS PORT

A SOCKS4 proxy: any user, and only connections that the client asks for.
"""
import asyncio
import socket
import struct
import sys

GRANTED, REJECTED = 90, 91


async def pass_on(reader, writer):
    try:
        while data := await reader.read(1 << 16):
            writer.write(data)
            await writer.drain()
    except ConnectionError:
        pass
    writer.close()


async def serve(reader, writer):
    _version, _command, port, address = struct.unpack("!BBH4s", await reader.readexactly(8))
    await reader.readuntil(b"\0")
    try:
        server = await asyncio.open_connection(socket.inet_ntoa(address), port)
    except OSError:
        server = None
    writer.write(struct.pack("!BBH4s", 0, GRANTED if server else REJECTED, port, address))
    if server:
        await asyncio.gather(pass_on(reader, server[1]), pass_on(server[0], writer))
    else:
        writer.close()


async def main(address, port):
    async with await asyncio.start_server(serve, address, port) as proxy:
        await proxy.serve_forever()


if __name__ == "__main__":
    asyncio.run(main(sys.argv[1], int(sys.argv[2])))
