/** Relations that the app's pages nest, by path. `a{b}` is b within a, `a:m(x)` is a with the modifier x. */
const logs = `behaviorLog{behavior}, bloodPressureLog, bloodSugarLog, bodyCheckLog{observations}, bmLog, foodLog,
  moodLog,
  oxygenLog, positionLog, seizureLog{symptoms{symptom}}, showerLog, sleepLog, temperatureLog, urineLog, waterLog,
    weightLog`;
/**
 * A bare list without outer braces or a comma at either end, so that it can be a whole form or be
 * spliced into a longer one. Two forms of residents use it: one alone, one after facility and
 * residentGroups, so a relation added here is loaded by both. The line breaks may stay, since JSON
 * allows whitespace between its tokens.
 */
const facesheet = `room, allergies, diagnoses, insurances, medicalHistories, medicalEvents, contacts{phones},
  preferredPharmacy,
  residentGroupMembers{residentGroup}, residentMedicalProfessionals{medicalProfessional{phones}}, residentDiets{diet}`;
/**
 * Also a bare list: the two medications forms that splice it in supply the braces, as
 * resident{...}. A brace or a trailing comma added here would unbalance both and make eager throw.
 */
const prescribers = 'residentMedicalProfessionals, medicalProfessionals';
const anyLog = ['facilityUser'];

/**
 * Each string is a complete form of its own, and eager takes one at a time, so the entries of an
 * array are alternatives that are not merged. A path may therefore list a short form beside a
 * longer one that contains it. The paths set to anyLog share a single array: pushing a form to one
 * of them would add it to the others too, so a path that needs more gets its own array.
 */
