import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';
import type { FeatureFlagId } from '../../core/lookups/facility-flags';
import type { PermissionId } from '../../core/permissions/permissions';
import { Needs, PermissionService } from '../../store/session/permission.service';
import type { IconName } from '../../ui/components/icon-names';
import type { Tab } from '../../ui/components/tabs.page';

export interface MenuEntry {
  label: string;
  icon: IconName;
  path: string;
  /** The area's colors. */
  theme?: string;
  permission?: PermissionId;
  featureFlag?: FeatureFlagId;
}

/** The areas of the app, as the main menu lists them. */
export const AREAS: readonly MenuEntry[] = [
  { label: 'Dashboard', icon: 'view-dashboard', path: '/dashboard', theme: 'dashboard' },
  {
    label: 'Residents',
    icon: 'account-multiple',
    path: '/residents',
    theme: 'residents',
    permission: 'resident.residents.view',
  },
  { label: 'Users', icon: 'face-man', path: '/staff', theme: 'staff' },
  {
    label: 'Communication',
    icon: 'chat-processing',
    path: '/communication',
    theme: 'communication',
    permission: 'communication.announcements.view',
  },
  {
    label: 'Documents',
    icon: 'file-document',
    path: '/documents',
    theme: 'documents',
    permission: 'document.documents.view',
    featureFlag: 'documents',
  },
  { label: 'Configuration', icon: 'office-building-cog', path: '/facilities', theme: 'organization' },
  {
    label: 'Admin',
    icon: 'account-cog',
    path: '/admin',
    theme: 'dashboard',
    permission: 'verimo.admin.adminPage',
  },
];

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

export const DASHBOARD_TABS: readonly Tab[] = [
  { label: 'Overview', icon: 'view-dashboard-variant', path: 'overview' },
  { label: 'Meds', icon: 'pill-check', path: 'medications', pages: MEDICATION_PAGES },
  { label: 'Care', icon: 'healing-check', path: 'care', permissions: ['care.tasks.view'] },
  { label: 'Notebook', icon: 'wallet', path: 'notebook', pages: NOTEBOOK_PAGES },
  { label: 'Ordering', icon: 'cart', path: 'ordering', pages: ORDERING_PAGES },
];
