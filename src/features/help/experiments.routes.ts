import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** Single parts of the app, to be tried out. */
const routes: Routes = [comingSoon('', 'Experiments', { defaultHref: '/dashboard/overview' })];
export default routes;
