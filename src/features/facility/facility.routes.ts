import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** The facility's profile, contacts, lists and settings. */
const routes: Routes = [
  { path: ':facilityId/roles', loadChildren: () => import('../staff/roles.routes') },
  comingSoon('', 'Configuration'),
];
export default routes;
