/*
 * Maps the addresses below a resident's medication record to pages that load on first use.
 * `summary` has to stand before `:medicationBatchId`, because the first match wins and the word
 * would otherwise be taken for a batch id.
 */
import { Routes } from '@angular/router';
import { addressFrom } from '../../../ui/components/address-from';
import { coming } from '../../../ui/components/coming.page';

/**
 * Serves as `defaultHref` for everything below a batch, unless a deeper route resolves its own.
 */
const summary = addressFrom(({ residentId }) => `/residents/${residentId}/medications/mar/summary`);

/**
 * The detail page overrides the inherited `defaultHref` with this one: for resident 7 and batch 12
 * it is `/residents/7/medications/mar/12/tasks`, the list that the task belongs to.
 */
const tasks = addressFrom(
  ({ residentId, medicationBatchId }) => `/residents/${residentId}/medications/mar/${medicationBatchId}/tasks`,
);

/** What a resident was given: lies under the resident's medications. */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'summary' },
  {
    path: 'summary',
    title: 'Resident MAR Summary',
    loadComponent: () => import('./summary/mar-summary.page').then(({ VrmMarSummaryPage }) => VrmMarSummaryPage),
  },
  {
    path: ':medicationBatchId',
    resolve: { defaultHref: summary },
    children: [
      {
        path: 'tasks',
        title: 'Resident Routine MAR List',
        loadComponent: () =>
          import('./tasks/routine-mar-list.page').then(({ VrmRoutineMarListPage }) => VrmRoutineMarListPage),
      },
      {
        path: 'tasks/:medicationTaskId',
        title: 'Routine MAR Details',
        resolve: { defaultHref: tasks },
        loadComponent: () =>
          import('./tasks/routine-mar-detail.page').then(({ VrmRoutineMarDetailPage }) => VrmRoutineMarDetailPage),
      },
      coming('prns', 'Resident PRN MAR List'),
    ],
  },
];
export default routes;
