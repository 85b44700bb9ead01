/*
 * Shows the details of one timetable card and offers the actions on it. A card may stand for
 * several merged classes, kept in `source_entries`, and changes go to one of these because each
 * has its own id. With several classes each gets its buttons in the list of `EntryInsight`; with a
 * single one `EntryActions` shows them next to the links. `page` supplies the surrounding program,
 * the right to manage and the actions.
 */
import { MapPin, Pencil, Trash2 } from 'lucide-react';
import { Link } from 'react-router';
import { Button } from '@/app/ui/Button';
import { FactList } from '@/app/ui/FactList';
import { availabilityText, noRoomNeeded, roomText } from '../grid/cardText';
import { formatProgramRange } from '../programClock';
import {
  compareProgramEntries,
  curriculumKey,
  entrySectionName,
  entrySubject,
  entryTeacherId,
  type ScheduleEntry,
  type SectionMetrics,
} from '../programEntries';
import type { MergedScheduleEntry } from '../programGrid';
import type { ClassProgramState } from './useClassProgram';
import './insights.css';

type Props = { entry: MergedScheduleEntry; page: ClassProgramState };

/** A class of the timetable with its figures, and when else its subject meets. */
export function EntryInsight({ entry, page }: Props) {
  const sources = entry.source_entries;
  // The list covers the program that is open and includes the class of the card itself. `filter`
  // makes a new array, so sorting it leaves the order of `page.entries` untouched.
  const sameSubject = page.entries
    .filter((other) => entrySubject(other).id === entry.subject.id)
    .sort(compareProgramEntries);
  return (
    <div className="program-insight">
      <FactList className="program-insight__facts" facts={factsOf(entry, page)} />
      {sources.length > 1 && (
        <ul className="program-insight__classes">
          {sources.map((source) => (
            <li key={source.id}>
              <div>
                <strong>{entrySectionName(source) || 'Class / subsection'}</strong>
                <p>{roomText(source, entry)}</p>
                <p>{metricsText(source.section_metrics)}</p>
              </div>
              <div className="program-insight__actions">
                <ClassActions source={source} page={page} size="sm" />
                {mayManage(page) && (
                  <Button
                    size="sm"
                    variant="danger"
                    icon={Trash2}
                    onClick={() => {
                      // This dialog closes before the user is asked whether to archive. `void`
                      // marks that the promise is deliberately not awaited.
                      page.closeInsight();
                      void page.archiveScheduleEntry(source);
                    }}
                  >
                    Remove schedule
                  </Button>
                )}
              </div>
            </li>
          ))}
        </ul>
      )}
      <section>
        <h3>Complete authorized schedule</h3>
        <ul className="program-insight__meetings">
          {sameSubject.map((other) => (
            <li key={`${other.section_id} ${other.id}`}>
              <strong>{other.day}</strong>
              <span>{formatProgramRange(other.time_start, other.time_end)}</span>
              <span>
                {entrySectionName(other)} · {other.room || 'Room TBA'}
              </span>
            </li>
          ))}
        </ul>
      </section>
    </div>
  );
}

/**
 * What the entry lacks is taken from the open program: grade and section from the class program,
 * the teacher from the teacher program. Missing figures count as 0.
 */
function factsOf(entry: MergedScheduleEntry, { classProgram, teacherProgram }: ClassProgramState) {
  const { grade_level, is_async, section_metrics, section_names, has_multiple_locations } = entry;
  const section = classProgram?.section;
  const { learners, male, female, percentage } = section_metrics ?? {};
  const grade = grade_level ? `Grade ${grade_level}` : section?.grade?.name;
  // One room can't speak for several sections or places, so the fact then points to the list of
  // classes, where each has its own room.
  const isSplit = section_names.length > 1 || has_multiple_locations;
  const room = isSplit ? 'See subsection locations' : entry.room || 'TBA';
  const facts: [string, string | number][] = [
    ['Grade level', grade || 'Authorized scope'],
    ['Day', entry.day],
    ['Time', formatProgramRange(entry.time_start, entry.time_end)],
    ['Teacher', entry.teacher?.name || teacherProgram?.teacher.name || 'TBA'],
    ['Room / location', is_async ? noRoomNeeded : room],
    ['Section / subsection', section_names.join(' · ') || entry.section_name || section?.section_name || ''],
    ['Learners', learners ?? 0],
    ['Male / Female', `${male ?? 0} / ${female ?? 0}`],
    ['Attendance', `${percentage ?? 0}%`],
  ];
  if (is_async) {
    const delivery = `${entry.weekly_hours || 0}h/week · ${availabilityText(entry, 'Teacher available')}`;
    // Position 5 puts the delivery right after the room, which is at index 4, and before the
    // section. A fact added or removed further up means that this number has to change too.
    facts.splice(5, 0, ['Delivery', delivery]);
  }
  return facts;
}

/**
 * Without metrics the line still appears, with zeros: “0 learners · 0 male · 0 female · 0%
 * attendance”.
 */
function metricsText(metrics: SectionMetrics | null | undefined): string {
  const { learners, male, female, percentage } = metrics ?? {};
  return `${learners ?? 0} learners · ${male ?? 0} male · ${female ?? 0} female · ${percentage ?? 0}% attendance`;
}

export function EntryActions({ entry, page }: Props) {
  const { subject, source_entries } = entry;
  // Without sources the entry itself takes their place and `others` is empty, so the buttons still
  // appear. With two or more, `others` is filled and the buttons are left to the list.
  const [source = entry, ...others] = source_entries;
  // Entries without a teacher of their own get the teacher whose program is open; if there is none
  // either, the link is left out.
  const teacherId = entryTeacherId(entry) ?? page.teacherProgram?.teacher.id;
  return (
    <>
      <Link
        className="button button--secondary"
        to={`/curriculum/${curriculumKey(subject)}?subject=${subject.id ?? ''}`}
      >
        Open subject
      </Link>
      {teacherId && (
        <Link className="button button--secondary" to={`/teachers?teacher=${teacherId}`}>
          Open teacher
        </Link>
      )}
      {others.length === 0 && <ClassActions source={source} page={page} />}
    </>
  );
}

/**
 * The view is checked as well as the right, since the right belongs to the class program and must
 * not bring up editing buttons in the teacher view.
 */
const mayManage = ({ view, classProgram }: ClassProgramState) => view === 'class' && classProgram?.can_manage;

type ClassActionsProps = { source: ScheduleEntry; page: ClassProgramState; size?: 'sm' };

/**
 * The two buttons depend on different rights: the location on the class itself, the editing on the
 * program. Someone who can't manage the program may therefore still change a room.
 */
function ClassActions({ source, page, size }: ClassActionsProps) {
  return (
    <>
      {source.can_update_location && (
        <Button
          size={size}
          icon={MapPin}
          onClick={() => {
            page.closeInsight();
            page.openLocationDialog(source);
          }}
        >
          Update location
        </Button>
      )}
      {mayManage(page) && (
        <Button
          size={size}
          icon={Pencil}
          onClick={() => {
            page.closeInsight();
            page.openScheduleEditor(source);
          }}
        >
          Edit schedule
        </Button>
      )}
    </>
  );
}
