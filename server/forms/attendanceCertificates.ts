/*
 * Lists who has earned an attendance certificate in a term, next to the latest certificate of each
 * learner, and issues new ones. Both ways settle the term, then build their rows in `awardRows`,
 * so a certificate freezes the same facts that the register shows. Learners with one stay in the
 * span are judged together by `perfectAttendance`, those with several one by one from their own
 * days. For staff, the register also notes issued certificates that the records now contradict.
 */
import type { AttendanceAwardRegister, AttendanceAwardRow } from '../../src/forms/certificates/records.ts';
import { absenceOf } from '../attendance/dayResult.ts';
import { momentOf } from '../attendance/recorders.ts';
import { attendsOn } from '../attendance/sectionAttendance.ts';
import {
  attendanceTogether,
  classesOfLearners,
  classesOfYear,
  type LearnerYear,
  yearOfLearner,
} from '../attendance/yearOfLearner.ts';
import type { Routes } from '../core/api.ts';
import { anyOf, families, holders } from '../core/callers.ts';
import { latest } from '../core/dates.ts';
import { forbidden, invalid } from '../core/errors.ts';
import { optional, readFields, wholeNumber } from '../core/fields.ts';
import { lasting } from '../core/lasting.ts';
import { merged } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { listedName, type SectionRow } from '../directory/reach.ts';
import { staysOf } from '../directory/stays.ts';
import type { Span } from '../scheduling/yearLimits.ts';
import {
  certificateContext,
  certificateLearners,
  certificateSections,
  managesCertificates,
} from './certificateAccess.ts';
import { askedIssue, issueCertificate, issuingRoutes, latestCertificates } from './certificates.ts';
import { type CertificateTerm, certificateTerm } from './certificateTerm.ts';
import { perfectAttendance } from './perfectAttendance.ts';
import { learnerDays } from './sf2Learner.ts';

export const attendanceCertificateRoutes: Routes = {
  'GET /tavrel/certificates/attendance': anyOf(
    families,
    holders('view_certificates', 'view_lac_certificates'),
  )(lasting('attendance awards', attendanceRegister, countedTime)),
  ...issuingRoutes('attendance', issueForAttendance),
};

/**
 * Without a term, `certificateTerm` takes the present one.
 */
const askedRegister = ({ query }: Call) => readFields(query, { term: optional(wholeNumber(1, 3)) });

/** Subject teachers have no register here. */
function countedTime(call: Call) {
  // The same test as in `attendanceRegister`, which answers these viewers before it looks for a
  // term.
  if (call.viewer.viewerMode === 'staff' && !managesCertificates(call)) return {};
  const term = certificateTerm(call, askedRegister(call).term);
  // On weekdays with classes, this day moves on when the last class ends, not at midnight.
  return { ...term, until: term.as_of_date };
}

export function attendanceRegister(call: Call): AttendanceAwardRegister {
  const { viewer } = call;
  const asked = askedRegister(call);
  const isStaff = viewer.viewerMode === 'staff';
  const can_view_lac = viewer.flags.has('view_lac_certificates');
  const can_issue = managesCertificates(call);
  if (isStaff && !can_issue) {
    // Subject teachers and coordinators have the certificates of their own development here.
    if (!can_view_lac) throw forbidden();
    return { certificate_mode: 'lac', manager_view: false, can_issue, can_view_lac, items: [] };
  }
  const term = certificateTerm(call, asked.term);
  const sections = certificateSections(call);
  const items = awardRows(call, sections, term);
  return {
    certificate_mode: 'attendance',
    manager_view: isStaff,
    can_issue,
    can_view_lac,
    start_date: term.start_date,
    // Until the first day is over, the last one that counts is before the term.
    as_of_date: latest(term.start_date, term.as_of_date),
    sections: isStaff
      ? sections.map((section) => ({ id: section.id, name: `${section.grade_name} ${listedName(section)}` }))
      : [],
    context: certificateContext(call),
    items: isStaff ? withRefuted(call, items, term) : items,
  };
}

/**
 * Notes where the records show an absence within the days of a valid certificate by now, as a mark may be corrected. A
 * missing mark says nothing: a whole section lacks those of a class that is added to its program later.
 */
