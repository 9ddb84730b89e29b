import { isUnwritten, onlyQuestions, relevantParticipants } from '../../core/documents/signing';
import type { DocumentVM } from '../../store/documents/document-views';

/** Nobody can change a form that everybody has signed, or that is complete. */
export const isClosed = ({ isLocked, status }: DocumentVM) => isLocked || status === 'complete';

export const signersOf = ({ formConfig, participants }: DocumentVM) =>
  relevantParticipants(formConfig, participants).filter(({ role }) => role !== 'editor');

const ownRoles = ({ participants }: DocumentVM) => participants.filter(({ isUser }) => isUser);

/** The only questions that the user may answer; `undefined` if they may answer all. */
export const ownQuestions = (document: DocumentVM) => onlyQuestions(document.formConfig, ownRoles(document));

/** Whether the user would sign a plan that the facility has not written yet. */
export const isTooEarly = (document: DocumentVM) => isUnwritten(document.formConfig, ownRoles(document), document);

/** Whether a form waits for a signature of the user. */
export const awaitsUser = (document: DocumentVM) =>
  !isClosed(document) &&
  !isTooEarly(document) &&
  document.isCurrentVersion &&
  signersOf(document).some(({ isUser, hasSigned }) => isUser && !hasSigned);

export const hasUserSigned = (document: DocumentVM) =>
  signersOf(document).some(({ isUser, hasSigned }) => isUser && hasSigned);
