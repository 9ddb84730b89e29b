import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';
import { dashboardLogRoutes } from '../logs/public/log-history.routes';

/** The notes of all residents and of the facility. */
const routes: Routes = [...dashboardLogRoutes, comingSoon('', 'Notebook')];
export default routes;
