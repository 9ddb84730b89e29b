import { isDevMode } from '@angular/core';
import { version } from '../../package.json';

export type Environment = 'develop' | 'test' | 'staging' | 'production';

const environment: Environment = isDevMode() ? 'develop' : 'production';

/**
 * What differs from one installation to the next. The values are working examples; an outside service without its key
 * is neither loaded nor told anything.
 */
export const settings = {
  /** Names the installation in logs and error reports. "staging" is a production build for trying new versions. */
  environment,
  /** Times out quietly, hides personal fields in logs and keeps the console to errors. */
  production: environment === 'production',
  version,
  /** Counts the builds of one version; a release pipeline sets it. */
  buildNumber: '1',
  /** When it was built, in ISO form; set likewise. Testers see it. */
  buildTimestamp: '',

  /** Address of the server. Empty: the one that the app came from. */
  apiUrl: '',
  /** The phone app comes from the phone itself, so it needs an address here or in `apiUrl`. */
  mobileApiUrl: '',
  /** Records that one page of a list asks for. */
  pageLimit: 100,

  tagline: 'Good care, every hour.',
  support: { name: 'Verimo Support', phone: '(207) 555-0142', email: 'support@example.org' },
  helpLibraryUrl: 'https://help.example.org',

  /** Links to this host open in the phone app. */
  appLinkHost: 'app.example.org',
  /** The phone app's id in the stores; `capacitor.config.ts` has it too. */
  appId: 'org.example.verimo',

  /** The operator's own organisation and facility, which have every feature. */
  builtInOrgId: '5b0f7c1e-3d52-4a86-9c0e-1f2a6b7d8e01',
  builtInFacilityId: '5b0f7c1e-3d52-4a86-9c0e-1f2a6b7d8e02',

  /** Product analytics: the project's token. */
  analyticsToken: '',
  /** Error reports: the address (DSN) that the service gives to a project. */
  errorReportDsn: '',
  /** Log records are sent to the source of their environment. */
  logSourceTokens: { develop: '', staging: '', production: '' } as Partial<Record<Environment, string>>,
  /** Map pictures around a facility, such as `https://tiles.example.org/{z}/{x}/{y}.png`. Empty: no map. */
  mapTileUrl: '',
  /** Whom the map names as the source of these pictures. Their providers ask for it: `© <a href="…">Example Maps</a>`. */
  mapAttribution: '',
};
