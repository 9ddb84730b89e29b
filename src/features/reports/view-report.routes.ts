import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** A report as a PDF. */
const routes: Routes = [comingSoon('', 'View Report', { defaultHref: '/residents/list' })];
export default routes;
