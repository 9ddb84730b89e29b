import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** The care tasks of a day. */
const routes: Routes = [comingSoon('', 'Care')];
export default routes;