export const forms: Record<string, string[]> = {
  acknowledgements: ['facilityUser'],
  'activity-logs': ['recorder, activityResidents', 'activityResidents{resident}'],
  'activity-residents': ['activityLog', 'activityLog{activity}'],
  announcements: ['acknowledgements, facilityUser, replies', 'acknowledgements, replies{facilityUser}, facilityUser'],
  appointments: ['resident'],
  'behavior-logs': ['facilityUser, behavior'],
  'body-check-logs': ['facilityUser, observations'],
  'seizure-logs': ['facilityUser, symptoms', 'facilityUser, symptoms{symptom}'],
  'bm-logs': ['facilityUser, resident'],
  'blood-pressure-logs': anyLog,
  'blood-sugar-logs': anyLog,
  'food-logs': anyLog,
  'mood-logs': anyLog,
  'oxygen-logs': anyLog,
  'position-logs': anyLog,
  'shower-logs': anyLog,
  'sleep-logs': anyLog,
  'temperature-logs': anyLog,
  'urine-logs': anyLog,
  'water-logs': anyLog,
  'weight-logs': anyLog,
  'shift-notes': anyLog,
  'care-plan-items': ['carePlanItemSchedules'],
  'care-tasks': [
    'carePlanItem, carePlanItemSchedule, resident',
    'carePlanItem:m(active), carePlanItemSchedule:m(active), resident',
    'carePlanItem',
    `${logs}, shiftNote`,
  ],
  'document-packets': ['documentPacketDocuments, documentTemplatePacket{packetTemplates{template}}'],
  'document-templates': [
    'file, libraryDocumentTemplate, packetTemplates{packet{libraryDocumentTemplatePacket}}',
    'libraryDocumentTemplate{file}, documents{resident, facilityUser, file}, packetTemplates{packet}, file',
  ],
  documents: [
    'template{file, libraryDocumentTemplate}, file, participants{facilityUser}',
    'template{libraryDocumentTemplate{file}, file}, participants, file, resident',
    `template{file, libraryDocumentTemplate{file}}, participants{facilityUser}, resident, facilityUser, file,
      batchDocuments`,
    'resident, template{libraryDocumentTemplate}, participants{facilityUser}',
  ],
  facilities: ['phoneNumbers', 'pharmacies{pharmacyPhones}, medicalProfessionals{phones}'],
  'facility-users': [
    'roles{facilityRole}',
    'facilityUserPhones, facilityUserGroupMembers{facilityUserGroup}, roles{facilityRole}',
  ],
  'facility-user-groups': ['members'],
  'resident-groups': ['members'],
  'facility-user-group-members': ['facilityUser'],
  'resident-group-members': ['resident'],
  'incident-reports': ['documentRelations{document{file}}', 'incidentReportResidents{resident}, recorder, approver'],
  'library-collections': [
    `collectionDocumentTemplatePackets{documentTemplatePacket},
      collectionDocumentTemplates{documentTemplate{packetTemplates}}`,
  ],
  'medical-professionals': ['residentMedicalProfessionals', 'residentMedicalProfessionals{resident}, phones'],
  'medication-destruction-items': ['medicationInventoryItem, medication'],
  'medication-destructions': ['medicationDestructionItems{medicationInventoryItem, medication}'],
  'medication-inventory-items': [
    `medication{resident}, medicationTaskAmounts, prnAmounts, counts{counter, witness, resolver}, pharmacy, prescriber,
    facilityUser, medicationDestructionItems`,
    'pharmacy',
    'prescriber',
    'prescriber, pharmacy',
  ],
  'medication-inventory-item-counts': ['medicationInventoryItem{prnAmounts, medicationTaskAmounts}, medication'],
  'medication-orders': [
    'file',
    'medicationOrderItems{medication{resident}, medicationInventoryItem}, facilityUser, file',
  ],
  'medication-tasks': [
    'medication{batchInventoryItems:m(notEmpty)}, schedule, resident',
    `amounts, medication{batchInventoryItems:m(notEmptyOrCurrent)}, schedule, resident, mars{omittedMedication},
      ${logs}`,
    `amounts, mars{facilityUser, omittedMedication{amounts}}, schedule, medication:m(forMarList), ${logs}`,
    `mars{performer, facilityUser, omittedMedication{amounts}}, amounts, schedule, medication{batchInventoryItems},
      ${logs}`,
    'mars{omittedMedication{amounts}}',
  ],
  medications: [
    `schedules:m(active), batchInventoryItems:m(notEmptyOrCurrent){pharmacy, prescriber, facilityUser},
      resident{${prescribers}}`,
    `batchInventoryItems{pharmacy, prescriber, facilityUser, medication, medicationDestructionItems},
      resident{${prescribers}}`,
    'resident, batchInventoryItems{counts, medicationTaskAmounts{medicationTask}, prnAmounts{prn}, medication}',
    'resident, orderItems, pharmacy',
    'schedules, prescriber, pharmacy, inventoryItems',
    'pharmacy, prescriber',
    'resident',
    'pharmacy',
  ],
  'pharmacy-api-messages': [
    `proposedChanges{medicationInventoryItem, medication{schedules}, medicalProfessional, resident},
    resident{medications{schedules}}, medication{schedules}, medicalProfessional,
    facility{medicalProfessionals{residentMedicalProfessionals}, pharmacies}`,
  ],
  prns: [
    'amounts, giver',
    'medication, giver, responder',
    'medication, resident, giver, amounts{medicationInventoryItem}',
  ],
  'resident-contacts': ['phones'],
  'resident-medical-professionals': ['medicalProfessional'],
  residents: [
    facesheet,
    'room, residentLogTypes',
    'medications{batchInventoryItems}',
    `facility{phoneNumbers}, residentGroups, ${facesheet}`,
    'carePlanItems{carePlanItemSchedules}',
    'medications{schedules, inventoryItems{prescriber}, prescriber}',
  ],
  roles: ['rolePermissions'],
  rooms: ['residents'],
};

/** `a{b}, c:m(x)` → `{ a: { b: {} }, c: { $modify: ['x'] } }` */
export function eager(form: string) {
  // Only names are rewritten, with their modifier and opening brace. Commas, whitespace and
  // closing braces pass through, so a name that nests leaves its object open for the brace in the
  // form to close, and a name without children closes its own. For example, c:m(x){d} becomes
  // "c":{"$modify":["x"],"d":{}}. The comma after the modifier is written only before children, so
  // empty braces after a modifier would not parse. No space may stand between a name, its modifier
  // and its brace: in a {b} the a would be closed too early.
  const json = form.replace(
    /(\w+)(?::m\((\w+)\))?(\{)?/g,
    (_, name, modifier, nests) =>
      `"${name}":{${modifier ? `"$modify":["${modifier}"]${nests ? ',' : ''}` : ''}${nests ? '' : '}'}`,
  );
  // The outer braces turn the list into one object, so an empty form gives {}. Parsing also checks
  // the syntax: a trailing comma or an unbalanced brace throws a SyntaxError. A relation named
  // twice at one level does not throw; the later one silently replaces the earlier with its
  // children. Each call builds a new object, so changing a result leaves forms as it is.
  return JSON.parse(`{${json}}`);
}
