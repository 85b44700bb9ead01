import type { Call, Viewer } from '../core/request.ts';
import { knowsLearner } from '../directory/learnerInReach.ts';
import { idList } from '../directory/reach.ts';

export type Parent = {
  id: number;
  firstname: string;
  middlename: string | null;
  lastname: string;
  suffix: string | null;
  spoken_name: string;
  sex: string | null;
  contact_number: string | null;
  email: string | null;
  occupation: string | null;
  education_level: string | null;
  monthly_income: string | null;
  address: string | null;
  is_deceased: number;
  family_status: string | null;
  /** One for each of the learners. */
  relationships: string;
  photo: number;
};

export function parentsOf({ db }: Call, learners: number[]): Parent[] {
  return db.all<Parent>(
    `SELECT p.*, group_concat(DISTINCT f.relationship || COALESCE(':' || f.guardian_relationship, '')) AS relationships,
       EXISTS (SELECT 1 FROM photos o WHERE o.owner_type = 'parent' AND o.owner_id = p.id) AS photo
     FROM family_links f JOIN parents p ON p.id = f.parent_id
     WHERE f.learner_id IN (SELECT value FROM json_each(?)) AND p.is_active = 1 GROUP BY p.id ORDER BY MIN(f.id)`,
    [idList(learners)],
  );
}

/** Parents are known to themselves, and to whoever may open the family record of one of their children. */
export function knowsParent(call: Call, id: number): boolean {
  const { db, viewer } = call;
  if (id === viewer.account.parent_id) return true;
  if (!viewer.flags.has('view_family_links')) return false;
  return db
    .all<{ learner_id: number }>(
      `SELECT f.learner_id FROM family_links f JOIN parents p ON p.id = f.parent_id AND p.is_active = 1
       JOIN learners l ON l.id = f.learner_id AND l.is_active = 1 WHERE p.id = ?`,
      [id],
    )
    .some(({ learner_id }) => knowsLearner(call, learner_id));
}

/**
 * In SQL: whether the viewer may read of the learner `l` as the child of somebody whom they know. A parent learns only of
 * their own: the other one may have children elsewhere.
 */
export const isChildFor = ({ viewerMode, account }: Viewer): string =>
  viewerMode === 'family'
    ? `l.id IN (SELECT learner_id FROM family_links WHERE parent_id = ${Number(account.parent_id)})`
    : 'TRUE';

export function contactsOf({ contact_number, email }: Parent) {
  return [
    ...(contact_number ? [{ type: 'phone', value: contact_number }] : []),
    ...(email ? [{ type: 'email', value: email }] : []),
  ];
}

export const profileOf = (parent: Parent) => ({
  sex: parent.sex,
  occupation: parent.occupation,
  education_level: parent.education_level,
  monthly_income: parent.monthly_income,
  status: parent.is_deceased ? 'Deceased' : 'Living',
  family_status: parent.family_status,
  address: parent.address,
});

export type Union = { parent_one_id: number; parent_two_id: number; status: string };

/** How it stands between any two of these parents. */
export function unionsOf({ db }: Call, parents: number[]): Union[] {
  const values = { parents: idList(parents) };
  return db.all<Union>(
    `SELECT * FROM parent_unions WHERE parent_one_id IN (SELECT value FROM json_each(:parents))
       AND parent_two_id IN (SELECT value FROM json_each(:parents))`,
    values,
  );
}
