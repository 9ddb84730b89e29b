import { randomBytes } from 'node:crypto';
import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite';
import { matchesPattern } from './pattern.ts';
import { pluralOf, type Entry, type Fields } from './relations.ts';
import type { Key } from './record-types.ts';
import { keys, table } from './table.ts';

export type Values = Record<string, SQLInputValue>;

/** Raise it when the server can't go on with records that were stored before. */
const VERSION = 1;

/** Indexed fields, besides the ids of other records. */
const searched = /^(scheduledFor|recordAt|code|batchId|medicationBatchId|contactId|relationId|collectionId)$/;
const isIndexed = (field: string) => searched.test(field) || (field.endsWith('Id') && pluralOf(field.slice(0, -2)));

/** Fields with a column of their own, because every search uses them. */
const columns = ['id', 'facilityId', 'createdAt'];
/** SQL of a field. The name must come from the table of records, as it is not escaped. */
export const sqlOf = (alias: string, field: string) =>
  columns.includes(field) ? `"${alias}".${field}` : `"${alias}".json ->> '$.${field}'`;

/** A table for each type of record, and in it each record as JSON: a new field needs no migration. */
export class Database {
  private readonly db: DatabaseSync;
  private readonly statements = new Map<string, StatementSync>();
  /** Signs all tokens. It is stored, so that sessions survive a restart. */
  secret: string;

  /** From a file, or from `content` of an earlier one. */
  constructor(file: string | Uint8Array) {
    this.db = new DatabaseSync(typeof file === 'string' ? file : ':memory:');
    if (typeof file !== 'string') this.db.deserialize(file);
    const isNew = !this.read('select 1 from sqlite_schema').length;
    if (!isNew && this.read('pragma user_version')[0]!['user_version'] < VERSION)
      throw new Error(
        `The records in ${file} are too old for this version of the server.\n` +
          'To replace them with new demo data: npx node server/main.ts --reset',
      );
    this.db.exec(`pragma user_version = ${VERSION}; pragma journal_mode = wal; pragma synchronous = normal;
      create table if not exists "secret" (id integer primary key check (id = 1), value text not null);
      create table if not exists "contents" (id text primary key, bytes blob not null)`);
    this.db.function('regexp', { deterministic: true }, (pattern, text) => Number(matchesPattern(pattern, text)));
    for (const key of keys) {
      const layout = 'id text primary key, facilityId text, createdAt text, json text not null';
      this.db.exec(`create table if not exists "${key}" (${layout})`);
      for (const field of (table[key].fields as readonly string[]).filter(isIndexed))
        this.db.exec(`create index if not exists "${key}.${field}" on "${key}" (json ->> '$.${field}')`);
    }
    this.secret = this.read('select value from "secret"')[0]?.value ?? this.renewSecret();
  }

  /** Invalidates all tokens. */
  renewSecret() {
    this.secret = randomBytes(32).toString('hex');
    this.run('insert or replace into "secret" values (1, $value)', { value: this.secret });
    return this.secret;
  }

  read(sql: string, values: Values = {}): Record<string, any>[] {
    return this.prepared(sql).all(values);
  }

  write(key: Key, entry: Entry) {
    const { id, facilityId, createdAt } = entry as Fields;
    this.run(
      `insert into "${key}" values ($id, $facilityId, $createdAt, $json)
      on conflict (id) do update set facilityId = $facilityId, createdAt = $createdAt, json = $json`,
      { id, facilityId, createdAt, json: JSON.stringify(entry) },
    );
  }

  remove(key: Key, id: string) {
    this.run(`delete from "${key}" where id = $id`, { id });
  }

  /** Whether any facility has this record. */
  has(key: Key, id: string) {
    return this.read(`select 1 from "${key}" where id = $id`, { id }).length > 0;
  }

  /** Content of a file, apart from its record, which is read much more often. */
  contents(id: string): Uint8Array | undefined {
    return this.read('select bytes from "contents" where id = $id', { id })[0]?.bytes;
  }

  keepContents(id: string, bytes: Uint8Array) {
    this.run('insert into "contents" values ($id, $bytes)', { id, bytes });
  }

  dropContents(id: string) {
    this.run('delete from "contents" where id = $id', { id });
  }

  /** Runs `work` in a transaction. It can't be asynchronous, because other calls would join the transaction. */
  transaction<T>(work: () => T): T {
    this.db.exec('begin');
    try {
      const result = work();
      if (result instanceof Promise) throw new Error('Work on records may not wait: other calls would mix with it');
      this.db.exec('commit');
      return result;
    } catch (error) {
      // on a full disk it has ended already, and a failure here would hide the cause
      if (this.db.isTransaction) this.db.exec('rollback');
      throw error;
    }
  }

  content(): Uint8Array {
    return this.db.serialize();
  }

  close() {
    this.db.close();
  }

  private run(sql: string, values: Values) {
    this.prepared(sql).run(values);
  }

  /** Reuses statements, because preparing one takes longer than running it. */
  private prepared(sql: string) {
    let statement = this.statements.get(sql);
    if (statement) return statement;
    if (this.statements.size >= 500) this.statements.clear();
    this.statements.set(sql, (statement = this.db.prepare(sql)));
    return statement;
  }
}
