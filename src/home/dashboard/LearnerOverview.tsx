import { useWorkspace } from '@/app/shell/workspace';
import { ProfileCompletionCard } from '@/app/ui/ProfileCompletionCard';
import { FinalizedGradesList } from '@/class-record/FinalizedGradesList';
import { MyMonthAttendance } from '@/forms/MyMonthAttendance';
import { MySchoolCommunity } from './MySchoolCommunity';
import { MySubjectsAndTeachers } from './MySubjectsAndTeachers';
import type { LearnerProfile } from './records';
import type { LoadedDashboard } from './useDashboard';

function profileFields(profile: LearnerProfile) {
  const record = profile.student_completion;
  return [
    { label: 'LRN', value: record?.lrn },
    { label: 'first name', value: profile.firstname },
    { label: 'last name', value: profile.lastname },
    { label: 'sex', value: record?.sex },
    { label: 'birthdate', value: record?.birthdate },
    { label: 'grade level', value: record?.grade_level },
    { label: 'section', value: record?.section_id },
    { label: 'enrollment status', value: record?.enrollment_status },
    { label: 'enrollment date', value: record?.enrollment_date },
    { label: 'profile photo', value: profile.profile_photo_ready },
    { label: 'other learner information', value: record?.other_info_completed },
  ];
}

/** What learners see in place of the school's figures. */
export function LearnerOverview({ data }: { data: LoadedDashboard }) {
  const { nimbraContext, access } = useWorkspace();
  const schoolId = nimbraContext.school?.id;
  const schoolYearId = nimbraContext.school_year?.id;
  const { learner_profile: profile, student_overview, period_mode, current_period } = data;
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
