import { Routes } from '@angular/router';
import { comingSoon } from '../../ui/components/coming-soon.page';

/** Medications to order, and what became of the orders. */
const routes: Routes = [comingSoon('', 'Ordering')];
export default routes;
