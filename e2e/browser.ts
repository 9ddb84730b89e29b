import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';

const folder = resolve('node_modules/.cache/chromium');

/**
 * How to start the browser: the one that `CHROMIUM` names, else the one from the packages, so that every machine tests
 * the same. That one runs on Linux only; elsewhere it is the installed Chrome.
 */
export function browserOptions() {
  const executablePath = process.env['CHROMIUM'];
  if (executablePath) return { executablePath };
  if (process.platform !== 'linux') return { channel: 'chrome' };
  if (!existsSync(folder)) unpack();
  const env = { LD_LIBRARY_PATH: join(folder, 'al2023/lib'), FONTCONFIG_PATH: join(folder, 'fonts') };
  return { executablePath: join(folder, 'chromium'), env: { ...process.env, ...env } as Record<string, string> };
}

function unpack() {
  const unfinished = `${folder}-${process.pid}`;
  mkdirSync(unfinished, { recursive: true });
  // the package adds the shared libraries only where it takes the machine for a bare one in the cloud
  const env = { ...process.env, TMPDIR: unfinished, AWS_EXECUTION_ENV: 'AWS_Lambda_nodejs24.x' };
  const script = `import('@sparticuz/chromium').then(({ default: packaged }) => packaged.executablePath())`;
  execFileSync(process.execPath, ['--eval', script], { env });
  // its own list of font folders holds only absolute paths
  const fonts = `<fontconfig><dir>${folder}/fonts</dir><cachedir>${folder}/font-cache</cachedir></fontconfig>`;
  writeFileSync(join(unfinished, 'fonts/fonts.conf'), fonts);
  renameSync(unfinished, folder);
}
