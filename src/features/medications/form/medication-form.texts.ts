/*
 * Holds the wording of the medication form and the list of fields that are compared with a
 * pharmacy's proposal. Fixed texts are constants; texts that depend on the prescription are
 * functions, which take flags and strings that are ready for display. Some results are plain text
 * and others are markup, and where a value is put into markup, it goes through the `html` tag.
 * Nothing here keeps state or decides when a text applies: that is left to the caller.
 */
import { Medication } from '../../../data/entities/records';
import { html } from '../../../ui/components/html';
import { DiffField } from '../../../ui/forms/diff';

/**
 * Fits only a form that was filled in from outside and has no schedules yet. Where schedules exist
 * already, `SAME_SCHEDULES` has to be used instead.
 */
const NO_SCHEDULES =
  "Schedules will need to be set manually as the pharmacy's system doesn't currently support a standardized schedule " +
  'format that Verimo can understand.';

/** Whoever was told to set the schedules of a refill would start them today, and move the doses. */
const SAME_SCHEDULES =
  "The schedules stay as they are, because the pharmacy's system doesn't send them. If the dose has changed, change them, too.";

/** The modes of the medication form with their texts. */
export const MODES = {
  create: { title: 'Create New Medication', submit: 'Create', loading: 'Creating medication...' },
  edit: { title: 'Edit Medication', submit: 'Save', loading: 'Editing medication...' },
  update: { title: 'Update Medication', submit: 'Update', loading: 'Updating medication...' },
  resume: { title: 'Resume Medication', submit: 'Resume', loading: 'Updating medication...' },
} as const;

/** Notices above the form. */
export const NOTICES = {
  resumed: [
    'When resuming a discontinued medication, fields that have a tendency to change based on the prescription have been ' +
      'cleared and will need to be re-entered. This is because Verimo makes no assumption that the prescription is the ' +
      'same as when it was last active.',
  ],
  filledIn: [
    'Verimo has auto-filled the form with information provided by a 3rd-party drug database because the pharmacy does ' +
      'not provide much information to us (it only provides the RxNorm Name). Therefore, please review the information ' +
      'before submitting as we cannot guarantee its accuracy.',
    NO_SCHEDULES,
  ],
  changed: [SAME_SCHEDULES],
};

export const DIFFERENCES =
  'Below is a list of differences between what is currently in the system for this medication and the drug that Verimo ' +
  'looked up from what the pharmacy sent. N/A means that the field is not currently set';
/** Whoever keeps a planned change has to reject what the pharmacy proposes instead. */
export const rejection = (keepsPlanned: boolean) =>
  'The medication will not be updated according to what the pharmacy has specified. ' +
  (keepsPlanned ? '' : "You probably don't want to do this. ") +
  'Proceed only if you are sure the proposed changes are incorrect.';

/**
 * Makes two promises that the caller has to keep: nothing was saved, and the new version opens
 * together with the list of entries.
 */
export const NEW_VERSION =
  'This prescription has changed since you opened it, so your changes were not saved. The new version opens ' +
  'with a list of what you entered, to check and enter again.';

/**
 * The doses are joined by "and" without commas, so two read best: "5 mg" and "10 mg" give "5 mg
 * and 10 mg are due together". `when` follows the word "on", so it has to begin with a day rather
 * than a time.
 */
export const dueTogetherText = (doses: readonly string[], when: string) =>
  html`<p><b>${doses.join(' and ')}</b> are due together on ${when}.</p>
    <p>If one dose replaces the other, end its schedule before the next one starts.</p>`;

/**
 * The instructions are quoted so that the user can hold them against the new dose. The caller has
 * to make sure that there are some: empty ones would leave a blank second paragraph.
 */
export const instructionsStay = (instructions: string) =>
  html`<p>The dose has changed, but the instructions haven't:</p>
    <p><b>${instructions}</b></p>`;

/**
 * The hint about the package appears only for a pharmacy's proposal; otherwise its entry is an
 * empty string, which vanishes in the join. It quotes the label of a button, so both have to be
 * changed together. `translate="no"` keeps browsers from translating the names and amounts of
 * drugs.
 */
