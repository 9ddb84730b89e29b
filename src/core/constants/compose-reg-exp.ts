/** Template tag that builds one pattern from text and other patterns. Their own `^` and `$` are dropped. */
export function composeRegExp({ raw }: TemplateStringsArray, ...values: readonly (RegExp | string)[]): RegExp {
  const sourceOf = (value: RegExp | string = '') =>
    typeof value === 'string' ? value : value.source.replace(/^\^/, '').replace(/\$$/, '');
  return new RegExp(raw.map((part, index) => part + sourceOf(values[index])).join(''));
}
