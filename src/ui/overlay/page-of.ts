/**
 * A page about another resident is another page, even if only the query names the resident. A question about one of
 * them must not stay open for the next.
 */
export function pageOf(url: string) {
  const [path, query] = url.split(/[?#]/);
  return `${path} ${new URLSearchParams(query).get('residentId')}`;
}
