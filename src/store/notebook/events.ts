/*
 * Declares the selectors and page events for appointments, medical events and incident reports.
 * The events only describe requests through `ask`; lists use `search`, and the modals create and
 * update single records. What comes back is read through the entity selectors, so a list and a
 * modal work on the same records.
 */
import { entitySelectors } from '../../data/entities/slice';
import { selectGroups } from '../shared/indexes';
import { ask, pageEvents } from '../../data/requests/page-events';

/* Events of residents: medical events, appointments and incident reports. */

const links = entitySelectors('incidentReportResidents');

export const AppointmentsSelectors = entitySelectors('appointments');
export const MedicalEventsSelectors = entitySelectors('medicalEvents');
export const IncidentReportsSelectors = entitySelectors('incidentReports');
/**
 * A report is tied to its residents by link records, so this gives links by report id, not the
 * residents themselves.
 */
export const IncidentReportResidentsSelectors = {
  ...links,
  /** The residents in each report. */
  selectGroupedByIncidentReportId: selectGroups(links.selectAll, 'incidentReportId'),
};

/**
 * The params given to a delete are fixed here, so callers need not pass the toast.
 */
export const EventsListActions = pageEvents('Events List', {
  'Load Medical Events': ask.search('medicalEvents'),
  'Load Appointments': ask.search('appointments'),
  'Load Incident Reports': ask.search('incidentReports'),
  'Generate Incident Report Pdf': ask.fetch('incidentReports'),
  'Delete Medical Event': ask.delete('medicalEvents', { params: { toast: 'Medical event deleted' } }),
  'Delete Appointment': ask.delete('appointments', { params: { toast: 'Appointment deleted successfully!' } }),
  'Delete Incident Report': ask.delete('incidentReports'),
});
export const AppointmentModalActions = pageEvents('Appointment Modal', {
  'Create Appointment': ask.create('appointments'),
  'Update Appointment': ask.update('appointments'),
});
export const MedicalEventModalActions = pageEvents('Medical Event Modal', {
  'Create Medical Event': ask.create('medicalEvents'),
  'Update Medical Event': ask.update('medicalEvents'),
});
/**
 * Unlike the other two modals, this one can also fetch its record.
 */
export const IncidentReportModalActions = pageEvents('Incident Report Modal', {
  'Fetch Incident Report': ask.fetch('incidentReports'),
  'Create Incident Report': ask.create('incidentReports'),
  'Update Incident Report': ask.update('incidentReports'),
});
export const OpenIncidentReportsPageActions = pageEvents('Open Incident Reports Page', {
  'Load Incident Reports': ask.search('incidentReports'),
});
