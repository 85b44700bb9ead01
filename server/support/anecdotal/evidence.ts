/*
 * Gathers the attendance and failing grades that accompany an anecdotal record. evidenceOf turns a
 * stored record into a request, and collectEvidence answers any such request: it settles the span
 * of dates, finds the classes of each learner and passes both on. Attendance follows a learner
 * through the classes of that span, while grades come from the present class alone. A part the
 * selection doesn't ask for comes back as an empty list.
 */
import { momentText } from '../../../src/app/dates/clock.ts';
import { isFailingGrade } from '../../../src/class-record/gradeRules.ts';
import type {
  AnecdotalEvidence,
  EvidenceGrades,
  EvidenceMonth,
  EvidenceSelection,
} from '../../../src/support/anecdotal/records.ts';
import { momentOf } from '../../attendance/recorders.ts';
import { attendsOn } from '../../attendance/sectionAttendance.ts';
import {
  attendanceTogether,
  classesOfLearners,
  classOn,
  type LearnerClass,
  presentOf,
  yearOfLearner,
} from '../../attendance/yearOfLearner.ts';
import { weekday } from '../../core/dates.ts';
import { groupedBy } from '../../core/lists.ts';
import type { Call } from '../../core/request.ts';
import type { SectionRow } from '../../directory/reach.ts';
import { sectionDetails } from '../../directory/sectionDetails.ts';
import { gradesAreVisible } from '../../forms/reportCards.ts';
import { reportSubjectsBy } from '../../forms/reportSubjects.ts';
import { learnerDays } from '../../forms/sf2Learner.ts';
import { type Span, yearSpan } from '../../scheduling/yearLimits.ts';
import { appliedSelection, hasAttendance, hasGrades } from './evidenceSelection.ts';
import { type EvidenceSubjects, subjectsOf } from './evidenceSubjects.ts';
import { signatoriesOf } from './signatories.ts';
import { idsOf, type StoredRecord, sectionOf } from './storedRecords.ts';

export type EvidenceRequest = {
  section: SectionRow;
  learners: number[];
  selection: EvidenceSelection;
  /** Up to when the attendance goes. */
  day: string;
  subjects: EvidenceSubjects;
  /**
   * Settled by whoever makes the request and handed to the result unchanged.
   */
  signatories: AnecdotalEvidence['signatories'];
};

/**
 * Signatories stored with the record win over those worked out now. Attendance and grades are read
 * anew on each call, so a later correction shows up within the stored selection and day.
 */
export function evidenceOf(call: Call, record: StoredRecord): AnecdotalEvidence {
  const section = sectionOf(call, record);
  return collectEvidence(call, {
    section,
    learners: idsOf(record),
    selection: record.evidence_selection,
    day: record.evidence_day,
    subjects: subjectsOf(call, record),
    signatories: record.signatories
      ? JSON.parse(record.signatories)
      : signatoriesOf(call.db, section, record),
  });
}

/** The selection of a stored record as its readers see it. */
export const selectionOf = ({ db }: Call, record: StoredRecord): EvidenceSelection =>
  appliedSelection(record.evidence_selection, yearSpan(db, record.school_year_id), record.evidence_day);

export function collectEvidence(call: Call, asked: EvidenceRequest): AnecdotalEvidence {
  const { db, now } = call;
  const { section, selection, learners } = asked;
  const { school, school_year } = sectionDetails(db, section);
  // Only the dates are taken from the applied selection; which parts to gather, and the term and
  // subjects of the grades, follow the selection as asked.
  const applied = appliedSelection(selection, yearSpan(db, section.school_year_id), asked.day);
  const span = { start: applied.start_date, end: applied.end_date };
  // A learner for whom no class is found drops out of both parts, so each list passed on holds at
  // least one class.
  const classes = classesOfLearners(db, section, learners).filter((own) => own.length > 0);
  return {
    selection: applied,
    attendance: hasAttendance(selection) ? attendanceOf(call, classes, span) : [],
    grades: hasGrades(selection) ? gradesOf(call, asked, classes) : [],
    school: { school_name: school.school_name },
    school_year: { year_label: school_year.year_label },
    signatories: asked.signatories,
    // The paper prints it as it stands here.
    generated_at: momentText(now.toISOString()),
  };
}

