import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { storeFile } from '../records/files.ts';
import type { Entry } from '../records/relations.ts';

export const uploadProfilePicture =
  (key: 'residents' | 'facilityUsers') =>
  (call: Call, person: Entry, { imageUrl }: { imageUrl: string }) =>
    void call.patch(key, person.id, { imageFileId: storeFile(call, imageUrl, 'portrait').id });

export default {
  records: {
    residents: { actions: { uploadProfilePicture: uploadProfilePicture('residents') } },
    residentGroupMembers: { unique: ['residentGroupId', 'residentId'] },
    residentMedicalProfessionals: {
      unique: ['residentId', 'medicalProfessionalId'],
      rule(call, before, after) {
        if (!after?.['isPrimary'] || before?.['isPrimary']) return;
        const { residentId } = after;
        for (const { id } of call.list('residentMedicalProfessionals', { residentId, isPrimary: true }))
          call.patch('residentMedicalProfessionals', id, { isPrimary: false });
      },
    },
    residentLogTypes: { unique: ['residentId', 'logTypeId'] },
  },
} satisfies Area;
