/** What a pharmacy's message says about its package. */
interface Delivery {
  rxNumber?: string | null;
  refills?: string | number | null;
  fillDate?: string | null;
  ndc11?: string | null;
  amount?: string | number | null;
}

/** The same value can come with spaces, and a number as "30" or "30.0". */
const plain = (value: string | number | null | undefined) => `${value ?? ''}`.trim().replace(/^(\d+)\.0+$/, '$1');

/**
 * Identifies a package in the messages of pharmacies, whose systems may send one twice. `undefined` if the message says too
 * little: a refill has the number of its prescription, too.
 */
export const deliveryOf = ({ rxNumber, refills, fillDate, ndc11, amount }: Delivery) =>
  rxNumber && fillDate
    ? JSON.stringify([plain(rxNumber), fillDate, plain(refills), plain(ndc11).replaceAll('-', ''), plain(amount)])
    : undefined;

/** The pharmacy only keeps this prescription on file, and has delivered nothing. */
export const isFileOnly = (payload: Readonly<Record<string, any>>) => payload['RxStatus']?.toLowerCase() === 'fileonly';
