import { createActionGroup, createSelector } from '@ngrx/store';
import { entitySelectors } from '../../data/entities/slice';
import { ask, paramsProps } from '../../data/requests/requests';
import { ById, Change, New, search } from '../shared/payloads';
import { groupBy } from '../shared/selector-helpers';

/* What happens to residents: hospital stays and accidents, appointments, incidents that the agency hears of. */

const links = entitySelectors('incidentReportResidents');

export const AppointmentsSelectors = entitySelectors('appointments');
export const MedicalEventsSelectors = entitySelectors('medicalEvents');
export const IncidentReportsSelectors = entitySelectors('incidentReports');
export const IncidentReportResidentsSelectors = {
  ...links,
  /** Who was in it, by report. */
  selectGroupedByIncidentReportId: createSelector(links.selectAll, (all) =>
    groupBy(all, ({ incidentReportId }) => incidentReportId),
  ),
};

export const EventsListActions = createActionGroup({
  source: 'Events List',
  events: {
    'Load Medical Events': paramsProps<object>(),
    'Load Appointments': paramsProps<object>(),
    'Load Incident Reports': paramsProps<object>(),
    'Generate Incident Report Pdf': paramsProps<ById>(),
    'Delete Medical Event': paramsProps<ById>({ toast: 'MedicalEvent deleted successfully!' }),
    'Delete Appointment': paramsProps<ById>({ toast: 'Appointment deleted successfully!' }),
    'Delete Incident Report': paramsProps<ById>(),
  },
});
export const AppointmentModalActions = createActionGroup({
  source: 'Appointment Modal',
  events: {
    'Create Appointment': paramsProps<New<'appointments'>>(),
    'Update Appointment': paramsProps<Change<'appointments'>>(),
  },
});
export const MedicalEventModalActions = createActionGroup({
  source: 'Medical Event Modal',
  events: {
    'Create Medical Event': paramsProps<New<'medicalEvents'>>(),
    'Update Medical Event': paramsProps<Change<'medicalEvents'>>(),
  },
});
export const IncidentReportModalActions = createActionGroup({
  source: 'Incident Report Modal',
  events: {
    'Create Incident Report': paramsProps<New<'incidentReports'>>(),
    'Update Incident Report': paramsProps<Change<'incidentReports'>>(),
  },
});
export const OpenIncidentReportsPageActions = createActionGroup({
  source: 'Open Incident Reports Page',
  events: { 'Load Incident Reports': paramsProps<object>() },
});

export const eventRequests = [
  ask(EventsListActions.loadMedicalEvents).get('medicalEvents', search),
  ask(EventsListActions.loadAppointments).get('appointments', search),
  ask(EventsListActions.loadIncidentReports).get('incidentReports', search),
  ask(EventsListActions.generateIncidentReportPdf).fetch('incidentReports'),
  ask(EventsListActions.deleteMedicalEvent).delete('medicalEvents'),
  ask(EventsListActions.deleteAppointment).delete('appointments'),
  ask(EventsListActions.deleteIncidentReport).delete('incidentReports'),
  ask(AppointmentModalActions.createAppointment).create('appointments'),
  ask(AppointmentModalActions.updateAppointment).update('appointments'),
  ask(MedicalEventModalActions.createMedicalEvent).create('medicalEvents'),
  ask(MedicalEventModalActions.updateMedicalEvent).update('medicalEvents'),
  ask(IncidentReportModalActions.createIncidentReport).create('incidentReports'),
  ask(IncidentReportModalActions.updateIncidentReport).update('incidentReports'),
  ask(OpenIncidentReportsPageActions.loadIncidentReports).get('incidentReports', search),
];
