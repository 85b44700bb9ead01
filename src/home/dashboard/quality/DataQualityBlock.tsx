/*
 * Builds the data-quality section of the dashboard from one report: the overall score, the
 * completeness of learner profiles, and a group for each grade. The report is divided by grade
 * during rendering, while the payments and the section settings are only passed through to the
 * groups. Both upper parts link to the data-quality page, the learner part with its category
 * already chosen.
 */
import { ArrowRight, CircleCheck, Users } from 'lucide-react';
import { Link } from 'react-router';
import { counted, grouped } from '@/app/ui/counted';
import { ProgressBar } from '@/app/ui/ProgressBar';
import type { PaymentNotice } from '@/payments/api';
import type { DataQualityReport } from '@/support/api';
import { completeness, qualityByGrade } from '@/support/qualityByGrade';
import type { DashboardSections } from '../sections';
import { GradeGroup } from './GradeGroup';
import './DataQualityBlock.css';

type Props = {
  report: DataQualityReport;
  payments: readonly PaymentNotice[];
  sections: DashboardSections;
};

/**
 * An empty or absent status is marked as verified, and a report without a scope gets the general
 * label and a count of 0 sections. The score has no such fallback: it must be a number, because
 * toFixed is called on it directly.
 */
function Overview({ report: { summary, scope } }: Pick<Props, 'report'>) {
  return (
    <div className="quality-fact" data-status={summary.status || 'verified'}>
      <CircleCheck size={22} aria-hidden />
      <div className="quality-fact__text">
        <p className="eyebrow">Data quality · {scope?.label || 'authorized scope'}</p>
        <strong>{summary.score.toFixed(1)}% complete</strong>
        <ProgressBar graded value={summary.score} label="Complete records" />
        <p>
          {counted(summary.issues, 'finding')} across {counted(scope?.section_count ?? 0, 'section')}
        </p>
        <Link className="dashboard__more" to="/data-quality">
          Review data quality <ArrowRight size={15} aria-hidden />
        </Link>
      </div>
    </div>
  );
}

/**
 * The two counts come from the learner_records check, spread into the props. The percentage is
 * worked out from them here, so it agrees with the counts printed below the bar.
 */
function LearnerRecords({ present, expected }: { present: number; expected: number }) {
  const rate = completeness(present, expected);
  return (
    <Link className="quality-fact" to="/data-quality?category=learner_records">
      <Users size={22} aria-hidden />
      <span className="quality-fact__text">
        <span className="eyebrow">Student profile completion</span>
        <strong>{rate.toFixed(1)}%</strong>
        <ProgressBar graded value={rate} label="Complete learner profiles" />
        <span>
          {grouped(present)} of {grouped(expected)} required profile details complete
        </span>
      </span>
    </Link>
  );
}

/** How complete the records in scope are, each part a way into the data-quality centre. */
export function DataQualityBlock({ report, payments, sections }: Props) {
  // Both the list of checks and this check may be absent; then only the learner part is left out.
  const learnerRecords = report.checks?.find(({ key }) => key === 'learner_records');
  return (
    <section className="quality-block" aria-label="Data quality">
      <Overview report={report} />
      {learnerRecords && <LearnerRecords {...learnerRecords} />}
      <div className="quality-block__grades">
        {qualityByGrade(report).map((group) => (
          <GradeGroup key={group.key} group={group} payments={payments} sections={sections} />
        ))}
      </div>
    </section>
  );
}
