/*
 * Lists teachers as buttons, each with a line on what the teacher is to the learner; a click
 * passes the whole record to onOpen.
 */
import { NameButton } from '@/app/ui/NameButton';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import type { OverviewSubject, OverviewTeacher } from '../records';
import { teacherLine } from './overviewLists';
import './TeacherList.css';

type Props = {
  teachers: readonly OverviewTeacher[];
  /**
   * Needed only for that line: teacherLine looks up the teacher's specialized subjects here to
   * name them.
   */
  subjects: readonly OverviewSubject[];
  onOpen: (teacher: OverviewTeacher) => void;
};

export function TeacherList({ teachers, subjects, onOpen }: Props) {
  return (
    <ul className="overview-teachers">
      {teachers.map((teacher) => (
        <li key={teacher.id}>
          <NameButton onClick={() => onOpen(teacher)}>
            <PersonIdentityCell
              type="teacher"
              accountId={teacher.id}
              ready={teacher.profile_photo_ready}
              name={teacher.name}
              meta={teacherLine(teacher, subjects)}
            />
          </NameButton>
        </li>
      ))}
    </ul>
  );
}