function withRefuted(call: Call, rows: AttendanceAwardRow[], term: CertificateTerm): AttendanceAwardRow[] {
  // Families never get this note, as the register calls this for staff only.
  const { db, viewer, now } = call;
  const { start_date: start, as_of_date: end } = term;
  // An eligible row has no absence up to the last day that counts, so just the others need their
  // days read.
  const doubtful = rows.filter(({ certificate, eligible }) => certificate?.status === 'issued' && !eligible);
  const classes = classesOfLearners(
    db,
    viewer,
    doubtful.map(({ id }) => id),
  );
  // The attendance of all these classes is fetched in one call and handed to each `yearOfLearner`
  // below.
  const read = attendanceTogether(db, classes.flat(), { start, end });
  const refuted = new Set(
    doubtful.filter(({ certificate }, at) => {
      // `classes` runs parallel to `doubtful`, so the position finds the classes of this learner.
      // Without one, there are no days that could show an absence.
      const own = classes[at];
      if (!own?.length) return false;
      const { learner, ...attendance } = yearOfLearner(db, own, start, end, read);
      // The days on the paper decide, not those of the register. If it ends on 5 October, an
      // absence on the 6th costs the learner eligibility but doesn't refute the certificate; one
      // on 22 September does.
      const { start_date, end_date } = certificate?.snapshot ?? {};
      return [...learnerDays(attendance, learner, momentOf(now)).results].some(
        ([date, result]) =>
          date >= (start_date ?? start) && date <= (end_date ?? end) && absenceOf(result) > 0,
      );
    }),
  );
  // The set holds the row objects themselves, so `rows` must still be the very objects that were
  // filtered above.
  return rows.map((row) => (refuted.has(row) ? merged(row, { is_refuted: true }) : row));
}

function awardRows(call: Call, sections: SectionRow[], term: CertificateTerm): AttendanceAwardRow[] {
  const learners = certificateLearners(call, sections, 'attendance', term);
  const span = { start: term.start_date, end: term.as_of_date };
  const eligible = perfectAttendance(call.db, sections, learners, span);
  const moved = movedLearners(call, learners, span);
  const certificates = latestCertificates(call, 'attendance', term.term, learners);
  return learners.map((learner) => {
    const year = moved.get(learner.id);
    // Someone who enrolled on 10 July in a term that began on 8 June gets a certificate from 10
    // July on.
    const start = latest(year ? attendsSince(year, span) : learner.enrollment_date, term.start_date);
    return merged(learner, {
      enrollment_date: undefined,
      eligible: year ? isPerfect(call, year) : eligible.has(learner.id),
      start_date: start,
      end_date: term.as_of_date,
      attendance_scope_start: start,
      certificate: certificates.get(learner.id) ?? null,
    });
  });
}

/** The days of those who have been in several sections in the span. */
function movedLearners(
  { db, viewer }: Call,
  learners: { id: number }[],
  { start, end }: Span,
): Map<number, LearnerYear> {
  // A stay that ended before the span doesn't count, and an open one counts as lasting to its end.
  // With a span from 14 September, a stay until the 4th and an open one after it leave one, so the
  // learner isn't treated as moved.
  const stays = staysOf(
    db,
    viewer,
    learners.map(({ id }) => id),
  );
  return new Map(
    [...stays]
      .filter(([, own]) => own.filter((stay) => (stay.end ?? end) >= start).length > 1)
      .map(([id]) => [id, yearOfLearner(db, classesOfYear(db, viewer, id), start, end)]),
  );
}

/** The certificate leaves out what lies before class days that the learner was away from school, enrolled in no class. */
function attendsSince({ learner, days }: LearnerYear, { end }: Span): string {
  // The stays must be in order of their start, as the last one and the first match are taken
  // below.
  const stays = (learner.stays ?? []).filter(({ start }) => start <= end);
  const lastStart = stays.at(-1)?.start ?? '';
  const away = days.findLast(
    ({ date, is_class_day }) => is_class_day && date < lastStart && !attendsOn(learner, date),
  );
  // The first stay after the gap. With stays from 8 June to 10 July, from 20 July and from 3
  // August, the last class day away is 17 July, so the certificate starts on 20 July. Without a
  // gap it is the first stay.
  return stays.find(({ start }) => start > (away?.date ?? ''))?.start ?? learner.enrollment_date;
}

function isPerfect(call: Call, { learner, ...attendance }: LearnerYear): boolean {
  const { attendance_end_date: last } = learner;
  // Whoever left before the last class day of the span hasn't attended all of it, however good the
  // earlier days were.
  if (last && attendance.days.some(({ date, is_class_day }) => is_class_day && date > last)) return false;
  // The size is checked because `every` is true of an empty list: a span without any results would
  // otherwise earn a certificate.
  const { results, incomplete } = learnerDays(attendance, learner, momentOf(call.now));
  return (
    results.size > 0 &&
    incomplete.size === 0 &&
    [...results.values()].every((result) => absenceOf(result) === 0)
  );
}

export function issueForAttendance(call: Call): { id: number } {
  const asked = askedIssue(call);
  // Eligibility is worked out anew from the records, so a list that was opened earlier can't
  // decide it.
  const row = awardRows(call, [asked.section], certificateTerm(call, asked.term)).find(
    ({ id }) => id === asked.learner_id,
  );
  if (!row) throw invalid({ student_id: ['The learner is not enrolled in this section.'] });
  if (!row.eligible) {
    throw invalid({ student_id: [`${row.name} has an absence or incomplete records. Review them in SF2.`] });
  }
  // What is left is the snapshot: the earlier certificate and the verdict are no part of what the
  // paper says.
  const { certificate, eligible, ...frozen } = row;
  return issueCertificate(call, 'attendance', asked, frozen);
}
