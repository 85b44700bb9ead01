import { useRef, useState } from 'react';
import { countedScore, isSlipDeleted, type Score, type ScoredLearner, type ScoreTyping } from '../../scores';
import type { AssignmentGroup, GradeItem } from '../../types';
import { typedLearners } from '../typedScores';
import type { ClassRecordPageState } from '../useClassRecord';
import { entryOf, groupFields, groupValue, isUnequal, rubricEntry } from './sharedScores';

type Options = Pick<ClassRecordPageState, 'typed' | 'putScores' | 'takeBackScores'> & {
  group: AssignmentGroup;
  item: GradeItem;
  /** Its members, as the record has them. */
  saved: ScoredLearner[];
};

/** What a field gives its group: nothing, if its text is no score or lies outside the limits. */
function givenScore(text: string, max: number): Score | undefined {
  const counted = countedScore(text, max);
  return counted.note ? undefined : counted.score;
}

/**
 * Typing for a whole group. Every valid key gives all members their score; a field keeps a text of its own only while
 * someone is in it, or as long as it is refused or waits for the other criteria.
 */
export function useGroupTyping({ group, item, saved, typed, putScores, takeBackScores }: Options) {
  const [texts, setTexts] = useState<Record<string, string>>({});
  const [outcome, setOutcome] = useState<{ text: string; isRefusal: boolean } | null>(null);
  const typing: ScoreTyping = useRef(null);
  /** Whether the members had scores of their own when the field was entered. */
  const wasUnequal = useRef(false);
  const slip = useRef('');
  const fields = groupFields(item);
  const field = String(item.id);

  const textOf = (members: readonly ScoredLearner[], key: string, given = texts) =>
    given[key] ?? String(groupValue(members, item, key));
  const isRefused = (key: string) => {
    const text = texts[key];
    const max = fields.find((one) => one.key === key)?.max ?? 0;
    return text !== undefined && Boolean(countedScore(text, max).note);
  };
  /** What all fields say together; null while one is blank or refused. */
  const wholeScore = (members: readonly ScoredLearner[], given = texts): Record<string, Score> | null => {
    const filled = fields.flatMap(({ key, max }) => {
      const score = givenScore(textOf(members, key, given), max) ?? '';
      return score === '' ? [] : [[key, score]];
    });
    return filled.length === fields.length ? Object.fromEntries(filled) : null;
  };
  const giveAll = (given: Record<string, Score>, by?: ScoreTyping) => {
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
      by,
    );
  };

  return {
    textOf,
    isRefused,
    outcome,

    enter(key: string) {
      slip.current = isRefused(key) ? (texts[key] ?? '') : '';
      typing.current = null;
      wasUnequal.current = isUnequal(typedLearners(typed, saved), item);
    },

    type(key: string, text: string) {
      setOutcome(null);
      const now = { ...texts, [key]: text };
      setTexts(now);
      const given = givenScore(text, fields.find((one) => one.key === key)?.max ?? 0);
      const score = isSlipDeleted(text, given, slip) ? undefined : given;
      const whole = wholeScore(typedLearners(typed, saved), now);
      // What members have of their own gives way to a whole score only.
      if (score !== undefined && (whole || !wasUnequal.current)) giveAll(whole ?? { [key]: score }, typing);
      // The first digits of a number that is too high were no score.
      else takeBackScores(field, typing);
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
