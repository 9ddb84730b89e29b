export interface Settings {
  host: string;
  port: number;
  /** A file, or `:memory:`. */
  database: string;
  /** The folder of the built client. */
  client: string;
  /** Where people reach the app: the links in letters begin with it. */
  address: string;
  /** Other servers that the pages may talk to, such as those of logs, analytics and map pictures. */
  outside: string[];
  demoPassword: string;
  demoSize: 'small' | 'large';
  /** Lets tests cut the line and the like. */
  testSwitches: boolean;
  log: (line: string) => void;
}

/** Of the accounts in the demonstration data: it stands in the README, so it is good for this machine only. */
export const knownPassword = 'Verimo-demo-1';
const isOrigin = /^(https?|wss?):\/\/(\*\.)?[\w-]+(\.[\w-]+)*(:\d+)?$/;

export function settingsFrom(env: NodeJS.ProcessEnv): Settings {
  const [host, port] = [env['HOST'] ?? '127.0.0.1', Number(env['PORT'] ?? 3030)];
  const settings: Settings = {
    host,
    port,
    database: env['DATABASE'] ?? 'local-server.sqlite',
    client: env['CLIENT'] ?? 'dist/browser',
    address: env['ADDRESS'] ?? `http://${host}:${port}`,
    outside: (env['OUTSIDE'] ?? '').split(/\s+/).filter(Boolean),
    demoPassword: env['DEMO_PASSWORD'] ?? knownPassword,
    demoSize: env['DEMO_SIZE'] === 'large' ? 'large' : 'small',
    testSwitches: env['TEST_SWITCHES'] === 'on',
    log: console.log,
  };
  if (!Number.isInteger(port)) throw new Error(`PORT needs a number, not "${env['PORT']}"`);
  const odd = settings.outside.find((one) => !isOrigin.test(one));
  if (odd) throw new Error(`OUTSIDE needs addresses such as https://tiles.example.org, not "${odd}"`);
  const loopback = ['127.0.0.1', '::1', 'localhost'].includes(host);
  if (!loopback && settings.demoPassword === knownPassword)
    throw new Error('Others could sign in with the password that everybody knows: set DEMO_PASSWORD along with HOST');
  return settings;
}
