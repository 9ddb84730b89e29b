/**
 * Calls an async function for every item, with at most `concurrency` calls at once. The results keep the order of the
 * items. After the first failure no further call starts, and the whole fails.
 */
export async function mapWithConcurrency<Item, Result>(
  items: readonly Item[],
  processor: (item: Item, index: number) => Result | Promise<Result>,
  { concurrency = 10 } = {},
): Promise<Result[]> {
  const results: Result[] = [];
  let next = 0;
  const work = async () => {
    while (next < items.length) {
      const index = next++;
      try {
        results[index] = await processor(items[index]!, index);
      } catch (error) {
        next = items.length;
        throw error;
      }
    }
  };
  await Promise.all(Array.from({ length: concurrency }, work));
  return results;
}
