/*
 * Shows two cards, one for subjects and one for teachers, and a dialog with the details. The
 * heading of each card is a button with the full count, while the card itself lists only a
 * selection. Buttons and rows all write to one `view` state; while it is set, the dialog is open
 * and can change it through `onView`. Dialog and lists get the same period mode and current
 * period, so they agree on the term.
 */
import { ArrowRight, BookOpen, type LucideIcon, Users } from 'lucide-react';
import { useState } from 'react';
import { Card } from '@/app/ui/Card';
import { OverviewDialog, type OverviewView } from './overview/OverviewDialog';
import { featuredTeachers } from './overview/overviewLists';
import { SubjectPeriodGroups } from './overview/SubjectPeriodGroups';
import { TeacherList } from './overview/TeacherList';
import type { StudentOverview } from './records';
import './MySubjectsAndTeachers.css';

type Props = {
  data: StudentOverview;
  /** "terms", else quarters. */
  periodMode?: string | null;
  currentPeriod?: number;
};

/** A learner's subjects and teachers of the school year. */
export function MySubjectsAndTeachers({ data, periodMode, currentPeriod = 1 }: Props) {
  // Null means that no dialog is open. A single value holds both the kind of view and its subject
  // or teacher, so two views can't be open together.
  const [view, setView] = useState<OverviewView | null>(null);
  // The overview may come without these lists; empty ones give counts of 0 and the two notes.
  const { subjects = [], teachers = [] } = data;
  // Only the card's list is narrowed. With 8 subjects of which 2 are specialized, the button says
  // 8 and the card shows 2.
  const specialized = subjects.filter((subject) => subject.specialized);
  return (
    <section className="subjects-and-teachers" aria-label="My subjects and teachers">
      <Card
        title={
          <CountButton
            icon={BookOpen}
            count={subjects.length}
            label="My subjects"
            onClick={() => setView({ kind: 'subjects' })}
          />
        }
      >
        <h3>Specialized subjects</h3>
        {specialized.length > 0 ? (
          <SubjectPeriodGroups
            subjects={specialized}
            periodMode={periodMode}
            currentPeriod={currentPeriod}
            onOpen={(subject) => setView({ kind: 'subject', subject })}
          />
        ) : (
          <p>No specialized subjects are assigned in this school year.</p>
        )}
        <p className="subjects-and-teachers__note">Progress reflects recorded assessment tasks.</p>
      </Card>
      <Card
        title={
          <CountButton
            icon={Users}
            count={teachers.length}
            label="My teachers"
            onClick={() => setView({ kind: 'teachers' })}
          />
        }
      >
        <h3>Specialized subject teachers & adviser</h3>
        {teachers.length > 0 ? (
          <TeacherList
            teachers={featuredTeachers(data)}
            subjects={subjects}
            onOpen={(teacher) => setView({ kind: 'teacher', teacher })}
          />
        ) : (
          <p>No linked teachers are assigned yet.</p>
        )}
      </Card>
      {view && (
        <OverviewDialog
          data={data}
          periodMode={periodMode}
          currentPeriod={currentPeriod}
          view={view}
          onView={setView}
        />
      )}
    </section>
  );
}

type CountButtonProps = { icon: LucideIcon; count: number; label: string; onClick: () => void };

/**
 * Serves as a card's title. The icons are hidden from screen readers, so the button's name is the
 * count with its label, such as "8 My subjects".
 */
function CountButton({ icon: Icon, count, label, onClick }: CountButtonProps) {
  return (
    <button type="button" className="plain-button subjects-and-teachers__open" onClick={onClick}>
      <Icon size={20} aria-hidden />
      <strong>{count}</strong> {label}
      <ArrowRight size={18} aria-hidden />
    </button>
  );
}
