/** Tests run on Node, though the app does not know it. */
declare const process: { execPath: string; env: object; getBuiltinModule(name: string): any };

/** A local server of its own, with the demonstration data, for tests that want the real thing. */
export async function startLocalServer() {
  // the test's browser is not whole: its web sockets fail, and without one the line falls back to plain requests
  vi.stubGlobal('WebSocket', undefined);
  const { spawn } = process.getBuiltinModule('node:child_process');
  const port = 20_000 + Math.floor(Math.random() * 20_000);
  const env = { ...process.env, PORT: String(port), DATABASE: ':memory:' };
  const child = spawn(process.execPath, ['server/main.ts'], { env, stdio: ['ignore', 'pipe', 'inherit'] });
  await new Promise<void>((resolve, reject) => {
    child.stdout.on('data', (text: object) => /Verimo runs on/.test(String(text)) && resolve());
    child.on('exit', (code: number) => reject(new Error(`The local server ended with ${code}`)));
  });
  const address = `http://127.0.0.1:${port}`;
  return { address, stop: () => child.kill() };
}

/** Somebody else who works in the same house, beside the app. */
export async function colleague(address: string, email: string, password = 'Verimo-demo-1') {
  const { connect } = await import('../server/socket');
  const socket = connect(address, { forceNew: true });
  const call = (method: string, path: string, ...args: unknown[]) =>
    new Promise<any>((resolve, reject) =>
      socket.emit(method, path, ...args, {}, (error: unknown, reply: unknown) =>
        error ? reject(error) : resolve(reply),
      ),
    );
  await call('create', 'authentication', { strategy: 'local', email, password });
  const heard: string[] = [];
  return {
    call,
    heard,
    listen: (event: string) => socket.on(event, ({ id }: { id: string }) => heard.push(`${event} ${id}`)),
    leave: () => socket.close(),
  };
}
