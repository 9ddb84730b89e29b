/**
 * Does something slow with every item, such as a call to the server, with at most `concurrency` under way at once. The
 * results stand in the order of the items. The first failure fails the whole, and nothing is begun after it.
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
