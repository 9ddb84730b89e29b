import io from 'socket.io-client';

/**
 * In a file of its own, which loads while the first page is already on the screen. The server speaks the second line
 * of the socket's protocol, so the client stays at 2.5. An empty address is the one that the app came from.
 */
export const connect = (address: string, options: SocketIOClient.ConnectOpts = {}) =>
  io(address || location.origin, { reconnectionDelayMax: 5000, ...options });
export type Socket = ReturnType<typeof connect>;
