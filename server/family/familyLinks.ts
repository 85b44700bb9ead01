/*
 * Answers the read requests on families, as one record seen either from a learner or from a
 * parent. Both handlers collect the adults and the children around the path's id and pass them to
 * familyRecord, which works out what this viewer may call, edit or read and shapes the answer. The
 * helpers work on lists already loaded, mostly on the links between adults and learners, so
 * siblings and households follow from the same rows. The order of childrenOf, eldest first,
 * carries through to the age order of siblings.
 */
import type { Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import { notFound } from '../core/errors.ts';
import { type Call, pathId } from '../core/request.ts';
import { answersFor, knowsLearner, requireLearner } from '../directory/learnerInReach.ts';
import { ptaBadgesOf } from '../directory/officers.ts';
import { idList, learnerIdsInReach } from '../directory/reach.ts';
import { hasPhoto } from '../directory/roster.ts';
import { familyDirectory, familyLinkOptions } from './familyDirectory.ts';
import { learnersInCare, mayBeLeft } from './familyEdits.ts';
import { familyScope, labelOf, labelsOf, type Relationship } from './familyTexts.ts';
import {
  contactsOf,
  isChildFor,
  type Parent,
  parentsOf,
  profileOf,
  type Union,
  unionsOf,
} from './parentRecords.ts';

/**
 * The permission only opens the routes. Which children, contacts and household details come back
 * is decided per viewer further down.
 */
export const familyLinkRoutes: Routes = {
  'GET /family-links/options': holders('view_family_links')(familyLinkOptions),
  'GET /family-links/parents': holders('view_family_links')(familyDirectory),
  'GET /family-links/parents/:id': holders('view_family_links')(familyOfParent),
  'GET /family-links/students/:id': holders('view_family_links')(familyOfLearner),
};

/**
 * One row of childrenOf: the learner together with one class place, the latest up to the viewer's
 * selected year. Grade, section and standing belong to that place and not necessarily to the
 * selected year.
 */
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
  has_left: number;
  exit_type: string | null;
  /** The latest year in which the learner was here, up to the selected one. */
  year_id: number;
  year_label: string;
  /** All years, as JSON. */
  years: string;
  photo: number;
};
/**
 * A row of family_links. The wording in guardian_relationship goes with the relationship
 * 'guardian'.
 */
type Link = {
  parent_id: number;
  learner_id: number;
  relationship: Relationship;
  guardian_relationship: string | null;
};

/** A learner with parents, brothers and sisters, for the family and the staff who may call it. */
function familyOfLearner(call: Call) {
  const learner = requireLearner(call);
  const parents = parentsOf(call, [learner.id]);
  const [owner] = parents;
  if (!owner) throw notFound('No family is recorded for this learner.');
  // Still too wide: a guardian's other wards are in here as well, so the next two steps keep only
  // real brothers and sisters.
  const known = childrenOf(call, idsOf(parents));
  const isOneFamily = siblingsBy(linksOf(call, idsOf(known)));
  const everyone = known.filter(({ id }) => id === learner.id || isOneFamily(learner.id, id));
  return familyRecord(call, { owner, parents, everyone, isChild: ({ id }) => id === learner.id });
}

/** Siblings share a mother or father. Only where one of the two has neither on record, a common guardian makes them siblings. */
function siblingsBy(links: Link[]): (one: number, other: number) => boolean {
  const adultsOf = (learner: number, isGuardian: boolean) =>
    links
      .filter(
        ({ learner_id, relationship }) =>
          learner_id === learner && (relationship === 'guardian') === isGuardian,
      )
      .map(({ parent_id }) => parent_id);
  // With mother 5 and guardian 8 on one side and father 8 on the other, both have a parent known
  // and share none, so they aren't siblings. If the first had guardian 8 alone, the second rule
  // would apply and 8 would join them.
  return (one, other) => {
    const [own, theirs] = [adultsOf(one, false), adultsOf(other, false)];
    if (own.length > 0 && theirs.length > 0) return own.some((parent) => theirs.includes(parent));
    const all = [...theirs, ...adultsOf(other, true)];
    return [...own, ...adultsOf(one, true)].some((adult) => all.includes(adult));
  };
}

/** A parent with the children, and with whom they share them. */
function familyOfParent(call: Call) {
  const id = pathId(call);
  const { db, viewer } = call;
  const everyone = childrenOf(call, [id]);
  // Of a child's other parent only those learn who may know the child's family.
  const inReach = new Set(learnerIdsInReach(db, viewer));
  // Parents are read through the children in the viewer's reach. A parent of a child out of reach
  // stays unnamed, unless they share another child who is within it.
  const parents = parentsOf(
    call,
    idsOf(everyone).filter((child) => inReach.has(child)),
  );
  const owner = parents.find((parent) => parent.id === id);
  // The owner is missing when the id doesn't exist, has no children, or has none in reach. All
  // three give the same answer, so it doesn't reveal which it was.
  if (!owner) throw notFound('This family was not found.');
  return familyRecord(call, { owner, parents, everyone, isChild: () => true });
}

