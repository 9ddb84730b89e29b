// Records what the native array functions return, deletes them, and expects the same results from
// the replacements.
it('adds the array functions that an older browser lacks', async () => {
  const names = ['toReversed', 'toSorted', 'toSpliced'] as const;
  const own = names.map((name) => [name, Object.getOwnPropertyDescriptor(Array.prototype, name)!] as const);
  const list = [3, 1, 2];
  const results = () => [
    list.toReversed(),
    list.toSorted(),
    list.toSorted((a, b) => b - a),
    list.toSpliced(1, 1, 7, 8),
  ];
  const expected = results();
  for (const name of names) delete (Array.prototype as Partial<unknown[]>)[name];
  try {
    expect(results).toThrow();
    // The module adds the functions while it loads, so it must be imported after the deletion.
    await import('./array-functions');
    expect(results()).toEqual(expected);
    expect(list).toEqual([3, 1, 2]);
    // Enumerable additions would show up in `for...in` loops over arrays.
    expect(Object.keys(Array.prototype)).toEqual([]);
  } finally {
    // Other code in this process needs the native functions back, even after a failure.
    for (const [name, descriptor] of own) Object.defineProperty(Array.prototype, name, descriptor);
  }
});
