/*
 * Shows one learner in short: the record that the list already held, completed by a request for
 * the details. The facts wait for the reply, and a failed load gives a message with a retry in
 * their place. The attendance notice depends only on the risk record handed in, so it also stands
 * there while the request runs or after it failed.
 */
import { Clock, UserRound } from 'lucide-react';
import { useLoad } from '@/app/http/useLoad';
import { joinPersonName } from '@/app/personNames';
import { FactList } from '@/app/ui/FactList';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { getLearner, type LearnerDetails } from '../api';
import type { DashboardLearner, RiskLearner } from '../records';
import './LearnerQuickView.css';

type Props = { learner: DashboardLearner; risk?: RiskLearner };

/**
 * A rate of exactly 75 is still high priority, 75.5 gets the milder advice. Who gets a notice at
 * all is up to the caller: any risk record handed in shows one.
 */
export function LearnerQuickView({ learner, risk }: Props) {
  const { data, error, reload } = useLoad((signal) => getLearner(learner.id, signal), [learner.id], {
    fallback: 'The learner quick view could not be loaded.',
  });
  return (
    <>
      {error && <StatePanel type="error" compact message={error} onRetry={reload} />}
      {!error && !data && <StatePanel compact title="Loading learner quick view" />}
      {/* A reply may leave out what the list already told. */}
      {!error && data && <LearnerFacts learner={{ ...learner, ...data }} />}
      {risk && (
        <Notice tone="warning" icon={Clock} title="Adviser attention">
          {risk.attendance_rate}% attendance across {risk.recorded_days} recorded days
          <br />
          {risk.attendance_rate <= 75
            ? 'High priority follow-up'
            : 'Monitor and coordinate with the learner and family'}
        </Notice>
      )}
    </>
  );
}

/** What the reply leaves out isn't for this reader: a "No" would be made up. */
function yesOrNo(value: boolean | undefined): string | undefined {
  if (value === undefined) return undefined;
  return value ? 'Yes' : 'No';
}

/**
 * Gets list record and reply in one object. A field that the reply holds, even as null, has
 * replaced the list's value.
 */
function LearnerFacts({ learner }: { learner: LearnerDetails }) {
  const { grade_level } = learner;
  // The first that isn't empty is taken; a grade_level of 8 alone gives "Grade 8". With none, the
  // grade drops out of the line under the name.
  const grade = learner.grade_name || learner.grade || (grade_level ? `Grade ${grade_level}` : '');
  return (
    <>
      <div className="learner-heading">
        <UserRound size={36} aria-hidden />
        <div>
          <h3>{learner.firstname ? joinPersonName(learner) : learner.name}</h3>
          <p>{[grade, learner.section_name || learner.section].filter(Boolean).join(' · ')}</p>
          <p>LRN {learner.lrn || 'not recorded'}</p>
        </div>
      </div>
      <FactList
        facts={[
          ['Sex', learner.sex],
          ['Enrollment', (learner.enrollment_status || 'enrolled').replaceAll('_', ' ')],
          ['Enrollment date', learner.enrollment_date],
          ['Birthdate', learner.birthdate],
          ['Contact', learner.contact_number || learner.guardian_contact_number],
          ['Email', learner.email],
          ['LIS link', learner.lis_synced_at ? 'Synchronized' : 'Not linked'],
          ['4Ps', yesOrNo(learner.is_4ps)],
        ]}
      />
    </>
  );
}
