import { FeatureSlice } from '@ngrx/store';
import { announcementRequests } from './announcements';
import { addressRequests } from './arrivals';
import { careRequests } from './care-pages';
import { documentTemplateRequests } from './document-templates';
import { documentRequests } from './documents';
import { eventRequests } from './events';
import { facilityRequests } from './facility-pages';
import { metricsFeature, metricsRequests } from './metrics';
import { notificationRequests } from './notifications';
import { pageFilterFeatures } from './page-filters';
import { residentGroupRequests } from './resident-groups';
import { residentRecordRequests } from './resident-records';
import { residentRequests } from './residents';
import { roleRequests } from './roles';
import { staffRequests } from './staff';
import { staffGroupRequests } from './staff-groups';
import { userProfileRequests } from './user-profile';

/** What pages about the house, its people and their papers ask of the server. */
export const organisationRequests = [
  ...addressRequests,
  ...announcementRequests,
  ...careRequests,
  ...documentRequests,
  ...documentTemplateRequests,
  ...eventRequests,
  ...facilityRequests,
  ...metricsRequests,
  ...notificationRequests,
  ...residentGroupRequests,
  ...residentRecordRequests,
  ...residentRequests,
  ...roleRequests,
  ...staffGroupRequests,
  ...staffRequests,
  ...userProfileRequests,
];

/** State that holds no records: counts, and what the user has chosen to see. */
export const organisationSlices: readonly FeatureSlice<any>[] = [metricsFeature, ...pageFilterFeatures];
