import { afterNextRender, Component, ElementRef, input, viewChild } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { VrmIcon } from './icon';

/** The frame of a page behind the sign-in: menu button, title and the page's own buttons, and below them what scrolls. */
@Component({
  selector: 'vrm-page',
  imports: [IonButtons, IonContent, IonHeader, IonMenuButton, IonTitle, IonToolbar, VrmIcon],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-menu-button menu="main" aria-label="Open menu"><vrm-icon name="menu" /></ion-menu-button>
        </ion-buttons>
        <ion-title>
          <h1>{{ title() }}</h1>
        </ion-title>
        <ion-buttons slot="end"><ng-content select="[page-action]" /></ion-buttons>
      </ion-toolbar>
      <ng-content select="[page-header]" />
    </ion-header>
    <ion-content><ng-content /></ion-content>
  `,
  styles: `
    :host {
      display: contents;
    }
    h1 {
      margin: 0;
      font: inherit;
    }
  `,
})
export class VrmPage {
  readonly title = input.required<string>();
  private readonly content = viewChild.required(IonContent, { read: ElementRef<HTMLIonContentElement> });

  constructor() {
    // a keyboard must be able to scroll a page that holds nothing to press
    afterNextRender(async () => ((await this.content().nativeElement.getScrollElement()).tabIndex = 0));
  }
}
