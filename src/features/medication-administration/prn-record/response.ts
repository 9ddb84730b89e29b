/*
 * Defines what the forms and lists share about responses to as-needed doses: the choices, how each
 * one looks, and the values that clear one.
 */
import type { Action } from '@ngrx/store';
import { lookups, LookupId, lookupValue } from '../../../core/lookups/lookups';
import type { Prn } from '../../../data/entities/records';
import type { RequestParams } from '../../../data/requests/requests';
import type { IconName } from '../../../ui/components/icon-names';
import type { PillColor } from '../../../ui/states/pill';

/**
 * The description from the lookup becomes the `name` of the option.
 */
export const RESPONSES = lookups.prnResponses.map(({ id, description }) => ({ id, name: description }));

/**
 * Typed by the ids of the lookup, so a response without a look doesn't compile. `none` is the key
 * for a missing response: `{ response: null }` gets the warning color and the clock.
 */
const LOOKS: Record<LookupId<'prnResponses'> | 'none', { color: PillColor; icon: IconName }> = {
  improved: { color: 'success', icon: 'check-circle' },
  nochange: { color: 'plain', icon: 'minus-circle' },
  worse: { color: 'danger', icon: 'alert' },
  none: { color: 'warning', icon: 'clock-outline' },
};
/** A response with its color, icon and words. */
export const responseStatusOf = ({ response }: Pick<Prn, 'response'>) => ({
  text: lookupValue('prnResponses', response, 'description') ?? 'No Response',
  ...LOOKS[response ?? 'none'],
});

/** The fields of a dose without a response. */
export const NO_RESPONSE = { response: null, responseNotes: null, responseAt: null, responseBy: null };

/** The page event that changes a dose. */
export type UpdatePrn = (event: { id: string; changes: Partial<Prn>; params?: RequestParams }) => Action;
