/*
 * Lays out the learner's start page from the loaded dashboard: profile completion, subjects and
 * teachers, finalized grades, the month's attendance and the organization charts. School and
 * school year come from the workspace, the rest from the dashboard data. For the completion card,
 * the other information counts as not completed and the birthdate as absent unless
 * `student_completion` says otherwise, since it is spread last.
 */
import { useWorkspace } from '@/app/shell/workspace';
import { ProfileCompletionCard } from '@/app/ui/ProfileCompletionCard';
import { FinalizedGradesList } from '@/class-record/FinalizedGradesList';
import { learnerCompletion } from '@/directory/learnerCompletion';
import { MyMonthAttendance } from '@/forms/MyMonthAttendance';
import { MySchoolCommunity } from './MySchoolCommunity';
import { MySubjectsAndTeachers } from './MySubjectsAndTeachers';
import type { LearnerProfile } from './records';
import type { LoadedDashboard } from './useDashboard';

/** Their health is asked for on the page that they go to from here. */
const profileFields = ({ student_completion, ...profile }: LearnerProfile) =>
  learnerCompletion({ ...profile, other_info_completed: false, birthdate: null, ...student_completion });

/** What learners see in place of the school's figures. */
export function LearnerOverview({ data }: { data: LoadedDashboard }) {
  const { nimbraContext, access } = useWorkspace();
  const schoolId = nimbraContext.school?.id;
  const schoolYearId = nimbraContext.school_year?.id;
  // Without a profile the completion card is left out; without a current period the subjects start
  // from period 1.
  const { learner_profile: profile, student_overview, period_mode, current_period } = data;
  // An empty object lets the parts below read their lists as undefined instead of failing on a
  // null overview.
  const overview = student_overview ?? {};
  return (
    <>
      {profile && (
        <ProfileCompletionCard compact editPath="/settings/profile" fields={profileFields(profile)} />
      )}
      <MySubjectsAndTeachers data={overview} periodMode={period_mode} currentPeriod={current_period ?? 1} />
      <FinalizedGradesList
        subjects={overview.subjects}
        teachers={overview.teachers}
        student={overview.student}
        periodMode={period_mode}
      />
      {access.canViewSf2 && <MyMonthAttendance schoolId={schoolId} schoolYearId={schoolYearId} />}
      <MySchoolCommunity
        schoolId={schoolId}
        schoolYearId={schoolYearId}
        sections={overview.sections}
        canViewFamilyLinks={access.canViewFamilyLinks}
      />
    </>
  );
}
