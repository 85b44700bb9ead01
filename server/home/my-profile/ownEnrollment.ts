/*
 * Shows learners their section beside the others of their grade, and takes their request to move
 * to one. A request is a pending row in registration_requests, matched to the learner by lrn.
 * askToMove checks a wish against the same ownEnrollment that the page shows, and reads it anew
 * for the reply, so the page never offers what the check would refuse for its grade. A new wish
 * replaces the one that waits, together with its notices.
 */
import type { OwnEnrollment } from '../../../src/home/my-profile/services/api.ts';
import { settleNotices } from '../../app/staffNotices.ts';
import { Reply, type Routes } from '../../core/api.ts';
import { nameLearner } from '../../core/audit.ts';
import { learners } from '../../core/callers.ts';
import { invalid, notFound } from '../../core/errors.ts';
import { id, readFields } from '../../core/fields.ts';
import { groupedBy } from '../../core/lists.ts';
import type { Call } from '../../core/request.ts';
import { placeOf } from '../../directory/stays.ts';
import { pathOf } from '../accounts/requestNotices.ts';
import { tellReviewers } from '../accounts/requests.ts';
import { asksToMove } from '../accounts/schema.ts';

/** Learners ask to move to another section of their grade. The request waits with the registrations. */
export const ownEnrollmentRoutes: Routes = {
  'GET /tavrel/profile/enrollment': learners(ownEnrollment),
  'PUT /tavrel/profile/enrollment': learners(askToMove),
};

type Offered = { id: number; base_name: string; subsection: string | null; grade_name: string };

/** In SQL: the request of the learner that waits. */
const waiting = `FROM registration_requests r JOIN learners l ON l.lrn = r.identifier
  JOIN sections s ON s.id = r.section_id
  WHERE r.request_type = 'student' AND r.status = 'pending' AND l.id = :learner`;

function ownEnrollment({ db, viewer }: Call): OwnEnrollment {
  const { school_year_id, account } = viewer;
  const year = db.get<{ label: string; is_current: number }>(
    'SELECT label, is_current FROM school_years WHERE id = ?',
    [school_year_id],
  );
  if (!year) throw notFound('This school year was not found.');
  const place = placeOf(db, account.student_id, school_year_id);
  // Joins the present section with those of the same school, year and grade. The own one is kept
  // even when it is no longer active, since current is looked up in this list.
  const offered = db.all<Offered>(
    `SELECT s.id, s.base_name, s.subsection, g.name AS grade_name
     FROM sections own JOIN sections s ON (s.school_id, s.school_year_id, s.grade_level_id)
       = (own.school_id, own.school_year_id, own.grade_level_id)
     JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE own.id = ? AND (s.is_active = 1 OR s.id = own.id) ORDER BY s.base_name, s.subsection`,
    [place?.section_id ?? 0],
  );
  const own = offered.find((section) => section.id === place?.section_id);
  // A request for the section where the learner already is has nothing left to ask and isn’t
  // shown. IS NOT also holds when there is no own section; a comparison by <> with NULL would find
  // nothing.
  const pending = db.get<{ section_name: string }>(
    `SELECT s.section_name ${waiting} AND ${asksToMove} AND s.school_year_id = :year AND s.id IS NOT :present`,
    { learner: account.student_id, year: school_year_id, present: own?.id ?? null },
  );
  const unavailable_message = reasonAgainst(place, year);
  return {
    school_year: { label: year.label },
    current: own ? { ...own, section_id: own.id } : null,
    pending_request: pending ?? null,
    can_update: unavailable_message === null,
    unavailable_message,
    section_groups: [...groupedBy(offered, ({ base_name }) => base_name)].map(([name, sections]) => ({
      name,
      sections: sections.map(({ id, subsection }) => ({ id, subsection })),
    })),
  };
}

/**
 * Gives the first reason that applies, or null when the learner may ask. The year comes first, so
 * that nobody is sent to the registrar about a year that can’t be changed anyway.
 */
function reasonAgainst(
  place: { has_left: boolean } | undefined,
  { label, is_current }: { label: string; is_current: number },
): string | null {
  if (!is_current) return `Sections can only be changed in the present school year, not in ${label}.`;
  if (!place) return `You are not enrolled in a section of ${label}. Ask the school’s registrar.`;
  return place.has_left ? `You are no longer enrolled in ${label}. Ask the school’s registrar.` : null;
}

/**
 * Tells three cases apart. For a learner in section 5 with a request for 7 waiting, choosing 5
 * withdraws it, choosing 7 again changes nothing, and choosing 9 deletes it and stores a new one.
 */
function askToMove(call: Call): Reply {
  const { db, viewer, now } = call;
  const learner = viewer.account.student_id;
  const { section_id } = readFields(call.body, { section_id: id });
  const { current, pending_request, unavailable_message, section_groups } = ownEnrollment(call);
  if (!current || unavailable_message) {
    throw invalid({ section_id: [unavailable_message ?? 'You are in no section.'] });
  }
  const isWithdrawn = section_id === current.section_id;
  if (isWithdrawn && !pending_request) throw invalid({ section_id: ['You are in this section already.'] });
  // The groups include the own section, so a withdrawal passes here too.
  if (!section_groups.some(({ sections }) => sections.some((section) => section.id === section_id))) {
    throw invalid({ section_id: ['Choose a section of your grade level.'] });
  }
  // Looks for any waiting request, even one that ownEnrollment leaves out, so that it is cleared
  // before a new one is stored.
  const before = db.get<{ id: number; section_id: number }>(`SELECT r.id, r.section_id ${waiting}`, {
    learner,
  });
  // Only a request that the page shows counts as repeated; a hidden one is replaced.
  const isRepeated = pending_request !== null && before?.section_id === section_id;
  if (before && !isRepeated) {
    // Its notices name the other section.
    settleNotices(call, pathOf(before.id));
    db.run('DELETE FROM registration_requests WHERE id = ?', [before.id]);
  }
  // A repeated request stores nothing and tells the reviewers nothing new, but gets the same
  // answer.
  if (!isWithdrawn && !isRepeated) {
    // Number, school and names are copied from the learner’s record; the body supplies the section
    // alone.
    const request = db.run(
      `INSERT INTO registration_requests (request_type, identifier, school_id, section_id, details, created_at)
       SELECT 'student', lrn, school_id, :section_id, json_object('firstname', firstname, 'middlename', middlename,
         'lastname', lastname, 'suffix', suffix, 'contact_number', NULL, 'email', NULL), :now FROM learners WHERE id = :learner`,
      { section_id, learner, now: now.toISOString() },
    );
    tellReviewers(call, request.id);
  }
  nameLearner(call.event, learner ? [learner] : []);
  return new Reply({
    data: ownEnrollment(call),
    message: isWithdrawn ? 'Your request was withdrawn.' : 'Your request was sent to your adviser.',
  });
}
