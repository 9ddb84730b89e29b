import { settings } from '../../core/settings';

/**
 * The path in the app for a link that was opened outside. The text can be anything, so it is parsed as a URL. Links to
 * other hosts are ignored.
 */
export function pathOfLink(link: string, host = settings.appLinkHost): string | null {
  try {
    const { hostname, pathname, search, hash } = new URL(link);
    return hostname === host && pathname !== '/' ? pathname + search + hash : null;
  } catch {
    return null;
  }
}
