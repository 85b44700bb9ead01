import { sf2AbsenceReasons, sf2ReasonCode } from '../../src/forms/sf2Reasons.ts';

/** The official reasons for absence by their codes, as School Form 2 prints them. */
export const absenceReasons: Record<string, string> = Object.fromEntries(
  sf2AbsenceReasons.map((reason) => [sf2ReasonCode(reason), reason]),
);

/** The official reason that a remark of a period names, if it names one. */
export function reasonIn(remark: string | null): string | null {
  const code = /^([a-e]\.\d+|f)\.?(?=\s|$)/.exec(remark ?? '')?.[1];
  return (code && absenceReasons[code]) || null;
}
