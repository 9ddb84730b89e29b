/*
 * Stores report templates as `residentReports` records. The list shared with the setup of new
 * facilities goes in first, and a facility that isn't the main one stops there. The main one gets
 * a further template, in which each section and table is switched on by its id.
 */
import { firstReports } from '../actions/facility/new-facility.ts';
import type { DemoFacility } from './demo-facility.ts';

/**
 * Shared by the MAR and the logs, so that both cover the same period.
 */
const past30Days = { type: 'preset', preset: 'past30Days' };

/** The templates that every facility starts with, and one for the physician's monthly visit. */
export default (facility: DemoFacility) => {
  for (const template of firstReports) facility.call.create('residentReports', template);
  if (!facility.isMain) return;
  facility.call.create('residentReports', {
    name: 'Monthly record for the physician',
    description: 'Facesheet, MAR and vital signs',
    configs: [
      {
        id: 'facesheet',
        isActive: true,
        subReports: ['diagnoses', 'allergies', 'medicalProfessionals'].map((id) => ({ id, isActive: true })),
      },
      {
        id: 'mar',
        isActive: true,
        options: { dateRange: past30Days, showSimplified: true },
        subReports: [{ id: 'omittedTable', isActive: true }],
      },
      {
        id: 'logs',
        isActive: true,
        options: { dateRange: past30Days },
        subReports: ['bp', 'weight'].map((id) => ({ id, isActive: true })),
      },
    ],
    createdBy: facility.idOf('staff admin'),
  });
};
