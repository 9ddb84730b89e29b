import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';
import { Needs, PermissionService } from '../../store/session/permission.service';

/*
 * The pages behind the tabs of the dashboard. A tab shows only to those who may open one of them, and the pages show the way
 * to each other.
 */

interface Page extends Needs {
  label: string;
  link: string;
}

/** The first page has no date in its URL and so shows today. */
export const MEDICATION_PAGES = [
  {
    label: 'Routine',
    link: '/dashboard/medications/tasks',
    permissions: ['medication.tasks.view', 'resident.residents.view'],
  },
  { label: 'PRN', link: '/dashboard/medications/prn', permissions: ['medication.prn.view'] },
  {
    label: 'Destruction',
    link: '/dashboard/medications/destructions',
    permissions: ['medication.destructions.view'],
    featureFlags: ['medication-destruction'],
  },
  {
    label: 'Narcotics',
    link: '/dashboard/medications/narcotics',
    permissions: ['medication.narcotic.view', 'medication.medications.view'],
    featureFlags: ['narcotics-count'],
  },
  {
    label: 'Receiving',
    link: '/dashboard/medications/review',
    permissions: ['medication.medications.view', 'facility.contacts.view'],
    featureFlags: ['pharmacy-integration-medication-review'],
  },
] as const satisfies readonly Page[];

export const NOTEBOOK_PAGES = [
  {
    label: 'Residents',
    link: '/dashboard/notebook/residents',
    permissions: ['notebook.logs.view', 'resident.residents.view'],
  },
  { label: 'General', link: '/dashboard/notebook/general', permissions: ['notebook.logs.view'] },
] as const satisfies readonly Page[];

export const ORDERING_PAGES = [
  {
    label: 'To Order',
    link: '/dashboard/ordering/to-order',
    permissions: ['medication.orders.view', 'medication.medications.view'],
  },
  { label: 'Orders', link: '/dashboard/ordering/orders', permissions: ['medication.orders.view'] },
] as const satisfies readonly Page[];

/** Opens the first page of an area that the user may open. */
export const toFirstOf =
  (pages: readonly Page[]): CanActivateFn =>
  () => {
    const authorization = inject(PermissionService);
    const { link } = pages.find((page) => authorization.meets(page)) ?? pages[0]!;
    return inject(Router).parseUrl(link);
  };
