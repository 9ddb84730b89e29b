/*
 * Turns the reply to an order into an HTML list, with one item for each failed order and one for
 * each medication that was left out. Orders come first, and the store's records only supply the
 * names.
 */
import { nameAndStrength } from '../../../core/doses/texts';
import { Pharmacy, Resident } from '../../../data/entities/records';
import { OrderReply } from '../../../store/ordering/orders';
import { fullName } from '../../../core/helpers/person-names';
import { html } from '../../../ui/components/html';

type ById<T> = Readonly<Partial<Record<string, T>>>;

/** What of an order did not reach a pharmacy, and why, as HTML. Empty if all of it did. */
export function troublesOf(
  { orders, leftOut }: OrderReply,
  residents: ById<Resident>,
  pharmacies: ById<Pharmacy>,
  nameOf: (pharmacy: Pharmacy) => string,
) {
  const failed = orders.filter(({ status }) => status === 'failed');
  const lines = [
    ...failed.map(({ pharmacyId, statusMessage }) => {
      // The pharmacy may not be in the store. The item then gets a general name, and the reason is
      // still shown.
      const pharmacy = pharmacies[pharmacyId];
      const name = pharmacy ? nameOf(pharmacy) : 'Pharmacy';
      return html`<li><b>${name}</b>: ${statusMessage ?? 'The order could not be sent.'}</li>`;
    }),
    ...leftOut.map(({ medication, reason }) => {
      const resident = fullName(residents[medication.residentId]);
      return html`<li><b>${nameAndStrength(medication, 'Medication')}</b> for ${resident}: ${reason}</li>`;
    }),
  ];
  // Without this check, an empty list element would count as trouble for the caller and open an
  // alert with nothing in it.
  return lines.length ? `<ul>${lines.join('')}</ul>` : '';
}
