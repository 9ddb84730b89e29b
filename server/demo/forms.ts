/*
 * Fills in documents that already exist, so the `documents` script has to run before it. Each form
 * is found by its code and resident, then patched with answers. One plan also gets a facility
 * representative as participant. Only the main facility has these.
 */
import type { DemoFacility } from './demo-facility.ts';

export const after = ['documents'];

const plan = {
  typeOfPlan: 'update',
  backgroundInformation: 'Retired teacher. Likes company at meals, and a walk before noon.',
  socializationNeeds: 'Stays in the room when it is loud.',
  socializationPlan: 'A seat by the window; cards with two others on Tuesdays.',
  socializationTimeFrame: '3 months',
  socializationPersonResponsible: 'Caregivers of the day shift',
  physicalHealthNeeds: 'Short of breath on stairs.',
  physicalHealthPlan: 'Rest on each landing. Blood pressure every morning.',
};
const consent = { phone1: '2135550161' };

/** Answers in forms that wait for data or a signature. */
export default (facility: DemoFacility) => {
  if (!facility.isMain) return;
  const call = facility.call.asServer();
  const fill = (code: string, resident: number, formData: object) => {
    const residentId = facility.idOf(`resident ${resident}`);
    // Takes the first current version. If the resident has no such document, reading its `id`
    // throws, so a new call below needs a matching document first.
    const [document] = call.list('documents', { code, residentId, isCurrentVersion: true });
    return call.patch('documents', document!.id, { formData, formSchemaVersion: 1 });
  };
  fill('LIC 625', 0, plan);
  fill('LIC 625', 1, plan);
  fill('LIC 627C', 0, consent);

  const review = fill('LIC 625', 4, plan);
  const { id: facilityUserId, firstName, lastName, email } = call.get('facilityUsers', facility.idOf('staff admin'));
  // The name and email are copied into the participant, and the admin must have an email.
  const signerIdentity = { firstName, lastName, email: email!, schemaVersion: 1 };
  call.create('documentParticipants', { documentId: review.id, facilityUserId, role: 'facilityRep', signerIdentity });
};
