/*
 * Builds two lists of a resident's belongings, those entrusted to the facility and those removed,
 * from one description of a row.
 */
import { facilityDate, fields, note, rows, section, text } from '../../../ui/forms/fields';
import { printedTexts } from './printed-texts';
import { Answers, StateForm } from './shared-fields';

/**
 * Shared by the four fields of a row.
 */
const half = { half: true } as const;
/**
 * A function, so each list gets field objects of its own. `minLength: 1` holds for both lists, and
 * neither has a maximum.
 */
const items = () =>
  rows<Answers, Answers>(
    'Item',
    {
      number: text('Number', half),
      description: text('Description', half),
      date: facilityDate('Date', half),
      location: text('Location', half),
    },
    { minLength: 1 },
  );

/**
 * The lists differ only by key, which alone tells an entrusted item from a removed one.
 */
export const personalProperty: StateForm = () =>
  fields<Answers>(
    note(printedTexts.personalProperty, { tone: 'info' }),
    section('Personal Property/Valuables Entrusted To Facility'),
    { propertyEntrusted: items() },
    section('Personal Property/Valuables Removed'),
    { propertyRemoved: items() },
  );
