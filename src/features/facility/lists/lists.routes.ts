import { Routes } from '@angular/router';
import { PICK_LISTS } from './pick-lists';

/** The index of the facility's lists, and a page for each. */
const routes: Routes = [
  {
    path: '',
    title: 'Facility Lists',
    loadComponent: () => import('./lists.page'),
  },
  ...PICK_LISTS.map((list) => ({
    path: list.id,
    title: list.tabTitle,
    data: { listId: list.id },
    loadComponent: () => import('./list.page'),
  })),
];
export default routes;
