import type {
  LearnerFlag,
  LearnerFlags,
  OtherInformation,
} from '../../src/app/prompts/learnerInformation.ts';
import type { Routes } from '../core/api.ts';
import { forbidden, notFound } from '../core/errors.ts';
import { flag, readFields } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { editableSections, keeps } from './learners.ts';
import { learnerIdsInReach, learnerIdsOfFamily } from './reach.ts';

/** The support that a learner is entitled to, as the learner, the family or the adviser ticks it. */
export const otherInformationRoutes: Routes = {
  'GET /tavrel/students/:id/other-information': (call) => otherInformation(requireLearner(call)),
  'PUT /tavrel/students/:id/other-information': saveFlags,
};

/** The names under which the school's forms know them. */
const tagOf: Record<LearnerFlag, string> = {
  is_4ps_beneficiary: 'four_ps',
  is_alive_learner: 'alive',
  is_sned_recipient: 'sned',
  is_muslim_learner: 'muslim',
  is_ip_learner: 'ip',
};
const flags = Object.keys(tagOf) as LearnerFlag[];

export function flagsOf(tags: string): LearnerFlags {
  const known = JSON.parse(tags) as Record<string, boolean>;
  return Object.fromEntries(flags.map((name) => [name, Boolean(known[tagOf[name]])])) as LearnerFlags;
}

type Row = { id: number; section_id: number; learner_tags: string };

/** Complete once each of them has been answered. */
function otherInformation({ learner_tags }: Row): OtherInformation {
  const known = JSON.parse(learner_tags) as Record<string, boolean>;
  return { ...flagsOf(learner_tags), completed: flags.every((name) => tagOf[name] in known) };
}

function requireLearner(call: Call): Row {
  const { db, viewer } = call;
  const learner = pathId(call);
  const row = learnerIdsInReach(db, viewer, learner).includes(learner)
    ? db.get<Row>(
        `SELECT l.id, l.learner_tags, e.section_id FROM learners l
         JOIN enrollments e ON e.learner_id = l.id AND e.is_active = 1 AND e.school_year_id = ? WHERE l.id = ?`,
        [viewer.school_year_id, learner],
      )
    : undefined;
  if (!row || !keeps(call).of(row)) throw notFound('This learner was not found.');
  return row;
}

/** One box, or the whole form; what isn't named stays. */
function saveFlags(call: Call): OtherInformation {
  const { db, viewer, body } = call;
  const row = requireLearner(call);
  const mayChange =
    learnerIdsOfFamily(db, viewer).includes(row.id) ||
    editableSections(call).some((section) => section.id === row.section_id);
  if (!mayChange) throw forbidden('Only the adviser, the registrar and the family change this.');
  const named = flags.filter((name) => name in body);
  const sent = readFields(body, Object.fromEntries(named.map((name) => [name, flag])));
  const tags = JSON.parse(row.learner_tags) as Record<string, boolean>;
  for (const name of named) tags[tagOf[name]] = Boolean(sent[name]);
  const learner_tags = JSON.stringify(tags);
  db.run('UPDATE learners SET learner_tags = ? WHERE id = ?', [learner_tags, row.id]);
  return otherInformation({ ...row, learner_tags });
}
