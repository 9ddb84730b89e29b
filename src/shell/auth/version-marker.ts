/*
 * Builds a version text and a build time and shows them below each other. The component computes
 * both once, when it is created, from the settings and the device's platform.
 */
import { Component } from '@angular/core';
import { appInfo } from '../../core/device/app-info';
import { settings } from '../../core/settings';

interface Build {
  version: string;
  buildNumber: string;
  platform?: string;
  environment: string;
  production: boolean;
  /** An ISO date and time. */
  buildTimestamp?: string;
}

/** Users need the version when they contact support. Testers also need the build. */
export function describeBuild(build: Build) {
  const { version, buildNumber, platform, environment, production, buildTimestamp } = build;
  // Drops what is missing or false: "412", no platform and "staging" give "412, staging", and in
  // production the environment is false and disappears.
  const details = [buildNumber, platform, !production && environment].filter(Boolean);
  // Stays undefined in production or without a timestamp, and the result is then an empty string.
  const builtAt = !production && buildTimestamp ? new Date(buildTimestamp) : undefined;
  return {
    versionString: `Verimo v${version} (${details.join(', ')})`,
    buildTimestamp: builtAt?.toLocaleString(undefined, { dateStyle: 'short', timeStyle: 'short' }) ?? '',
  };
}

@Component({
  selector: 'vrm-version-marker',
  template: `
    <span>{{ build.versionString }}</span>
    <span>{{ build.buildTimestamp }}</span>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
    }
  `,
})
export class VrmVersionMarker {
  /**
   * The platform comes after the spread, so it wins over one in the settings.
   */
  protected readonly build = describeBuild({ ...settings, platform: appInfo.deviceInfo.platform });
}
