import { shownName } from '../../../core/doses/texts';
import { Pharmacy, Resident } from '../../../data/entities/records';
import { OrderReply } from '../../../store/ordering/orders';
import { fullName } from '../../../core/helpers/person-names';
import { html } from '../../../ui/components/html';

type ById<T> = Readonly<Partial<Record<string, T>>>;

/** What of an order did not reach a pharmacy, and why, as HTML. Empty if all of it did. */
export function troublesOf({ orders, leftOut }: OrderReply, residents: ById<Resident>, pharmacies: ById<Pharmacy>) {
  const failed = orders.filter(({ status }) => status === 'failed');
  const lines = [
    ...failed.map(({ pharmacyId, statusMessage }) => {
      const name = pharmacies[pharmacyId]?.name ?? 'Pharmacy';
      return html`<li><b>${name}</b>: ${statusMessage ?? 'The order could not be sent.'}</li>`;
    }),
    ...leftOut.map(({ medication, reason }) => {
      const resident = fullName(residents[medication.residentId]);
      return html`<li><b>${shownName(medication, 'Medication')}</b> for ${resident}: ${reason}</li>`;
    }),
  ];
  return lines.length ? `<ul>${lines.join('')}</ul>` : '';
}
