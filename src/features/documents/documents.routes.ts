/*
 * Builds the route tree of the documents area: one tab page as the parent, with its pages as
 * children. An empty path is redirected to the overview, and pages named by an import are fetched
 * only when their route is visited. The two routes that end in a document id don't load a page
 * themselves but take their children from documentTabs, each with a callback that turns a tab's
 * name into a text with its own prefix.
 */
import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';
import { Tab, VrmTabsPage } from '../../ui/components/tabs.page';
import { documentTabs } from './details/document-tabs.routes';

const TABS: readonly Tab[] = [
  { label: 'Overview', icon: 'view-dashboard-variant', path: 'overview' },
  { label: 'Library', icon: 'view-grid', path: 'library' },
  { label: 'Files', icon: 'folder-outline', path: 'files', featureFlags: ['documents-incomplete'] },
];

/** The documents of the whole facility, and its library. */
const routes: Routes = [
  {
    path: '',
    component: VrmTabsPage,
    data: { label: 'Documents', tabs: TABS },
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'overview' },
      {
        path: 'overview',
        title: 'Documents Overview',
        // The router takes the default export of the imported module as the component, so these
        // pages have to keep theirs.
        loadComponent: () => import('./overview/overview.page'),
      },
      { path: 'overview/doc-details/:documentId', children: documentTabs((tab) => `Document ${tab}`) },
      {
        path: 'library',
        title: 'Documents Template Library',
        loadComponent: () => import('./library/library.page'),
      },
      {
        path: 'library/:documentTemplateId',
        title: 'Document Template Details',
        loadComponent: () => import('./library/template.page'),
      },
      {
        path: 'library/:documentTemplateId/documents/:documentId',
        children: documentTabs((tab) => `Document Template Document ${tab}`),
      },
      comingSoon('files', 'Files'),
    ],
  },
];
export default routes;
