import type { Routes } from './api.ts';
import type { Callers } from './callers.ts';
import { insertRow, updateRow } from './changeRow.ts';
import { changedNames, changesOf, fieldWords } from './changes.ts';
import type { Database, SqlValue } from './database.ts';
import { invalid, notFound, overtaken } from './errors.ts';
import { type Checks, flag, oneOf, optional, readFields } from './fields.ts';
import { limitOf, pageOf } from './pages.ts';
import { type Call, pathId } from './request.ts';
import { removable } from './undoable.ts';
import { columnsHold } from './wordSearch.ts';

type Condition = { where: string; values?: Record<string, SqlValue> };
export type Row = Record<string, SqlValue>;

/**
 * A kind of plain record. In its SQL the record's own table is `r`. Names come from these descriptions only;
 * whatever a request sends is bound as a value.
 */
export type RecordKind = {
  table: string;
  /** What a row shows: columns and joins, up to the WHERE. */
  select: string;
  orderBy: string;
  /** What `sort` may name, and the expressions that stand for it. */
  sorts?: Record<string, string>;
  /** The columns that tie a record to the selected school or school year. */
  scope: ('school_id' | 'school_year_id')[];
  /** Further limits of what the viewer may see. Beyond them a record is missing in lists and not found alone. */
  visible?: (call: Call) => Condition;
  searchIn: string[];
  /** In SQL: which rows a list has, where those aren't just the active ones. */
  listed?: string;
  /** Query parameters and the expressions that must equal them. */
  filters: Record<string, string>;
  /** What a create or update may write. */
  fields: Checks;
  /** The columns that take what was written, where they aren't the fields themselves; a change names only some fields. */
  write?: (fields: Row, call: Call, former?: Row) => Row;
  /** A row as this reader gets it, where that isn't the row itself. */
  present?: (call: Call) => (row: Row) => Record<string, unknown>;
  /** The tables of the fields that point to records of the same school. */
  references?: Record<string, string>;
  /** People can be corrected after they have left. What else was removed is in no list, and takes no changes. */
  isPerson?: boolean;
  /** What to say of a new record, beside that it was saved. */
  remark?: (call: Call, id: number) => string | undefined;
  /** What follows for others when a record is added. */
  added?: (call: Call, id: number) => void;
  /** What follows for others when a record is changed. */
  changed?: (call: Call, fields: Row, former: Row) => void;
  /** What follows for others when a record is deactivated. */
  deactivated?: (call: Call, id: number) => void;
  summary?: (rows: Row[], call: Call) => Record<string, unknown>;
};

/** List, read, create, update and deactivate under one path. The kind may depend on who asks. */
export function recordRoutes(
  path: string,
  { readers, writers }: { readers: Callers; writers: Callers },
  kindFor: (call: Call) => RecordKind,
): Routes {
  return {
    [`GET ${path}`]: readers((call) => listRecords(call, kindFor(call))),
    [`GET ${path}/:id`]: readers((call) => readRecord(call, kindFor(call), pathId(call))),
    [`POST ${path}`]: removable<{ id: number }>(
      writers((call) => createRecord(call, kindFor(call))),
      (call, { id }) => isRemoved(call, kindFor(call), id),
    ),
    [`PUT ${path}/:id`]: writers((call) => updateRecord(call, kindFor(call))),
    [`DELETE ${path}/:id`]: writers((call) => deactivateRecord(call, kindFor(call))),
  };
}

/** All that fits, or the page that `page` and `per_page` ask for. */
export function listRecords(call: Call, kind: RecordKind) {
  const { query } = call;
  const sorts = Object.keys(kind.sorts ?? {});
  const asked = readFields(query, {
    include_inactive: optional(flag, false),
    sort: optional(oneOf(...sorts)),
    direction: optional(oneOf('asc', 'desc'), 'asc'),
  });
  const conditions = scopeConditions(call, kind);
  if (!asked.include_inactive) conditions.push({ where: kind.listed ?? 'r.is_active = 1' });
  for (const [name, expression] of Object.entries(kind.filters)) {
    const value = query[name];
    if (value)
      conditions.push({ where: `${expression} = :filter_${name}`, values: { [`filter_${name}`]: value } });
  }
  if (query.search && kind.searchIn.length) conditions.push(columnsHold(kind.searchIn, query.search));
  const first = asked.sort && `${kind.sorts?.[asked.sort]} ${asked.direction}`;
  // Equal rows keep their place from one page to the next.
  const orderBy = [first, kind.orderBy, 'r.id'].filter(Boolean).join(', ');
  if (!query.page && !query.per_page) {
    const rows = select(call.db, { ...kind, orderBy }, conditions);
    return { data: presented(call, kind, rows), summary: kind.summary?.(rows, call) ?? {} };
  }
  const pagination = pageOf(query, countOf(call.db, kind, conditions));
  return {
    data: presented(call, kind, select(call.db, { ...kind, orderBy }, conditions, limitOf(pagination))),
    pagination,
    summary: kind.summary?.(select(call.db, kind, conditions), call) ?? {},
  };
}

