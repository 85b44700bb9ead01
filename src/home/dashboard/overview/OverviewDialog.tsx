/*
 * Shows one of four views in a modal: the list of subjects, the list of teachers, or the details
 * of one of either. The caller holds the view; clicks report the next one through onView, and null
 * asks to close. A subject's details open teachers and a teacher's details open subjects, so the
 * reader can move back and forth between them.
 */
import { ArrowLeft, ArrowRight } from 'lucide-react';
import { Link } from 'react-router';
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { StatePanel } from '@/app/ui/StatePanel';
import type { OverviewSubject, OverviewTeacher, StudentOverview } from '../records';
import { SubjectDetails } from './SubjectDetails';
import { SubjectPeriodGroups } from './SubjectPeriodGroups';
import { TeacherDetails } from './TeacherDetails';
import { TeacherList } from './TeacherList';

/**
 * The detail views carry the whole record instead of an id, so the title and the details need no
 * lookup.
 */
export type OverviewView =
  | { kind: 'subjects' | 'teachers' }
  | { kind: 'subject'; subject: OverviewSubject }
  | { kind: 'teacher'; teacher: OverviewTeacher };

type Props = {
  data: StudentOverview;
  periodMode?: string | null;
  currentPeriod: number;
  view: OverviewView;
  onView: (view: OverviewView | null) => void;
};

function titleOf(view: OverviewView): string {
  if (view.kind === 'subject') return view.subject.name;
  if (view.kind === 'teacher') return view.teacher.name;
  return view.kind === 'teachers' ? 'My teachers' : 'My subjects';
}

/** Everything about a learner's subjects and teachers, which lead to each other. */
export function OverviewDialog({ data, periodMode, currentPeriod, view, onView }: Props) {
  // Missing lists count as empty and lead to the empty panels.
  const { subjects = [], teachers = [] } = data;
  const openSubject = (subject: OverviewSubject) => onView({ kind: 'subject', subject });
  const openTeacher = (teacher: OverviewTeacher) => onView({ kind: 'teacher', teacher });
  // Where the footer's back button leads. It follows the kind of record on show, not the path
  // taken: a teacher reached from a subject leads back to the teachers. In the two list views the
  // value has no meaning, and the footer that reads it is not rendered.
  const list = view.kind === 'subject' ? 'subjects' : 'teachers';
  // Also part of the key, so going from "subject Robotics" to "teacher Ana Abad" mounts a new
  // dialog instead of updating the old one.
  const title = titleOf(view);
  return (
    <ModalDialog
      // Each view starts at its top, with the focus in it.
      key={`${view.kind} ${title}`}
      open
      size="lg"
      eyebrow="My learning information"
      title={title}
      onClose={() => onView(null)}
      footer={
        (view.kind === 'subject' || view.kind === 'teacher') && (
          <>
            <Button icon={ArrowLeft} onClick={() => onView({ kind: list })}>
              Back to my {list}
            </Button>
            <Link className="button button--primary" to="/class-program">
              View my class program
              <ArrowRight size={17} aria-hidden />
            </Link>
          </>
        )
      }
    >
      {view.kind === 'subjects' &&
        (subjects.length > 0 ? (
          <SubjectPeriodGroups
            subjects={subjects}
            periodMode={periodMode}
            currentPeriod={currentPeriod}
            onOpen={openSubject}
          />
        ) : (
          <StatePanel type="empty" compact title="No linked subjects" />
        ))}
      {view.kind === 'teachers' &&
        (teachers.length > 0 ? (
          <TeacherList teachers={teachers} subjects={subjects} onOpen={openTeacher} />
        ) : (
          <StatePanel type="empty" compact title="No linked teachers" />
        ))}
      {view.kind === 'subject' && (
        <SubjectDetails subject={view.subject} data={data} periodMode={periodMode} onOpen={openTeacher} />
      )}
      {view.kind === 'teacher' && (
        <TeacherDetails teacher={view.teacher} data={data} periodMode={periodMode} onOpen={openSubject} />
      )}
    </ModalDialog>
  );
}
