import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** The notes of all residents and of the facility. */
const routes: Routes = [comingSoon('', 'Notebook')];
export default routes;
