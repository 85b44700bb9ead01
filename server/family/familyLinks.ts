import type { Routes } from '../core/api.ts';
import { forbidden, notFound } from '../core/errors.ts';
import { type Call, pathId } from '../core/request.ts';
import { requireLearner } from '../directory/learnerInReach.ts';
import { idList, learnerIdsInReach, learnerIdsOfFamily } from '../directory/reach.ts';

export const familyLinkRoutes: Routes = {
  'GET /family-links/students/:id': familyOfLearner,
  'GET /family-links/parents/:id': familyOfParent,
};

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
  const parents = parentsOf(call, [learner.id]);
  const [owner] = parents;
  if (!owner) throw notFound('No family is recorded for this learner.');
  const family = childrenOf(
    call,
    db
      .all<{ id: number }>('SELECT parent_id AS id FROM family_links WHERE learner_id = ?', [learner.id])
      .map(({ id }) => id),
  );
  const self = family.find(({ id }) => id === learner.id);
  const siblings = family.filter((child) => child !== self);
  return {
    ...familyRecord(call, owner, parents, self ? [self] : []),
    siblings: siblings.map((sibling) => ({
      ...wireOf(sibling),
      sibling_type: siblingType(sibling, self),
      age_order: family.indexOf(sibling) + 1,
    })),
    summary: {
      children_count: self ? 1 : 0,
      siblings_count: siblings.length,
      relationship_labels: [labels[owner.relationship]],
    },
  };
}

/** A parent with the children enrolled this year, for whoever may see the family record of one of them. */
function familyOfParent(call: Call) {
  const { db, viewer } = call;
  const id = pathId(call);
  const children = childrenOf(call, [id]);
  const known = new Set(
    viewer.flags.has('view_family_links') ? learnerIdsInReach(db, viewer) : learnerIdsOfFamily(db, viewer),
  );
  const parents = parentsOf(
    call,
    children.map((child) => child.id),
  );
  const owner = parents.find((parent) => parent.id === id);
  if (!owner || !children.some((child) => known.has(child.id))) {
    throw notFound('This family record was not found, or is outside your authorized scope.');
  }
  return {
    ...familyRecord(call, owner, [owner, ...parents.filter((parent) => parent !== owner)], children),
    siblings: [],
    summary: {
      children_count: children.length,
      siblings_count: 0,
      relationship_labels: [labels[owner.relationship]],
    },
  };
}

function familyRecord(call: Call, owner: Parent, parents: Parent[], children: Learner[]) {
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
    children: children.map((child) => ({
      ...wireOf(child),
      relationship: { value: owner.relationship, label: labels[owner.relationship] },
    })),
    permissions: {
      can_view_contacts: true,
      can_view_profile_details: false,
      can_update_family_status: false,
    },
  };
}

function parentsOf({ db }: Call, learners: number[]): Parent[] {
  return db.all<Parent>(
    `SELECT p.id, p.firstname, p.middlename, p.lastname, p.suffix, p.contact_number, f.relationship,
       EXISTS (SELECT 1 FROM photos o WHERE o.owner_type = 'parent' AND o.owner_id = p.id) AS photo
     FROM family_links f JOIN parents p ON p.id = f.parent_id
     WHERE f.learner_id IN (SELECT value FROM json_each(?)) AND p.is_active = 1 GROUP BY p.id ORDER BY MIN(f.id)`,
    [idList(learners)],
  );
}

/** The children of these parents, the eldest first, as enrolled this year. */
function childrenOf({ db, viewer }: Call, parents: number[]): Learner[] {
  return db.all<Learner>(
    `SELECT l.id, l.firstname || ' ' || l.lastname AS name, l.sex, l.birthdate, g.id AS grade_id, g.name AS grade_name,
       g.level, s.id AS section_id, s.section_name, e.enrollment_status,
       EXISTS (SELECT 1 FROM photos o WHERE o.owner_type IN ('student', 'school_photo') AND o.owner_id = l.id) AS photo
     FROM learners l JOIN enrollments e ON e.learner_id = l.id AND e.is_active = 1 AND e.school_year_id = :year
     JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE l.is_active = 1 AND l.id IN (SELECT learner_id FROM family_links
       WHERE parent_id IN (SELECT value FROM json_each(:parents)))
     ORDER BY l.birthdate, l.id`,
    { year: viewer.school_year_id, parents: idList(parents) },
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
