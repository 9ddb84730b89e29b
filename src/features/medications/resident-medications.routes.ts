import { ActivatedRouteSnapshot, Routes } from '@angular/router';

/** The parameters of an outer route do not reach the resolver of an inner one by themselves. */
const paramsOf = ({ pathFromRoot }: ActivatedRouteSnapshot) =>
  Object.assign({}, ...pathFromRoot.map(({ params }) => params)) as Record<string, string>;

/** What a resident takes: lies under the resident's own address. */
const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    title: 'Resident Medication List',
    loadComponent: () =>
      import('./list/medication-list.page').then(({ VrmMedicationListPage }) => VrmMedicationListPage),
  },
  {
    path: ':medicationBatchId',
    resolve: {
      defaultHref: (route: ActivatedRouteSnapshot) => `/residents/${paramsOf(route)['residentId']}/medications`,
    },
    loadChildren: () => import('./medication-batch.routes'),
  },
];
export default routes;
