import type { Resident, Room } from '../../../data/entities/records';
import { countBy } from '../../../store/shared/selector-helpers';
import type { Option } from '../../../ui/controls/option';

type Lodger = Pick<Resident, 'roomId' | 'statusId'> & { id?: string };

/**
 * The rooms to choose from, with their occupancy as it will be after saving. A full room can't be chosen, but the
 * resident's own room can be kept.
 */
export function roomOptions(rooms: readonly Room[], residents: readonly Lodger[], lodger: Lodger): Option<string>[] {
  const others = residents.filter(({ id, statusId }) => statusId === 'active' && id !== lodger.id);
  const taken = countBy(others, ({ roomId }) => roomId ?? '');
  return rooms.map(({ id, identifier, capacity }) => {
    const isChosen = lodger.roomId === id;
    const count = (taken[id] ?? 0) + (isChosen && lodger.statusId === 'active' ? 1 : 0);
    const isFull = capacity !== null && count >= capacity;
    return { id, name: `Room ${identifier}`, aside: `(${count}/${capacity ?? '–'})`, disabled: isFull && !isChosen };
  });
}
