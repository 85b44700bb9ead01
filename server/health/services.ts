/*
 * Keeps the list of health services and records, class by class, what learners received. The page
 * and the saving use the same two queries, one for the services on offer and one for the learners
 * of a class, so only what can be listed can be saved. Saving checks the class, the service, the
 * day, the learners and the values seen beforehand, and only then writes, one row per learner,
 * service and year. When an entry changes, what stood there before may be kept beside it.
 */
import {
  dateOfChange,
  entryText,
  type HealthServiceCategory,
  type HealthServicesData,
  type ServiceEntry,
  serviceResults,
} from '../../src/health/records.ts';
import type { Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import { changesOf } from '../core/changes.ts';
import { manilaDate } from '../core/clock.ts';
import { invalid, notFound } from '../core/errors.ts';
import { date, id, listOf, oneOf, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { type RecordKind, recordRoutes } from '../core/records.ts';
import type { Call } from '../core/request.ts';
import { idList, listedName, type SectionRow } from '../directory/reach.ts';
import { hasPhoto, sexOrder } from '../directory/roster.ts';
import { healthSections, isDayOfYear, requireDayOfYear } from './access.ts';

/**
 * The select is also used as a subquery further down, which joins on its id, so that column has to
 * stay.
 */
const categories: RecordKind = {
  table: 'health_service_categories',
  select: `SELECT r.id, r.name, r.code, r.audience_type, r.grade_level, r.result_mode, r.description
    FROM health_service_categories r`,
  orderBy: 'r.name',
  scope: ['school_id'],
  searchIn: ['r.name', 'r.code'],
  filters: {},
  fields: {
    name: text(100),
    code: text(30),
    audience_type: oneOf('all', 'grade'),
    grade_level: optional(wholeNumber(1, 12)),
    result_mode: oneOf('finding', 'completion'),
    description: optional(text(1_000)),
  },
  write(fields, _call, former) {
    // An update may bring just some fields, so the rule is tested on the stored values with the
    // new ones laid over them.
    const { audience_type, grade_level } = { ...former, ...fields };
    if (audience_type === 'grade' && !grade_level) {
      throw invalid({ grade_level: ['Choose the grade that this service is for.'] });
    }
    // A service for all has no grade. Switching one from grade 7 to all clears the 7, which would
    // otherwise go on limiting the learners listed.
    return audience_type === 'all' ? { ...fields, grade_level: null } : fields;
  },
};

const readers = holders('view_health_services');

export const serviceRoutes: Routes = {
  ...recordRoutes(
    '/health/services/categories',
    { readers, writers: holders('manage_health') },
    () => categories,
  ),
  'GET /health/services': readers(listServices),
  'POST /health/services/records': holders('edit_health_scope')(saveServices),
};

/** The class and service that were asked for, else the first ones. */
function listServices(call: Call): HealthServicesData {
  const asked = readFields(call.query, { section_id: optional(id), category_id: optional(id) });
  const can_record = isDayOfYear(call, manilaDate(call.now));
  // While today lies in the school year, only active sections show. In a year where nothing can be
  // recorded, the inactive ones remain to be read.
  const sections = healthSections(call).filter(({ is_active }) => is_active || !can_record);
  const offered = offeredCategories(call, sections);
  // An id that isn't in the list falls back to the first entry without an error. With no section
  // at all, the students are empty and the selected id is null.
  const section = sections.find((entry) => entry.id === asked.section_id) ?? sections[0];
  const category = offered.find((entry) => entry.id === asked.category_id) ?? offered[0];
  return {
    sections: sections.map((entry) => ({
      id: entry.id,
      grade_level: entry.grade_level,
      name: listedName(entry),
    })),
    categories: offered,
    students: section ? studentsFor(call, section, category) : [],
    selected_section_id: section?.id ?? null,
    selected_category_id: category?.id ?? null,
    can_record,
  };
}

/** An archived one stays, as the last, while learners of these classes have entries of the year: they can be corrected. */
function offeredCategories({ db, viewer }: Call, sections: SectionRow[]): HealthServiceCategory[] {
  const { school_id, school_year_id } = viewer;
  const classes = idList(sections.map((section) => section.id));
  // Active services sort first, so the one chosen by default is archived only if no active one is
  // offered. Entries of learners who have left or aren't listed don't keep an archived service
  // here.
  const rows = db.all<HealthServiceCategory & { is_active: number }>(
    `SELECT r.*, c.is_active FROM (${categories.select}) r JOIN health_service_categories c ON c.id = r.id
     WHERE c.school_id = :school_id AND (c.is_active = 1 OR EXISTS (
       SELECT 1 FROM health_services v JOIN class_places e ON (e.learner_id, e.school_year_id) = (v.learner_id, v.school_year_id)
       WHERE v.category_id = c.id AND v.school_year_id = :school_year_id AND e.is_listed AND NOT e.has_left
         AND e.section_id IN (SELECT value FROM json_each(:classes))))
     ORDER BY c.is_active DESC, c.name, c.id`,
    { school_id, school_year_id, classes },
  );
  return rows.map(({ is_active, ...category }) =>
    is_active ? category : { ...category, name: `${category.name} (archived)`, is_archived: true },
  );
}

type Student = HealthServicesData['students'][number];
type StudentRow = Omit<Student, 'service'> & {
  result: ServiceEntry['result'] | null;
  findings: string | null;
  service_date: string;
  former: string | null;
};

/** Of a service that is archived or for another grade, who has an entry: it can be corrected. */
function studentsFor({ db }: Call, section: SectionRow, category?: HealthServiceCategory): Student[] {
  // A service for grade 7 shown for a section of grade 8 counts as one for others. Without a grade
  // it is open to each section.
  const isForOthers = category?.grade_level && category.grade_level !== section.grade_level;
  // The left join keeps learners without an entry, and the last condition drops them unless the
  // service is open to this class. Without a category nothing joins, and the whole class is listed
  // with no service.
  const rows = db.all<StudentRow>(
    `SELECT l.id, l.list_name AS name, l.lrn, ${hasPhoto()} AS profile_photo_ready, v.result, v.findings,
       v.service_date, v.former
     FROM class_places e JOIN learners l ON l.id = e.learner_id
     LEFT JOIN health_services v ON v.learner_id = l.id AND v.school_year_id = e.school_year_id
       AND v.category_id = :category
     WHERE e.section_id = :section AND e.is_listed AND NOT e.has_left AND (v.id IS NOT NULL OR :is_open)
     ORDER BY ${sexOrder}, l.sort_name, l.id`,
    { section: section.id, category: category?.id ?? null, is_open: !isForOthers && !category?.is_archived },
  );
  // No entry means a null result, which makes service null as a whole. The former entry is parsed
  // from JSON only where there is one.
  return rows.map(({ result, findings, service_date, former, profile_photo_ready, ...learner }) => ({
    ...learner,
    profile_photo_ready: Boolean(profile_photo_ready),
    service: result && { result, findings, service_date, former: former && JSON.parse(former) },
  }));
}

function saveServices(call: Call): { saved: number } {
  const { db, viewer, body } = call;
  const list = readFields(body, {
    section_id: id,
    category_id: id,
    service_date: date,
    records: listOf({
      student_id: id,
      result: oneOf(...serviceResults.map(({ value }) => value)),
      findings: optional(text(1_000)),
    }),
  });
  const section = healthSections(call).find(({ id, is_active }) => is_active && id === list.section_id);
  if (!section) throw notFound('This section was not found.');
  // Asked for this one class, so an archived service is accepted only while somebody in it has an
  // entry to correct.
  const category = offeredCategories(call, [section]).find((entry) => entry.id === list.category_id);
  if (!category) throw invalid({ category_id: ['Choose a health service.'] });
  requireDayOfYear(call, 'service_date', list.service_date);
  const students = studentsFor(call, section, category);
  const former = new Map(students.map((learner) => [learner.id, learner.service]));
  // Tests for the key, not the value: a learner of the class without an entry is in the map with
  // null. One stranger refuses the whole list before anything is written.
  if (list.records.some(({ student_id }) => !former.has(student_id))) {
    throw invalid({
      records: ['Someone on the list is not in this class any more. Check the list, then save again.'],
    });
  }
  // Has to run before the loop, since it compares what the sender saw with what is stored now.
  requireUpToDate(call, students, list.records);
  let saved = 0;
  for (const { student_id, ...entry } of list.records) {
    const service = former.get(student_id);
    // Unchanged entries fail the last WHERE and add 0 to the count; IS NOT also compares findings
    // that are null. SQLite reads the old row on the right of SET, so former gets the values being
    // replaced. If an entry dated July 1 is changed and takes the date July 8, former holds that
    // of July 1, and a further correction for July 8 leaves it so.
    saved += db.run(
      `INSERT INTO health_services (learner_id, school_year_id, category_id, service_date, result, findings)
       VALUES (:student_id, :year, :category, :date, :result, :findings)
       ON CONFLICT (learner_id, school_year_id, category_id) DO UPDATE
       SET service_date = excluded.service_date, result = excluded.result, findings = excluded.findings,
         former = iif(service_date = :today, former,
           json_object('result', result, 'findings', findings, 'service_date', service_date))
       WHERE result <> excluded.result OR findings IS NOT excluded.findings`,
      {
        student_id,
        ...entry,
        year: viewer.school_year_id,
        category: category.id,
        today: list.service_date,
        date: service ? dateOfChange(entry, service, list.service_date) : list.service_date,
      },
    ).changes;
  }
  call.event.subject_id = String(category.id);
  call.event.details = `${category.name}, ${section.section_name}: ${saved} learner(s)`;
  return { saved };
}

/** A finding that a colleague has entered meanwhile is not overwritten unseen. */
function requireUpToDate(
  { formerValues }: Call,
  students: Student[],
  records: (ServiceEntry & { student_id: number })[],
): void {
  // Result and findings become one text per learner, so a change in either shows as a difference.
  const stored = students.map(({ id, service }) => [id, service && entryText(service)]);
  const sent = records.map((entry) => [entry.student_id, entryText(entry)]);
  // The answer is dropped: the call is made for its comparison of the former values sent along
  // with the stored ones.
  changesOf({ body: Object.fromEntries(sent), formerValues }, Object.fromEntries(stored));
}
