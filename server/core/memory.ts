import { type Definition, tableFinder } from './tablesOf.ts';

type Kept = {
  answer: unknown;
  size: number;
  tables: string[];
  until: string;
  changes: number;
  present: string;
};

/** Sizes are numbers of values: what is quickly read again isn't kept, and all of it takes some 100 MB at most. */
const worthKeeping = 2_000;
const room = 2_000_000;
const endOfTime = '9999';

/**
 * Keeps long answers until one of the tables that they follow from is written. A school's lists change a few times a day
 * and are asked for every minute, while everybody else waits. `present` is what the statements take from the present
 * moment, such as the day.
 */
export function createMemory(readDefinitions: () => Definition[], present: () => string) {
  let tablesOf: ReturnType<typeof tableFinder> | null = null;
  let used = 0;
  const kept = new Map<string, Kept>();
  const long = new Set<string>();
  /** By table, how often records of a date were written; those of no certain date stand under an empty one. */
  const changes = new Map<string, Map<string, number>>();
  let written = new Set<string>();
  /** What the works that are under way have read so far. */
  const works: Set<string>[] = [];

  function noteWriting(tables: string[], date = ''): void {
    for (const table of tables) {
      const byDate = changes.get(table) ?? new Map<string, number>();
      changes.set(table, byDate.set(date, (byDate.get(date) ?? 0) + 1));
      written.add(table);
    }
  }

  /** A table may stand there with the one date whose records are read. */
  function noteReading(tables: string[]): void {
    for (const work of works) for (const table of tables) work.add(table);
  }

  function changesOf(tables: string[], until: string): number {
    let sum = 0;
    for (const read of tables) {
      const [table = '', only] = read.split(' ');
      for (const [date, times] of changes.get(table) ?? []) {
        if (date <= until && (!only || !date || date === only)) sum += times;
      }
    }
    return sum;
  }

  const entryOf = (answer: unknown, tables: string[], until: string): Kept => ({
    answer,
    size: 100 + sizeOf(answer),
    tables,
    until,
    changes: changesOf(tables, until),
    present: present(),
  });

  function drop(key: string): void {
    used -= kept.get(key)?.size ?? 0;
    kept.delete(key);
  }

  /** What was asked for last stays longest. */
  function keep(key: string, entry: Kept): void {
    drop(key);
    kept.set(key, entry);
    used += entry.size;
    for (const oldest of kept.keys()) {
      if (used <= room) break;
      drop(oldest);
    }
  }

  function recall(key: string): Kept | null {
    const found = kept.get(key);
    if (!found) return null;
    if (found.present === present() && found.changes === changesOf(found.tables, found.until)) {
      keep(key, found);
      return found;
    }
    drop(key);
    return null;
  }

  return {
    /** Answers a statement; `run` asks the database. */
    answer<Answer>(statement: string, values: unknown, run: () => Answer): Answer {
      tablesOf ??= tableFinder(readDefinitions());
      const { tables, writes, isAlone } = tablesOf(statement);
      if (writes) {
        noteWriting(tables, isAlone ? dateOfRows(statement, values) : undefined);
        return run();
      }
      const date = isAlone && readsOneDate(statement) && (values as { date?: unknown }).date;
      noteReading(date ? tables.map((table) => `${table} ${date}`) : tables);
      const key = long.has(statement) ? keyOf(statement, values) : '';
      const found = key && recall(key);
      if (found) return copyOf(found.answer as Answer);
      const answer = run();
      if (sizeOf(answer) < worthKeeping || holdsFile(answer)) return answer;
      for (const row of [answer].flat()) Object.freeze(row);
      keep(key || keyOf(statement, values), entryOf(answer, tables, endOfTime));
      long.add(statement);
      return copyOf(answer);
    },

    remembered<Answer>(key: string, work: () => Answer, until = endOfTime): Answer {
      const found = recall(key);
      if (found) {
        noteReading(found.tables);
        return found.answer as Answer;
      }
      const read = new Set<string>();
      works.push(read);
      try {
        const answer = work();
        keep(key, entryOf(answer, [...read], until));
        return answer;
      } finally {
        works.pop();
      }
    },

    begin(): void {
      written = new Set();
    },

    /** What was read since the writes of a transaction that failed goes with them. */
    undo: () => noteWriting([...written]),
  };
}

/** The `date` of all rows that a statement writes: a new one, which may replace that of its date, or those that it changes. */
function dateOfRows(statement: string, values: unknown): string | undefined {
  const { date } = (values ?? {}) as { date?: unknown };
  const isCertain = /^\s*INSERT INTO \w+ \(/.test(statement) || changesOneDate(statement);
  return typeof date === 'string' && isCertain ? date : undefined;
}

/** A change of rows of one date, which they keep. With brackets or another choice, it may reach those of others. */
function changesOneDate(statement: string): boolean {
  const [changes = '', condition = ''] = statement.split(/\bWHERE\b/i);
  const isPlain = /^\s*UPDATE \w+ SET /.test(changes) && !/[()]|\b(OR|NOT)\b/i.test(statement);
  return isPlain && !/\bdate\b/i.test(changes) && /(^|\bAND) date = :date\b/.test(condition);
}

/** With brackets or another choice, records of other dates may come along. */
const readsOneDate = (statement: string) =>
  /^SELECT [\w, ]+ FROM \w+ WHERE date = :date( AND [^()]*)?$/.test(statement) && !/\bOR\b/i.test(statement);

const keyOf = (statement: string, values: unknown) => `${statement} ${JSON.stringify(values)}`;

const copyOf = <Answer>(answer: Answer): Answer => (Array.isArray(answer) ? ([...answer] as Answer) : answer);

const holdsFile = (answer: unknown) =>
  Object.values([answer].flat()[0] ?? {}).some((value) => value instanceof Uint8Array);

/** About how many values there are; the first entry of a list stands for the others. */
function sizeOf(answer: unknown): number {
  if (typeof answer === 'string' || answer instanceof Uint8Array) return 1 + answer.length / 50;
  if (Array.isArray(answer)) return answer.length * sizeOf(answer[0]);
  if (answer instanceof Map) return answer.size * sizeOf(answer.values().next().value);
  if (answer instanceof Set) return answer.size;
  const values = answer && typeof answer === 'object' ? Object.values(answer) : [];
  return values.reduce((sum, value) => sum + sizeOf(value), 1);
}
