import {
  $and,
  $exists,
  $gt,
  $gte,
  $in,
  $lt,
  $lte,
  $ne,
  $nin,
  $not,
  $options,
  $or,
  $regex,
  createQueryTester,
} from 'sift';

/** Any other operator is refused when the test is built: it must not quietly mean something else than on the server. */
const operations = { $and, $exists, $gt, $gte, $in, $lt, $lte, $ne, $nin, $not, $options, $or, $regex };

/** Tells of a record in the store whether the server would have sent it for this query. */
export function matchesQuery(query: object): (record: unknown) => boolean {
  const test = createQueryTester<unknown, any>(query, { operations });
  // A list's filter also hands over the list, in which the engine would look for the record's owner.
  return (record) => test(record);
}
