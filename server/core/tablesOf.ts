/** A row of `sqlite_master`. */
export type Definition = { type: string; name: string; tbl_name: string; sql: string | null };

type Concern = {
  tables: string[];
  writes: boolean;
  /** No other table has a part in it. */
  isAlone: boolean;
};

const removing = /\b(DELETE|REPLACE)\b/i;
/** The table that a statement writes into; what it reads on the way stays as it is. */
const target = /\b(?:INTO|UPDATE(?:\s+OR\s+\w+)?|DELETE\s+FROM)\s+(\w+)/i;

/**
 * The function that answers which tables a statement reads or changes, from the words of its text: rather one too many
 * than one too few.
 */
export function tableFinder(definitions: Definition[]): (statement: string) => Concern {
  const known = new Map<string, Concern>();
  const named = new Map<string, string[]>();
  for (const { type, name } of definitions) if (type === 'table') named.set(name, [name]);
  // In the order in which they were made, so that a view finds those that it is made of.
  for (const { type, name, sql } of definitions) if (type === 'view') named.set(name, tablesIn(sql ?? ''));

  /** A value that is handed over may have the name of a table: `:learners` reads none. */
  function tablesIn(text: string): string[] {
    return [...new Set(text.match(/(?<![:\w])\w+/g))].flatMap((word) => named.get(word) ?? []);
  }

  /** With those that change by themselves: through a trigger, or because their rows go with others that are removed. */
  function withFollowers(tables: string[], removes: boolean): string[] {
    const found = new Set(tables);
    for (const table of found) {
      const goesWith = new RegExp(`REFERENCES ${table}\\b[^,]* ON DELETE (CASCADE|SET)`);
      for (const { type, name, tbl_name, sql } of definitions) {
        if (type === 'trigger' && tbl_name === table) {
          if (!removes && removing.test(sql ?? '')) return withFollowers(tables, true);
          for (const other of tablesIn(sql ?? '')) found.add(other);
        }
        if (removes && type === 'table' && goesWith.test(sql ?? '')) found.add(name);
      }
    }
    return [...found];
  }

  return (statement) => {
    const found = known.get(statement);
    if (found) return found;
    const writes = !/^\s*SELECT\b/i.test(statement) && /\b(INSERT|UPDATE|DELETE|REPLACE)\b/i.test(statement);
    const named = [...new Set(tablesIn(statement))];
    const written = tablesIn(target.exec(statement)?.[1] ?? '');
    const tables = writes
      ? withFollowers(written.length > 0 ? written : named, removing.test(statement))
      : named;
    const concern = { tables, writes, isAlone: named.length === 1 && tables.length === 1 };
    // Few texts are put together for a request, such as the page of a list.
    if (known.size > 5_000) known.clear();
    known.set(statement, concern);
    return concern;
  };
}
