/*
 * Holds the two lists from which navigation is built: the entries of the main menu and the tabs of
 * the dashboard. The main menu filters `AREAS` by permission and feature flag, while the routes
 * hand `DASHBOARD_TABS` to the tabs page. Both lists name paths that have to exist in the shell's
 * routes, so a path is changed in both places together.
 */
import type { FeatureFlagId } from '../../core/lookups/facility-flags';
import type { PermissionId } from '../../core/permissions/permissions';
import { MEDICATION_PAGES, NOTEBOOK_PAGES, ORDERING_PAGES } from '../../ui/components/dashboard-pages';
import type { IconName } from '../../ui/components/icon-names';
import type { Tab } from '../../ui/components/tabs.page';

export interface MenuEntry {
  label: string;
  icon: IconName;
  /**
   * Absolute, with a leading slash, unlike the relative paths of the tabs.
   */
  path: string;
  /** The area's colors. */
  theme?: string;
  /**
   * Decides about the menu entry only; the route of `/admin` checks its permission itself.
   */
  permission?: PermissionId;
  /**
   * If a permission is given too, as for Documents, both must hold.
   */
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

/**
 * Each path equals a child path of the `dashboard` route, so `care` opens `/dashboard/care`.
 */
export const DASHBOARD_TABS: readonly Tab[] = [
  { label: 'Overview', icon: 'view-dashboard-variant', path: 'overview' },
  { label: 'Meds', icon: 'pill-check', path: 'medications', pages: MEDICATION_PAGES },
  { label: 'Care', icon: 'healing-check', path: 'care', permissions: ['care.tasks.view'] },
  { label: 'Notebook', icon: 'wallet', path: 'notebook', pages: NOTEBOOK_PAGES },
  { label: 'Ordering', icon: 'cart', path: 'ordering', pages: ORDERING_PAGES },
];
