/*
 * Sets the lint rules by groups of files. The TypeScript entry applies to every .ts file, and
 * later entries add to it for code that Node runs and for the Angular sources and templates. A
 * file gets the rules of all entries that match it, so a component in src obeys the general rules,
 * the import limits and the layer order together.
 */
import angular from 'angular-eslint';
import { defineConfig } from 'eslint/config';
import tseslint from 'typescript-eslint';
import { layerOrder } from './tools/layers.js';

const tooHeavy = [
  { name: '@ionic/angular', message: 'It brings all of Ionic. Import from @ionic/angular/ion-…' },
  {
    name: '@angular/core',
    importNames: ['resource'],
    message: 'It would travel with the first page. Use loaded() of core/helpers',
  },
  { name: '@ionic/angular/standalone', message: 'It brings all of Ionic. Import from @ionic/angular/ion-…' },
];

/**
 * Matches { ...{ a: 1 } } but not { ...(x && { a: 1 }) }, whose literal is no direct child of the
 * spread.
 */
const spreadLiteral = {
  selector: 'ObjectExpression > SpreadElement > ObjectExpression',
  message: 'Write plain properties. Where a key occurs twice, the last one counts.',
};

export default defineConfig(
  { ignores: ['dist/', '.angular/', 'test-results/'] },
  {
    files: ['**/*.ts'],
    extends: [tseslint.configs.recommended],
    // one code carries records of all types and knows their fields only at run time
    rules: {
      '@typescript-eslint/no-explicit-any': 'off',
      'one-var': ['error', 'never'],
      'no-restricted-syntax': ['error', spreadLiteral],
    },
  },
  {
    // Node removes types but no imports of them: `import { Type }` would fail at the start
    files: ['server/**/*.ts', 'e2e/**/*.ts', 'tools/**/*.ts', 'bench/first-load.ts', 'playwright.config.ts'],
    rules: { '@typescript-eslint/consistent-type-imports': ['error', { fixStyle: 'inline-type-imports' }] },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: { '@typescript-eslint/no-restricted-imports': ['error', { paths: tooHeavy }] },
  },
  {
    files: ['src/**/*.ts'],
    ignores: ['**/*.spec.ts', '**/testing/**'],
    plugins: { verimo: { rules: { 'layer-order': layerOrder } } },
    rules: { 'verimo/layer-order': 'error' },
  },
  {
    files: ['src/**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
  },
);
