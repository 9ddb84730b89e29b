/*
 * Runs `findAll` against an in-memory list served in pages of 20. The fake `find` cuts a page,
 * then lets the test alter the same array, so later calls see another list. At this limit
 * `findAll` overlaps pages by 2 records, so they start at 0, 18, 36 and so on.
 */
import { CallParams, findAll, Page, Service } from './service';

/** A list that others change between two pages. */
function listThatChanges(count: number, change: (records: { id: string }[], call: number) => void) {
  const records = Array.from({ length: count }, (_, index) => ({ id: `${index}` }));
  const asked: number[] = [];
  let open = 0;
  const find = async ({ query: { $skip = 0 } = {} }: CallParams = {}) => {
    asked.push(++open);
    await Promise.resolve();
    const page = { total: records.length, limit: 20, skip: $skip, data: records.slice($skip, $skip + 20) };
    // The page is already cut, so the change shows only in later ones. The number counts the calls
    // started so far, and overlapping calls can pass the same one.
    change(records, asked.length);
    open--;
    return page;
  };
  return { records, asked, service: { find } as unknown as Service };
}
const idsOf = (reply: unknown) => (reply as Page<{ id: string }>).data.map(({ id }) => id);

it('a list is read to its end, each record once and few pages at a time', async () => {
  const { asked, records, service } = listThatChanges(233, () => undefined);
  expect(idsOf(await findAll(service, {}))).toEqual(records.map(({ id }) => id));
  expect(Math.max(...asked)).toBe(4);
});

it('a slow page does not hold up the others', async () => {
  const records = Array.from({ length: 200 }, (_, index) => ({ id: `${index}` }));
  let asked = 0;
  let endWait = () => undefined as void;
  const allAsked = new Promise<void>((resolve) => (endWait = resolve));
  const find = async ({ query: { $skip = 0 } = {} }: CallParams = {}) => {
    // 200 records take 11 calls: one at 0 and ten from 18 to 180. The second call waits for the
    // eleventh, so loading in fixed groups of four would hang here.
    if (++asked === 11) endWait();
    if (asked === 2) await allAsked;
    return { total: 200, limit: 20, skip: $skip, data: records.slice($skip, $skip + 20) };
  };
  expect(idsOf(await findAll({ find } as unknown as Service, {}))).toEqual(records.map(({ id }) => id));
});

it('no record is missed, whenever a colleague removes how many', async () => {
  for (let removed = 1; removed < 40; removed++)
    for (let after = 1; after < 7; after++) {
      const { records, service } = listThatChanges(100, (all, call) => {
        if (call === after) all.splice(removed % 3 ? 2 : 18, removed);
      });
      const ids = idsOf(await findAll(service, {}));
      // Removed records have left `records` too, so only the survivors must be in the result.
      const missed = records.filter(({ id }) => !ids.includes(id));
      expect(missed, `${removed} removed after page ${after}`).toEqual([]);
    }
});

it('records that are added in front push none off the end', async () => {
  const { service } = listThatChanges(40, (all, call) => {
    // The page at 18 now begins with 'new 18', which the first page lacks, so `findAll` starts
    // over with 70 records.
    if (call === 1) all.unshift(...Array.from({ length: 30 }, (_, index) => ({ id: `new ${index}` })));
  });
  expect(idsOf(await findAll(service, {}))).toContain('39');
});

it('a list that never stands still is a failure, not a list with gaps', async () => {
  // Five records go before the page at 18 is cut, so it begins beyond the first page's end, in all
  // three attempts.
  const { service } = listThatChanges(1000, (all) => all.splice(0, 5));
  await expect(findAll(service, {})).rejects.toThrow('kept changing');
});
