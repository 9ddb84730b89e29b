import {
  afterNextRender,
  booleanAttribute,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  EventEmitter,
  inject,
  input,
  Output,
} from '@angular/core';
import { Router, RouterLink, UrlTree } from '@angular/router';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonRouterLinkWithHref } from '@ionic/angular/ion-router-link';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { Store } from '@ngrx/store';
import { dotted } from '../../core/helpers/dotted';
import { UserSelectors } from '../../data/session/user.state';
import { ResidentsSelectors } from '../../store/residents/residents';
import { CurrentFacility } from '../../store/session/current-facility';
import { ScrollByKeyboard } from '../directives/scroll-by-keyboard';
import { KeptFocus } from '../overlay/kept-focus';
import { VrmResidentLinkDirective } from '../people/resident-link';
import { VrmNotificationButtonComponent } from '../states/notification-button';
import { breakable } from './html';
import { VrmIcon } from './icon';

/**
 * The frame of every page behind the sign-in. Its content scrolls. These parts stay in place: the notifications and other
 * buttons in the toolbar (`page-action`), a bar below it (`page-bar`), a round button above the content (`page-floating`)
 * and a bar at the bottom (`page-footer`). `page-title` replaces the title, for a person with a picture.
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
    VrmNotificationButtonComponent,
    VrmResidentLinkDirective,
  ],
  template: `
    <ion-header>
      <ion-toolbar>
        @if (wayBack(); as url) {
          <ion-buttons slot="start">
            <a class="icon-button" aria-label="Back" [routerLink]="url" routerDirection="back">
              <vrm-icon name="arrow-left" />
            </a>
          </ion-buttons>
        } @else if (hasMenu()) {
          <ion-buttons slot="start">
            <!-- Ionic would show the button late and shift the title, so it is always visible -->
            <ion-menu-button menu="main" aria-label="Open menu" [autoHide]="false">
              <vrm-icon name="menu" />
            </ion-menu-button>
          </ion-buttons>
        }
        <ion-title>
          <ng-content select="[page-title]">
            <h1 [attr.translate]="isName() || residentId() ? 'no' : null">
              @if (residentId()) {
                <a [vrmResidentLink]="residentId()">{{ title() }}</a>
              } @else {
                {{ title() }}
              }
            </h1>
            @if (about(); as about) {
              <p [attr.translate]="subtitleIsName() ? 'no' : null" [innerHTML]="breakable(about)"></p>
            } @else if (hasSeveralFacilities()) {
              <p translate="no">{{ facility.name() }}</p>
            }
          </ng-content>
        </ion-title>
        <div slot="end">
          @if (hasMenu()) {
            <vrm-notification-button />
          }
          <ng-content select="[page-action]" />
        </div>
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
    /* names of residents wrap, because they must be readable in full */
    h1 {
      font: inherit;
      line-height: 1.2;
      white-space: normal;
      /* a whole word fits, also with large letters */
      font-size: min(1.25rem, 9vw);
    }
    p {
      font: var(--vrm-small);
      white-space: normal;
    }
    [slot='end'] {
      display: flex;
      margin-right: var(--vrm-2);
    }
    @media (min-width: 992px) {
      [slot='end'] {
        margin-right: var(--vrm-4);
      }
    }
    .floating {
      position: absolute;
      right: var(--vrm-gutter);
      bottom: calc(var(--vrm-gutter) + env(safe-area-inset-bottom));
      z-index: 1;
    }
    @media (max-height: 400px) and (pointer: fine) {
      .floating {
        position: sticky;
        width: fit-content;
        margin: 0 var(--vrm-gutter) var(--vrm-gutter) auto;
      }
    }
    /* reserves the line while the name is loading */
    ion-title h1 {
      min-height: 1lh;
    }
  `,
})
export class VrmPage {
  readonly title = input.required<string>();
  readonly subtitle = input('');
  /** Names of people and medications are not translated. */
  readonly isName = input(false, { transform: booleanAttribute });
  readonly subtitleIsName = input(false, { transform: booleanAttribute });
  /** Links the title, a resident's name, to that resident, and shows the room: others may have the same name. */
  readonly residentId = input<string>();
  /** Target of the Back button, which then replaces the menu button. */
  readonly back = input<string | UrlTree>();
  /** Visitors have neither the main menu nor notifications. */
  readonly hasMenu = input(true);
  /** Set it if a wrapper always listens to `(refreshed)`, but not every page can refresh. */
  readonly refreshable = input<boolean>();
  /** The user pulled the page down to refresh it. Pass the event to the request as its `refresher`. */
  @Output() readonly refreshed = new EventEmitter<{ complete(): unknown }>();
  protected readonly breakable = breakable;
  private readonly store = inject(Store);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectEntities);
  private readonly roomOf = this.store.selectSignal(ResidentsSelectors.selectRoomOf);
  protected readonly about = computed(() =>
    dotted([this.roomOf()(this.residents()[this.residentId() ?? '']), this.subtitle()]),
  );
  protected readonly facility = inject(CurrentFacility);
  private readonly facilities = this.store.selectSignal(UserSelectors.selectFacilityList);
  protected readonly hasSeveralFacilities = computed(() => this.facilities().length > 1);
  private readonly router = inject(Router);
  /** Parsed, because a link given as text would treat the query as part of the path. */
  protected readonly wayBack = computed(() => {
    const back = this.back();
    return typeof back === 'string' && back ? this.router.parseUrl(back) : back;
  });
  /** Touch screens only: selecting text with a mouse would pull the page down. */
  protected readonly hasFinger = !!globalThis.matchMedia?.('(pointer: coarse)').matches;

  constructor() {
    const focus = inject(KeptFocus);
    const { nativeElement: frame } = inject<ElementRef<HTMLElement>>(ElementRef);
    // this page, or tabs with this page in them
    const enter = ({ target }: Event) => (target as Element).contains(frame) && void focus.enter(frame);
    document.addEventListener('ionViewDidEnter', enter, true);
    inject(DestroyRef).onDestroy(() => document.removeEventListener('ionViewDidEnter', enter, true));
    // pages that fill the window open without Ionic
    afterNextRender(() => frame.closest('ion-router-outlet') ?? void focus.enter(frame));
  }
}
