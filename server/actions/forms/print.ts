/*
 * Prints a form with its answers and signatures as a PDF and makes that the file of the document.
 * `printForm` decides whether there is anything to print, collects the blocks from `blocksOf` and
 * `signaturesOf`, takes the person's details from `ownerOf` and swaps the files. `printedFileId`
 * remembers which file was printed here, and so tells a print that may be replaced from a file
 * that somebody added.
 */
import { fullName } from '../../../src/core/helpers/person-names.ts';
import { documentName } from '../../../src/core/documents/document-name.ts';
import { documentParticipantRoles } from '../../../src/core/lookups/documents.ts';
import { FacilityTime } from '../../../src/core/time/facility-time.ts';
import { answerTexts, questionOf, type AnswerText } from '../../../src/ui/forms/answer-text.ts';
import { whoIs } from '../../../src/features/reports/print/report-context.ts';
import { shownAnswers } from '../../../src/features/state-forms/answers.ts';
import type { Answers } from '../../../src/features/state-forms/forms/shared-fields.ts';
import { sectionsOf } from '../../../src/features/state-forms/sections.ts';
import { isVisible } from '../../../src/ui/forms/values.ts';
import { isField, type Item, type Items, type KeyedField } from '../../../src/ui/forms/fields.ts';
import { evaluate } from '../../../src/ui/forms/values.ts';
import type { Call } from '../../records/call.ts';
import { keepFile } from '../../records/files.ts';
import { pdf, type PdfBlock } from '../../records/pdf.ts';
import type { Records } from '../../records/record-types.ts';
import { initialData } from './initial-data.ts';
import { pictureOf } from './signing.ts';
import { formItems } from './state-forms.ts';

/** A printed form is a file, which more people may open than may see the number. */
const unprinted = ['resident_ssn'];

/**
 * The order matters: line breaks of the source are flattened before tags become new ones, and
 * entities are decoded last, so that an escaped "<" isn't taken for a tag. `<p>One</p><ul><li>A
 * &amp; B</li></ul>` gives the lines "One" and "- A & B".
 */
