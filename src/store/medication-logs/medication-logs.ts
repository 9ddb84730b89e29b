import { Request } from '../../data/requests/requests';
import { activityRequests } from './activities';
import { behaviorRequests, behaviorSlice } from './behaviors';
import { destructionRequests } from './destructions';
import { inventoryRequests } from './inventory-pages';
import { logRequests } from './logs/log-events';
import { logsPageRequests } from './logs/logs-page';
import { medicalProfessionalRequests } from './medical-professionals';
import { medicationPassRequests } from './medication-pass';
import { medicationRequests } from './medications';
import { orderRequests, orderSlice } from './orders';
import { pharmacyRequests } from './pharmacies';
import { pharmacyMessageRequests } from './pharmacy-messages';
import { prnRequests, prnSlice } from './prns';
import { shiftNoteRequests } from './shift-notes';
import { symptomRequests } from './symptoms';

/** Everything that page events about medications and logs ask the server for. */
export const medicationLogRequests: readonly Request[] = [
  ...medicationRequests,
  ...medicationPassRequests,
  ...prnRequests,
  ...inventoryRequests,
  ...destructionRequests,
  ...orderRequests,
  ...pharmacyRequests,
  ...pharmacyMessageRequests,
  ...medicalProfessionalRequests,
  ...logRequests,
  ...logsPageRequests,
  ...activityRequests,
  ...behaviorRequests,
  ...symptomRequests,
  ...shiftNoteRequests,
];
/** The slices that hold more than their records. */
export const medicationLogSlices = [prnSlice, orderSlice, behaviorSlice];
