export interface Settings {
  host: string;
  port: number;
  /** A file, `:memory:`, or the content of a database, which then lives in memory. */
  database: string | Uint8Array;
  /** The folder of the built client. */
  client: string;
  /** URL of the app for links in emails. */
  address: string;
  /** Other servers that pages may connect to, such as those of logs, analytics and map tiles. */
  outside: string[];
  /** How long somebody stays signed in on a device: a shift with its handovers, but not the next one. */
  sessionHours: number;
  demoPassword: string;
  demoSize: 'small' | 'large';
  /** Adds the URLs of `transport/test-switches.ts`, which simulate failures. */
  testSwitches: boolean;
  log: (line: string) => void;
}

/** Password of the demo accounts. The README names it, so it is safe on this computer only. */
export const knownPassword = 'Verimo-demo-1';
/** Tokens and the list of sessions that their users have ended are kept for a week. */
const longestSession = 7 * 24;
const isOrigin = /^(https?|wss?):\/\/(\*\.)?[\w-]+(\.[\w-]+)*(:\d+)?$/;

export function settingsFrom(env: NodeJS.ProcessEnv): Settings {
  const host = env['HOST'] ?? '127.0.0.1';
  const port = Number(env['PORT'] ?? 3030);
  const settings: Settings = {
    host,
    port,
    database: env['DATABASE'] ?? 'local-server.sqlite',
    client: env['CLIENT'] ?? 'dist/browser',
    address: env['ADDRESS'] ?? `http://${host}:${port}`,
    outside: (env['OUTSIDE'] ?? '').split(/\s+/).filter(Boolean),
    sessionHours: Number(env['SESSION_HOURS'] ?? 16),
    demoPassword: env['DEMO_PASSWORD'] ?? knownPassword,
    demoSize: env['DEMO_SIZE'] === 'large' ? 'large' : 'small',
    testSwitches: env['TEST_SWITCHES'] === 'on',
    log: console.log,
  };
  if (!Number.isInteger(port)) throw new Error(`PORT needs a number, not "${env['PORT']}"`);
  if (!(settings.sessionHours > 0 && settings.sessionHours <= longestSession))
    throw new Error(`SESSION_HOURS needs a number up to ${longestSession}, not "${env['SESSION_HOURS']}"`);
  const odd = settings.outside.find((one) => !isOrigin.test(one));
  if (odd) throw new Error(`OUTSIDE needs addresses such as https://tiles.example.org, not "${odd}"`);
  const loopback = ['127.0.0.1', '::1', 'localhost'].includes(host);
  if (!loopback && settings.demoPassword === knownPassword)
    throw new Error('HOST needs its own DEMO_PASSWORD: the default one is public');
  return settings;
}
