/**
 * Gives each feature flag a name, a description and a default, and its keys define the full set of
 * flag ids from which `facility-flags.ts` derives its types. A new flag therefore needs a rule
 * there as well. `defaultValue` counts only while no facility is selected; after that the rules
 * and the facility's setting decide. `narcotics-count`, for instance, is on by default, but a
 * facility outside the own organization has it only if its setting says so. Changing a default
 * here thus doesn't switch the feature for any facility.
 */
export const featureFlags = {
  documents: {
    name: 'Documents',
    defaultValue: true,
    description: 'Enable the documents feature. This must be turned on for all other document flags to take effect.',
  },
  'documents-facility': {
    name: 'Documents - Facility',
    defaultValue: false,
    description: 'Enable the documents feature for the facility.',
  },
  'documents-staff': {
    name: 'Documents - Staff',
    defaultValue: true,
    description:
      'Enable staff documents to allow facilities the ability to track and manage documents for facility users.',
  },
  'documents-resident': {
    name: 'Documents - Resident',
    defaultValue: true,
    description:
      'Enable resident documents to allow facilities the ability to track and manage documents for residents.',
  },
  'documents-incomplete': {
    name: 'Documents - Incomplete',
    defaultValue: false,
    description:
      'Enable document features that are incomplete. For example, the tabs of the community library modal that are ' +
      'not in use yet and the "Files" tab in the documents module.',
  },
  'documents-forms': {
    name: 'Documents - Forms',
    defaultValue: true,
    description:
      'Enable digital forms for documents to allow facilities the ability to add participants and ' +
      'view/interact with the form tab in the document detail page.',
  },
  'incident-reports': {
    name: 'Incident Reports',
    defaultValue: false,
    description: 'Enable the resident incident reports.',
  },
  experiments: {
    name: 'Experiments',
    defaultValue: false,
    description: 'Enable the experiments feature in the main menu.',
  },
  'move-resident': {
    name: 'Move Resident',
    defaultValue: false,
    description: 'Enable the ability to move residents between facilities.',
  },
  'medication-destruction': {
    name: 'Medication Destruction',
    defaultValue: true,
    description: 'Enable the medication destruction feature.',
  },
  'narcotics-count': {
    name: 'Narcotics Count',
    defaultValue: true,
    description: 'Enable the narcotics count feature.',
  },
  'group-by-care-task-list': {
    name: 'Group by Care Task List',
    defaultValue: true,
    description:
      'Enable the group by feature for care tasks. This allows users to choose group by time or group by resident.',
  },
  'pharmacy-integration-medication-review': {
    name: 'Pharmacy Integration - Medication Review',
    defaultValue: true,
    description: 'Enable the pharmacy integration feature and access to the medication review page on the dashboard.',
  },
  'resident-reports': {
    name: 'Resident Reports',
    defaultValue: true,
    description: 'Enable the ability to create custom reports for resident.',
  },
  'ai-summarize-notes': {
    name: 'AI Summary Notes',
    defaultValue: false,
    description: 'Enable the AI summary notes feature. Still experimental.',
  },
};
