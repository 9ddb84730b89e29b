/*
 * Pipes that turn medication data into texts and icons for templates: names, doses, form icons,
 * sample strengths and units. Each works from its arguments alone and keeps no state.
 */
import { Pipe, PipeTransform } from '@angular/core';
import type { Measurement } from '../../core/doses/reading';
import type { Form } from '../../core/doses/pieces';
import { formatDoseByType } from '../../core/doses/texts';
import { lookupValue } from '../../core/lookups/lookups';
import type { Dose } from '../../core/schemas/dose.schema';
import { breakable } from '../components/html';

interface NamedMedication {
  displayName?: string | null;
  brandName?: string | null;
  genericName?: string | null;
}

/** A medication's name as HTML, with the generic name in italics: `<h2 [innerHTML]="medication | medName"></h2>`. */
@Pipe({ name: 'medName' })
export class MedNamePipe implements PipeTransform {
  /**
   * The display name wins over the others. Brand and generic name appear together only if both are
   * there; otherwise the one that exists stands alone, without parentheses. Each name goes through
   * `breakable` separately, before the italic tags are added.
   */
  transform(medication: NamedMedication | null | undefined) {
    if (!medication) return null;
    const { displayName, brandName, genericName } = medication;
    if (displayName) return breakable(displayName);
    if (!brandName || !genericName) return breakable(brandName || genericName);
    return `${breakable(brandName)} <i>(${breakable(genericName)})</i>`;
  }
}

/** "5 mg", "1 Tablet, 2 Tablets" */
@Pipe({ name: 'medMeasurement' })
export class MedMeasurementPipe implements PipeTransform {
  /**
   * A plain string is treated as a dose with only a value; an empty one gives null, like a missing
   * dose.
   */
  transform(dose: Dose | string | null | undefined, measurement?: Measurement, form?: Form) {
    if (!dose) return null;
    return formatDoseByType(typeof dose === 'string' ? { value: dose } : dose, measurement, form);
  }
}

@Pipe({ name: 'medIcon' })
export class MedIconPipe implements PipeTransform {
  /**
   * Takes a form's id or an object that holds it. Null is an object to `typeof`, hence the `?.`
   * after that check.
   */
  transform(form: Form | { formId?: Form }) {
    return lookupValue('medicationForms', typeof form === 'object' ? form?.formId : form, 'icon') ?? null;
  }
}

const BY_VOLUME: readonly unknown[] = ['mgml', 'unitml', 'gml', 'meql'];

/** Examples of strengths for a measurement. */
@Pipe({ name: 'dosePlaceholder' })
export class DosePlaceholderPipe implements PipeTransform {
  transform(measurement: Measurement) {
    return BY_VOLUME.includes(measurement) ? '100/1' : '25, 5/325, 5-325, ';
  }
}

/**
 * Compared exactly, as names and not ids: "Tablet" gives "Tablet(s)", but "tablet" gives "x", as
 * does a missing name.
 */
const COUNTED = ['Tablet', 'Capsule', 'Drops', 'Spray'];

/** The unit after a quantity: "Tablet(s)", or "x" if the medication isn't counted in pieces. */
@Pipe({ name: 'pluralizeMedForm' })
export class PluralizeMedFormPipe implements PipeTransform {
  transform(formName: string | null | undefined) {
    return formName && COUNTED.includes(formName) ? `${formName}(s)` : 'x';
  }
}
