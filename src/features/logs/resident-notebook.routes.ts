import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** What was observed about a resident. */
const routes: Routes = [comingSoon('', 'Notebook', { defaultHref: '/residents/list' })];
export default routes;
