/*
 * Reads and saves five yes-or-no answers about a learner, which are stored together as JSON in
 * `learner_tags`. Both routes pass `requireKept`, and saving then asks for more: the family, or a
 * section that the viewer may edit. `tagOf` translates between field names and stored tags in both
 * directions.
 */
import type {
  LearnerFlag,
  LearnerFlags,
  OtherInformation,
} from '../../src/app/prompts/learnerInformation.ts';
import type { Routes } from '../core/api.ts';
import { detailKeepers } from '../core/callers.ts';
import { upToDateBody } from '../core/changes.ts';
import { forbidden } from '../core/errors.ts';
import { flag, readFields } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { ofOwnPresent, type ReachedLearner, requireLearner } from './learnerInReach.ts';
import { editableSections, keeps } from './learners.ts';
import { learnerIdsOfFamily } from './reach.ts';

/** The support that a learner is entitled to, as the learner, the family or the adviser ticks it. */
export const otherInformationRoutes: Routes = {
  'GET /tavrel/students/:id/other-information': detailKeepers((call) =>
    otherInformation(requireKept(ofOwnPresent(call))),
  ),
  'PUT /tavrel/students/:id/other-information': detailKeepers((call) => saveFlags(ofOwnPresent(call))),
};

/** The names under which the school's forms know them. */
const tagOf: Record<LearnerFlag, string> = {
  is_4ps_beneficiary: 'four_ps',
  is_alive_learner: 'alive',
  is_sned_recipient: 'sned',
  is_muslim_learner: 'muslim',
  is_ip_learner: 'ip',
};
/**
 * The type of `tagOf` demands a tag for each flag, so this list can't miss one.
 */
const flags = Object.keys(tagOf) as LearnerFlag[];

export function flagsOf(tags: string): LearnerFlags {
  const known = JSON.parse(tags) as Record<string, boolean>;
  // A tag that was never stored reads as false, just like a “no”; only `completed` tells them
  // apart.
  return Object.fromEntries(flags.map((name) => [name, Boolean(known[tagOf[name]])])) as LearnerFlags;
}

/** Complete once each of them has been answered. */
export function otherInformation({ learner_tags }: Pick<ReachedLearner, 'learner_tags'>): OtherInformation {
  const known = JSON.parse(learner_tags) as Record<string, boolean>;
  // Asks whether the key is there, not whether it is true: five stored “no” answers are complete,
  // four “yes” answers aren't.
  return { ...flagsOf(learner_tags), completed: flags.every((name) => tagOf[name] in known) };
}

function requireKept(call: Call): ReachedLearner {
  const learner = requireLearner(call);
  if (!keeps(call).of(learner)) {
    throw forbidden('The other information of this learner is outside your authorized scope.');
  }
  return learner;
}

/** One box, or the whole form; what isn't named stays. */
function saveFlags(call: Call): OtherInformation {
  const { db, viewer, body } = call;
  const row = requireKept(call);
  // Being allowed to read isn't enough to save.
  const mayChange =
    learnerIdsOfFamily(db, viewer).includes(row.id) ||
    editableSections(call).some((section) => section.id === row.section_id);
  if (!mayChange) throw forbidden('Only the adviser, the registrar and the family change this.');
  const named = flags.filter((name) => name in body);
  // Only the flags named in the body get a reader, so a missing box isn't taken for a “no”.
  const sent = readFields(
    upToDateBody(call, flagsOf(row.learner_tags)),
    Object.fromEntries(named.map((name) => [name, flag])),
  );
  // Starts from what is stored, so that unnamed flags, and tags outside `tagOf`, survive the
  // update.
  const tags = JSON.parse(row.learner_tags) as Record<string, boolean>;
  for (const name of named) tags[tagOf[name]] = Boolean(sent[name]);
  const learner_tags = JSON.stringify(tags);
  db.run('UPDATE learners SET learner_tags = ? WHERE id = ?', [learner_tags, row.id]);
  return otherInformation({ ...row, learner_tags });
}