export const plannedIsRemoved = (planned: readonly string[], replacement: string, isProposed: boolean) =>
  [
    html`<p>This is planned: <b translate="no">${planned.join('; ')}</b></p>`,
    html`<p>If you save, this replaces it: <b translate="no">${replacement}</b></p>`,
    isProposed ? '<p>To accept only the package, tap "Reject Proposed Changes".</p>' : '',
  ].join('');

/**
 * Plain text without tags, unlike `plannedIsRemoved`. Several days are joined in the order they
 * are passed, so the caller sorts them.
 */
export const plannedComesFirst = (days: readonly string[]) =>
  `A newer change of this prescription is already planned from ${days.join(' and ')}. If you save, this one never begins.`;

/**
 * `from` is the day on which the other change begins, and `until` the day on which this one undoes
 * it. In each field, `later` is the value between these days and `now` the one that returns. With
 * "10" as `later` and "5" as `now`, the line reads: “10”, then “5” again.
 */
export const takesBack = (
  [from, until]: readonly [string, string],
  fields: readonly { label: string; later: string | undefined; now: string | undefined }[],
) =>
  [
    html`<p>Another change is planned from ${from} on. This one would take it back on ${until}:</p>`,
    '<ul>',
    ...fields.map(({ label, later, now }) => {
      // Only real values get quotation marks, so that a missing one can't be mistaken for an
      // entered text: `undefined` and "With food" give: none, then “With food” again. An empty
      // string counts as missing, too.
      const [first, second] = [later, now].map((text) => (text ? `“${text}”` : 'none'));
      return html`<li><b>${label}:</b> ${first}, then ${second} again</li>`;
    }),
    '</ul>',
  ].join('');

export const takenAgain = (ends: string, begins: string) =>
  `This medication is discontinued from ${ends} on. Should the resident take it again from ${begins} on?`;

/**
 * True only if both are missing, schedules and PRN, since either of them is a way to give doses.
 */
export const NEVER_DUE =
  'This medication has no schedules, nor is it set up to be a PRN. As a result you will not be able to pass this ' +
  'medication. Are you sure you want to continue with this configuration?';

/**
 * Contains its own paragraph tags, while `NEVER_DUE` is plain text. Whatever shows this one has to
 * accept markup.
 */
export const ONLY_AS_NEEDED =
  '<p>From now on, this medication is given only as needed. It has no doses at fixed times.</p>' +
  '<p>If it should also be given at fixed times, go back, and enter a second medication for them. If it becomes PRN later, ' +
  'change it on that day.</p>';

/** The fields that are compared with a pharmacy's proposal. */
export const COMPARED: readonly DiffField<Medication>[] = [
  { id: 'brandName', label: 'Brand Name' },
  { id: 'genericName', label: 'Generic Name' },
  {
    id: 'ndc11',
    label: 'NDC',
    tooltip: 'National Drug Code (NDC) is a unique product identifier for drugs in the United States.',
  },
  {
    id: 'rxcui',
    label: 'RxCUI',
    tooltip:
      'RxNorm Concept Unique Identifier (RxCUI) is a unique identifier for a specific drug composition (ingredient, ' +
      'strength, and dosage form).',
  },
  { id: 'rxNormName', label: 'RxNorm Name', tooltip: 'A standardized name given to a specific drug composition.' },
  {
    id: 'displayName',
    label: 'Display Name',
    tooltip: 'The name that will be displayed to the user. Pharmacy systems typically set.',
  },
  { id: 'typeId', label: 'Type' },
  { id: 'formId', label: 'Dosage Form' },
  { id: 'measurementId', label: 'Strength Measurement' },
  { id: 'strength', label: 'Strength' },
  { id: 'routeId', label: 'Route' },
  { id: 'foodRequirementId', label: 'Food Requirement' },
  { id: 'sideEffects', label: 'Side Effects' },
  { id: 'instructions', label: 'Instructions' },
  { id: 'hasBlackBoxWarning', label: 'Black Box Warning' },
  { id: 'isNarcotic', label: 'Narcotic' },
  { id: 'isCrush', label: 'Crush' },
  { id: 'isCycle', label: 'Cycle' },
  { id: 'isPrn', label: 'PRN' },
];
