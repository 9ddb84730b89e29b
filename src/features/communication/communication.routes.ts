import { Routes } from '@angular/router';
import { AnnouncementListPage } from './announcement-list.page';

/** A single announcement has no URL of its own: it opens above the list. */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'announcements' },
  { path: 'announcements', title: 'Announcements', component: AnnouncementListPage },
];
export default routes;
