/*
 * Judges the open sources by the age and the verification of their records, and draws one verdict
 * from them. The scope and its key are worked out once and shared by the sources; reportOn reads a
 * source's evidence, turns its latest record into an age and lets classify choose the state. The
 * states are then counted, and the share of usable ones decides the overall verdict.
 */
import type {
  FreshnessReport,
  FreshnessSource,
} from '../../../../src/support/governance/freshness/records.ts';
import { manilaDate, manilaTimestamp } from '../../../core/clock.ts';
import { daysBetween } from '../../../core/dates.ts';
import type { Call } from '../../../core/request.ts';
import { schoolYearOf } from '../../../health/access.ts';
import { scopeKey, scopeOf } from '../../dataQuality/checks.ts';
import { classLearners } from '../../dataQuality/classLearners.ts';
import type { Scope } from '../../dataQuality/rule.ts';
import { classify, ruleTexts } from './rules.ts';
import { type Source, sources } from './sources.ts';

/** How recent and how verified the records are for which the reader answers. */
export function dataFreshness(call: Call): FreshnessReport {
  const scope = scopeOf(call);
  const isPresentYear = schoolYearOf(call.db, scope.school_year_id).is_current === 1;
  const key = scopeKey(scope);
  const read = sources
    .filter(({ isOpen = () => true }) => isOpen(scope))
    .map((source) => reportOn(scope, key, source, isPresentYear));
  const counts: Record<string, number> = {};
  for (const { status } of read) counts[status] = (counts[status] ?? 0) + 1;
  // A source near the end of its window is still ready. With 3 current, 1 approaching its end and
  // 1 stale, 4 of 5 are ready and the score is 80.
  const ready = (counts.current ?? 0) + (counts.approaching_expiration ?? 0);
  return {
    verdict: verdictOf(ready, read.length),
    generated_at: manilaTimestamp(call.now),
    scope: { learners: classLearners(scope).length, sections: scope.sections.length },
    sources: read,
    counts,
    rules: ruleTexts,
  };
}

function verdictOf(ready: number, all: number): FreshnessReport['verdict'] {
  const score = all > 0 ? (100 * ready) / all : 0;
  return ready === all
    ? { status: 'verified', score, label: 'Fresh', message: 'Every source is recent enough to decide on.' }
    : {
        status: 'needs_review',
        score,
        label: 'Partly fresh',
        message: `${ready} of ${all} sources are recent and verified. Look at the others before you decide on them.`,
      };
}

function reportOn(scope: Scope, key: string, source: Source, isPresentYear: boolean): FreshnessSource {
  // The name holds both the source and the scope, so that evidence remembered for one is not taken
  // for another's.
  const found = scope.db.remembered(`freshness ${source.key} ${key}`, () => source.read(scope));
  const { records, unverified, latest_at } = found;
  const day = latest_at && manilaDate(new Date(latest_at));
  // A latest record dated after today counts as 0 days old. Without a latest record the age stays
  // null, which classify treats differently from 0.
  const days = day ? Math.max(0, daysBetween(day, scope.today)) : null;
  // The last term in the list is taken as the present one, so the terms must run from oldest to
  // newest.
  const termStart = scope.terms.at(-1)?.start_date ?? '';
  const { state, verdict } = classify({
    isPresentYear,
    records,
    unverified,
    days,
    window: source.days,
    isOfFormerTerm: Boolean(source.eachTerm && day && day < termStart),
  });
  return {
    key: source.key,
    label: source.label,
    status: state,
    verdict,
    records,
    coverage_percent: found.coverage,
    latest_at,
    age_days: days,
    freshness_days: source.days,
    unverified_records: unverified,
    message: source.message,
    details: found.details,
  };
}
