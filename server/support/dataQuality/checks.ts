/*
 * Gathers once what the rules need to know about the reader, the sections and the day, and then
 * runs each rule over it. The findings are remembered by rule and scope, so readers whose scopes
 * are equal can share them.
 */
import { manilaDate } from '../../core/clock.ts';
import type { Call } from '../../core/request.ts';
import { digest } from '../../core/request.ts';
import { keeps } from '../../directory/learners.ts';
import { ownSections } from '../../directory/ownSections.ts';
import { termsBegun } from '../../directory/schoolYear.ts';
import { healthSections, schoolYearOf } from '../../health/access.ts';
import { undecidedConflicts } from '../governance/reconciliation/reconciliation.ts';
import { assessmentRules } from './assessmentRules.ts';
import { attendanceRules } from './attendanceRules.ts';
import { classRules } from './classRules.ts';
import { contradictionRules } from './contradictionRules.ts';
import { healthRules } from './healthRules.ts';
import { learnerRules } from './learnerRules.ts';
import { libraryRules } from './libraryRules.ts';
import type { Checked, Rule, Scope } from './rule.ts';

export function scopeOf(call: Call): Scope {
  const { db, viewer, now } = call;
  const { school_year_id, flags } = viewer;
  const today = manilaDate(now);
  // Without this flag the set of health sections stays empty.
  const mayKnowHealth = flags.has('view_health');
  const sections = ownSections(call);
  // Narrows the reader's sections to those whose records the reader keeps.
  const kept = keeps(call);
  return {
    db,
    school_year_id,
    sections,
    keptSections: new Set(sections.filter(({ id }) => kept.of({ section_id: id })).map(({ id }) => id)),
    healthSections: new Set(mayKnowHealth ? healthSections(call).map(({ id }) => id) : []),
    today,
    terms: termsBegun(db, school_year_id, today),
    yearEnd: schoolYearOf(db, school_year_id).end_date,
    scheduleConflicts: undecidedConflicts(call),
  };
}

export type RuleResult = Checked & { rule: Rule };

/** Tells answers that are kept for one scope from those for another. */
export function scopeKey({ db, sections, keptSections, healthSections, ...moment }: Scope): string {
  // JSON turns a Set into an empty object, so the two sets are spread into lists; otherwise scopes
  // that differ only there would get the same key. The remaining fields enter through `moment`,
  // and so does a field that is added later, but a new Set or Map needs the same spreading.
  return digest(JSON.stringify([sections, [...keptSections], [...healthSections], moment]));
}

/** Every rule over the scope. Each is gone through again only when one of its own records has changed. */
export function checkRecords(scope: Scope): RuleResult[] {
  const key = scopeKey(scope);
  const rules = [
    ...learnerRules(scope),
    ...classRules,
    ...contradictionRules,
    ...attendanceRules,
    ...assessmentRules,
    ...healthRules(scope),
    ...libraryRules,
  ];
  // The rule's key is part of the name, so two rules with the same key would take each other's
  // answers.
  return rules.map((rule) => ({
    rule,
    ...scope.db.remembered(`data quality ${rule.key} ${key}`, () => rule.check(scope)),
  }));
}
