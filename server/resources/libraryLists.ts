import type { LibraryListReply } from '../../src/resources/library/api.ts';
import type { SqlValue } from '../core/database.ts';
import { id, oneOf, optional, readFields, text } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { hasPhoto } from '../directory/roster.ts';
import { libraryPermissions, readersInReach } from './libraryRights.ts';
import { conditionsOf, listPage, matches, ofYear } from './lists.ts';

type Circulation = {
  table: 'library_assignments' | 'library_borrowings';
  columns: string;
  joins: string;
  /** The column of the day on which the book went out. */
  date: string;
  /** In SQL: who still has the book, and the status as pages show it. */
  open: string;
  status: string;
  approval: string;
  /** In SQL: that the reader has brought the book back, where the status doesn't say so. */
  isBroughtBack?: string;
};

/** What both lists say of the book, the learner and the class. In their SQL the record is `a`. */
const shared = (date: string) => `a.id, a.book_id, b.title AS book_title, a.book_number, b.isbn,
  a.learner_id AS student_id, l.spoken_name AS student_name, l.lrn, ${hasPhoto()} AS profile_photo_ready,
  s.id AS section_id, s.section_name, g.level AS grade_level, a.subject_id, j.name AS subject_name, ${termOf(date)} AS subject_term`;

const termOf = (date: string) =>
  `(SELECT MAX(t.term) FROM terms t WHERE t.school_year_id = a.school_year_id AND (t.term = 1 OR t.start_date <= ${date}))`;

/** Where the learner is now counts, not where the book was given out. */
const from = ({ table, joins }: Pick<Circulation, 'table' | 'joins'>) => `FROM ${table} a
  JOIN library_books b ON b.id = a.book_id
  JOIN learners l ON l.id = a.learner_id
  LEFT JOIN class_places e ON e.learner_id = a.learner_id AND e.school_year_id = a.school_year_id
  JOIN sections s ON s.id = COALESCE(e.section_id, a.section_id)
  JOIN grade_levels g ON g.id = s.grade_level_id
  LEFT JOIN subjects j ON j.id = a.subject_id ${joins}`;

const asked = {
  student_id: optional(id),
  ids: optional(text(20_000)),
  q: optional(text()),
  term: optional(text(1)),
  grade_level: optional(text(2)),
  section: optional(text()),
  subsection: optional(text()),
  status: optional(text(40)),
  out: optional(oneOf('1')),
};

/** What learners in the viewer's reach have from the library, the newest first: page by page, since a school has tens of thousands, or all of a learner or a selection. */
export function circulationList<Row extends object>(
  call: Call,
  kind: Circulation,
  present: (row: Row) => Row,
): LibraryListReply<Row> {
  const { db, viewer, query } = call;
  const { student_id, ids, ...chosen } = readFields(query, asked);
  const reach: Record<string, SqlValue> = { school: viewer.school_id, year: viewer.school_year_id };
  const readers = conditionsOf({
    readers: ['a.learner_id IN (SELECT value FROM json_each(:readers))', readersInReach(call)],
  });
  const brought = `iif(${kind.isBroughtBack ?? 'FALSE'}, 'return_requested', NULL)`;
  // Whichever year is chosen, the library counts all books that are out now.
  const year = chosen.out ? ':year IS NOT NULL' : ofYear('a', kind.open);
  const base = `${from(kind)} WHERE s.school_id = :school AND ${year}${readers.where}`;
  const { where, values } = conditionsOf({
    student: ['a.learner_id = :student', student_id],
    ids: ['a.id IN (SELECT value FROM json_each(:ids))', ids && JSON.stringify(ids.split(',').map(Number))],
    q: [matches('b.title', 'b.isbn', 'a.book_number', 'l.search_text', 'l.lrn', 's.section_name'), chosen.q],
    term: [`${termOf(kind.date)} = CAST(:term AS INTEGER)`, chosen.term],
    grade: ['g.level = CAST(:grade AS INTEGER)', chosen.grade_level],
    section: ['s.base_name = :section', chosen.section],
    subsection: ['s.subsection = :subsection', chosen.subsection],
    status: [`:status IN (${kind.status}, ${kind.approval}, ${brought})`, chosen.status],
    out: [`:out = '1' AND ${kind.open}`, chosen.out],
  });
  const list = {
    columns: `${shared(kind.date)}, ${kind.columns}, ${kind.status} AS status, ${kind.approval} AS approval_status`,
    from: `${base}${where}`,
    orderBy: `${kind.date} DESC, a.id DESC`,
    values: { ...reach, ...readers.values, ...values },
  };
  const { items, pagination } = student_id || ids ? whole<Row>(call, list) : listPage<Row>(call, list, 25);
  const states = db.all<Record<string, string | null>>(
    `SELECT DISTINCT ${kind.status} AS status, ${kind.approval} AS approval, ${brought} AS brought ${base}`,
    { ...reach, ...readers.values },
  );
  return {
    items: items.map(present),
    pagination,
    permissions: libraryPermissions(viewer),
    statuses: [...new Set(states.flatMap((state) => Object.values(state)))]
      .filter((value) => value !== null)
      .sort(),
  };
}

function whole<Row>({ db }: Call, { columns, from, orderBy, values }: Parameters<typeof listPage>[1]) {
  const items = db.all<Row>(`SELECT ${columns} ${from} ORDER BY ${orderBy}`, values);
  const total = items.length;
  return { items, pagination: { current_page: 1, last_page: 1, per_page: total, total } };
}