/**
 * What the two handlers hand to familyRecord. The owner is one of the parents, and children's
 * relationships are stated towards the owner.
 */
type Family = {
  owner: Parent;
  parents: Parent[];
  /** The eldest first. */
  everyone: Learner[];
  /** The others are brothers and sisters. */
  isChild: (learner: Learner) => boolean;
};

function familyRecord(call: Call, { owner, parents, everyone, isChild }: Family) {
  const { viewer } = call;
  // These links can name adults who are not in parents, such as the other parent of a
  // half-sibling. Code that uses them has to look people up in parents and not show the ids by
  // themselves.
  const links = linksOf(call, idsOf(everyone));
  // Subject teachers know the families of their classes; calling them is for those who answer for a child of theirs.
  const answered = idsOf(everyone.filter((learner) => answersFor(call, learner)));
  const mayCall = isParentOf(answered, links);
  // How a household lives is for those who keep its records.
  const inCare = learnersInCare(call, idsOf(everyone));
  const mayEdit = isParentOf(inCare, links);
  // One parent in the viewer's care opens the unions for the whole record. Otherwise unions stays
  // empty, and the status of every household comes out as null.
  const keeps = parents.some(mayEdit);
  const children = everyone.filter(isChild);
  // Empty on a parent's record, where everyone counts as a child. On a learner's record children
  // holds that learner at most, so children[0] is the one the sibling types are measured against.
  const siblings = everyone.filter((learner) => !isChild(learner));
  const unions = keeps ? unionsOf(call, idsOf(parents)) : [];
  // The profile key is left out altogether, not sent as null, for a parent whom the viewer can't
  // edit.
  const personOf = (parent: Parent) => ({
    id: parent.id,
    display_name: parent.spoken_name,
    profile_photo_ready: Boolean(parent.photo),
    ...(mayEdit(parent) && { profile: profileOf(parent) }),
  });
  const wireOf = (learner: Learner) => ({
    id: learner.id,
    display_name: learner.name,
    grade: { id: learner.grade_id, name: learner.grade_name, level: learner.level },
    section: { id: learner.section_id, name: learner.section_name },
    profile_photo_ready: Boolean(learner.photo) && knowsLearner(call, learner.id),
    ...standingOf(learner, viewer.school_year_id),
    school_year: { id: learner.year_id, label: learner.year_label },
  });
  return {
    scope: familyScope(call),
    parent: { ...nameOf(owner), id: owner.id },
    parents: parents.map((parent) => ({
      ...personOf(parent),
      relationship_labels: labelsOf(parent.relationships),
      contacts: mayCall(parent) ? contactsOf(parent) : [],
      pta_badges: ptaBadgesOf(call, [parent.id]),
      can_edit: mayEdit(parent),
      may_leave: mayEdit(parent) ? mayBeLeft(call, parent.id, inCare) : [],
    })),
    children: children.map((child) => {
      // The relationship is the owner's towards this child, so a man can be father of one child
      // and guardian of another on the same record.
      const link = links.find(
        ({ parent_id, learner_id }) => parent_id === owner.id && learner_id === child.id,
      );
      const value = link?.relationship ?? 'guardian';
      return {
        ...wireOf(child),
        relationship: { value, label: labelOf(`${value}:${link?.guardian_relationship}`) },
        school_years: JSON.parse(child.years),
        can_edit: inCare.includes(child.id),
      };
    }),
    siblings: siblings.map((sibling) => ({
      ...wireOf(sibling),
      sibling_type: siblingType(sibling, children[0]),
      age_order: everyone.indexOf(sibling) + 1,
    })),
    branches: branchesOf(parents, links).map((branch) => ({
      ...branch,
      parents: branch.parents.map(personOf),
      status: statusAmong(branch.parents, unions),
    })),
    unions,
    summary: {
      children_count: children.length,
      siblings_count: siblings.length,
      relationship_labels: labelsOf(owner.relationships),
    },
    permissions: {
      can_view_contacts: parents.some(mayCall),
      can_view_profile_details: keeps,
      can_update_family_status: keeps,
    },
  };
}

/** Who finished school is no longer enrolled, and left for no reason that would have to be given. */
export function standingOf(
  {
    year_id,
    has_left,
    exit_type,
    enrollment_status,
  }: Pick<Learner, 'year_id' | 'has_left' | 'exit_type' | 'enrollment_status'>,
  schoolYear: number,
) {
  // A learner whose latest place lies in an earlier year isn't active, even if nothing says that
  // they left.
  const is_active = year_id === schoolYear && !has_left;
  // A value like 'moved_away' would read 'Moved away'. Without an exit type this stays null, and
  // so does the status of a learner who is no longer active.
  const left = exit_type && exit_type.charAt(0).toUpperCase() + exit_type.slice(1).replaceAll('_', ' ');
  return { is_active, enrollment_status: is_active ? enrollment_status : left };
}

