import { registerHooks } from 'node:module';

/** The arithmetic of doses is the app's own. Its files leave out the ending in imports, which Node.js needs. */
registerHooks({
  resolve(name, context, next) {
    const isBare = context.parentURL?.includes('/src/core/') && name.startsWith('.') && !/\.(ts|js|json)$/.test(name);
    return next(isBare ? `${name}.ts` : name, context);
  },
});
export const { getQuantity, totalOf } = await import('../../../src/core/doses/amounts.ts');
export const { maxDoseForPeriod, satisfyDose } = await import('../../../src/core/doses/checks.ts');
export const { doseInForce } = await import('../../../src/core/doses/dose-in-force.ts');
export const { isLogDependencyDose } = await import('../../../src/core/doses/dose.ts');
export const { replacementOf } = await import('../../../src/core/doses/replaced.ts');
