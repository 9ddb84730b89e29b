import type { MedicalProfessional } from '../../../data/entities/records';
import type { Option } from '../../../ui/controls/option';
import { professionalNames } from '../../contacts/public/contact-names';

interface Professionals {
  resident: readonly MedicalProfessional[];
  other: readonly MedicalProfessional[];
}

/**
 * Who can have prescribed a medication: first those linked to the resident. An empty group says that it is, once all
 * professionals are known.
 */
export function prescriberOptions({ resident, other }: Professionals, isComplete: boolean) {
  const nameOf = professionalNames([...resident, ...other]);
  const optionsOf = (group: string, people: readonly MedicalProfessional[], none: string): Option<string>[] => {
    const options = people.map((one) => ({
      id: one.id,
      name: nameOf(one),
      isName: true,
      group,
      unlisted: !!one.archivedAt,
    }));
    return !isComplete || options.some(({ unlisted }) => !unlisted)
      ? options
      : [...options, { id: none, name: none, group, disabled: true }];
  };
  return [
    ...optionsOf('Linked to Resident', resident, 'No physicians linked'),
    ...optionsOf('Other', other, 'No physicians found'),
  ];
}
