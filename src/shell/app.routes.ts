import { inject } from '@angular/core';
import { Router, RouterStateSnapshot, Routes } from '@angular/router';
import { DeviceSettings } from '../core/device/device-settings';
import { AuthenticationService, DEFAULT_ROUTE } from '../data/session/authentication.service';
import { PageFacilities } from '../data/session/page-facilities';
import { OverlayService } from '../ui/overlay/overlay.service';
import { LoginPage } from './auth/login.page';

/** Without a session, the code of the pages behind the sign-in isn't even loaded. */
const mayBeSignedIn = () => !!inject(DeviceSettings).get('ACCESS_TOKEN') || inject(Router).parseUrl('/login');

/** `noAuth` marks pages that stay open after signing out. */
const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: DEFAULT_ROUTE },
  { path: 'login', title: 'Login', component: LoginPage },
  {
    path: 'signup',
    title: 'Signup',
    data: { noAuth: true },
    loadComponent: () => import('./auth/signup.page'),
  },
  {
    path: 'forgot-password',
    title: 'Forgot Password',
    data: { noAuth: true },
    loadComponent: () => import('./auth/forgot-password.page'),
  },
  {
    path: 'reset-password',
    title: 'Reset Password',
    data: { noAuth: true },
    loadComponent: () => import('./auth/reset-password.page'),
  },
  {
    path: 'access-denied',
    title: 'Access Denied',
    loadComponent: () => import('./auth/access-denied.page'),
  },
  {
    path: 'geofence-violation',
    title: 'Geofence Violation',
    loadComponent: () => import('./location/geofence-violation.page'),
  },
  {
    path: 'documents-portal',
    data: { noAuth: true, theme: 'documents' },
    loadChildren: () => import('../features/state-forms/portal.routes'),
  },
  { path: 'document-form/:useFor', redirectTo: 'documents-portal/form-not-found' },
  { path: '', canMatch: [mayBeSignedIn], loadChildren: () => import('./layout/shell.routes') },
  { path: '**', redirectTo: DEFAULT_ROUTE },
];

function mayOpen(_: unknown, { url }: RouterStateSnapshot) {
  const facilityId = inject(PageFacilities).toReturnTo(url);
  return facilityId ? inject(AuthenticationService).enterFacility(facilityId) : inject(OverlayService).mayGoTo(url);
}

/** Every change of page asks first whether something that was entered would be lost, whatever leads there. */
export const APP_ROUTES: Routes = [
  {
    path: '',
    canActivate: [mayOpen],
    // also when only the query names another resident
    runGuardsAndResolvers: 'always',
    children: routes,
  },
];
