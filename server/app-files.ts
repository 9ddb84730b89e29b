import { transformSync } from 'esbuild';
import { readFileSync } from 'node:fs';
import { registerHooks } from 'node:module';
import { fileURLToPath } from 'node:url';

/**
 * Lets the server import files of the app, which name no endings and no `import type`. They may use neither Angular nor
 * the browser. It works for what is imported after this file has run, such as the files in `actions/`.
 */
registerHooks({
  resolve(name, context, next) {
    if (/^@(angular|ngrx|ionic)\//.test(name)) throw new Error(`${context.parentURL} can't use ${name} on the server`);
    try {
      return next(name, context);
    } catch (error) {
      if (!name.startsWith('.')) throw error;
      return next(`${name}.ts`, context);
    }
  },
  load(url, context, next) {
    if (!/\/src\/.+\.ts$/.test(url)) return next(url, context);
    const { code } = transformSync(readFileSync(fileURLToPath(url), 'utf8'), { loader: 'ts' });
    return { format: 'module', source: code, shortCircuit: true };
  },
});
