import { DateTime } from 'luxon';
import { documentName } from '../../../src/core/documents/document-name.ts';
import { documentParticipantRoles } from '../../../src/core/lookups/documents.ts';
import type { Call } from '../../records/call.ts';
import { keepFile } from '../../records/files.ts';
import { pdf } from '../../records/pdf.ts';

const moment = /^\d{4}-\d\d-\d\dT\d\d:\d\d/;

/** "resident_birthDate" → "Resident birth date" */
const titleOf = (key: string) => {
  const words = key
    .replace(/_/g, ' ')
    .replace(/([a-z])([A-Z0-9])/g, (_, end, start) => `${end} ${start.toLowerCase()}`);
  return words[0]!.toUpperCase() + words.slice(1);
};

function textOf(call: Call, key: string, value: unknown): string {
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  if (key.endsWith('ById')) {
    const [person] = call.list('facilityUsers', { id: String(value) });
    return person ? `${person.firstName} ${person.lastName}` : '';
  }
  if (typeof value !== 'string' || !moment.test(value)) return String(value ?? '');
  // birthdays are the same day everywhere
  const isDay = /T00:00:00(\.000)?Z$/.test(value);
  const date = isDay ? DateTime.fromISO(value, { zone: 'utc' }) : call.inZone(value);
  return date.toFormat(+date === +date.startOf('day') ? 'MM/dd/yyyy' : 'MM/dd/yyyy h:mm a');
}

/** One line for each answer, and a paragraph for each row of a list. */
function linesOf(call: Call, answers: object): string[] {
  return Object.entries(answers).flatMap(([key, value]): string[] => {
    if (key === 'submitToLicensing') return [];
    if (Array.isArray(value)) {
      const rows = value.map((row) => linesOf(call, row)).filter((row) => row.length);
      return rows.length ? ['', titleOf(key), ...rows.flatMap((row) => [...row.map((line) => `   ${line}`), ''])] : [];
    }
    if (value && typeof value === 'object') return linesOf(call, value);
    const text = textOf(call, key, value);
    return text ? `${titleOf(key)}: ${text}`.split(/\r?\n/) : [];
  });
}

/** Makes a PDF of the answers and of who signed when. A file that somebody has added stays. */
export function printForm(call: Call, id: string) {
  const document = call.get('documents', id);
  const { fileId, printedFileId, formData } = document;
  if (!formData || (fileId && fileId !== printedFileId)) return;
  const signatures = call
    .list('documentParticipants', { documentId: id, signedAt: { $null: false }, $sort: { signedAt: 1 } })
    .map(({ signerIdentity: { firstName, lastName }, role, signedAt }) => {
      const time = call.inZone(signedAt!).toFormat("MMM d, yyyy 'at' h:mm a");
      return `Signed by ${firstName} ${lastName} (${documentParticipantRoles[role].name}) on ${time}`;
    });
  const name = documentName(document);
  const bytes = pdf(name, [...linesOf(call, formData), '', ...signatures]);
  const file = keepFile(call, bytes, `${name}.pdf`, 'application/pdf');
  call.patch('documents', id, { fileId: file.id, printedFileId: file.id });
  if (fileId) call.removeAll('files', { id: fileId });
}
