import { dirname, relative, resolve } from 'node:path';

const source = resolve(import.meta.dirname, '..', 'src');
const layers = ['core', 'data', 'store', 'ui', 'shell', 'features'];

/** `src/ui/forms/fields.ts` → `['ui', 'forms', 'fields.ts']` */
const placeOf = (file) => relative(source, file).replaceAll('\\', '/').split('/');

/** Says what is wrong with an import from one place to another, if anything is. */
function objection([from, fromArea], [to, toArea, toPart]) {
  if (!layers.includes(from) || !layers.includes(to)) return undefined;
  if (from === 'features' && to === 'features') {
    const allowed = fromArea === toArea || toPart === 'public';
    return allowed ? undefined : `"${fromArea}" reaches "${toArea}" by a lazy route, import(), or its public/ folder.`;
  }
  if (from === 'shell' && to === 'features') return 'The frame loads features by lazy routes and import() only.';
  if (from === 'features' && to === 'shell') return 'Features do not use the frame.';
  if (layers.indexOf(to) > layers.indexOf(from))
    return `${from}/ cannot use ${to}/: declare an abstract class in ${from}/ that ${to}/ provides.`;
  return undefined;
}

/** A layer uses only those before it; lazy `import()` is free. */
export const layerOrder = {
  create: (context) => ({
    ImportDeclaration({ source: { value }, loc }) {
      if (!value.startsWith('.')) return;
      const message = objection(placeOf(context.filename), placeOf(resolve(dirname(context.filename), value)));
      if (message) context.report({ loc, message });
    },
  }),
};
