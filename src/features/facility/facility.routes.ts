import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** The facility's profile, contacts, lists and settings. */
const routes: Routes = [comingSoon('', 'Configuration')];
export default routes;
