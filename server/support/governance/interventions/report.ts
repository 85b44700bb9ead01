/*
 * Builds what a viewer sees of the interventions: those already recorded, the findings that can be
 * chosen now, the staff who can be asked and whether the viewer may record. Recorded interventions
 * come from the database, while findings are worked out afresh from the records at each call, so
 * an intervention can outlive its finding. The saving code uses the same three lookups for its
 * checks, so what is offered here and what is accepted there follow the same rules.
 */
import type {
  AssignablePerson,
  InterventionFinding,
  InterventionRecord,
  InterventionReport,
} from '../../../../src/support/governance/interventions/records.ts';
import { roleOf } from '../../../app/roles.ts';
import { worksHere } from '../../../app/staffNotices.ts';
import type { Call } from '../../../core/request.ts';
import { classesWithinScope, idList, presentAdvisory } from '../../../directory/reach.ts';
import { checkRecords, scopeOf } from '../../dataQuality/checks.ts';

/** Who acts on the school's records, beside those whom they ask to. */
export const recorders = [
  'tavrel.encode',
  'tavrel.master_data.write',
  'anecdotal.manage',
  'governance.manage',
] as const;

/**
 * Evidence is JSON text here and is parsed only for the reply. The author and the section serve
 * the server's own checks and are taken out before the reply.
 */
export type StoredIntervention = Omit<InterventionRecord, 'evidence_used'> & {
  evidence_used: string;
  created_by: number;
  section_id: number | null;
};

export function interventionReport(call: Call): InterventionReport {
  return {
    interventions: knownInterventions(call).map(
      ({ created_by: _, section_id: _section, ...intervention }) => ({
        ...intervention,
        evidence_used: JSON.parse(intervention.evidence_used),
      }),
    ),
    // Whoever was asked to help reads what for, not the whole report.
    findings: call.viewer.flags.has('view_statistics') ? presentFindings(call) : [],
    people: assignablePeople(call),
    can_record: recorders.some((right) => call.viewer.capabilities.has(right)),
  };
}

/** A finding about a learner is for those who answer for the learner, and for whoever was asked to help. */
export function knownInterventions({ db, viewer }: Call, only: number | null = null): StoredIntervention[] {
  const { account, capabilities, school_id, school_year_id } = viewer;
  // A null `only` lists all that the viewer may know, and an id narrows the same rules to one row.
  // Heads see every section when `classes` is null, otherwise those in the list; a row without a
  // section then fails that test, but its author and assignee still find it. The first sort key is
  // 0 for unfinished rows and 1 for completed or cancelled ones, so unfinished work comes first,
  // the earliest target date on top.
  return db.all<StoredIntervention>(
    `SELECT i.id, i.finding_id, i.finding_title, i.action_taken, i.assigned_to, u.spoken_name AS assigned_name,
       i.target_date, i.supporting_notes, i.follow_up_result, i.status, i.evidence_used, i.created_by,
       i.section_id
     FROM interventions i LEFT JOIN users u ON u.id = i.assigned_to
     WHERE i.school_id = :school AND i.school_year_id = :year AND (:only IS NULL OR i.id = :only)
       AND ((:leads AND (:classes IS NULL OR i.section_id IN (SELECT value FROM json_each(:classes))))
         OR :user IN (i.created_by, i.assigned_to)
         OR i.section_id IN (SELECT value FROM json_each(:advisory)))
     ORDER BY i.status IN ('completed', 'cancelled'), i.target_date, i.id`,
    {
      school: school_id,
      year: school_year_id,
      only,
      leads: capabilities.has('governance.manage'),
      classes: classesWithinScope(db, viewer),
      user: account.id,
      advisory: idList(presentAdvisory(db, viewer).map(({ id }) => id)),
    },
  );
}

type PresentFinding = InterventionFinding & { explanation: string; section_id: number };

/** What the viewer's own report of the records finds now. */
export function presentFindings(call: Call): PresentFinding[] {
  // Each rule can find several things, so the lists are flattened into one. The section goes along
  // because a new intervention stores it, and later access depends on it.
  return checkRecords(scopeOf(call)).flatMap(({ rule, found }) =>
    found.map(({ id, entity, explanation, section_id }) => ({
      id,
      title: entity ? `${rule.title} · ${entity}` : rule.title,
      explanation,
      section_id,
    })),
  );
}

/** The staff who have an account: others would never read of it. */
export function assignablePeople({ db, viewer }: Call): AssignablePerson[] {
  const accounts = db.all<Omit<AssignablePerson, 'position'> & { role: string }>(
    `SELECT id, lastname, firstname, middlename, suffix, role FROM users u
     WHERE school_id = ? AND ${worksHere} ORDER BY list_name, id`,
    [viewer.school_id],
  );
  // The role's label becomes the position, and accounts whose role isn't viewed as staff drop out.
  // The role itself isn't passed on.
  return accounts.flatMap(({ role, ...person }) => {
    const { viewer: mode, label } = roleOf(role);
    return mode === 'staff' ? [{ ...person, position: label }] : [];
  });
}
