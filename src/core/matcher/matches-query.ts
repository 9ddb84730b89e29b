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

/** Any other operator throws, because it could mean something different than on the server. */
const operations = { $and, $exists, $gt, $gte, $in, $lt, $lte, $ne, $nin, $not, $options, $or, $regex };

/** Tests whether the server would have returned a record for this query. */
export function matchesQuery(query: object): (record: unknown) => boolean {
  const test = createQueryTester<unknown, any>(query, { operations });
  // A list's filter also passes the list, which the engine would mistake for the record's owner.
  return (record) => test(record);
}