const plain = (html: string) =>
  html
    .replace(/\s+/g, ' ')
    .replace(/<li>/g, '- ')
    .replace(/<\/(p|li)>|<br ?\/?>/g, '\n')
    .replace(/<[^>]+>/g, '')
    .replace(/&(amp|lt|gt|quot|#39);/g, (_, name) => ({ amp: '&', lt: '<', gt: '>', quot: '"' })[name as 'amp'] ?? "'")
    .split('\n')
    .filter((line) => line.trim());

/** Some labels are questions, and some end with a colon themselves. */
const withColon = (label: string) => label.replace(/([^?.:])$/, '$1:');
/**
 * An unanswered question is printed with a dash, so that the gap can be seen.
 */
const answered = (label: string, answer: string): PdfBlock => ({ question: withColon(label), answer: answer || '-' });

/**
 * Here `answers` holds a single row of the list, and `at` is its position, counted from zero.
 */
function rowBlocks({ label, row, fixedRows }: KeyedField, answers: Answers, at: number, text: AnswerText): PdfBlock[] {
  // Inside a row, questions without an answer are left out instead of getting a dash.
  const given = row!
    .filter(isField)
    .filter((field) => field.kind !== 'hidden' && isVisible(field, answers) && text(field, answers))
    .map((field) => ({ label: questionOf(field, answers), answer: text(field, answers) }));
  const lines = given.map((one) => answered(one.label, one.answer));
  // An empty row prints nothing but keeps its number: if the second of three is empty, the
  // headings end with 1 and 3.
  if (!fixedRows) return lines.length ? [{ heading: `${label} ${at + 1}`, isMinor: true }, ...lines] : [];
  // the rows of such a list ask the same about many things, which their questions repeat
  const { type } = answers;
  // For the type "Bathing", the questions "Bathing" with "Yes" and "Bathing: Notes" with "Alone"
  // become "Yes; Notes: Alone", printed as the answer to "Bathing:".
  const parts = given.map((one) =>
    one.label === type ? one.answer : `${withColon(one.label.replace(`${type}: `, ''))} ${one.answer}`,
  );
  const all = parts.join('; ');
  // Up to 100 characters stay on one line; longer ones are split into their questions, with a gap
  // after them. A fixed row without answers still appears, with a dash.
  return all.length > LONG ? [...lines, ''] : [answered(type, all)];
}
/** More than this is hard to read as one sentence. */
const LONG = 100;

function blocksFor(item: Item, answers: Answers, text: AnswerText): PdfBlock[] {
  if (!isVisible(item, answers)) return [];
  if (!isField(item)) return item.kind === 'note' ? ['', ...plain(evaluate(item.text, answers)), ''] : [];
  // Hidden fields and the number leave no trace, not even their question.
  if (item.kind === 'hidden' || unprinted.includes(item.key)) return [];
  if (!item.row) return [answered(questionOf(item, answers), text(item, answers))];
  const rows = ((answers[item.key] ?? []) as Answers[]).flatMap((row, at) => rowBlocks(item, row, at, text));
  // A list without any rows to print still shows a dash under its heading or the question before
  // it.
  return rows.length ? rows : ['-'];
}

/** The questions and answers as on screen. */
function blocksOf(call: Call, document: Records['documents'], items: Items<Answers>): PdfBlock[] {
  const ft = new FacilityTime(call.now().zoneName!);
  const text = answerTexts(ft, (id) => {
    // `list` is used because an answer may hold the id of somebody who is no longer found;
    // `person` is then undefined.
    const [person] = call.list('facilityUsers', { id });
    return fullName(person);
  });
  const participants = call.list('documentParticipants', { documentId: document.id });
  const answers = shownAnswers(items, { ...document, initialFormData: initialData(call, document), participants });
  return sectionsOf(items).flatMap(({ title, items: own }) => [
    { heading: title },
    ...own.flatMap((item) => blocksFor(item, answers, text)),
  ]);
}

function signaturesOf(call: Call, documentId: string): PdfBlock[] {
  // Oldest signature first; participants who haven't signed are left out.
  const signed = call.list('documentParticipants', { documentId, signedAt: { $null: false }, $sort: { signedAt: 1 } });
  return signed.flatMap(({ signerIdentity, role, signedAt, signatureImage }): PdfBlock[] => {
    const time = call.inZone(signedAt!).toFormat("MMM d, yyyy 'at' h:mm a");
    const caption = `Signed by ${fullName(signerIdentity)} (${documentParticipantRoles[role].name}) on ${time}`;
    // An image that can't be read must not stop the print: the caption then stands alone.
    const picture = signatureImage ? pictureOf(signatureImage) : undefined;
    return [picture ? { picture, caption } : caption, ''];
  });
}

/** Whose form it is, by the name and the birthday on it: the records may say something else. */
function ownerOf(call: Call, document: Records['documents']) {
  // What was filled in wins over what the records would suggest.
  const facts = { ...initialData(call, document), ...document.formData };
  const [resident] = call.list('residents', { id: document.residentId ?? '', $eager: { room: true } });
  // The first name that isn't empty is taken: two fields for a full name, then first and last name
  // together, then the resident's record.
  const name =
    facts['resident_name'] ||
    facts['resident_clientName'] ||
    fullName({ firstName: facts['resident_firstName'], lastName: facts['resident_lastName'] }) ||
    fullName(resident);
  if (!resident) return name;
  const birthDate = facts['resident_birthDate'] || facts['resident_dateOfBirth'] || resident.birthDate;
  const details = whoIs({ ...resident, birthDate }, new FacilityTime(call.now().zoneName!));
  return [name, details].filter(Boolean).join(', ');
}

/** Makes a PDF of the answers and of who signed when. A file that somebody has added stays. */
export function printForm(call: Call, id: string) {
  const document = call.get('documents', id);
  const { fileId, printedFileId, formData } = document;
  const items = formItems(call, document);
  const signatures = signaturesOf(call, id);
  // Nothing is printed without a form, without both answers and signatures, or when the current
  // file isn't the last print. With `fileId` 7 and `printedFileId` 5, file 7 was added by somebody
  // and stays.
  if (!items || !(formData || signatures.length) || (fileId && fileId !== printedFileId)) return;
  const name = documentName(document);
  const blocks = [
    "Explanations on this form are summaries, not the state's own wording.",
    ...blocksOf(call, document, items),
    ...(signatures.length ? [{ together: [{ heading: 'Signatures' }, ...signatures] }] : []),
  ];
  const bytes = pdf(name, blocks, ownerOf(call, document));
  const file = keepFile(call, bytes, `${name}.pdf`, 'application/pdf');
  // Both fields get the same id, which marks the file as a print for the next run.
  call.patch('documents', id, { fileId: file.id, printedFileId: file.id });
  // The check above leaves only an earlier print here. It goes after the document points to the
  // new file, so the document doesn't refer to a removed one.
  if (fileId) call.removeAll('files', { id: fileId });
}
