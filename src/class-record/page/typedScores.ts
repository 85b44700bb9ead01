import { startTransition, useLayoutEffect, useMemo, useReducer, useState } from 'react';
import { type ScoredLearner, type ScoreEntry, type ScoreNote, withLearnerScores } from '../scores';

/** What has been typed for one learner since the record was read or saved. */
type LearnerScores = {
  /** By item. */
  entries: ReadonlyMap<number, ScoreEntry>;
  /** Why a score isn't what was typed, by field. */
  notes: ReadonlyMap<string, ScoreNote>;
};

const none: LearnerScores = { entries: new Map(), notes: new Map() };

function withNote(notes: LearnerScores['notes'], field: string, note?: ScoreNote): LearnerScores['notes'] {
  const all = new Map(notes);
  if (note) all.set(field, note);
  else all.delete(field);
  return all;
}

export type TypedScores = ReturnType<typeof createTypedScores>;

/** Holds typed scores beside the record, so that a digit draws its own learner's row and nothing else. */
export function createTypedScores() {
  const byLearner = new Map<number, LearnerScores>();
  const listeners = new Map<number, Set<() => void>>();

  function set(learnerId: number, scores: LearnerScores) {
    byLearner.set(learnerId, scores);
    for (const listener of listeners.get(learnerId) ?? []) listener();
  }

  const of = (learnerId: number) => byLearner.get(learnerId) ?? none;

  return {
    of,

    put(entry: ScoreEntry, field: string, note?: ScoreNote) {
      const { entries, notes } = of(entry.student_id);
      set(entry.student_id, {
        entries: new Map(entries).set(entry.grade_item_id, entry),
        notes: withNote(notes, field, note),
      });
    },

    say(learnerId: number, field: string, note?: ScoreNote) {
      const { entries, notes } = of(learnerId);
      set(learnerId, { entries, notes: withNote(notes, field, note) });
    },

    /** Only these have yet to come into the record; the notes stay. */
    keepOnly(waiting: Iterable<ScoreEntry>) {
      const kept = new Map<number, Map<number, ScoreEntry>>();
      for (const entry of waiting) {
        const entries = kept.get(entry.student_id) ?? new Map<number, ScoreEntry>();
        kept.set(entry.student_id, entries.set(entry.grade_item_id, entry));
      }
      for (const learnerId of new Set([...byLearner.keys(), ...kept.keys()])) {
        const { entries, notes } = of(learnerId);
        const own = kept.get(learnerId) ?? none.entries;
        if (entries.size > 0 || own.size > 0) set(learnerId, { entries: own, notes });
      }
    },

    subscribe(learnerId: number, listener: () => void) {
      const own = listeners.get(learnerId) ?? new Set();
      listeners.set(learnerId, own.add(listener));
      return () => void own.delete(listener);
    },
  };
}

/** The learner as the screen shows it: with the scores that have just been typed. */
export function useTypedLearner<Learner extends ScoredLearner>(typed: TypedScores, saved: Learner) {
  const { id } = saved;
  const [{ entries, notes }, setScores] = useState(() => typed.of(id));
  useLayoutEffect(() => {
    const read = () => setScores(typed.of(id));
    read();
    // The field shows a digit by itself; its row follows.
    return typed.subscribe(id, () => startTransition(read));
  }, [typed, id]);
  const learner = useMemo(() => withLearnerScores(saved, entries.values()), [saved, entries]);
  return { learner, notes };
}

/** What the learners have by now, also in the middle of a key press. */
export const typedLearners = <Learner extends ScoredLearner>(
  typed: TypedScores,
  saved: readonly Learner[],
): Learner[] => saved.map((learner) => withLearnerScores(learner, typed.of(learner.id).entries.values()));

/** Several learners as the screen shows them. */
export function useTypedLearners<Learner extends ScoredLearner>(
  typed: TypedScores,
  saved: readonly Learner[],
): Learner[] {
  const [, redraw] = useReducer((times: number) => times + 1, 0);
  useLayoutEffect(() => {
    const stops = saved.map(({ id }) => typed.subscribe(id, () => startTransition(redraw)));
    return () => {
      for (const stop of stops) stop();
    };
  }, [typed, saved]);
  return typedLearners(typed, saved);
}
