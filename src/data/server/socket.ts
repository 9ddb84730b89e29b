import io from 'socket.io-client';

/**
 * Connects to the server. This file loads after the first page is shown. The server speaks version 2 of the socket's
 * protocol, so the client library stays at 2.5. Without a URL, it connects to the one that the app was loaded from.
 */
export function connect(url: string, options: SocketIOClient.ConnectOpts = {}) {
  // Starting with a web socket saves the upgrade from plain requests, during which nothing is sent.
  const transports = [typeof WebSocket === 'function' ? 'websocket' : 'polling'];
  // The next attempt comes within three seconds, before waiting calls give up.
  const socket = io(url || location.origin, { reconnectionDelayMax: 2000, transports, ...options });
  // some networks let only plain requests through
  socket.on('connect_error', () => (socket.io.opts.transports = ['polling', 'websocket']));
  return socket;
}
export type Socket = ReturnType<typeof connect>;
