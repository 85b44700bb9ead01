/*
 * Turns the learner's family flag and offices into a flat list of badges with a text and a tone.
 * The order is fixed by the spreads, and a missing source adds nothing.
 */
import type { ProfileLearner } from './records';
import { labelFromKey } from './texts';

type ProfileBadge = { text: string; tone: 'success' | 'info' | 'neutral' };

/** The family's completeness, then the offices of the learner and of the family; a class office counts once. */
export function badgesOf(learner: ProfileLearner): ProfileBadge[] {
  const { sslg_officers = [], class_officers = [] } = learner.leadership_badges ?? {};
  // Lower case is used for comparing only; the badge keeps the position as first written.
  const keys = class_officers.map(({ position }) => position.toLowerCase());
  // An office stays if its index is the first one with that key. For "President", "secretary",
  // "president" the third finds its key at index 0, not 2, and is dropped.
  const classOffices = class_officers.filter((_, index) => keys.indexOf(keys[index] ?? '') === index);
  const badges: ProfileBadge[] = [
    ...(learner.family_profile_badge ? [{ text: 'Family profile complete', tone: 'success' as const }] : []),
    ...sslg_officers.map(({ position }) => ({
      text: `SSLG ${labelFromKey(position)}`,
      tone: 'info' as const,
    })),
    ...classOffices.map(({ position }) => ({
      text: `Class ${labelFromKey(position)}`,
      tone: 'info' as const,
    })),
    ...(learner.pta_badges ?? []).map(({ type, position }) => ({
      text: `${type} family · ${position}`,
      tone: type === 'GPTA' ? ('success' as const) : ('info' as const),
    })),
  ];
  return badges;
}
