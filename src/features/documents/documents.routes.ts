import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** The documents of the whole facility, and its library. */
const routes: Routes = [comingSoon('', 'Documents')];
export default routes;
