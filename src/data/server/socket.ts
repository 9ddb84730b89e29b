import io from 'socket.io-client';

/**
 * In a file of its own, which loads while the first page is already on the screen. The server speaks the second line
 * of the socket's protocol, so the client stays at 2.5. An empty address is the one that the app came from.
 */
export function connect(address: string, options: SocketIOClient.ConnectOpts = {}) {
  // Beginning with a web socket spares the sign-in the change over from plain requests, during which nothing is sent.
  const transports = [typeof WebSocket === 'function' ? 'websocket' : 'polling'];
  // The next attempt comes within three seconds, while a call that waits for the line still has patience.
  const socket = io(address || location.origin, { reconnectionDelayMax: 2000, transports, ...options });
  // some networks let only plain requests through
  socket.on('connect_error', () => (socket.io.opts.transports = ['polling', 'websocket']));
  return socket;
}
export type Socket = ReturnType<typeof connect>;