/**
 * Builds a test for one parent from a set of learners. A guardian's link counts as much as a
 * mother's or father's, and an empty set makes the test fail for everybody.
 */
const isParentOf =
  (learners: number[], links: Link[]) =>
  ({ id }: Parent): boolean =>
    links.some(({ parent_id, learner_id }) => parent_id === id && learners.includes(learner_id));

/**
 * Both partners must belong to the household, so one with a single parent has no status even if
 * that parent has a union with someone else.
 */
const statusAmong = (parents: Parent[], unions: Union[]) =>
  unions.find((union) =>
    [union.parent_one_id, union.parent_two_id].every((id) => parents.some((parent) => parent.id === id)),
  )?.status ?? null;

/** A household for each father and mother who have children together; guardians only where there is neither. */
function branchesOf(parents: Parent[], links: Link[]) {
  const households = new Map<string, { key: string; parents: Parent[]; student_ids: number[] }>();
  for (const learner of new Set(links.map(({ learner_id }) => learner_id))) {
    const own = links.filter(({ learner_id }) => learner_id === learner);
    const linkedAs = (relationships: string[]) =>
      parents.filter(({ id }) =>
        own.some(({ parent_id, relationship }) => parent_id === id && relationships.includes(relationship)),
      );
    const ancestors = linkedAs(['mother', 'father']);
    const known = ancestors.length ? ancestors : linkedAs(['guardian']);
    // The key follows the order of parents and not that of the links, so the same couple gives the
    // same key for each child. With parents 5 and 8, learners 1 and 2 of both fall under '5-8',
    // and learner 3 of 8 alone falls under '8': two households.
    const key = idsOf(known).join('-');
    const household = households.get(key) ?? { key, parents: known, student_ids: [] };
    household.student_ids.push(learner);
    households.set(key, household);
  }
  return [...households.values()];
}

const idsOf = (people: { id: number }[]) => people.map(({ id }) => id);

function linksOf({ db }: Call, learners: number[]): Link[] {
  return db.all<Link>(
    `SELECT parent_id, learner_id, relationship, guardian_relationship FROM family_links
     WHERE learner_id IN (SELECT value FROM json_each(?)) ORDER BY id`,
    [idList(learners)],
  );
}

/** The children of any of these parents who are here, or were in an earlier year; the eldest first. */
function childrenOf({ db, viewer }: Call, parents: number[]): Learner[] {
  // The join on a single place id gives one row per learner. Years are compared by start date, not
  // by id, and a learner with no place up to the selected year drops out. The years column ignores
  // that limit and lists every enrolment. Sorting by id after birthdate keeps twins in a steady
  // order.
  return db.all<Learner>(
    `SELECT l.id, l.spoken_name AS name, l.sex, l.birthdate, g.id AS grade_id, g.name AS grade_name,
       g.level, s.id AS section_id, s.section_name, e.enrollment_status, e.exit_type, e.has_left, y.id AS year_id, y.label AS year_label,
       (SELECT json_group_array(json_object('id', id, 'label', label)) FROM school_years
        WHERE id IN (SELECT school_year_id FROM enrollments WHERE learner_id = l.id)) AS years,
       ${hasPhoto()} AS photo
     FROM learners l JOIN class_places e ON e.id = (
       SELECT latest.id FROM class_places latest JOIN school_years of ON of.id = latest.school_year_id
       WHERE latest.learner_id = l.id
         AND of.start_date <= (SELECT start_date FROM school_years WHERE id = :year)
       ORDER BY of.start_date DESC LIMIT 1)
     JOIN school_years y ON y.id = e.school_year_id
     JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE l.is_active = 1
       AND l.id IN (SELECT learner_id FROM family_links WHERE parent_id IN (SELECT value FROM json_each(:parents)))
       AND ${isChildFor(viewer)}
     ORDER BY l.birthdate, l.id`,
    { year: viewer.school_year_id, parents: idList(parents) },
  );
}

function siblingType({ sex, birthdate }: Learner, self: Learner | undefined): string {
  const kind = sex === 'Male' ? 'brother' : 'sister';
  // Equal birthdates are taken as twins before the comparison below, which would otherwise call
  // both of them younger.
  if (birthdate === self?.birthdate) return `Twin ${kind}`;
  // Dates are compared as text, which works for dates written year first: '2010-03-01' comes
  // before '2012-05-09', so that sibling is older.
  return `${birthdate < (self?.birthdate ?? '') ? 'Older' : 'Younger'} ${kind}`;
}

function nameOf({ firstname, middlename, lastname, suffix, spoken_name }: Parent) {
  return { firstname, middlename, lastname, suffix, display_name: spoken_name };
}
