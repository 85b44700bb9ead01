import type { Routes } from '../core/api.ts';
import { forbidden, notFound } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { requireLearner } from '../directory/learnerInReach.ts';
import { learnerIdsOfFamily } from '../directory/reach.ts';

export const familyLinkRoutes: Routes = { 'GET /family-links/students/:id': familyOfLearner };

type Parent = {
  id: number;
  firstname: string;
  middlename: string | null;
  lastname: string;
  suffix: string | null;
  contact_number: string | null;
  relationship: keyof typeof labels;
  photo: number;
};
type Learner = {
  id: number;
  name: string;
  sex: string;
  birthdate: string;
  grade_id: number;
  grade_name: string;
  level: number;
  section_id: number;
  section_name: string;
  enrollment_status: string;
  photo: number;
};

const labels = { mother: 'Mother', father: 'Father', guardian: 'Guardian' };

/** A learner with parents, brothers and sisters, for the family and the staff who may call it. */
function familyOfLearner(call: Call) {
  const { db, viewer } = call;
  const learner = requireLearner(call);
  if (!viewer.flags.has('view_family_links') && !learnerIdsOfFamily(db, viewer).includes(learner.id)) {
    throw forbidden('The family record of this learner is outside your authorized scope.');
  }
  const parents = db.all<Parent>(
    `SELECT p.id, p.firstname, p.middlename, p.lastname, p.suffix, p.contact_number, f.relationship,
       EXISTS (SELECT 1 FROM photos o WHERE o.owner_type = 'parent' AND o.owner_id = p.id) AS photo
     FROM family_links f JOIN parents p ON p.id = f.parent_id
     WHERE f.learner_id = ? AND p.is_active = 1 ORDER BY f.id`,
    [learner.id],
  );
  const [owner] = parents;
  if (!owner) throw notFound('No family is recorded for this learner.');
  const children = childrenOf(call, learner.id);
  const self = children.find(({ id }) => id === learner.id);
  const siblings = children.filter((child) => child !== self);
  const relationship = { value: owner.relationship, label: labels[owner.relationship] };
  return {
    scope: scopeOf(call),
    parent: { ...nameOf(owner), id: owner.id },
    parents: parents.map((parent) => ({
      id: parent.id,
      display_name: nameOf(parent).display_name,
      relationship_labels: [labels[parent.relationship]],
      contacts: parent.contact_number ? [{ type: 'phone', value: parent.contact_number }] : [],
      profile_photo_ready: Boolean(parent.photo),
    })),
    children: self ? [{ ...wireOf(self), relationship }] : [],
    siblings: siblings.map((sibling) => ({
      ...wireOf(sibling),
      sibling_type: siblingType(sibling, self),
      age_order: children.indexOf(sibling) + 1,
    })),
    summary: {
      children_count: self ? 1 : 0,
      siblings_count: siblings.length,
      relationship_labels: [relationship.label],
    },
    permissions: {
      can_view_contacts: true,
      can_view_profile_details: false,
      can_update_family_status: false,
    },
  };
}

/** The learner and everyone who shares a parent, the eldest first, as enrolled this year. */
function childrenOf({ db, viewer }: Call, learner: number): Learner[] {
  return db.all<Learner>(
    `SELECT l.id, l.firstname || ' ' || l.lastname AS name, l.sex, l.birthdate, g.id AS grade_id, g.name AS grade_name,
       g.level, s.id AS section_id, s.section_name, e.enrollment_status,
       EXISTS (SELECT 1 FROM photos o WHERE o.owner_type IN ('student', 'school_photo') AND o.owner_id = l.id) AS photo
     FROM learners l JOIN enrollments e ON e.learner_id = l.id AND e.is_active = 1 AND e.school_year_id = :year
     JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE l.is_active = 1 AND (l.id = :learner OR l.id IN (SELECT learner_id FROM family_links WHERE parent_id IN
       (SELECT parent_id FROM family_links WHERE learner_id = :learner)))
     ORDER BY l.birthdate, l.id`,
    { year: viewer.school_year_id, learner },
  );
}

function wireOf(learner: Learner) {
  return {
    id: learner.id,
    display_name: learner.name,
    grade: { id: learner.grade_id, name: learner.grade_name, level: learner.level },
    section: { id: learner.section_id, name: learner.section_name },
    profile_photo_ready: Boolean(learner.photo),
    enrollment_status: learner.enrollment_status,
  };
}

function siblingType({ sex, birthdate }: Learner, self: Learner | undefined): string {
  const kind = sex === 'Male' ? 'brother' : 'sister';
  if (birthdate === self?.birthdate) return `Twin ${kind}`;
  return `${birthdate < (self?.birthdate ?? '') ? 'Older' : 'Younger'} ${kind}`;
}

function nameOf({ firstname, middlename, lastname, suffix }: Parent) {
  const display_name = [firstname, middlename, lastname, suffix].filter(Boolean).join(' ');
  return { firstname, middlename, lastname, suffix, display_name };
}

function scopeOf({ db, viewer }: Call) {
  return {
    school_year: db.get('SELECT id, label, is_current FROM school_years WHERE id = ?', [
      viewer.school_year_id,
    ]),
    school: db.get('SELECT id, name FROM schools WHERE id = ?', [viewer.school_id]),
  };
}
