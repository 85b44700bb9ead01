import type {
  LibraryBook,
  LibraryLearner,
  LibrarySection,
  LibrarySummary,
  LibraryWorkspace,
  TeacherLoad,
} from '../../src/resources/library/api.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { id, oneOf, optional, readFields } from '../core/fields.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call } from '../core/request.ts';
import {
  idList,
  listedName,
  type SectionRow,
  sectionsInReach,
  sectionsOnRecord,
} from '../directory/reach.ts';
import { isTaught } from '../scheduling/standing.ts';
import { conditions } from './inspection.ts';
import { booksOf, summaryOf } from './libraryBooks.ts';
import { libraryPermissions, readersInReach } from './libraryRights.ts';

export const workspaceRoutes: Routes = { 'GET /library/workspace': everyone(libraryWorkspace) };

/** All that the library's page needs, or the one part of it that another page shows. */
function libraryWorkspace(call: Call): Partial<LibraryWorkspace> {
  const { db, viewer, query } = call;
  const { only, section_id, students } = readFields(query, {
    only: optional(oneOf('summary', 'sections', 'students')),
    section_id: optional(id),
    students: optional(oneOf('own')),
  });
  if (only === 'summary') return { summary: summaryFor(call, booksOf(db, viewer.school_id)) };
  const permissions = libraryPermissions(viewer);
  if (only === 'students') {
    const chosen = sectionsInReach(db, viewer, section_id ?? undefined);
    return { students: permissions.can_assign ? readersOf(call, chosen, true) : [] };
  }
  // These are asked for by School Form 3, which a closed section still has.
  if (only === 'sections') {
    return { sections: sectionsOnRecord(db, viewer).map(listed) };
  }
  const sections = sectionsInReach(db, viewer);
  const books = booksOf(db, viewer.school_id);
  const chooses = permissions.can_assign || permissions.can_request;
  return {
    books,
    sections: sections.map(listed),
    // Names and LRNs of a whole school are asked for class by class, by whoever is about to choose one.
    students:
      chooses && !(students && permissions.can_assign)
        ? readersOf(call, sections, permissions.can_assign)
        : [],
    teacher_loads: chooses ? teacherLoads(call, sections) : [],
    conditions: [...conditions],
    summary: summaryFor(call, books),
    permissions,
  };
}

const listed = (section: SectionRow): LibrarySection => ({
  id: section.id,
  name: listedName(section),
  grade_level: section.grade_level,
});

/** All titles of the school, and of the copies that are out those whose records the viewer finds in the lists. */
function summaryFor(call: Call, books: LibraryBook[]): LibrarySummary {
  const readers = readersInReach(call);
  const summary = summaryOf(books);
  if (readers === null) return summary;
  const out = call.db.get<Pick<LibrarySummary, 'assigned' | 'borrowed'>>(
    `WITH readers AS (SELECT value FROM json_each(?))
     SELECT
       (SELECT COUNT(*) FROM library_assignments WHERE status = 'assigned' AND learner_id IN readers) AS assigned,
       (SELECT COUNT(*) FROM library_borrowings WHERE status IN ('borrowed', 'return_requested')
          AND learner_id IN readers) AS borrowed`,
    [readers],
  );
  return { ...summary, ...out };
}

/** Whom staff may give a book; a learner finds only the own record. */
function readersOf({ db, viewer }: Call, sections: SectionRow[], assigns: boolean): LibraryLearner[] {
  return manyRows<LibraryLearner>(
    db,
    ['id', 'name', 'lrn', 'section_id'],
    `SELECT l.id, iif(:own IS NULL, l.list_name, l.spoken_name) AS name, l.lrn, e.section_id
     FROM stays_now e JOIN learners l ON l.id = e.learner_id
     WHERE e.section_id IN (SELECT value FROM json_each(:sections))
       AND (:own IS NULL OR l.id = :own)
     ORDER BY l.sort_name, l.id`,
    { sections: sectionIds(sections), own: assigns ? null : (viewer.account.student_id ?? 0) },
  );
}

/** Who teaches these sections what; an adviser is listed without a subject too. */
function teacherLoads({ db }: Call, sections: SectionRow[]): TeacherLoad[] {
  const loads = manyRows<TeacherLoad>(
    db,
    // biome-ignore format: a list of names
    ['section_id', 'teacher_id', 'teacher_name', 'is_adviser', 'subject_id', 'subject_code', 'subject_name'],
    `SELECT s.id AS section_id, t.id AS teacher_id, t.spoken_name AS teacher_name,
       t.id IS s.adviser_id AS is_adviser, j.id AS subject_id, j.code AS subject_code, j.name AS subject_name
     FROM sections s JOIN (
       SELECT section_id, teacher_id, subject_id FROM teaching_loads l WHERE ${isTaught}
       UNION ALL SELECT id, adviser_id, NULL FROM sections
     ) w ON w.section_id = s.id
     JOIN teachers t ON t.id = w.teacher_id LEFT JOIN subjects j ON j.id = w.subject_id
     WHERE s.id IN (SELECT value FROM json_each(:sections))
     ORDER BY s.id, j.name IS NULL, j.name, t.id`,
    { sections: sectionIds(sections) },
  );
  return loads.map((load) => ({ ...load, is_adviser: Boolean(load.is_adviser) }));
}

const sectionIds = (sections: SectionRow[]) => idList(sections.map(({ id }) => id));
