import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { brotliDecompressSync } from 'node:zlib';

const folder = resolve('node_modules/.cache/chromium');

/**
 * How to start the browser: the one that `CHROMIUM` names, else the one from the packages, so that every machine tests
 * the same. That one runs on Linux only; elsewhere it is the installed Chrome. `CHROMIUM=oldest` is the oldest supported.
 */
export function browserOptions() {
  const executablePath = process.env['CHROMIUM'];
  if (executablePath === 'oldest') return oldestBrowserOptions();
  if (executablePath) return { executablePath };
  return process.platform === 'linux' ? packagedBrowser() : { channel: 'chrome' };
}

/** How to start the oldest version of Chrome that the app supports. There is one for Linux only. */
export function oldestBrowserOptions() {
  const executablePath = `${folder}-oldest`;
  if (!existsSync(executablePath)) {
    const unfinished = `${executablePath}-${process.pid}`;
    const packed = readFileSync('node_modules/chromium-oldest/bin/chromium.br');
    writeFileSync(unfinished, brotliDecompressSync(packed), { mode: 0o755 });
    renameSync(unfinished, executablePath);
  }
  // its own package lacks some of the shared libraries
  return { ...packagedBrowser(), executablePath };
}

function packagedBrowser() {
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