/** By month and the class of its last day, the learners' days as School Form 2 counts them. */
function attendanceOf({ db, now }: Call, classes: LearnerClass[][], span: Span): EvidenceMonth[] {
  const moment = momentOf(now);
  // One read covers the classes of all learners, and each learner's year below is worked out from
  // it.
  const read = attendanceTogether(db, classes.flat(), span);
  const years = classes.map((own) => {
    const { learner, ...attendance } = yearOfLearner(db, own, span.start, span.end, read);
    // Days numbered up to 5 stay listed even without class; later ones only when class was held.
    const listed = attendance.days.filter((day) => weekday(day.date) <= 5 || day.is_class_day);
    // Just these fields are kept because the dates are compared as text below, where any further
    // field could split a group.
    const dates = listed.map(({ date, is_class_day, event_title }) => ({ date, is_class_day, event_title }));
    return { own, learner, dates, ...learnerDays(attendance, learner, moment) };
  });
  // Year and month as text sort in order of time, '2024-09' before '2024-10'. A month in which no
  // learner has a listed day gets no entry.
  const months = [...new Set(years.flatMap(({ dates }) => dates.map(({ date }) => date.slice(0, 7))))].sort();
  return months.flatMap((month) => {
    const ofMonth = <Entry extends { date: string }>(entries: Entry[]) =>
      entries.filter(({ date }) => date.startsWith(month));
    // A learner who changes class in mid-October is placed in the new class for all of October,
    // and in the old one for September.
    const sectionOf = ({ own, dates }: (typeof years)[number]) =>
      classOn(own, ofMonth(dates).at(-1)?.date ?? '').section;
    // Who came from another class within the month had the class days of that one.
    const calendars = groupedBy(years, (year) => JSON.stringify([sectionOf(year).id, ofMonth(year.dates)]));
    // The same month and class can give several entries, one for each differing calendar. Within a
    // group class and dates are equal, so the first member stands for all.
    return [...calendars.values()].map((members) => {
      const dates = ofMonth(members[0].dates);
      return {
        month,
        section: { section_name: sectionOf(members[0]).section_name },
        dates,
        students: members.map(({ learner, results, incomplete }) => ({
          id: learner.id,
          name: learner.name,
          lrn: learner.lrn,
          days: Object.fromEntries([...results].filter(([date]) => date.startsWith(month))),
          excluded_dates: dates.flatMap(({ date }) => (attendsOn(learner, date) ? [] : date)),
          incomplete_days: [...incomplete.keys()].filter((date) => date.startsWith(month)),
        })),
      };
    });
  });
}

/** Only what has been released: the record is for the family as well. */
function gradesOf(
  call: Call,
  { section, selection, subjects: attached }: EvidenceRequest,
  classes: LearnerClass[][],
): EvidenceGrades[] {
  const { db, viewer } = call;
  if (!gradesAreVisible(call)) return [];
  const { term, minimum_subjects, subject_ids } = selection;
  // A subject must pass both lists: asked for 3 and 5 with 5 and 8 attached, only 5 remains. An
  // empty list of asked subjects narrows nothing, but an empty attached list lets none through.
  const isAsked = ({ id }: { id: number }) =>
    (subject_ids.length === 0 || subject_ids.includes(id)) && (attached === 'all' || attached.includes(id));
  // The school and year of the record's section replace the viewer's own.
  const scope = { ...viewer, school_id: section.school_id, school_year_id: section.school_year_id };
  const bySection = groupedBy(classes.map(presentOf), (present) => present.section.id);
  const reports = new Map(
    [...bySection].map(([id, own]) => {
      const [{ section: present, learner }, ...others] = own;
      // A lone learner is named to the report; with several, none is named and each is looked up
      // by id afterwards.
      const only = others.length === 0 ? learner.id : undefined;
      return [id, reportSubjectsBy(db, scope, present, 'family', only)];
    }),
  );
  return classes.map(presentOf).flatMap((present): EvidenceGrades[] => {
    const subjects = reports.get(present.section.id)?.(present.learner.id).subjects ?? [];
    const failing = subjects.filter(isAsked).flatMap((subject) => {
      const grade = term === 'final' ? subject.final_grade : subject.grades?.[term];
      if (!isFailingGrade(grade)) return [];
      const { id, name, teacher = null, remarks_status } = subject;
      // Any status other than 'final', a missing one included, counts as provisional.
      const status = remarks_status === 'final' ? ('final' as const) : ('provisional' as const);
      return [{ id, name, teacher, selected_grade: Number(grade), remarks_status: status }];
    });
    // Learners below the minimum are kept too: with a minimum of 2, one failing subject is still
    // listed, but qualifies is false.
    return [
      {
        student_id: present.learner.id,
        failing_count: failing.length,
        qualifies: failing.length >= minimum_subjects,
        subjects: failing,
      },
    ];
  });
}
