/*
 * Works out which learners reach honors in a term and issues their certificates. The register and
 * the issuing both take their rows from candidateRows, so a certificate rests on the same results
 * that the list shows. The register can be read while the term still runs, but issuing waits until
 * it has ended.
 */
import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import { isFailingGrade } from '../../src/class-record/gradeRules.ts';
import type { HonorsCandidateRegister, HonorsCandidateRow } from '../../src/forms/certificates/records.ts';
import { termClassOf } from '../class-record/termClasses.ts';
import type { Routes } from '../core/api.ts';
import { anyOf, certificateIssuers, families, holders } from '../core/callers.ts';
import { addDays, latest } from '../core/dates.ts';
import { forbidden, invalid } from '../core/errors.ts';
import { id, optional, readFields, wholeNumber } from '../core/fields.ts';
import { lasting } from '../core/lasting.ts';
import { merged } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { listedName, type SectionRow, sectionRows } from '../directory/reach.ts';
import {
  certificateContext,
  certificateLearners,
  certificateSections,
  managesCertificates,
} from './certificateAccess.ts';
import { askedIssue, issueCertificate, issuingRoutes, latestCertificates } from './certificates.ts';
import { type CertificateTerm, certificateTerm } from './certificateTerm.ts';
import { termResults } from './honorsGrades.ts';
import { gradesAreVisible, hiddenGradesText } from './reportCards.ts';

/** Whoever keeps the permanent records reads who has honors, too. */
const readers = anyOf(certificateIssuers, holders('view_school_forms'));

/**
 * The term given to lasting comes from the same query fields that honorsRegister reads, so both
 * mean the same period.
 */
export const honorsCertificateRoutes: Routes = {
  'GET /tavrel/certificates/honors': anyOf(
    families,
    readers,
  )(lasting('honors', honorsRegister, (call) => certificateTerm(call, askedRegister(call).period))),
  ...issuingRoutes('honors', issueForHonors),
};

const askedRegister = ({ query }: Call) =>
  readFields(query, { period: optional(wholeNumber(1, 3)), section_id: optional(id) });

export function honorsRegister(call: Call): HonorsCandidateRegister {
  if (!gradesAreVisible(call)) throw forbidden(hiddenGradesText);
  const asked = askedRegister(call);
  const term = certificateTerm(call, asked.period);
  const sections = certificateSections(call, readers.include(call.viewer));
  // Narrows the sections that the caller already reaches, so an id outside them gives an empty
  // list and no error. The sections in the reply stay unfiltered.
  const shown = asked.section_id ? sections.filter((section) => section.id === asked.section_id) : sections;
  const items = candidateRows(call, shown, term);
  // Whoever is eligible is also complete, so eligible, below_threshold and incomplete add up to
  // the learners: of 30 with 4 incomplete and 10 eligible, 16 are below, including those whom a
  // failing grade bars despite a high average.
  const count = (test: (row: HonorsCandidateRow) => boolean) => items.filter(test).length;
  return {
    sections: sections.map((section) => ({
      id: section.id,
      name: listedName(section),
      base_name: section.base_name,
      grade_level: section.grade_level,
    })),
    summary: {
      learners: items.length,
      eligible: count(({ eligible }) => eligible),
      below_threshold: count(({ eligible, complete }) => complete && !eligible),
      incomplete: count(({ complete }) => !complete),
      issued: count(({ certificate }) => certificate?.status === 'issued'),
    },
    term_ended: term.has_ended,
    start_date: term.start_date,
    end_date: term.end_date,
    as_of_date: latest(term.start_date, term.as_of_date),
    official_eligibility_date: addDays(term.end_date, 1),
    can_issue: managesCertificates(call) && term.has_ended,
    context: certificateContext(call),
    items,
  };
}

function candidateRows(call: Call, sections: SectionRow[], term: CertificateTerm): HonorsCandidateRow[] {
  const learners = certificateLearners(call, sections, 'honors', term);
  // Who has changed classes was graded by the teachers of the one in which the term ended.
  const classes = termClassOf(
    call.db,
    call.viewer,
    learners.map(({ id }) => id),
    term.term,
  );
  // Classes outside the asked sections have to be loaded as well. Without them a learner who has
  // moved would have no subjects, and so count as incomplete.
  const others = sectionRows(
    call.db,
    [...new Set(classes.values())].filter((id) => sections.every((section) => section.id !== id)),
  );
  const resultOf = termResults(call.db, [...sections, ...others], term.term);
  const certificates = latestCertificates(call, 'honors', term.term, learners);
  const threshold = honorsThreshold(call);
  return learners.map((learner) => {
    const result = resultOf({ id: learner.id, section_id: classes.get(learner.id) ?? learner.section_id });
    // A class without graded subjects gives 0 of 0, which must not pass as complete.
    const complete = result.required > 0 && result.completed === result.required;
    // The average is already rounded: grades of 90 and 89 give 89.5, which becomes 90 and reaches
    // a threshold of 90. A failing lowest grade bars the learner whatever the average.
    const eligible =
      complete && (result.average_grade ?? 0) >= threshold && !isFailingGrade(result.minimum_grade);
    return merged(learner, {
      enrollment_date: undefined,
      track_name: undefined,
      strand_name: undefined,
      ...result,
      complete,
      eligible,
      officially_eligible: eligible && term.has_ended,
      perfect_to_date: eligible && !term.has_ended,
      certificate: certificates.get(learner.id) ?? null,
    });
  });
}

function honorsThreshold({ db, viewer }: Call): number {
  const set = db.get<{ honors_threshold: number }>(
    'SELECT honors_threshold FROM award_settings WHERE school_id = ?',
    [viewer.school_id],
  );
  return set?.honors_threshold ?? 90;
}

export function issueForHonors(call: Call): { id: number } {
  const asked = askedIssue(call);
  const term = certificateTerm(call, asked.term);
  if (!term.has_ended) {
    throw invalid({
      period: [
        `Term ${term.term} ends on ${dateLabel(term.end_date)}. Certificates are issued from the next day on.`,
      ],
    });
  }
  // Eligibility is worked out afresh from the grades, not taken from the request. A learner who
  // isn't listed in the asked section has no row.
  const row = candidateRows(call, [asked.section], term).find(({ id }) => id === asked.learner_id);
  if (!row) throw invalid({ student_id: ['The learner is not enrolled in this section.'] });
  // Missing grades or a failing one stop the learner here too, as eligible covers all of these
  // conditions.
  if (!row.eligible) throw invalid({ student_id: [`${row.name} does not reach the award threshold.`] });
  // The row's certificate is the latest one that the learner already has, so it is left out of the
  // values for the new one.
  const { certificate, ...frozen } = row;
  const { start_date, end_date } = term;
  return issueCertificate(call, 'honors', asked, { ...frozen, start_date, end_date });
}
