import type { Singular } from '../../src/data/entities/names.ts';
import type { lists } from './parts.ts';
import type { BodyFields, Key, Records } from './record-types.ts';
import type { Relation, table } from './table.ts';

/** Fields of a record whose type is only known at run time. */
export type Fields = Record<string, any>;

type Relations<Type extends Key> = (typeof table)[Type]['relations'];
type BySingular = { [Type in Key as Singular<Type>]: Type };

/** Target of a relation: `[type, many]`, or `undefined`. Follows the rules of `relation()` in `relations.ts`. */
type Target<Type extends Key, Name> = Name extends keyof Relations<Type>
  ? Relations<Type>[Name] extends Relation<infer To, infer Many>
    ? [To, Many]
    : Relations<Type>[Name] extends `${infer Link}:${infer Last}`
      ? Target<Type, Link> extends [infer Via extends Key, unknown]
        ? Target<Via, Last> extends [infer To, unknown]
          ? [To, true]
          : undefined
        : undefined
      : undefined
  : Name extends Key
    ? [Name, true]
    : Name extends keyof BySingular
      ? [BySingular[Name], false]
      : undefined;

/** A record with the relations that `$eager` nests in it. */
type Nested<Type extends Key, Tree> = Records[Type] & {
  [Name in keyof Tree as Name extends `$${string}` ? never : Name]: Target<Type, Name> extends [
    infer To extends Key,
    infer Many,
  ]
    ? Many extends true
      ? Nested<To, Tree[Name]>[]
      : Nested<To, Tree[Name]> | null
    : never;
};

/** A record as a query returns it. */
export type Found<Type extends Key, Query> = Type extends Key
  ? Query extends { $eager: infer Tree extends object }
    ? Nested<Type, Tree>
    : Records[Type]
  : never;

/** Type of a field, in any of several types of record. */
type Value<All, Name> = All extends unknown ? (Name extends keyof All ? All[Name] : never) : never;

type Wanted<Value> = Value | null | { readonly [operator: `$${string}`]: unknown };

/** Conditions as a parameter of a function. */
export type Conditions<Type extends Key> = { readonly [Name in keyof Records[Type]]?: Wanted<Records[Type][Name]> } & {
  readonly [path: `${string}.${string}`]: unknown;
  readonly $or?: readonly Conditions<Type>[];
};

/** Type of the field that a condition names: `roomId`, `resident.roomId`, `carePlanItem:resident.statusId`. */
type Condition<Type extends Key, Path> = Path extends `${infer Step}:${infer Rest}`
  ? Related<Type, Step, Rest>
  : Path extends `${infer Step}.${infer Field}`
    ? Related<Type, Step, Field>
    : Value<Records[Type], Path>;
type Related<Type extends Key, Step, Rest> =
  Target<Type, Step> extends [infer To extends Key, unknown] ? Condition<To, Rest> : never;

/** Refuses a query that names an unknown field. */
export type Checked<Type extends Key, Query> = string extends keyof Query
  ? unknown
  : {
      [Name in keyof Query]: Name extends '$and' | '$or'
        ? EachChecked<Type, Query[Name]>
        : Name extends '$eager'
          ? CheckedTree<Type, Query[Name]>
          : Name extends `$${string}`
            ? unknown
            : `${string}.${string}` extends Name
              ? unknown
              : [Condition<Type, Name>] extends [never]
                ? never
                : Wanted<Condition<Type, Name>>;
    };

type EachChecked<Type extends Key, Queries> = { [Index in keyof Queries]: Checked<Type, Queries[Index]> };

type CheckedTree<Type extends Key, Tree> = Tree extends object
  ? {
      [Name in keyof Tree]: Name extends `$${string}`
        ? unknown
        : Target<Type, Name> extends [infer To extends Key, unknown]
          ? CheckedTree<To, Tree[Name]>
          : never;
    }
  : unknown;

/** Lists in a body that are stored as records of their own. */
type Lists<Type extends Key> = Type extends keyof typeof lists
  ? {
      [Name in keyof (typeof lists)[Type]]?: Target<Type, (typeof lists)[Type][Name]> extends [
        infer To extends Key,
        unknown,
      ]
        ? readonly Body<To>[]
        : never;
    }
  : unknown;

/** Body of a create or patch. */
export type Body<Type extends Key> = Type extends Key
  ? { [Name in keyof Records[Type]]?: Readonly<Records[Type][Name]> } & Lists<Type> &
      (Type extends keyof BodyFields ? Partial<BodyFields[Type]> : unknown)
  : never;

/** Refuses a body with an unknown field. Unlike TypeScript's own check, it also covers spread objects. */
export type CheckedBody<Type extends Key, Given> = string extends keyof Given
  ? unknown
  : { [Name in keyof Given]: Value<Body<Type>, Name> };
