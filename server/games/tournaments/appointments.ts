/*
 * Takes a scheduled tournament match from the first proposal of a time to the opened game. The
 * agreement lives in the match's row as a proposal, a time and the list of users who accepted it.
 * Proposing, accepting and declining rewrite these, and starting checks them before it opens a
 * room. Changes go to the database and not to the `tournament` passed in, which still shows the
 * old state afterwards.
 */
import { notify } from '../../app/notify.ts';
import { forbidden, invalid, overtaken } from '../../core/errors.ts';
import { oneOf, optional, readFields, text } from '../../core/fields.ts';
import { type Call, pathId } from '../../core/request.ts';
import { refereeOf } from '../referees.ts';
import { openMatch } from '../table/rooms.ts';
import { matchForm } from './settings.ts';
import type { Tournament } from './store.ts';

/** The players of a match agree on its time, and begin it together. */
export function changeMatch(call: Call, tournament: Tournament): void {
  const { db, now, viewer, body } = call;
  const match = tournament.matches.find((found) => found.id === pathId(call, 'matchId'));
  const members = match ? tournament.entries.filter((entry) => match.participants.includes(entry.id)) : [];
  const people = members.flatMap((entry) => entry.members);
  const user = viewer.account.id;
  // An unknown match and one that the viewer doesn't play in get the same refusal.
  if (!match || !people.includes(user)) throw forbidden('Only the players of this match can do this.');
  const { action, scheduled_at } = readFields(body, {
    action: oneOf('propose', 'accept', 'decline', 'start'),
    scheduled_at: optional(text(40)),
  });
  // Both press it when the time has come.
  if (match.status === 'active' && action === 'start') return;
  // A second 'start' has returned already; whatever else comes after the beginning is refused.
  if (match.status !== 'scheduled') throw overtaken('This match has begun.');
  // The set keeps a user who accepts twice from being listed twice.
  const withOwn = [...new Set([...match.accepted, user])];
  // The three columns are written together, so no acceptance outlives the time it was given for.
  const agree = (isProposed: boolean, time: string | null, accepted: number[]) =>
    db.run('UPDATE tournament_matches SET is_proposed = ?, scheduled_at = ?, accepted = ? WHERE id = ?', [
      isProposed,
      time,
      JSON.stringify(accepted),
      match.id,
    ]);
  if (action === 'propose') {
    // Null proposes a match without a fixed time, which may start as soon as everyone has
    // accepted.
    const moment = scheduled_at === null ? null : new Date(scheduled_at);
    if (moment && Number.isNaN(moment.getTime()))
      throw invalid({ scheduled_at: ['Scheduled at must be a time.'] });
    // One form in UTC for all times makes them comparable as text, which the steps below rely on.
    const time = moment?.toISOString() ?? null;
    // Whoever proposes what the other one has just proposed agrees.
    agree(true, time, match.is_proposed && time === match.scheduled_at ? withOwn : [user]);
    tellOthers(call, tournament, people, 'proposes a match');
  } else if (action === 'decline') agree(false, null, []);
  else if (!match.is_proposed) throw invalid({ action: ['Propose a time first.'] });
  else if (action === 'accept') {
    // Somebody may have proposed another time while this player read the last one.
    if ('scheduled_at' in body && scheduled_at !== match.scheduled_at) {
      // The comparison is of text, so the client must send back the stored form. The same moment
      // written with another offset counts as a different time. A client that leaves the field out
      // accepts whatever stands.
      throw overtaken('Another time has been proposed. Look at it again.');
    }
    agree(true, match.scheduled_at, withOwn);
  } else {
    // In a match of pairs this means all four people, not one from each entry.
    if (!people.every((member) => match.accepted.includes(member))) {
      throw invalid({ action: ['Everyone must accept the time first.'] });
    }
    // Times in this form sort as text in the order of time. The agreed moment itself is late
    // enough.
    if (match.scheduled_at && match.scheduled_at > now.toISOString()) {
      throw invalid({ action: ['The agreed time has not come yet.'] });
    }
    // Partners sit across from each other.
    const seated = members.some((entry) => entry.members.length > 1)
      ? [0, 1].flatMap((place) => members.flatMap((entry) => entry.members[place] ?? []))
      : people;
    // Entries [a, b] and [c, d] are seated as a, c, b, d, which puts partners on sides 0 and 2,
    // and 1 and 3.
    const form = matchForm(tournament.kind, tournament.settings);
    // The first in `seated` becomes the host, whoever pressed start. The room comes before the
    // update, which needs its id; if opening it throws, the update isn't reached.
    const game = openMatch(call, refereeOf(tournament.kind), form, seated);
    db.run("UPDATE tournament_matches SET status = 'active', game_id = ? WHERE id = ?", [game.id, match.id]);
  }
}

function tellOthers(
  call: Call,
  { kind, id: number, name, players }: Tournament,
  people: number[],
  deed: string,
) {
  const own = call.viewer.account.id;
  // The name comes from the tournament's players, and the general words stand in for a user who
  // isn't among them.
  const who = players.find(({ user_id }) => user_id === own)?.name ?? 'A player';
  for (const user of people.filter((other) => other !== own)) {
    notify(
      call,
      { user },
      { title: name, body: `${who} ${deed}.`, path: `/games/${kind}?tournament=${number}` },
    );
  }
}
