import { once } from 'node:events';
import { rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { fillOnce } from './demo/fill.ts';
import { settingsFrom } from './settings.ts';
import { start } from './transport/app.ts';

const has = (option: string) => process.argv.includes(option);
const isDev = has('--dev');
/** `ng serve` shows the app on PORT, and expects this server where `proxy.json` says. Links lead to the app. */
const besideApp = ({ PORT = '4200', ...env }: NodeJS.ProcessEnv) => ({ ADDRESS: `http://127.0.0.1:${PORT}`, ...env });

try {
  const settings = settingsFrom(isDev ? besideApp(process.env) : process.env);
  if (has('--check') || has('--reset')) {
    const probe = createServer().listen(settings.port, settings.host);
    await once(probe, 'listening');
    await once(probe.close(), 'close');
  }
  if (has('--check')) process.exit();
  // a server that still runs would go on confirming changes to the deleted database
  if (has('--reset')) for (const end of ['', '-wal', '-shm']) rmSync(settings.database + end, { force: true });
  const { port, stop } = await start(settings, fillOnce);
  for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => void stop().then(() => process.exit()));
  console.log(`
Verimo runs on ${isDev ? settings.address : `http://${settings.host}:${port}`}
Sign in as admin@example.org, medications@example.org or caregiver@example.org, password ${settings.demoPassword}
`);
} catch (error: any) {
  const advice = isDev ? 'Stop the server that runs there' : 'Set PORT to another one';
  console.error(error.code === 'EADDRINUSE' ? `Port ${error.port} is in use. ${advice}` : error.message);
  process.exit(1);
}
