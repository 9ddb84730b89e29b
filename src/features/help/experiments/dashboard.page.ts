/*
 * Lists the demos in groups, each as a link. Everything comes from the constant `GROUPS`, which
 * the template walks through in two nested loops. To show a new demo, add an entry there and a
 * route with the same path.
 */
import { Component } from '@angular/core';
import { RouterLink } from '@angular/router';
import { VrmPage } from '../../../ui/components/page';
import { samples } from './samples';

interface Demo {
  /**
   * Also the key of the inner loop, so it must be unique within its group.
   */
  label: string;
  /**
   * The parts of a path for `routerLink`. One that starts with a slash counts from the root, while
   * `../` goes up from the dashboard to the demos beside it.
   */
  link: readonly string[];
  /**
   * Left out by most demos; the link then has no query.
   */
  queryParams?: object;
}

/**
 * The sample ids fill the parameters of the routes. For the calendar, the four parts of its link
 * become `calendar-demo`, the resident, `medications` and the batch, in the order its route
 * expects.
 */
const { residentId, medicationBatchId } = samples;
const GROUPS: readonly { name: string; demos: readonly Demo[] }[] = [
  {
    name: 'Documents',
    demos: [
      { label: 'The Documents Portal', link: ['/documents-portal'] },
      { label: 'Document Participant Manager', link: ['../document-participant-manager-demo'] },
      { label: 'California LIC-601', link: ['../california-601-demo'] },
    ],
  },
  {
    name: 'Component Demos',
    demos: [
      {
        label: 'Calendar',
        link: ['../calendar-demo', residentId, 'medications', medicationBatchId],
        queryParams: { type: 'preset', preset: 'past30Days' },
      },
      { label: 'Signature Pad', link: ['../signature-pad-demo'] },
      { label: 'Text Editor', link: ['../text-editor-demo'] },
      { label: 'OverlayService.Prompt()', link: ['../prompt-demo'] },
      { label: 'PDF Generation', link: ['../pdf-generation-demo', residentId] },
      { label: 'Recursive Form', link: ['../recursive-form-demo'] },
    ],
  },
];

/** The way to all demos. */
@Component({
  selector: 'vrm-experiments-dashboard-page',
  imports: [RouterLink, VrmPage],
  host: { class: 'ion-page' },
  template: `
    <vrm-page title="Experiments" [hasMenu]="false">
      <div class="column stack">
        <a class="button button-outline" routerLink="/dashboard">&lt;= Back to the app</a>
        @for (group of groups; track group.name) {
          <section class="card">
            <div class="card-head">
              <h2>{{ group.name }}</h2>
            </div>
            <ul class="rows">
              @for (demo of group.demos; track demo.label) {
                <li>
                  <a class="row" [queryParams]="demo.queryParams" [routerLink]="demo.link">
                    <span class="row-text">{{ demo.label }}</span>
                  </a>
                </li>
              }
            </ul>
          </section>
        }
      </div>
    </vrm-page>
  `,
  styles: `
    .button {
      justify-self: start;
      align-self: start;
    }
  `,
})
export default class VrmExperimentsDashboardPage {
  /**
   * Templates can only reach members of the class, not constants of the module.
   */
  protected readonly groups = GROUPS;
}
