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

type Payload = Readonly<Record<string, any>>;

/**
 * Identifies the content of a package: a refill has the number of its prescription, too. `undefined` if too little is known
 * of it.
 */
export const fillOf = ({ rxNumber, refills, fillDate, ndc11, amount }: Delivery) =>
  rxNumber && fillDate
    ? JSON.stringify([plain(rxNumber), fillDate, plain(refills), plain(ndc11).replaceAll('-', ''), plain(amount)])
    : undefined;

/**
 * Identifies a package in the messages of pharmacies, whose systems may send one twice. Two halves of one fill come on two
 * days. Without the number of its prescription, only the same words are the same package.
 */
export function deliveryOf(delivery: Delivery, payload: Payload) {
  const fill = fillOf(delivery);
  return fill ? `${fill} ${plain(payload['DeliveryDate'])}` : JSON.stringify(payload);
}

/** The pharmacy only keeps this prescription on file, and has delivered nothing. */
export const isFileOnly = (payload: Payload) => payload['RxStatus']?.toLowerCase() === 'fileonly';
