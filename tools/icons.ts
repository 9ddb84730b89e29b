import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { iconNames } from '../src/ui/components/icon-names.ts';

/**
 * Collects the shapes of all icons that the app names into one file, so that none has to be fetched when it first
 * shows: the icon for a lost connection, for a start. Our own icons come before those of the icon package.
 */
const root = join(import.meta.dirname, '..');
const folders = ['src/assets/icons', 'node_modules/@mdi/svg/svg'];

function shapeOf(name: string) {
  for (const folder of folders) {
    try {
      const svg = readFileSync(join(root, folder, `${name}.svg`), 'utf8');
      const box = /viewBox="([^"]+)"/.exec(svg)?.[1] ?? '0 0 24 24';
      const inside = /<svg[^>]*>([\s\S]*)<\/svg>/.exec(svg)![1]!.trim();
      return `<symbol id="icon-${name}" viewBox="${box}">${inside}</symbol>`;
    } catch {
      // in the next folder, then
    }
  }
  throw new Error(`There is no icon "${name}": look for its name in node_modules/@mdi/svg/svg`);
}

const shapes = [...new Set(iconNames)].map(shapeOf).join('\n');
writeFileSync(
  join(root, 'src/assets/icons.svg'),
  `<svg xmlns="http://www.w3.org/2000/svg" style="position: absolute; width: 0; height: 0">\n${shapes}\n</svg>\n`,
);
