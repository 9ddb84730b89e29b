import type { MedicalProfessional } from '../../../data/entities/records';
import type { Option } from '../../../ui/controls/option';
import { textFormatters } from '../../../ui/pipes/formatters';

interface Professionals {
  resident: readonly MedicalProfessional[];
  other: readonly MedicalProfessional[];
}

/**
 * Who can have prescribed a medication: first those linked to the resident. An empty group says that it is, once all
 * professionals are known.
 */
export const prescriberOptions = ({ resident, other }: Professionals, isComplete: boolean) => [
  ...optionsOf('Linked to Resident', resident, isComplete && 'No physicians linked'),
  ...optionsOf('Other', other, isComplete && 'No physicians found'),
];

function optionsOf(group: string, people: readonly MedicalProfessional[], none: string | false): Option<string>[] {
  const options = people.map((one) => ({
    id: one.id,
    name: textFormatters.fullName(one),
    group,
    unlisted: !!one.archivedAt,
  }));
  return !none || options.some(({ unlisted }) => !unlisted)
    ? options
    : [...options, { id: none, name: none, group, disabled: true }];
}