function presented(call: Call, kind: RecordKind, rows: Row[]): Record<string, unknown>[] {
  const present = kind.present?.(call);
  return present ? rows.map(present) : rows;
}

export function readRecord(call: Call, kind: RecordKind, id: number): Record<string, unknown> {
  const [record] = presented(call, kind, [readRow(call, kind, id)]);
  return record ?? {};
}

function readRow(call: Call, kind: RecordKind, id: number): Row {
  const [row] = select(call.db, kind, [
    ...scopeConditions(call, kind),
    { where: 'r.id = :id', values: { id } },
  ]);
  if (!row) throw notFound();
  return row;
}

function createRecord(call: Call, kind: RecordKind) {
  const fields: Row = readFields(call.body, kind.fields);
  checkReferences(call, kind, fields);
  const scope = Object.fromEntries(kind.scope.map((column) => [column, call.viewer[column]]));
  const values: Row = { ...(kind.write?.(fields, call) ?? fields), ...scope };
  // A column that was left out takes its default.
  const given = Object.fromEntries(Object.entries(values).filter(([, value]) => value !== null));
  const id = insertRow(call, kind.table, given);
  call.event.details = nameIn(kind, values);
  kind.added?.(call, id);
  return { ...readRecord(call, kind, id), remark: kind.remark?.(call, id) };
}

/** Changes the fields that the user has changed and leaves the others. */
function updateRecord(call: Call, kind: RecordKind) {
  const id = pathId(call);
  const former = readRow(call, kind, id);
  if (isRemoved(call, kind, id)) {
    throw overtaken('Someone else has removed this record meanwhile. It can’t be changed any more.');
  }
  const [shown = {}] = presented(call, kind, [former]);
  const changes = changesOf(call, shown);
  const sent = Object.entries(kind.fields).filter(([name]) => name in changes);
  const fields: Row = readFields(changes, Object.fromEntries(sent));
  checkReferences(call, kind, fields, former);
  updateRow(call, kind.table, id, kind.write?.(fields, call, former) ?? fields);
  const changed = fieldWords(changedNames(former, fields));
  call.event.details = [nameIn(kind, former), changed].filter(Boolean).join(': ');
  kind.changed?.(call, fields, former);
  return readRecord(call, kind, id);
}

/** What the audit log calls a record: what a search finds it by. */
const nameIn = ({ isPerson, searchIn }: RecordKind, row: Row): string | null => {
  const name = isPerson
    ? [row.lastname, row.firstname].join(', ')
    : row[searchIn[0]?.replace('r.', '') ?? ''];
  return name ? String(name) : null;
};

/** Whoever has left is still on record, and can be corrected there. */
const isRemoved = ({ db }: Call, { table, isPerson }: RecordKind, id: number): boolean =>
  !isPerson && db.get(`SELECT 1 FROM ${table} WHERE id = ? AND is_active = 0`, [id]) !== undefined;

/** A record is never erased: others point to it. */
function deactivateRecord(call: Call, kind: RecordKind) {
  const id = pathId(call);
  call.event.details = nameIn(kind, readRow(call, kind, id));
  // Removed twice, it went the first time. A person may be about to leave, and then leaves now.
  if (isRemoved(call, kind, id)) return null;
  call.db.run(`UPDATE ${kind.table} SET is_active = 0 WHERE id = ?`, [id]);
  kind.deactivated?.(call, id);
  return null;
}

function select(db: Database, kind: RecordKind, conditions: Condition[], limit = ''): Row[] {
  const { where, values } = allOf(conditions);
  return db.all<Row>(`${kind.select} WHERE ${where} ORDER BY ${kind.orderBy} ${limit}`, values);
}

function countOf(db: Database, kind: RecordKind, conditions: Condition[]): number {
  const { where, values } = allOf(conditions);
  return db.get<{ n: number }>(`SELECT COUNT(*) AS n FROM (${kind.select} WHERE ${where})`, values)?.n ?? 0;
}

function allOf(conditions: Condition[]): Required<Condition> {
  return {
    where: conditions.map((condition) => condition.where).join(' AND ') || '1',
    values: Object.assign({}, ...conditions.map((condition) => condition.values)),
  };
}

function scopeConditions(call: Call, kind: RecordKind): Condition[] {
  const conditions = kind.scope.map((column) => ({
    where: `r.${column} = :${column}`,
    values: { [column]: call.viewer[column] },
  }));
  return kind.visible ? [...conditions, kind.visible(call)] : conditions;
}

/** What a record has pointed to before may stay, also when it is no longer active. */
export function checkReferences({ db, viewer }: Call, kind: RecordKind, values: Row, former: Row = {}): void {
  for (const [field, table] of Object.entries(kind.references ?? {})) {
    const id = values[field];
    if (id === undefined || id === null || id === former[field]) continue;
    if (
      !db.get(`SELECT 1 FROM ${table} WHERE id = ? AND school_id = ? AND is_active = 1`, [
        id,
        viewer.school_id,
      ])
    ) {
      throw invalid({ [field]: ['The chosen record does not belong to this school.'] });
    }
  }
}
