/*
 * Runs the quality checks over the records in the call's scope and shapes the outcome into one
 * report. The scope and the rule results are worked out once and feed the rest: findings become
 * the issues and the status counts, while the tallies become the scores, the checks and the
 * section figures. The summary's status therefore follows from findings, but its score follows
 * from counted values.
 */
import type { DataQualityReport, EvidenceConfidence } from '../../../src/support/dataQuality.ts';
import { manilaTimestamp } from '../../core/clock.ts';
import { flag, optional, readFields } from '../../core/fields.ts';
import type { Call } from '../../core/request.ts';
import { scopeLabel } from '../scopeLabel.ts';
import { checkRecords, scopeOf } from './checks.ts';
import { classLearners } from './classLearners.ts';
import { findingsOf } from './findings.ts';
import type { Domain } from './rule.ts';
import { checkOf, scoreOf, sumOf } from './scores.ts';
import { sectionQuality } from './sectionQuality.ts';

const domains: Record<Domain, string> = {
  records: 'Learner records',
  attendance: 'Attendance',
  assessment: 'Assessment',
  health: 'Health',
  library: 'Library',
};

/** How complete the records are for which the reader answers, and what is to be mended. */
export function dataQuality(call: Call): DataQualityReport {
  const { issues: withIssues } = readFields(call.query, { issues: optional(flag, true) });
  const scope = scopeOf(call);
  const results = checkRecords(scope);
  const issues = findingsOf(call, results);
  const count = (status: string) => issues.filter((issue) => issue.status === status).length;
  const status_counts = {
    verified: 0,
    needs_review: count('needs_review'),
    incomplete: count('incomplete'),
    conflicting: count('conflicting'),
    stale: 0,
    awaiting_sync: count('awaiting_sync'),
  };
  // Adds up values instead of averaging rules, so a rule that expects 900 values weighs nine times
  // as much as one that expects 100.
  const total = sumOf(results.flatMap(({ counts }) => counts));
  const score = scoreOf(total);
  const domainScores = Object.entries(domains).flatMap(([key, label]) => {
    const own = results.filter(({ rule }) => rule.domain === key);
    // A domain without results is left out, because checkOf would turn its empty sum into a score
    // of 100. Results of a rule without a domain still count in the total.
    return own.length > 0 ? [checkOf({ key, label }, own)] : [];
  });
  return {
    generated_at: manilaTimestamp(call.now),
    scope: {
      label: scopeLabel(call, scope.sections),
      learner_count: classLearners(scope).length,
      section_count: scope.sections.length,
    },
    summary: {
      score,
      status: issues.length > 0 ? 'incomplete' : 'verified',
      confidence: confidenceOf(score, status_counts.conflicting),
      domain_scores: domainScores,
      status_counts,
      verified: total.present,
      issues: issues.length,
      conflicts: status_counts.conflicting,
      needs_review: status_counts.needs_review,
      incomplete: status_counts.incomplete,
      awaiting_sync: status_counts.awaiting_sync,
    },
    checks: results.map((result) => checkOf(result.rule, [result])),
    section_quality: sectionQuality(scope, results),
    ...(withIssues && { issues }),
  };
}

/**
 * The first branch needs both conditions: a score of 99 with one conflict falls through to
 * Moderate, and 84.9 ends as Low.
 */
function confidenceOf(score: number, conflicts: number): EvidenceConfidence {
  if (score >= 98 && conflicts === 0) {
    return {
      label: 'High',
      strength: 'strong',
      score,
      message: 'The required records are there and agree with each other.',
    };
  }
  if (score >= 85) {
    return {
      label: 'Moderate',
      strength: 'qualified',
      score,
      message: 'Say what is still missing wherever you present these figures.',
    };
  }
  return {
    label: 'Low',
    strength: 'limited',
    score,
    message: 'Complete the required evidence before presenting conclusions.',
  };
}
