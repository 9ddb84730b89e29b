import { once } from 'node:events';
import { rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { fillOnce } from './demo/fill.ts';
import { settingsFrom } from './settings.ts';
import { start } from './transport/app.ts';

try {
  const settings = settingsFrom(process.env);
  if (process.argv.includes('--reset')) {
    // a server that still runs would go on confirming changes to the deleted database
    const probe = createServer().listen(settings.port, settings.host);
    await once(probe, 'listening');
    await once(probe.close(), 'close');
    for (const end of ['', '-wal', '-shm']) rmSync(settings.database + end, { force: true });
  }
  const { port, stop } = await start(settings, fillOnce);
  for (const signal of ['SIGINT', 'SIGTERM']) process.once(signal, () => void stop().then(() => process.exit()));
  console.log(`
Verimo runs on http://${settings.host}:${port}
Sign in as admin@example.org, medications@example.org or caregiver@example.org, password ${settings.demoPassword}
`);
} catch (error: any) {
  const taken = error.code === 'EADDRINUSE' && 'This port is in use. Set PORT to another one';
  console.error(taken || error.message);
  process.exit(1);
}
