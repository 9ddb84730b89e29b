/*
 * Copies the templates and packets of a library collection into the facility's own. Each copy
 * keeps the id of its library original, and that id is how a later run finds it instead of
 * creating a second one. Templates linked to the collection go first, then packets, whose
 * templates pass through the same step.
 */
import type { Call } from '../../records/call.ts';

/** What the state asks for when somebody moves in. Facilities need other forms for some residents only. */
const admissionForms: readonly (string | null)[] = ['LIC 601', 'LIC 602A', 'LIC 625', 'LIC 627C'];

/** Gives the facility templates and packets of its own, made from those of a collection. What it has already stays. */
export function installCollection(call: Call, libraryCollectionId: string) {
  const templateIds = new Map<string, string>();
  const install = (id: string) => {
    const [own] = call.list('documentTemplates', { libraryDocumentTemplateId: id });
    const { code, name, scope } = call.get('libraryDocumentTemplates', id);
    const residentStage = scope === 'res' ? ('residentResident' as const) : null;
    // A form with the code 'LIC 601' gets 'always', while one with a code outside the list, or
    // with none, gets 'optional', for which the requirement rules pick nobody.
    const requirement = admissionForms.includes(code) ? ('always' as const) : ('optional' as const);
    const rule = { requirement, recommendedRequirement: requirement };
    const template = { code, name, scope, residentStage, libraryDocumentTemplateId: id, type: 'lic', ...rule } as const;
    templateIds.set(id, (own ?? call.create('documentTemplates', template)).id);
    return { scope, id: templateIds.get(id)! };
  };
  const links = call.list('libraryCollectionDocumentTemplates', { libraryCollectionId });
  for (const { libraryDocumentTemplateId: id } of links) install(id);

  const packets = call.list('libraryCollectionDocumentTemplatePackets', {
    libraryCollectionId,
    $eager: { documentTemplatePacket: { packetTemplates: true } },
  });
  for (const { documentTemplatePacket: packet } of packets) {
    // A packet that was installed before is skipped together with its contents, so templates taken
    // out of it since then are not put back.
    if (!packet || call.count('documentTemplatePackets', { libraryDocumentTemplatePacketId: packet.id })) continue;
    const templates = packet.packetTemplates.map(({ libraryDocumentTemplateId: id }) => install(id));
    const documentTemplatePacketId = call.create('documentTemplatePackets', {
      name: packet.name,
      scope: templates[0]?.scope ?? 'res',
      libraryDocumentTemplatePacketId: packet.id,
    }).id;
    for (const { id: documentTemplateId } of templates)
      call.create('documentTemplatePacketTemplates', { documentTemplatePacketId, documentTemplateId });
  }
}
