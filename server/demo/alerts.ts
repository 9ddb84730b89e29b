/*
 * Writes the settings of two alerts in the main facility, by patching the settings that carry each
 * code. Recipients are ids computed from names like `role Administrator`, so a misspelt name
 * raises no error here but gives an id that belongs to nobody.
 */
import type { DemoFacility } from './demo-facility.ts';

export const after = ['staff'];

/** An alert with two steps, and one with a single list of recipients. */
export default (facility: DemoFacility) => {
  const { call, isMain } = facility;
  if (!isMain) return;
  const role = (name: string) => ({ id: facility.idOf(`role ${name}`), type: 'role' });
  const user = (name: string) => ({ id: facility.idOf(`staff ${name}`), type: 'user' });
  const enabledOn = facility.at(-20, '09:14');
  // Keyed by the code of the setting; the value becomes its `jsonValue`.
  const values = {
    'notification.medication.missedMedicationAlert': {
      enabledOn,
      rules: [
        { recipients: [role('Medication manager'), user('caregiver')], minutes: 30 },
        { recipients: [role('Administrator')], minutes: 15 },
      ],
    },
    'notification.notebook.refusedFoodAlert': { enabledOn, recipients: [role('Administrator')] },
  };
  for (const [code, jsonValue] of Object.entries(values)) call.patchAll('facilitySettings', { code }, { jsonValue });
};
