"""Another implementation of WebSockets, for ours to talk to. It prints "ok" once all went as it should.

    websocket_peer.py connect PORT          ours must echo until this one closes
    websocket_peer.py serve [CERT KEY]      prints its port first; then the same for one client
"""
import asyncio
import ssl
import sys

import websockets

LONG = bytes(range(251)) * 24000


async def converse(socket):
    for message in ["text \u00e9", b"\x00\xff", "x" * 126, b"y" * 65535, b"z" * 65536, LONG]:
        await socket.send(message)
        assert await socket.recv() == message
    await socket.send(["three ", "frag", "ments"])
    assert await socket.recv() == "three fragments"
    await (await socket.ping(b"there?"))
    await socket.close(4000)
    assert socket.close_code == 4000
    print("ok", flush=True)


async def connect(port):
    await converse(await websockets.connect(f"ws://127.0.0.1:{port}", max_size=None, open_timeout=None))


async def serve(*certificate):
    done = asyncio.Event()

    async def handle(socket):
        try:
            assert (socket.path, socket.subprotocol) == ("/room?name=a%20b", "chat")
            await converse(socket)
        finally:
            done.set()

    context = None
    if certificate:
        context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
        context.load_cert_chain(*certificate)
    async with websockets.serve(handle, "127.0.0.1", 0, ssl=context, max_size=None, subprotocols=["chat"]) as server:
        print(server.sockets[0].getsockname()[1], flush=True)
        await done.wait()


asyncio.run(asyncio.wait_for({"connect": connect, "serve": serve}[sys.argv[1]](*sys.argv[2:]), 60))
