import { Component, EventEmitter, input, Output } from '@angular/core';
import { RouterLink, UrlTree } from '@angular/router';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonRouterLinkWithHref } from '@ionic/angular/ion-router-link';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ScrollByKeyboard } from '../directives/scroll-by-keyboard';
import { VrmResidentLinkDirective } from '../people/resident-link';
import { VrmIcon } from './icon';

/**
 * The frame of a page behind the sign-in. Its content scrolls; these stand still: buttons in the toolbar
 * (`page-action`), a bar below it (`page-bar`), a round button above the content (`page-floating`), a place to write at
 * the thumb (`page-footer`). `page-title` takes the place of the title, for a person with a picture.
 */
@Component({
  selector: 'vrm-page',
  imports: [
    IonButtons,
    IonContent,
    IonHeader,
    IonMenuButton,
    IonRefresher,
    IonRefresherContent,
    IonRouterLinkWithHref,
    IonTitle,
    IonToolbar,
    RouterLink,
    ScrollByKeyboard,
    VrmIcon,
    VrmResidentLinkDirective,
  ],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          @if (back(); as address) {
            <a class="icon-button" aria-label="Back" [routerLink]="address" routerDirection="back">
              <vrm-icon name="arrow-left" />
            </a>
          } @else {
            <!-- left to itself it comes late, and pushes the title aside -->
            <ion-menu-button menu="main" aria-label="Open menu" [autoHide]="false">
              <vrm-icon name="menu" />
            </ion-menu-button>
          }
        </ion-buttons>
        <ion-title>
          <ng-content select="[page-title]">
            <h1>
              @if (residentId()) {
                <a [vrmResidentLink]="residentId()">{{ title() }}</a>
              } @else {
                {{ title() }}
              }
            </h1>
            @if (subtitle()) {
              <p>{{ subtitle() }}</p>
            }
          </ng-content>
        </ion-title>
        <div slot="end"><ng-content select="[page-action]" /></div>
      </ion-toolbar>
      <ng-content select="[page-bar]" />
    </ion-header>
    <ion-content>
      @if ((refreshable() ?? refreshed.observed) && hasFinger) {
        <ion-refresher slot="fixed" (ionRefresh)="refreshed.emit($event.target)">
          <ion-refresher-content />
        </ion-refresher>
      }
      <ng-content />
    </ion-content>
    <ng-content select="[page-footer]" />
    <div class="floating"><ng-content select="[page-floating]" /></div>
  `,
  styles: `
    :host {
      display: contents;
    }
    /* whose page it is must be read whole: long names take several lines */
    ion-title {
      padding-block: var(--vrm-1);
    }
    h1 {
      font: inherit;
      line-height: 1.2;
      white-space: normal;
    }
    p {
      font: var(--vrm-small);
    }
    [slot='end'] {
      display: flex;
      margin-right: var(--vrm-1);
    }
    .floating {
      position: absolute;
      right: var(--vrm-gutter);
      bottom: calc(var(--vrm-gutter) + env(safe-area-inset-bottom));
      z-index: 1;
    }
    /* keeps its line for a name that is still on its way */
    ion-title h1 {
      min-height: 1lh;
    }
  `,
})
export class VrmPage {
  readonly title = input.required<string>();
  readonly subtitle = input('');
  /** Makes the title, a resident's name, lead to the resident. */
  readonly residentId = input<string>();
  /** Where the arrow leads that takes the place of the menu button. */
  readonly back = input<string | UrlTree>();
  /** For a frame that hands `(refreshed)` on, but not to every page. */
  readonly refreshable = input<boolean>();
  /** The page was pulled down to load it again. Hand this to the request as its `refresher`. */
  @Output() readonly refreshed = new EventEmitter<{ complete(): unknown }>();
  /** A mouse that marks words would pull the page down. */
  protected readonly hasFinger = !!globalThis.matchMedia?.('(pointer: coarse)').matches;
}
