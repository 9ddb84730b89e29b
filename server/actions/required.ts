/*
 * Refuses to save a record that lacks a field its type can't do without. The table lists these
 * fields by record type, and each list becomes a rule that compares the record before and after
 * the change. The default export hands the rules over under the same type names, so a type that
 * isn't in the table gets no rule here.
 */
import { BadRequest } from '@feathersjs/errors';
import type { Area, Special } from '../records/areas.ts';
import { labelOf } from '../records/names.ts';
import type { Entry } from '../records/relations.ts';
import type { Key, Records } from '../records/record-types.ts';
import { mayKeepAll } from '../session/session.ts';

/** What no record of a type can do without: whose it is, its name, what was observed. */
const required: { readonly [Type in Key]?: readonly (keyof Records[Type] & string)[] } = {
  activities: ['name', 'type'],
  activityLogs: ['activityId'],
  allergies: ['residentId', 'name'],
  announcementReplies: ['announcementId', 'body'],
  announcements: ['subject', 'body'],
  appointments: ['residentId', 'title', 'startAt'],
  behaviorLogs: ['behaviorId'],
  behaviors: ['residentId', 'name'],
  bmLogs: ['bmSizeId', 'bmTextureId'],
  bodyCheckObservations: ['bodyPlaneId', 'bodyPartId', 'bodyAbnormalityId', 'severityLevelId'],
  carePlanItems: ['residentId', 'name'],
  destructionMethods: ['name'],
  diagnoses: ['residentId', 'name'],
  diets: ['name'],
  documentPackets: ['name'],
  documentTemplatePackets: ['name'],
  documentTemplates: ['name'],
  facilityUserGroupMembers: ['facilityUserGroupId', 'facilityUserId'],
  facilityUserGroups: ['name'],
  facilityUserPhones: ['facilityUserId', 'number'],
  facilityUsers: ['firstName', 'lastName'],
  foodLogs: ['mealTypeId'],
  medicalEvents: ['residentId', 'name'],
  medicalHistories: ['residentId', 'symptom'],
  medicationInventoryItems: ['medicationId'],
  medications: ['residentId'],
  moodLogs: ['mood'],
  pharmacies: ['name'],
  positionLogs: ['fromPositionId', 'fromSideId', 'toPositionId', 'toSideId'],
  residentContacts: ['residentId', 'firstName'],
  residentDiets: ['residentId', 'dietId'],
  residentGroupMembers: ['residentGroupId', 'residentId'],
  residentGroups: ['name'],
  residentInsurances: ['residentId', 'name'],
  residentLogTypes: ['residentId', 'logTypeId'],
  residentMedicalProfessionals: ['residentId', 'medicalProfessionalId'],
  residentReports: ['name'],
  residents: ['firstName', 'lastName'],
  rolePermissions: ['roleId', 'permissionId'],
  roles: ['name'],
  rooms: ['identifier'],
  symptoms: ['name'],
  urineLogs: ['typeId'],
  users: ['firstName', 'lastName'],
};

/**
 * Zero and false count as filled in, as their text isn't blank. Text made of spaces is empty.
 */
const isEmpty = (value: unknown) => value === null || value === undefined || !String(value).trim();

/** What was saved without it, under earlier rules, can still be changed. */
const complete = (fields: readonly string[]): Special => ({
  // On creation before is null, so each listed field has to be filled in.
  rule({ session }, before: Entry | null, after: Entry) {
    // A name that goes from 'Ada' to '' is missing; one that was blank before and still is passes.
    // The first such field in the order of the table is the one named in the message.
    const missing = fields.find((field) => isEmpty(after[field]) && !(before && isEmpty(before[field])));
    // A session for which mayKeepAll holds may save the record even so.
    if (missing && !mayKeepAll(session)) throw new BadRequest(`${labelOf(missing)} is missing`);
  },
});

export default {
  records: Object.fromEntries(Object.entries(required).map(([key, fields]) => [key, complete(fields)])),
} satisfies Area;
