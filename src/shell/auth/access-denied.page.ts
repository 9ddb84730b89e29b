/*
 * Tells the user that a page is closed to them and offers ways on. With a stored access token the
 * main button leads to the overview and the login is the outlined second choice; without one, the
 * login is the only button and becomes the main one.
 */
import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { DeviceSettings } from '../../core/device/device-settings';
import { VrmNoticePage } from './notice-page';

/** Shown when a link leads to a page that the user may not see. */
@Component({
  selector: 'vrm-access-denied-page',
  imports: [RouterLink, VrmNoticePage],
  template: `
    <vrm-notice-page title="Access Denied">
      <!-- the two capsules of our mark, crossed -->
      <svg viewBox="0 0 200 200" width="200" height="200" fill="none" stroke-linecap="round" aria-hidden="true">
        <circle cx="100" cy="100" r="100" fill="#e9f0f4" />
        <path stroke="#ff8a65" stroke-width="30" d="M132 58 68 142" />
        <path stroke="#e9f0f4" stroke-width="42" d="M68 58l64 84" />
        <path stroke="#0b4263" stroke-width="30" d="M68 58l64 84" />
      </svg>
      <h2>It appears you do not have sufficient privileges to view this page.</h2>
      <p>Contact your care community administrator for access.</p>
      @if (isSignedIn) {
        <a class="button button-main" routerLink="/">Go to Overview</a>
      }
      <a class="button" [class]="isSignedIn ? 'button-outline' : 'button-main'" routerLink="/login">Go to Login</a>
    </vrm-notice-page>
  `,
  styles: `
    svg {
      max-width: 80%;
    }
    h2 {
      margin: 0;
      font: var(--vrm-title);
    }
    p {
      margin: 0;
    }
  `,
})
export default class AccessDeniedPage {
  /**
   * Read once, when the page is created, so the buttons don't follow a later change. It only says
   * that a token is stored, not that the server still accepts it.
   */
  protected readonly isSignedIn = !!inject(DeviceSettings).get('ACCESS_TOKEN');
}
