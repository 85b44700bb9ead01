import { useRef, useState } from 'react';
import { clampScore, type Score, type ScoredLearner, type ScoreEntry } from '../../scores';
import type { AssignmentGroup, GradeItem } from '../../types';
import { typedLearners } from '../typedScores';
import type { ClassRecordPageState } from '../useClassRecord';
import { entryOf, groupFields, groupValue, isUnequal, rubricEntry } from './sharedScores';

type Options = Pick<ClassRecordPageState, 'typed' | 'putScores'> & {
  group: AssignmentGroup;
  item: GradeItem;
  /** Its members, as the record has them. */
  saved: ScoredLearner[];
};

const isWithin = (text: string, max: number) => {
  const score = Number(text);
  return score >= 0 && score <= max;
};

/**
 * Typing for a whole group. Every valid key gives all members their score; a field keeps a text of its own only while
 * someone is in it, or as long as it is refused or waits for the other criteria.
 */
export function useGroupTyping({ group, item, saved, typed, putScores }: Options) {
  const [texts, setTexts] = useState<Record<string, string>>({});
  const [outcome, setOutcome] = useState<{ text: string; isRefusal: boolean } | null>(null);
  /** What the members had when the field was entered, and whether it has changed since. */
  const before = useRef({ entries: [] as ScoreEntry[], wasUnequal: false, isChanged: false });
  const fields = groupFields(item);
  const field = String(item.id);

  const textOf = (members: readonly ScoredLearner[], key: string, given = texts) =>
    given[key] ?? String(groupValue(members, item, key));
  const isRefused = (key: string) => {
    const text = texts[key];
    const max = fields.find((one) => one.key === key)?.max ?? 0;
    return text !== undefined && !isWithin(text, max);
  };
  /** What all fields say together; null while one is blank or refused. */
  const wholeScore = (members: readonly ScoredLearner[], given = texts): Record<string, Score> | null => {
    const filled = fields.flatMap(({ key, max }) => {
      const text = textOf(members, key, given);
      return text !== '' && isWithin(text, max) ? [[key, clampScore(text, max)]] : [];
    });
    return filled.length === fields.length ? Object.fromEntries(filled) : null;
  };
  const giveAll = (given: Record<string, Score>) => {
    const members = typedLearners(typed, saved);
    const [first] = members;
    if (!first) return;
    const entry = item.rubric_enabled
      ? rubricEntry(first, item, given)
      : {
          ...entryOf(first, item),
          score: given.score === '' ? null : (given.score ?? null),
          rubric_scores: null,
        };
    putScores(
      members.map(({ id }) => ({ ...entry, student_id: id })),
      field,
    );
  };

  return {
    textOf,
    isRefused,
    outcome,

    enter() {
      const members = typedLearners(typed, saved);
      const entries = members.map((member) => entryOf(member, item));
      before.current = { entries, wasUnequal: isUnequal(members, item), isChanged: false };
    },

    type(key: string, text: string) {
      setOutcome(null);
      const now = { ...texts, [key]: text };
      setTexts(now);
      const max = fields.find((one) => one.key === key)?.max ?? 0;
      const whole = wholeScore(typedLearners(typed, saved), now);
      // What members have of their own gives way to a whole score only.
      if (isWithin(text, max) && (whole || !before.current.wasUnequal)) {
        before.current.isChanged = true;
        giveAll(whole ?? { [key]: clampScore(text, max) });
      } else if (before.current.isChanged) {
        // The first digits of a number that is too high were no score.
        before.current.isChanged = false;
        putScores(before.current.entries, field);
      }
    },

    leave() {
      const waits = isUnequal(typedLearners(typed, saved), item);
      const kept = Object.entries(texts).filter(([key, text]) => isRefused(key) || (waits && text !== ''));
      setTexts(Object.fromEntries(kept));
    },

    apply() {
      const whole = wholeScore(typedLearners(typed, saved));
      const { name } = group;
      if (whole) {
        giveAll(whole);
        setTexts({});
      }
      const refusal = item.rubric_enabled
        ? 'Enter valid points for every rubric criterion before applying the group score.'
        : `Enter a score from 0 to ${item.highest_possible_score}.`;
      const done = item.rubric_enabled
        ? `${name} rubric points applied equally and will autosave.`
        : `${name} score applied and will autosave.`;
      setOutcome({ text: whole ? done : refusal, isRefusal: !whole });
    },
  };
}
