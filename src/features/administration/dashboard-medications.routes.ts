import { Routes } from '@angular/router';

/** The medication area of the dashboard. */
const DASHBOARD_MEDICATIONS_ROUTES: Routes = [
  // without a date, which is today also after midnight
  { path: '', pathMatch: 'full', redirectTo: 'tasks' },
  {
    path: 'tasks',
    title: 'Dashboard Routine Medications',
    loadComponent: () => import('./dashboard/routine-medications.page').then((m) => m.VrmRoutineMedicationsPage),
  },
  {
    path: 'resident-tasks',
    title: 'Dashboard Resident Medication Tasks',
    loadComponent: () => import('./pass/medication-pass.page').then((m) => m.VrmResidentMedicationTasksPage),
  },
];
export default DASHBOARD_MEDICATIONS_ROUTES;
