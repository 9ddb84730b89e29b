import { settings } from '../../core/settings';

/**
 * Where in the app a link leads that was opened outside of it. An address may hold anything, e-mail addresses too, so
 * it is read as an address. Links to other hosts lead nowhere.
 */
export function pathOfLink(link: string, host = settings.appLinkHost): string | null {
  if (!URL.canParse(link)) return null;
  const { hostname, pathname, search, hash } = new URL(link);
  return hostname === host && pathname !== '/' ? pathname + search + hash : null;
}
