import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** The first screen after the sign-in: what needs attention. */
const routes: Routes = [comingSoon('', 'Overview')];
export default routes;
