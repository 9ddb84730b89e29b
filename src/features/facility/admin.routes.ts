import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** Organizations, facilities and their features, for the operator of the service. */
const routes: Routes = [comingSoon('', 'Admin')];
export default routes;
