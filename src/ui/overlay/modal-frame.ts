import { Component, computed, ElementRef, inject, Injector, input, output, runInInjectionContext } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { VrmIcon } from '../components/icon';
import { ScrollByKeyboard } from '../directives/scroll-by-keyboard';
import { forWhom } from '../people/for-whom';
import { VrmForResident } from '../people/for-resident';
import { OverlayService } from './overlay.service';
import { VerimoModal } from './verimo-modal';

/**
 * The frame of every modal: title and close button, content, and the buttons (`frame-action`) at the bottom with an
 * optional message above them (`frame-message`). Don't use `slot` attributes for these: Ionic hides elements whose slot
 * it doesn't know.
 */
@Component({
  selector: 'vrm-modal-frame',
  imports: [IonContent, IonFooter, IonHeader, IonTitle, IonToolbar, ScrollByKeyboard, VrmForResident, VrmIcon],
  host: { class: 'ion-page' },
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          @if (residentId(); as id) {
            <vrm-for-resident [residentId]="id">
              <h1>{{ title() }}</h1>
            </vrm-for-resident>
          } @else {
            <h1>{{ title() }}</h1>
            @if (subtitle()) {
              <p>{{ subtitle() }}</p>
            }
          }
        </ion-title>
        @if (!hideClose()) {
          <button slot="end" type="button" class="icon-button" aria-label="Close" [disabled]="busy()" (click)="leave()">
            <vrm-icon name="close" />
          </button>
        }
      </ion-toolbar>
    </ion-header>
    <ion-content [inert]="busy()"><ng-content /></ion-content>
    <ion-footer>
      <ng-content select="[frame-message]" />
      <div class="actions"><ng-content select="[frame-action]" /></div>
    </ion-footer>
  `,
  styleUrl: './modal-frame.css',
})
export class VrmModalFrame {
  readonly title = input.required<string>();
  readonly subtitle = input('');
  /** Shows the resident's picture, name and room instead of a subtitle. */
  readonly residentId = input<string | null>();
  /** While the modal is saving. It takes no input then, which would be lost, and can't be left. */
  readonly busy = input(false);
  /** For modals that require an answer. */
  readonly hideClose = input(false);
  /** The user leaves by the close button, Escape, Back or "Cancel", and has agreed to lose what is unsaved. */
  readonly closeClicked = output();

  private readonly element = inject<ElementRef<Element>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly overlay = inject(OverlayService);
  /** Only modals about a resident need the store. */
  private readonly residentName = computed(() => runInInjectionContext(this.injector, forWhom));
  private isAsking = false;

  constructor() {
    const shown = inject(VerimoModal, { optional: true });
    shown?.nameBy(() => {
      const residentId = this.residentId();
      const about = residentId ? this.residentName()({ residentId }) : this.subtitle();
      return [this.title(), about].filter(Boolean).join(', ');
    });
    if (shown) shown.leave = () => this.leave();
  }

  async leave() {
    // a hurried second "Back" is the same one
    if (this.busy() || this.hideClose() || this.isAsking) return;
    const whole = this.element.closest('ion-modal') ?? this.element.parentElement!;
    this.isAsking = true;
    const mayLeave = await this.overlay.mayLeave(whole).finally(() => (this.isAsking = false));
    if (mayLeave) this.closeClicked.emit();
  }
}
