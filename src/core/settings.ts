import { isDevMode } from '@angular/core';
import { version } from '../../package.json';

export type Environment = 'develop' | 'test' | 'staging' | 'production';

const environment: Environment = isDevMode() ? 'develop' : 'production';

/**
 * Everything that differs between installations. The values are working examples. An outside service without a key is
 * neither loaded nor used.
 */
export const settings = {
  /**
   * Identifies the installation in logs and error reports. "staging" is a production build for testing new versions.
   */
  environment,
  /**
   * Production doesn't report timeouts while loading, masks personal fields in logs and limits the console to errors.
   */
  production: environment === 'production',
  version,
  /** Number of this build. The release pipeline sets it. */
  buildNumber: '1',
  /** When it was built, in ISO format. The release pipeline sets it. Testers see it. */
  buildTimestamp: '',

  /** URL of the server. If empty, the URL that the app was loaded from. */
  apiUrl: '',
  /** The phone app is not loaded from a server, so it needs a URL here or in `apiUrl`. */
  mobileApiUrl: '',

  tagline: 'Good care, every hour.',
  support: { name: 'Verimo Support', phone: '(207) 555-0142', email: 'support@example.org' },
  helpLibraryUrl: 'https://help.example.org',

  /** Links to this host open in the phone app. */
  appLinkHost: 'app.example.org',
  /** The phone app's id in the stores; `capacitor.config.ts` has it too. */
  appId: 'org.example.verimo',

  /**
   * The operator's own organization and facility, which have every feature. The email domain of its staff is in
   * `permissions/operator-staff.ts`, because the server checks it, too.
   */
  builtInOrgId: '5b0f7c1e-3d52-4a86-9c0e-1f2a6b7d8e01',
  builtInFacilityId: '5b0f7c1e-3d52-4a86-9c0e-1f2a6b7d8e02',

  /** Product analytics: the project's token. */
  analyticsToken: '',
  /** Error reports: the project's URL (DSN). */
  errorReportDsn: '',
  /** Log records: one source token per environment. */
  logSourceTokens: { develop: '', staging: '', production: '' } as Partial<Record<Environment, string>>,
  /**
   * URL template of the map tiles around a facility, such as `https://tiles.example.org/{z}/{x}/{y}.png`. Empty: no
   * map.
   */
  mapTileUrl: '',
  /** The credit that map providers require: `© <a href="...">Example Maps</a>`. */
  mapAttribution: '',
};
