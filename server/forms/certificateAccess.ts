import type { PersonName } from '../../src/app/personNames.ts';
import type { CertificateContext } from '../../src/forms/certificates/records.ts';
import { certificateIssuers } from '../core/callers.ts';
import { forbidden, notFound } from '../core/errors.ts';
import { merged } from '../core/lists.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call } from '../core/request.ts';
import { adviserOfYear } from '../directory/advisers.ts';
import {
  answeredSections,
  idList,
  learnerIdsOfFamily,
  type SectionRow,
  sectionsOnRecord,
} from '../directory/reach.ts';
import { hasPhoto } from '../directory/roster.ts';
import { sectionDetails } from '../directory/sectionDetails.ts';
import type { CertificateKind } from './certificates.ts';
import type { CertificateTerm } from './certificateTerm.ts';
import { classDaysOf } from './classDays.ts';

/**
 * The sections whose certificates the viewer may see: the school or a part of it for its heads, the own class for an adviser. Of
 * the sections of learners and families, `certificateLearners` shows the own rows only.
 */
export function certificateSections(call: Call, maySee = managesCertificates(call)): SectionRow[] {
  const { db, viewer } = call;
  if (viewer.viewerMode !== 'staff') return sectionsOnRecord(db, viewer);
  if (!maySee) throw forbidden();
  return answeredSections(db, viewer, { ofClosedToo: true });
}

/** Whoever signs School Form 2, as class adviser or for the school, issues the certificates that follow from it. */
export const managesCertificates = ({ viewer }: Pick<Call, 'viewer'>): boolean =>
  certificateIssuers.include(viewer);

/** A section in which the viewer may issue and revoke. */
export function requireManagedSection(call: Call, id: number): SectionRow {
  if (!managesCertificates(call)) throw forbidden('Your account may not issue or revoke certificates.');
  const section = certificateSections(call).find((one) => one.id === id);
  if (!section) throw notFound('This section was not found.');
  return section;
}

export type CertificateLearner = {
  id: number;
  section_id: number;
  name: string;
  firstname: string;
  middlename: string | null;
  lastname: string;
  suffix: string | null;
  lrn: string;
  sex: string;
  profile_photo_ready: boolean;
  enrollment_date: string;
  section_name: string;
  /** In parts, as it is signed. */
  adviser_name: PersonName | null;
  track_name: string | null;
  strand_name: string | null;
};

/**
 * The learners of some sections, as far as the viewer may see them. Who has left the school stays listed for the terms
 * until whose end they were there, and with a certificate that they hold: it may have to be printed again, or revoked.
 */
export function certificateLearners(
  { db, viewer }: Call,
  sections: SectionRow[],
  kind: CertificateKind,
  { term, start_date, end_date, has_ended }: CertificateTerm,
): CertificateLearner[] {
  const own = viewer.viewerMode === 'staff' ? null : idList(learnerIdsOfFamily(db, viewer));
  // A term ends on a Sunday or in the holidays; who leaves then was there until the last class day.
  const classDays = has_ended ? classDaysOf(db, sections, { start: start_date, end: end_date }) : [];
  const lastDays = Object.fromEntries([...classDays].map(([id, days]) => [id, [...days.keys()].at(-1)]));
  const advisers = new Map(
    db
      .all<PersonName & { section: number }>(
        `SELECT s.id AS section, t.firstname, t.middlename, t.lastname, t.suffix
         FROM sections s JOIN teachers t ON t.id = ${adviserOfYear}
         WHERE s.id IN (SELECT value FROM json_each(?))`,
        [idList(sections.map(({ id }) => id))],
      )
      .map(({ section, ...adviser }) => [section, adviser]),
  );
  const learners = manyRows<Omit<CertificateLearner, 'adviser_name'>>(
    db,
    [
      ...([
        'id',
        'section_id',
        'name',
        'firstname',
        'middlename',
        'lastname',
        'suffix',
        'lrn',
        'sex',
      ] as const),
      ...(['enrollment_date', 'section_name', 'track_name', 'strand_name'] as const),
      'profile_photo_ready',
    ],
    `SELECT l.id, e.section_id, l.list_name AS name, l.firstname, l.middlename, l.lastname,
       l.suffix, l.lrn, l.sex, e.enrolled_on AS enrollment_date, s.section_name,
       r.name AS track_name, d.name AS strand_name,
       ${hasPhoto()} AS profile_photo_ready
     FROM json_each(:sections) j
     CROSS JOIN sections s ON s.id = j.value
     CROSS JOIN class_places e ON e.section_id = s.id
     CROSS JOIN learners l ON l.id = e.learner_id
     LEFT JOIN strands d ON d.id = s.strand_id
     LEFT JOIN tracks r ON r.id = COALESCE(s.track_id, d.track_id)
     WHERE (:own IS NULL OR l.id IN (SELECT value FROM json_each(:own)))
       AND (EXISTS (SELECT 1 FROM stays_now n WHERE n.id = e.id)
         OR EXISTS (SELECT 1 FROM enrollments a JOIN sections b ON b.id = a.section_id AND b.school_id = s.school_id
           WHERE a.learner_id = l.id AND a.school_year_id = e.school_year_id
             AND a.enrolled_on <= :end AND COALESCE(a.exit_date, :end) >= :lastDays ->> ('$.' || s.id))
         OR EXISTS (SELECT 1 FROM certificates c
           WHERE c.learner_id = l.id AND c.school_year_id = e.school_year_id AND c.kind = :kind AND c.term = :term
             AND c.revoked_at IS NULL))
     ORDER BY l.sex DESC, l.sort_name`,
    {
      sections: idList(sections.map(({ id }) => id)),
      own,
      kind,
      term,
      end: end_date,
      lastDays: JSON.stringify(lastDays),
    },
  );
  return learners.map((learner) =>
    merged(learner, {
      adviser_name: advisers.get(learner.section_id) ?? null,
      profile_photo_ready: Boolean(learner.profile_photo_ready),
    }),
  );
}

/** What every certificate of the school year says of the school. */
export function certificateContext({ db, viewer }: Call): CertificateContext {
  const { school_id, school_year_id } = viewer;
  const { school, school_year, principal } = sectionDetails(db, { school_id, school_year_id });
  return {
    school_name: school.school_name,
    school_year: school_year.year_label,
    principal,
  };
}
