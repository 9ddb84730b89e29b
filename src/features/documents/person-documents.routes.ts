import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** The documents of one resident or staff member. */
const routes: Routes = [comingSoon('', 'Docs', { defaultHref: '/residents/list' })];
export default routes;
