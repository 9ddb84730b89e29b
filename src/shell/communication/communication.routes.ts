import { Routes } from '@angular/router';
import { AnnouncementListPage } from './announcement-list.page';

/** One announcement has no address of its own: it opens above the list. */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'announcements' },
  { path: 'announcements', title: 'Announcements', component: AnnouncementListPage },
];
export default routes;
