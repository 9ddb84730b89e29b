import * as Type from 'typebox';
import { logger } from '../logging/logger';
import { REGEX_PATTERNS } from '../constants/patterns';

/*
 * Import it as a namespace: `import * as SchemaBuilder from '.../schema-builder'`. It has all types of the library, and
 * the formats and objects that our records consist of.
 */
export * from 'typebox';

type Properties = Type.TProperties;

export function PatternString(pattern: RegExp | string, options?: Type.TStringOptions) {
  const { source, flags } = new RegExp(pattern);
  if (flags) throw new Error('RegExp flags are not supported');
  return Type.String({ ...options, pattern: source });
}
const format = (pattern: RegExp | string) => (options?: Type.TStringOptions) => PatternString(pattern, options);

/* Formats of texts, for any schema. Some have no use yet. */
export const Id = format(REGEX_PATTERNS.UUID4);
export const DateTimeString = format(REGEX_PATTERNS.ISO_TIMESTAMP);
export const PhoneNumber = format(REGEX_PATTERNS.PHONE_NUMBER);
export const Base64String = format(REGEX_PATTERNS.BASE64_STRING);
export const EmptyString = format(/^$/);
export const IntegerString = format(/^[0-9]+$/);
export const NumberString = format(/^[0-9]+(\.[0-9]+)?$/);
/** A one-time code from a link. */
export const OpaqueToken = format(/^[0-9a-fA-F]{8}\.[a-zA-Z0-9+/_-]{1,100}$/);

const urls = { web: REGEX_PATTERNS.WEB_URL, data: REGEX_PATTERNS.DATA_URL };
type UrlFlavor = keyof typeof urls;

/** A web URL, a data URL, or either. */
export function Url({
  flavor = ['web', 'data'],
  ...options
}: Type.TStringOptions & { flavor?: UrlFlavor | readonly UrlFlavor[] } = {}) {
  const flavors = [flavor].flat() as UrlFlavor[];
  logger.assert(flavors.length, 'No url flavor specified', { options });
  return Type.Union(flavors.map((name) => PatternString(urls[name], options)));
}

/** An object with exactly these fields. */
export const StrictObject = <T extends Properties>(properties: T, options?: Type.TObjectOptions) =>
  Type.Object(properties, { ...options, additionalProperties: false });

/** An object with at least these fields. */
export const LooseObject = <T extends Properties = Record<never, never>>(
  properties = {} as T,
  options?: Type.TObjectOptions,
) => Type.Object(properties, options);

export const Nullable = <T extends Type.TSchema>(schema: T) => Type.Union([schema, Type.Null()]);
export const OptionalNullable = <T extends Type.TSchema>(schema: T) => Type.Optional(Nullable(schema));

/** A duration in one unit, or an empty object. */
export const Duration = () => {
  const upTo = (maximum: number) => Type.Optional(Type.Number({ minimum: 0, maximum }));
  return Type.Union([
    StrictObject({ days: upTo(365) }),
    StrictObject({ hours: upTo(24) }),
    StrictObject({ minutes: upTo(60) }),
    StrictObject({ seconds: upTo(60) }),
  ]);
};

const tableEntity = {
  id: Id(),
  orgId: Id(),
  facilityId: Id(),
  createdAt: DateTimeString(),
  createdBy: Id(),
  updatedAt: OptionalNullable(DateTimeString()),
  updatedBy: OptionalNullable(Id()),
  deletedAt: OptionalNullable(DateTimeString()),
  deletedBy: OptionalNullable(Id()),
};
type Base = typeof tableEntity;
/** Adds fields to the common ones of all records, or removes a common field with `false`. */
type OwnFields = Record<string, Type.TSchema | false>;
type RecordFields<T extends OwnFields> = Omit<Base, keyof T> & {
  [Field in keyof T as T[Field] extends false ? never : Field]: Exclude<T[Field], false>;
};

/** A record as the server sends it: exactly these fields and the common ones. */
export const TableEntity = <T extends OwnFields>(properties: T, options?: Type.TObjectOptions) => {
  const fields = Object.entries({ ...tableEntity, ...properties }).filter(([, schema]) => schema);
  return StrictObject(Object.fromEntries(fields) as RecordFields<T>, options);
};

/** The schema for creating a record: the named fields are required, the others optional. */
export function setRequired<T extends Properties>({ properties }: Type.TObject<T>, keys: readonly (keyof T)[]) {
  const fields = Object.entries(properties).map(([name, schema]) => {
    const isRequired = keys.includes(name);
    return [name, isRequired ? Type.NonNullable(schema) : Type.Optional(schema)];
  });
  return StrictObject(Object.fromEntries(fields) as Properties);
}

/** The schemas of a record: as stored, for creating it and for changing it. */
export interface RecordSchemas<T extends Properties> {
  table: Type.TObject<T>;
  // Their exact types could be derived from the table's, but the compiler would need gigabytes for that.
  api: { create: Type.TObject; patch: Type.TObject };
}

export const recordSchemas = <T extends Properties>(
  table: Type.TObject<T>,
  required: readonly (keyof T)[],
): RecordSchemas<T> => ({
  table,
  api: {
    create: setRequired(table, required),
    patch: Type.Partial(table as Type.TObject, Type.ObjectOptions(table)) as Type.TObject,
  },
});
