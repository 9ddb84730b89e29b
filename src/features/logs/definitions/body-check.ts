/*
 * Describes the form of a body check and converts a stored log into its values. The form holds a
 * list of observations, each a row with the same fields, and the choice of a body plane narrows
 * the body parts that the row offers. `toBodyCheckForm` has to run before the form opens, because
 * the size field works with numbers and the notes read the length of the list.
 */
import { lookups, lookupValue } from '../../../core/lookups/lookups';
import type { BodyCheckLog, BodyCheckObservation } from '../../../data/entities/records';
import type { LogVM } from '../../../store/logs/log-selectors';
import { emptied } from '../../../ui/forms/emptied';
import { FieldsOf, LayoutItem, note, number, rows, section, select, textarea, yesNo } from '../../../ui/forms/fields';

/** Sizes are stored as texts, and typed as numbers. */
type Observation = Omit<BodyCheckObservation, 'size'> & { size: number | null };
export interface BodyCheckForm extends BodyCheckLog {
  observations: Observation[];
}

const sideOf = (planeId: BodyCheckObservation['bodyPlaneId'] | null) => lookupValue('bodyPlanes', planeId, 'frontal');
/** The body parts on the chosen side: a knee has a front and a back, a chest only a front. */
const partsOn = ({ bodyPlaneId }: Observation) => {
  // A part without a side fits every plane, and until a plane with a side is chosen all parts are
  // offered.
  const side = sideOf(bodyPlaneId);
  return lookups.bodyParts.filter(({ frontal }) => !frontal || !side || frontal === side);
};

const observation: FieldsOf<Observation> = {
  isNew: yesNo('Is this a new or existing observation?', {
    labels: ['New', 'Existing'],
    required: true,
    defaultValue: true,
  }),
  bodyPlaneId: select('Body Plane', lookups.bodyPlanes, {
    required: true,
    half: true,
    // A part that also exists on the new side is kept, so a knee survives the change from front to
    // back. A chest does not, and the part has to be chosen again.
    onChange: (now, before) =>
      partsOn(now).some(({ id }) => id === now.bodyPartId)
        ? undefined
        : emptied<Observation, Partial<Observation>>(before, [before.bodyPlaneId, now.bodyPlaneId], {
            bodyPartId: null!,
          }),
  }),
  bodyPartId: select('Body Part', partsOn, { required: true, half: true }),
  bodyAbnormalityId: select('Abnormality', lookups.bodyAbnormalities, { required: true, half: true }),
  severityLevelId: select(
    'Severity',
    lookups.severityLevels.map(({ id, name, rating }) => ({ id, name: `${rating} - ${name}` })),
    { required: true, half: true },
  ),
  size: number('Size', {
    unit: 'inch(es)',
    hint: 'Diameter of affected area',
    rule: (size) => size < 0 && 'Must be a positive number',
  }),
  notes: textarea('Notes', { required: true }),
};

export const bodyCheckFields: (FieldsOf<BodyCheckForm> | LayoutItem<BodyCheckForm>)[] = [
  section('Observations'),
  note('Add an observation for each abnormality you find on the body.'),
  note('There are no abnormalities observed', { visibleWhen: ({ observations }) => !observations.length }),
  { observations: rows('Observation', observation) },
];

/**
 * A size of "2" becomes 2. An empty or missing size becomes null first, because `Number` would
 * turn it into 0, a measurement nobody made.
 */
export const toBodyCheckForm = ({ observations = [], ...log }: LogVM<'bodyCheck'>): BodyCheckForm => ({
  ...log,
  observations: observations.map((one) => ({ ...one, size: one.size ? Number(one.size) : null })),
});
