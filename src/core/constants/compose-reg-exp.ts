/** A template's tag: one pattern out of text and other patterns, whose own `^` and `$` do not count. */
export function composeRegExp({ raw }: TemplateStringsArray, ...values: readonly (RegExp | string)[]): RegExp {
  const sourceOf = (value: RegExp | string = '') =>
    typeof value === 'string' ? value : value.source.replace(/^\^/, '').replace(/\$$/, '');
  return new RegExp(raw.map((part, index) => part + sourceOf(values[index])).join(''));
}
