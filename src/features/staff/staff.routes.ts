import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** People who work here, and their groups. */
const routes: Routes = [
  { path: ':facilityUserId/documents', loadChildren: () => import('../documents/person-documents.routes') },
  comingSoon('', 'Users'),
];
export default routes;
