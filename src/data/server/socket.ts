import io from 'socket.io-client';

/**
 * Connects to the server. This file loads after the first page is shown. The server speaks version 2 of the socket's
 * protocol, so the client library stays at 2.5. Without a URL, it connects to the one that the app was loaded from.
 */
export function connect(url: string, options: SocketIOClient.ConnectOpts = {}) {
  // Starting with a web socket saves the upgrade from plain requests, during which nothing is sent. Some networks let only
  // plain requests through, and some servers only web sockets, so each failure is followed by the other way.
  const ways = typeof WebSocket === 'function' ? [['websocket'], ['polling', 'websocket']] : [['polling']];
  let failures = 0;
  // The next attempt comes within three seconds, before waiting calls give up.
  const usual = { reconnectionDelayMax: 2000, transports: ways[0] };
  // The session isn't in a cookie, and servers refuse credentials from pages of another origin.
  const socket = io(url || location.origin, Object.assign(usual, { withCredentials: false }, options));
  const tryOther = () => (socket.io.opts.transports = ways[++failures % ways.length]);
  socket.on('connect_error', tryOther);
  // several processes without sticky sessions accept the first plain request, and refuse the second
  socket.on('disconnect', (reason: string) => reason === 'transport error' && tryOther());
  return socket;
}
export type Socket = ReturnType<typeof connect>;
