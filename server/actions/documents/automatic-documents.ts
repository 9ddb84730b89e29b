import type { documentRequirements, documentTemplatePacketCreationRules } from '../../../src/core/lookups/documents.ts';
import { serverIn } from '../../records/access.ts';
import type { Call } from '../../records/call.ts';
import type { Records } from '../../records/record-types.ts';
import { prescribedNow } from '../medications/in-force.ts';
import { fillFromTemplate, personOf } from './versions.ts';

type Resident = Records['residents'];
type Template = Records['documentTemplates'];
type TemplatePacket = Records['documentTemplatePackets'];
export type Rule = keyof typeof documentRequirements | keyof typeof documentTemplatePacketCreationRules | null;

const isActive = ({ statusId }: Resident) => statusId === 'active';
/** Which residents a template or packet is meant for. */
const residentRules: Record<NonNullable<Rule>, (resident: Resident, call: Call) => boolean> = {
  always: isActive,
  optional: () => false,
  residentPrn: (resident, call) =>
    isActive(resident) &&
    call
      .list('medications', { residentId: resident.id, isPrn: true, statusId: 'active' })
      .some(({ id, batchId }) => prescribedNow(call, batchId)?.version.id === id),
  residentHospice: (resident) => isActive(resident) && resident.onHospice,
  residentHomeHealth: (resident) => isActive(resident) && resident.onHomeHealth,
  residentBedridden: (resident) => isActive(resident) && !!resident.mobilityStatus?.includes('Bedridden'),
  residentIncontinent: (resident) => isActive(resident) && !!resident.continenceStatus?.startsWith('incontinent'),
  residentDeceased: ({ statusId }) => statusId === 'deceased',
};

/** What the server makes by itself has no author, and so can be told from what people have made. */
const withoutAuthor = (call: Call) => call.as(serverIn(call.session.orgId!, call.session.facilityId!));

type Person = ReturnType<typeof personOf>;

/** Everybody a rule speaks of. For the facility itself that is nobody in particular. */
function peopleFor(call: Call, scope: Template['scope'], rule: Rule): Person[] {
  if (!rule || rule === 'optional') return [];
  if (scope === 'res') {
    const residents = call.list('residents').filter((resident) => residentRules[rule](resident, call));
    return residents.map(({ id }) => personOf({ residentId: id }));
  }
  if (rule !== 'always') return [];
  if (scope === 'fac') return [personOf({})];
  const staff = { employmentStatus: 'active', userTypeId: 'staff' } as const;
  return scope === 'emp' ? call.list('facilityUsers', staff).map(({ id }) => personOf({ facilityUserId: id })) : [];
}

function createDocument(call: Call, person: Person, template: Template) {
  if (call.count('documents', { ...person, documentTemplateId: template.id })) return;
  fillFromTemplate(call, call.create('documents', person), template);
}

function createPacket(call: Call, person: Person, { id, name, description }: TemplatePacket) {
  const packet = { ...person, documentTemplatePacketId: id };
  if (!call.count('documentPackets', packet)) call.create('documentPackets', { ...packet, name, description });
}

/** Puts a document for each of its templates into a packet: the person's own one if there is one, else a new one. */
export function fillPacket(call: Call, packet: Records['documentPackets']) {
  const { id: documentPacketId, documentTemplatePacketId } = packet;
  const person = personOf(packet);
  for (const template of call.list('documentTemplates', {
    'packetTemplates.documentTemplatePacketId': documentTemplatePacketId,
  })) {
    const own = { ...person, documentTemplateId: template.id, isCurrentVersion: true };
    const [document] = call.list('documents', own);
    if (document) call.create('documentPacketDocuments', { documentPacketId, documentId: document.id });
    else fillFromTemplate(call, call.create('documents', person), template);
  }
}

/** Removes what the server made from a template, and nobody has changed, begun or been invited to. */
function removeUntouched(
  call: Call,
  documentTemplateId: string,
  isNeeded: (document: Records['documents']) => boolean,
) {
  const untouched = { createdBy: null, updatedBy: null, status: 'new', fileId: null, formData: null } as const;
  for (const document of call.list('documents', { documentTemplateId, ...untouched }))
    if (!isNeeded(document) && !call.count('documentParticipants', { documentId: document.id }))
      call.remove('documents', document.id);
}

/** A template has a new rule: those who need a document get one, and untouched ones of others are removed. */
export function applyRequirement(caller: Call, { id }: Template) {
  const call = withoutAuthor(caller);
  const template = call.get('documentTemplates', id);
  const people = peopleFor(call, template.scope, template.requirement);
  const needed = new Set(people.map(({ residentId, facilityUserId }) => residentId ?? facilityUserId));
  removeUntouched(call, id, ({ residentId, facilityUserId }) => needed.has(residentId ?? facilityUserId));
  for (const person of people) createDocument(call, person, template);
}

/** The same for a packet of templates. Packets that exist stay: whether they go is the user's decision. */
export function applyCreationRule(caller: Call, { id }: TemplatePacket) {
  const call = withoutAuthor(caller);
  const packet = call.get('documentTemplatePackets', id);
  for (const person of peopleFor(call, packet.scope, packet.creationRule)) createPacket(call, person, packet);
}

/** Creates what a person needs according to the rules that apply to them now and did not apply before. */
function createNeeded(caller: Call, person: Person, scope: 'res' | 'emp', applies: (rule: Rule) => boolean) {
  const call = withoutAuthor(caller);
  for (const template of call.list('documentTemplates', { scope }))
    if (applies(template.requirement)) createDocument(call, person, template);
  for (const packet of call.list('documentTemplatePackets', { scope }))
    if (applies(packet.creationRule)) createPacket(call, person, packet);
}

export function createForResident(call: Call, before: Resident | null, after: Resident) {
  const applies = (rule: Rule) =>
    !!rule && residentRules[rule](after, call) && !(before && residentRules[rule](before, call));
  createNeeded(call, personOf({ residentId: after.id }), 'res', applies);
  if (before?.statusId !== 'deceased' || after.statusId === 'deceased') return;
  // the death was a mistake, and so are the papers about it
  for (const { id } of call.list('documentTemplates', { requirement: 'residentDeceased' }))
    removeUntouched(withoutAuthor(call), id, ({ residentId }) => residentId !== after.id);
}

export function createForPrn(call: Call, residentId: string) {
  createNeeded(call, personOf({ residentId }), 'res', (rule) => rule === 'residentPrn');
}

export function createForStaff(call: Call, facilityUserId: string) {
  createNeeded(call, personOf({ facilityUserId }), 'emp', (rule) => rule === 'always');
}
