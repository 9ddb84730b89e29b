import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** Saved report templates. */
const routes: Routes = [comingSoon('', 'Resident Reports')];
export default routes;
