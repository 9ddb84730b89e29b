/*
 * Turns stored values into short texts for templates, mostly by handing them to shared helpers and
 * dealing here with missing input. The pipes inject nothing, so code can also create them with
 * `new`. They are pure: Angular calls `transform` again only when an argument changes, and an
 * object that is changed in place keeps its old text. What a missing value gives differs from pipe
 * to pipe.
 */
import { Pipe, PipeTransform } from '@angular/core';
import { documentName } from '../../core/documents/document-name';
import { fullName, Named } from '../../core/helpers/person-names';
import { counted, plural } from '../../core/helpers/plural';
import { formatSize } from '../../core/helpers/sizes';
import { lookupValue } from '../../core/lookups/lookups';
import type { Address } from '../../data/entities/records';
import { formatters, lengthInFeet, textFormatters } from './formatters';

type AddressLine = 'address1' | 'address2' | 'city' | 'state' | 'postalCode';
const ADDRESS: readonly AddressLine[] = ['address1', 'address2', 'city', 'state', 'postalCode'];

/** A postal address on one line, or some of its parts: `{{ facility | address: ['city', 'state'] }}`. */
@Pipe({ name: 'address' })
export class AddressPipe implements PipeTransform {
  transform(address: Partial<Address>, parts: readonly AddressLine[] = ADDRESS) {
    // Each part brings the separator in front of it, and `join` writes null or undefined as
    // nothing, so a missing part leaves no gap.
    const lines = parts.map((part) => {
      const value = part === 'state' ? lookupValue('states', address.state, 'abbreviation') : address[part];
      return value && (part === 'postalCode' ? ` ${value}` : `, ${value}`);
    });
    // Drops the separator of whichever part came first: ", Davis 95616" becomes "Davis 95616".
    return lines.join('').replace(/^,? /, '');
  }
}

/** "Mary O'Neil" */
@Pipe({ name: 'personName' })
export class PersonNamePipe implements PipeTransform {
  transform(person: Named | null | undefined, { includeMiddle = false } = {}) {
    return fullName(person, includeMiddle ? 'full' : 'none');
  }
}

@Pipe({ name: 'yesOrNo' })
export class YesOrNoPipe implements PipeTransform {
  transform<T>(value: T) {
    // Anything but a boolean passes unchanged, so a missing answer doesn't turn into a "no".
    return typeof value === 'boolean' ? textFormatters.yesOrNo(value) : value;
  }
}

@Pipe({ name: 'nullSymbol' })
export class NullSymbolPipe implements PipeTransform {
  transform<T>(value: T, placeholder = '-') {
    // Replaces every falsy value, so 0 and `false` as well as null and an empty text.
    return value || placeholder;
  }
}

@Pipe({ name: 'parenthesize' })
export class ParenthesizePipe implements PipeTransform {
  transform(value: string | number | null | undefined, { prefix = '', suffix = '' } = {}) {
    // Only null and undefined skip the parentheses; 0 with the prefix "x" gives "(x0)".
    return value == null ? value : `(${prefix}${value}${suffix})`;
  }
}

@Pipe({ name: 'ordinal' })
export class OrdinalPipe implements PipeTransform {
  transform(value: string | number | null | undefined) {
    // The empty text is caught first, because `Number('')` is 0 and would read "0th".
    return value == null || value === '' ? '{nil}' : textFormatters.ordinal(Number(value));
  }
}

/** "1 symptom", "3 symptoms". For irregular words use `count | pluralize: ['person', 'people']`. */
@Pipe({ name: 'pluralize' })
export class PluralizePipe implements PipeTransform {
  transform<T extends number | string | null | undefined>(
    value: T,
    word: string | readonly [string, string],
    inclusive = true,
  ) {
    const count = Number(value);
    // Checks the value itself too, since null and an empty text both count as 0. What is no number
    // is returned as it came.
    if (value == null || value === '' || Number.isNaN(count)) return value;
    const [one, many] = typeof word === 'string' ? [word, plural(word)] : word;
    // Only exactly 1 takes the singular; 0 gives "people".
    return inclusive ? counted(count, one, many) : count === 1 ? one : many;
  }
}

const OPERATORS: Record<string, string> = { '<=': '≤', '>=': '≥', '!=': '≠' };

@Pipe({ name: 'operator' })
export class OperatorPipe implements PipeTransform {
  transform(operator: string) {
    // An operator without a symbol of its own, such as "<", is shown as it is.
    return OPERATORS[operator] ?? operator;
  }
}

@Pipe({ name: 'feetInches' })
export class FeetInchesPipe implements PipeTransform {
  /**
   * Assigned rather than wrapped, so templates can also pass the helper's unit, such as 'cm'.
   */
  transform = lengthInFeet;
}

/** "1.5 MB" */
@Pipe({ name: 'fileSize' })
export class FileSizePipe implements PipeTransform {
  transform(size: number | string | null | undefined, decimals = 1) {
    return size == null ? size : formatSize(size, decimals).toUpperCase();
  }
}

@Pipe({ name: 'extractFileNameFromPath' })
export class ExtractFileNameFromPathPipe implements PipeTransform {
  transform(path: string | null | undefined) {
    // A path without a slash is returned whole, and one that ends in a slash gives an empty text.
    return path?.split('/').at(-1);
  }
}

@Pipe({ name: 'documentName' })
export class DocumentNamePipe implements PipeTransform {
  transform = documentName;
}

type Formatters = typeof formatters;

/** Applies any formatter by name: `{{ 'fullName' | formatter: person : 'initial' }}`. */
@Pipe({ name: 'formatter' })
export class FormatterPipe implements PipeTransform {
  transform<Name extends keyof Formatters>(name: Name, ...values: Parameters<Formatters[Name]>) {
    // The cast is needed because TypeScript can't match the arguments to a formatter picked by a
    // generic name. Callers are still checked by the signature above.
    return (formatters[name] as (...values: unknown[]) => unknown)(...values) as ReturnType<Formatters[Name]>;
  }
}
