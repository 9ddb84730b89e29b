import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** What a resident needs, and who did it. */
const routes: Routes = [comingSoon('', 'Care', { defaultHref: '/residents/list' })];
export default routes;
