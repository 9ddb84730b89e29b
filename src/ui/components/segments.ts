import { Component, computed, inject, input, model } from '@angular/core';
import { RouterLink, UrlTree } from '@angular/router';
import { IonRouterLinkWithHref } from '@ionic/angular/ion-router-link';
import { Needs, PermissionService } from '../../store/session/permission.service';

/** A neighboring page. Without a link, it can't be opened. Who lacks what it needs doesn't see it. */
export interface Segment extends Needs {
  label: string;
  link?: string | readonly unknown[] | UrlTree;
}

/** The way to neighboring pages, for the `page-bar` place. `current` is the label of the page that is open. */
@Component({
  selector: 'vrm-segment-links',
  imports: [IonRouterLinkWithHref, RouterLink],
  host: { class: 'segment-bar', role: 'navigation', '[attr.aria-label]': 'label()' },
  template: `
    <div class="segment">
      @for (segment of offered(); track segment.label) {
        @if (segment.link; as link) {
          <a
            routerDirection="root"
            [attr.aria-current]="segment.label === current() ? 'page' : null"
            [routerLink]="link"
          >
            {{ segment.label }}
          </a>
        } @else {
          <a role="link" aria-disabled="true" [attr.aria-current]="segment.label === current() ? 'page' : null">
            {{ segment.label }}
          </a>
        }
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class VrmSegmentLinks {
  readonly label = input.required<string>();
  readonly segments = input.required<readonly Segment[]>();
  readonly current = input.required<string>();

  private readonly authorization = inject(PermissionService);
  protected readonly offered = computed(() => this.segments().filter((segment) => this.authorization.meets(segment)));
}

interface Choice<Id> {
  id: Id;
  name: string;
  disabled?: boolean;
}

/** Switches between parts of a page. Those that are called what they are can be given as texts. */
@Component({
  selector: 'vrm-segment',
  host: { class: 'segment', role: 'group', '[attr.aria-label]': 'label()' },
  template: `
    @for (option of options(); track option) {
      @let choice = choiceOf(option);
      <button
        type="button"
        [attr.aria-pressed]="choice.id === value()"
        [disabled]="!!choice.disabled"
        (click)="value.set(choice.id)"
      >
        {{ choice.name }}
      </button>
    }
  `,
})
export class VrmSegment<Id extends string> {
  readonly label = input.required<string>();
  readonly options = input.required<readonly (Id | Choice<Id>)[]>();
  readonly value = model.required<Id>();

  protected choiceOf(option: Id | Choice<Id>): Choice<Id> {
    return typeof option === 'string' ? { id: option, name: option } : option;
  }
}
