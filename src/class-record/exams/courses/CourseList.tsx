/*
 * Shows the courses of the learning system in a folded section, each with its linked subjects, a
 * way to enroll learners and a link that opens it. The courses, the linked subjects and the state
 * of the enrolment all come from the parent; the component only displays them and reports clicks.
 * The one roster object is shared by all rows, which lets a row react to work begun in another.
 */
import { ChevronDown, ExternalLink, RefreshCw, UserPlus } from 'lucide-react';
import { Link } from 'react-router';
import { buildConfig } from '@/app/config/config';
import { manilaTime } from '@/app/dates/clock';
import { formatClockTime } from '@/app/dates/clockText';
import type { Loaded } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { Notice } from '@/app/ui/Notice';
import type { Subject } from '@/directory/records';
import type { QuilletCourse } from '../records';
import type { RosterSync } from './useRosterSync';
import './CourseList.css';

type Props = {
  /**
   * The time of the check must be a text that Date can parse, as it is turned into Manila time for
   * the heading.
   */
  courses: Loaded<{ list: QuilletCourse[]; checkedAt: string }>;
  /** Those that are linked to the learning system. */
  subjects: readonly Subject[];
  roster: RosterSync;
  onSync: () => void;
};

/** The courses of the learning system; folded, since one comes for the examinations. */
export function CourseList({ courses, subjects, roster, onSync }: Props) {
  // Error and data are shown independently, so courses that are at hand stay visible beside a
  // failure. The notice stands outside the folded part and can be read without opening it.
  const { data, error, loading } = courses;
  return (
    <section className="course-list card" aria-label="Quillet course catalogue">
      {error && <Notice tone="danger">{error}</Notice>}
      <details>
        <summary>
          <span className="eyebrow">Quillet learning system</span>
          <h2>Courses{data && ` · ${data.list.length}`}</h2>
          {data && <small>Last checked {formatClockTime(manilaTime(new Date(data.checkedAt)))}</small>}
          <ChevronDown size={16} aria-hidden />
        </summary>
        <div className="course-list__about">
          <p>
            Courses are checked every two minutes while this page is open. Published quizzes from linked
            subjects sync to Exams every five minutes.
          </p>
          <Button size="sm" icon={RefreshCw} busy={loading} onClick={onSync}>
            Sync now
          </Button>
        </div>
        <ul>
          {data?.list.map((course) => (
            <CourseItem key={course.id} course={course} subjects={subjects} roster={roster} />
          ))}
        </ul>
        <p>
          To make a course’s quizzes available as Nimbra exams, link the course to the correct subject in{' '}
          <Link to="/curriculum/sshs">Curriculum subjects</Link>. Course visibility alone does not publish an
          exam.
        </p>
      </details>
    </section>
  );
}

type ItemProps = { course: QuilletCourse } & Pick<Props, 'subjects' | 'roster'>;

/**
 * While the roster is busy the enroll buttons of all rows are disabled, but isBusy is asked with
 * the row's own course id, so that only the course concerned shows as busy.
 */
function CourseItem({ course, subjects, roster }: ItemProps) {
  const { id, fullname, shortname, can_enroll } = course;
  // Ids are compared as text, so 12 matches '12'. A subject without a course becomes 'null' or
  // 'undefined' and matches no numeric id. Several subjects may link to one course, and all their
  // names are listed.
  const linked = subjects.filter(({ lms_course_id }) => String(lms_course_id) === String(id));
  return (
    <li>
      <div>
        <h3>{fullname}</h3>
        <p>{[shortname, `Quillet course #${id}`].filter(Boolean).join(' · ')}</p>
        <p>
          {linked.length > 0
            ? `Linked: ${linked.map(({ name }) => name).join(', ')}`
            : 'Not linked to an Nimbra subject'}
        </p>
      </div>
      {can_enroll && (
        <Button
          size="sm"
          icon={UserPlus}
          busy={roster.isBusy({ course_id: id })}
          disabled={roster.busy}
          onClick={() => roster.open({ course_id: id })}
        >
          Enroll learners
        </Button>
      )}
      <a
        href={`${buildConfig.quilletWebUrl}/course/view.php?id=${id}`}
        target="_blank"
        rel="noopener noreferrer"
      >
        Open in Quillet <ExternalLink size={14} aria-hidden />
      </a>
    </li>
  );
}
