import { FeatureSlice } from '@ngrx/store';
import { Request } from '../data/requests/requests';
import { careRequests } from './care/care-pages';
import { announcementRequests } from './communication/announcements';
import { notificationRequests } from './communication/notifications';
import { medicalProfessionalRequests } from './contacts/medical-professionals';
import { pharmacyRequests } from './contacts/pharmacies';
import { documentTemplateRequests } from './documents/document-templates';
import { documentRequests } from './documents/documents';
import { facilityRequests } from './facility/facility-pages';
import { activityRequests } from './logs/activities';
import { behaviorRequests, behaviorSlice } from './logs/behaviors';
import { logRequests } from './logs/log-events';
import { logsPageRequests } from './logs/logs-page';
import { symptomRequests } from './logs/symptoms';
import { destructionRequests } from './medication-administration/destructions';
import { medicationPassRequests } from './medication-administration/medication-pass';
import { prnRequests, prnSlice } from './medication-administration/prns';
import { inventoryRequests } from './medications/inventory-pages';
import { medicationRequests } from './medications/medications';
import { eventRequests } from './notebook/events';
import { shiftNoteRequests } from './notebook/shift-notes';
import { orderRequests, orderSlice } from './ordering/orders';
import { pharmacyMessageRequests } from './ordering/pharmacy-messages';
import { metricsFeature, metricsRequests } from './overview/metrics';
import { pageFilterFeatures } from './shared/page-filters';
import { residentGroupRequests } from './residents/resident-groups';
import { residentRecordRequests } from './residents/resident-records';
import { residentRequests } from './residents/residents';
import { addressRequests } from './shared/route-loading';
import { userProfileRequests } from './session/user-profile';
import { roleRequests } from './staff/roles';
import { staffRequests } from './staff/staff';
import { staffGroupRequests } from './staff/staff-groups';

/** Everything that page events ask the server for. An event without a row here would ask for nothing, and say nothing. */
export const requests: readonly Request[] = [
  ...activityRequests,
  ...addressRequests,
  ...announcementRequests,
  ...behaviorRequests,
  ...careRequests,
  ...destructionRequests,
  ...documentRequests,
  ...documentTemplateRequests,
  ...eventRequests,
  ...facilityRequests,
  ...inventoryRequests,
  ...logRequests,
  ...logsPageRequests,
  ...medicalProfessionalRequests,
  ...medicationPassRequests,
  ...medicationRequests,
  ...metricsRequests,
  ...notificationRequests,
  ...orderRequests,
  ...pharmacyMessageRequests,
  ...pharmacyRequests,
  ...prnRequests,
  ...residentGroupRequests,
  ...residentRecordRequests,
  ...residentRequests,
  ...roleRequests,
  ...shiftNoteRequests,
  ...staffGroupRequests,
  ...staffRequests,
  ...symptomRequests,
  ...userProfileRequests,
];

/** Slices that hold more than their records. */
export const entitySlices = [prnSlice, orderSlice, behaviorSlice];

/** State that holds no records: counts, and what the user has chosen to see. */
export const stateSlices: readonly FeatureSlice<any>[] = [metricsFeature, ...pageFilterFeatures];
