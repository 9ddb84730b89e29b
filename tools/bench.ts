import { buildSync } from 'esbuild';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

/** Runs the measurements of bench/ that need no browser, each bundled as the app is, and one that starts its own. */
const root = join(import.meta.dirname, '..');
for (const file of readdirSync(join(root, 'bench')).filter((name) => name.endsWith('.bench.ts'))) {
  const outfile = join(root, 'dist/bench', file.replace('.ts', '.mjs'));
  buildSync({
    entryPoints: [join(root, 'bench', file)],
    outfile,
    bundle: true,
    platform: 'node',
    format: 'esm',
    minifySyntax: true,
    define: { ngDevMode: 'false' },
    banner: { js: 'globalThis.localStorage ??= { getItem: () => null, setItem: () => undefined };' },
    logLevel: 'error',
  });
  console.log(`\n${file}`);
  await import(pathToFileURL(outfile).href);
}
console.log('\ngive-prn.ts');
await import('../bench/give-prn.ts');
