/*
 * Shows who a teacher is to the learner and which of the learner's subjects they teach. The
 * teacher carries only subject ids, which are matched against the overview data; a click on a
 * subject passes its record to onOpen.
 */
import { FactList } from '@/app/ui/FactList';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import type { OverviewTeacher, StudentOverview } from '../records';
import { adviserOf, periodWord, subjectPeriods } from './overviewLists';
import { type OpenSubject, SubjectList } from './SubjectList';

type Props = {
  teacher: OverviewTeacher;
  data: StudentOverview;
  periodMode?: string | null;
  onOpen: OpenSubject;
};

export function TeacherDetails({ teacher, data, periodMode, onOpen }: Props) {
  // A missing position reads "Teacher" and a missing specialization "Not recorded". An adviser of
  // section 8-A reads "My class adviser · 8-A", and a specialized subject in terms 1 and 3 reads
  // "Specialized subject · Terms 1, 3".
  const { id, name, position, specialization, is_adviser, subject_ids, profile_photo_ready } = teacher;
  return (
    <>
      <PersonIdentityCell
        type="teacher"
        accountId={id}
        ready={profile_photo_ready}
        name={name}
        meta={position || 'Teacher'}
      />
      <FactList
        facts={[
          ['Specialization', specialization || 'Not recorded'],
          ['Advisory role', is_adviser ? adviserOf('My class adviser', teacher) : 'My subject teacher'],
        ]}
      />
      <h3>My subjects with this teacher</h3>
      {subject_ids.length > 0 ? (
        <SubjectList
          subjects={(data.subjects ?? []).filter((subject) => subject_ids.includes(subject.id))}
          about={(subject) =>
            `${subject.specialized ? 'Specialized subject' : 'Subject'} · ${periodWord(periodMode)}s ${subjectPeriods(subject)}`
          }
          onOpen={onOpen}
        />
      ) : (
        <p>This teacher is linked as your class adviser.</p>
      )}
    </>
  );
}
