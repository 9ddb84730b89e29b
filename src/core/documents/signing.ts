import type { DigitalFormConfig, DigitalFormSigner } from './digital-forms';

/** A participant of a document, as far as signing goes. An editor never signs. */
export interface Participation {
  role: DigitalFormSigner['role'] | 'editor';
  signedAt: string | null;
}
type Form = Pick<DigitalFormConfig, 'signers'> | undefined;

/** The roles that a form asks for, in its order. Alternatives for one signature follow each other. */
export const signerRolesOf = (form: Form) => form?.signers.flat().map(({ role }) => role) ?? [];

/** The participants invited for each signature of a form. */
const invitedFor = <T extends Participation>(form: Form, participants: readonly T[]) =>
  form?.signers.map((slot) => participants.filter(({ role }) => slot.some((signer) => signer.role === role))) ?? [];

const isSigned = (invited: readonly Participation[]) => invited.some(({ signedAt }) => signedAt);

export const countSignatures = (form: Form, participants: readonly Participation[]) =>
  invitedFor(form, participants).filter(isSigned).length;

/** The signatures that nobody has been invited for, each with the roles that may give it. */
export const missingSigners = (form: Form, participants: readonly Participation[]) => {
  const invited = invitedFor(form, participants);
  return form?.signers.filter((_, at) => !invited[at]!.length) ?? [];
};

/** How many signatures nobody has been invited for. */
export const countMissingSigners = (form: Form, participants: readonly Participation[]) =>
  missingSigners(form, participants).length;

/**
 * A form can't be changed after its last signature: for each signature that somebody was invited for, one of the people
 * invited has signed. Inviting an editor, or another person for a signature that is there, doesn't unlock it.
 */
export function isFormLocked(form: Form, participants: readonly Participation[]) {
  const awaited = invitedFor(form, participants).filter((invited) => invited.length);
  return awaited.length > 0 && awaited.every(isSigned);
}

type Role = Pick<Participation, 'role'>;
type Kind = Pick<DigitalFormConfig, 'useFor'> | undefined;

const isFamily = ({ role }: Role) => role === 'resident' || role === 'residentRep';

/** Forms that others write. Residents and their representatives sign them, and answer no more than these questions. */
const LEFT_TO_FAMILY: { readonly [useFor: string]: readonly string[] } = {
  'appraisal-needs-and-services-plan': [],
  'physicians-report': ['addressOfResident'],
};
const leftToFamily = (form: Kind) => LEFT_TO_FAMILY[form?.useFor ?? ''];

/** The only questions that somebody with these roles may answer; `undefined` if they may answer all. */
export const onlyQuestions = (form: Kind, own: readonly Role[]) =>
  own.length && own.every(isFamily) ? leftToFamily(form) : undefined;

/** Whether a question is for the resident or their representative, and not for those who write the form. */
export const isForFamily = (form: Kind, question: string) => !!leftToFamily(form)?.includes(question);

/**
 * The signatures that end when these questions get another answer. The physician fills in their report after the
 * representative has signed it, so that signature stays.
 */
export function endedSignatures<T extends Participation>(
  form: Kind,
  participants: readonly T[],
  changed: readonly string[],
) {
  const isReport = form?.useFor === 'physicians-report';
  if (changed.every((question) => isReport && isForFamily(form, question))) return [];
  return participants.filter((one) => one.signedAt && !(isReport && isFamily(one)));
}

const isAnswer = (value: unknown) => value !== null && value !== '' && !(Array.isArray(value) && !value.length);

/** Whether somebody would sign a plan before the facility has written it: it has no answers yet, and no scan. */
export const isUnwritten = (
  form: Kind,
  own: readonly Role[],
  { fileId, formData }: { fileId: string | null; formData: object | null },
) => onlyQuestions(form, own)?.length === 0 && !fileId && !Object.values(formData ?? {}).some(isAnswer);

/** Without those whose signature is no longer needed because somebody else has signed in their place. */
export function relevantParticipants<T extends Participation>(form: Form, participants: readonly T[]) {
  const settled = new Set(invitedFor(form, participants).filter(isSigned).flat());
  return participants.filter((one) => one.signedAt || !settled.has(one));
}
