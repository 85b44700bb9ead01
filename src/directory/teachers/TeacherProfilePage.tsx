/*
 * Loads a teacher together with the class program and shows them as a profile of three tabs.
 * `TeacherProfilePage` deals with loading and failure and hands complete data to `LoadedProfile`,
 * which takes the open tab from the address and renders the matching section. The two requests
 * weigh differently: without the teacher there is no page, while a missing program only changes
 * what its own tab says. Refresh and retry both go through the same `reload`.
 */
import { ArrowLeft, BookOpen, CalendarDays, Printer, RefreshCw, UserRound } from 'lucide-react';
import { Link, useParams, useSearchParams } from 'react-router';
import { useLoad } from '@/app/http/useLoad';
import { joinPersonName } from '@/app/personNames';
import { useWorkspace } from '@/app/shell/workspace';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { FactList } from '@/app/ui/FactList';
import { PersonPhoto } from '@/app/ui/PersonPhoto';
import { ProfileCompletionCard } from '@/app/ui/ProfileCompletionCard';
import { StatePanel } from '@/app/ui/StatePanel';
import { Tabs } from '@/app/ui/Tabs';
import { WorkPage } from '@/app/ui/WorkPage';
import { getTeacherProgram } from '@/scheduling/programApi';
import {
  compareProgramEntries,
  entrySectionName,
  entrySubject,
  type ScheduleEntry,
} from '@/scheduling/programEntries';
import { wholeClasses } from '@/scheduling/wholeClasses';
import { getTeacherProfile } from '../api';
import { parseCredentials } from '../credentials';
import { type ProfileColumn, ProfileRecordTable } from '../learner/ProfileRecordTable';
import { titleCaseText } from '../recordRules';
import type { TeacherProfile } from '../records';
import { SectionLabel } from '../SectionLabel';
import { completionFields, progressOf, roleText, statusText, timeText } from './teacherProfile';
import './TeacherProfilePage.css';

/** The program is null when it couldn't be read: the rest of the profile stands without it. */
type Profile = { teacher: TeacherProfile; program: ScheduleEntry[] | null };

/**
 * Both requests start together. Only the program has a `catch`, so its failure turns into null,
 * while a failure of the teacher's request rejects the whole load.
 */
async function loadProfile(id: string, signal: AbortSignal): Promise<Profile> {
  const [teacher, program] = await Promise.all([
    getTeacherProfile(id, signal),
    // Without a term, that of today.
    getTeacherProgram(encodeURIComponent(id), undefined, signal).catch(() => null),
  ]);
  // Null passes through as null, and a reply without entries becomes an empty list; `Program` has
  // a different text for each. Entries of one class are brought together before the sorting, so
  // what is sorted and counted is classes.
  return { teacher, program: program && wholeClasses(program.entries ?? []).toSorted(compareProgramEntries) };
}

/**
 * The school and the school year are not part of the request, yet they are among the dependencies:
 * a switch of either in the workspace must load the profile anew, as the same teacher may then
 * have other records.
 */
export function TeacherProfilePage() {
  const { teacherId = '' } = useParams();
  const { school, school_year } = useWorkspace().nimbraContext;
  const { data, loading, error, reload } = useLoad(
    (signal) => loadProfile(teacherId, signal),
    [teacherId, school?.id, school_year?.id],
    { fallback: 'The teacher profile is outside your authorized scope.' },
  );
  // The error is looked at before the data, so a failed refresh shows the error panel instead of a
  // profile from an earlier load. Its retry button uses `loading` to show that a new try is under
  // way.
  if (error) {
    return (
      <StatePanel
        type="error"
        wholePage
        title="Teacher profile unavailable"
        message={error}
        onRetry={reload}
        retrying={loading}
      />
    );
  }
  if (!data) return <StatePanel title="Loading teacher profile" />;
  return <LoadedProfile {...data} reload={reload} loading={loading} />;
}

/**
 * `as const` keeps the keys as literal types. `TabKey` is derived from them, so a tab added here
 * also asks for an entry in `counts`, where its label is looked up.
 */
const tabs = [
  { key: 'overview', label: 'Overview', icon: UserRound },
  { key: 'program', label: 'Class program', icon: CalendarDays },
  { key: 'assignments', label: 'Sections & subjects', icon: BookOpen },
] as const;
type TabKey = (typeof tabs)[number]['key'];

function LoadedProfile({
  teacher,
  program,
  loading,
  reload,
}: Profile & { loading: boolean; reload: () => void }) {
  const [params, setParams] = useSearchParams();
  // The address can hold anything. `?tab=program` opens the program, while `?tab=xyz` matches no
  // key and falls back to the overview, as a missing `tab` does.
  const tab = tabs.find(({ key }) => key === params.get('tab'))?.key ?? 'overview';
  // The overview is written as an address without parameters, so it has one form only. `replace`
  // keeps tab changes out of the browser history, and Back leaves the profile at once. The whole
  // query is replaced, so other parameters would go as well.
  const open = (key: TabKey) => setParams(key === 'overview' ? {} : { tab: key }, { replace: true });
  // Null stands for a tab without a number, which is why the label is tested against null and not
  // for being falsy: an empty program must still read “Class program (0)”. A program that couldn't
  // be read also counts as 0, and its tab then gives the reason.
  const counts = { overview: null, program: program?.length ?? 0, assignments: teacher.sections.length };
  const name = joinPersonName(teacher);
  return (
    <WorkPage
      className="teacher-profile"
      eyebrow="Unified teacher profile"
      title={name}
      about="Role-authorized personnel, teaching, advisory, and subject-area records in one profile."
      actions={
        <>
          <Link className="button button--secondary" to="/teachers">
            <ArrowLeft size={17} aria-hidden /> Teachers
          </Link>
          <Button icon={Printer} onClick={() => window.print()}>
            Print / PDF
          </Button>
          <Button icon={RefreshCw} busy={loading} onClick={reload}>
            Refresh
          </Button>
        </>
      }
    >
      <div className="teacher-profile__summary">
        <section className="teacher-profile__person" aria-label="Summary">
          <PersonPhoto
            type="teacher"
            personId={teacher.id}
            ready={Boolean(teacher.profile_photo_ready)}
            name={name}
            className="photo teacher-profile__photo"
          />
          <div>
            <strong>{roleText(teacher)}</strong>
            <p>
              {'employee_id' in teacher && `${teacher.employee_id || 'No employee ID'} · `}
              {statusText(teacher)}
            </p>
          </div>
        </section>
        <ProfileCompletionCard compact fields={completionFields(teacher)} />
      </div>
      <div>
        <Tabs
          label="Teacher profile records"
          items={tabs.map((item) => {
            const count = counts[item.key];
            // With one section this gives “Sections & subjects (1)”. Subject areas are not part of
            // the number.
            return { ...item, label: count === null ? item.label : `${item.label} (${count})` };
          })}
          value={tab}
          onChange={open}
        />
        {tab === 'overview' && <Overview teacher={teacher} />}
        {tab === 'program' && <Program entries={program} />}
        {tab === 'assignments' && <Assignments teacher={teacher} />}
      </div>
    </WorkPage>
  );
}

/** A record leaves out what isn't for its reader. */
const details = [
  ['Employee ID', 'employee_id'],
  ['Position', 'position'],
  ['Designation', 'designation'],
  ['Sex', 'sex'],
  ['Email', 'email'],
  ['Contact number', 'contact_number'],
  ['Date hired', 'date_hired'],
  ['Highest education', 'highest_education'],
  ['License number', 'license_number'],
] as const;

/**
 * Facts are chosen by whether the key is in the record, not by its value. A field that was
 * withheld has no row, while one that is there but blank is still handed to `FactList`. The same
 * test decides whether the summary above the tabs mentions an employee ID.
 */
function Overview({ teacher }: { teacher: TeacherProfile }) {
  // The education list is left out when no credentials come of this. Within an entry, a missing
  // major or progress is dropped before joining, so no stray “·” is left.
  const credentials = parseCredentials(teacher.education_credentials);
  return (
    <Card
      eyebrow="Personnel record"
      title="Teacher details"
      aside={
        <Badge tone={Number(teacher.is_active) === 1 ? 'success' : 'warning'}>{statusText(teacher)}</Badge>
      }
    >
      <FactList
        facts={details.filter(([, key]) => key in teacher).map(([label, key]) => [label, teacher[key]])}
      />
      {credentials.length > 0 && (
        <ul className="teacher-profile__cards" aria-label="Education">
          {credentials.map((credential, index) => (
            // Two degrees may read alike, and the list never changes its order here.
            // biome-ignore lint/suspicious/noArrayIndexKey: see above
            <li key={index}>
              <small>{titleCaseText(credential.level)}</small>
              <strong>{credential.degree || '—'}</strong>
              <span>{[credential.major, progressOf(credential)].filter(Boolean).join(' · ')}</span>
            </li>
          ))}
        </ul>
      )}
      <ul className="teacher-profile__cards">
        <li>
          <small>Connected classes</small>
          <strong>{teacher.sections.length}</strong>
          <span>Current advisory and teaching assignments.</span>
        </li>
        <li>
          <small>Data scope</small>
          <strong>Role-authorized profile</strong>
          <span>
            Private fields are withheld from student and family sessions. Family sessions see only teachers
            wired to a linked learner.
          </span>
        </li>
      </ul>
    </Card>
  );
}

/**
 * A column returns the bare value, and the table puts “—” where there is none. An entry with
 * neither section nor room thus ends in two dashes.
 */
const programColumns: ProfileColumn<ScheduleEntry>[] = [
  { label: 'Day', value: ({ day }) => day },
  { label: 'Time', value: timeText },
  { label: 'Subject', value: (entry) => entrySubject(entry).name },
  {
    label: 'Section',
    value: (entry) => {
      const name = entrySectionName(entry);
      // An empty name is returned as it is. Wrapped in `SectionLabel` it would be an element,
      // which the table could not tell from a filled cell.
      return name && <SectionLabel name={name} />;
    },
  },
  { label: 'Room', value: ({ room }) => room },
];

/**
 * An empty list and null both give a table without rows, but the text differs: the first says that
 * the teacher has no entries, the second that they could not be had.
 */
function Program({ entries }: { entries: ScheduleEntry[] | null }) {
  return (
    <Card eyebrow="Current school year" title="Class and teacher program">
      <ProfileRecordTable
        rows={entries ?? []}
        columns={programColumns}
        empty={
          entries
            ? 'No current class-program entries are connected to this teacher.'
            : 'The class program of this teacher is not available to you now.'
        }
      />
    </Card>
  );
}

/**
 * The grade gets its prefix only if there is one: 9 becomes “Grade 9”, and null stays null instead
 * of turning into “Grade null”.
 */
const sectionColumns: ProfileColumn<TeacherProfile['sections'][number]>[] = [
  { label: 'Grade', value: ({ grade_level }) => grade_level && `Grade ${grade_level}` },
  { label: 'Section', value: ({ name }) => <SectionLabel name={name} /> },
  { label: 'Assignment', value: ({ is_advisory }) => (is_advisory ? 'Class adviser' : 'Subject teacher') },
];

/**
 * Subject areas and sections are independent of each other. Without subject areas their list is
 * left out altogether, since an empty labelled list would say nothing, while the sections table
 * stays and shows its empty text.
 */
function Assignments({ teacher }: { teacher: TeacherProfile }) {
  return (
    <Card eyebrow="Academic assignment" title="Sections and subject areas">
      {teacher.subject_areas.length > 0 && (
        <ul className="teacher-profile__areas" aria-label="Subject areas">
          {teacher.subject_areas.map(({ key, name, source }) => (
            <li key={key}>
              <strong>{name}</strong> <small>{titleCaseText(source)}</small>
            </li>
          ))}
        </ul>
      )}
      <ProfileRecordTable
        rows={teacher.sections}
        columns={sectionColumns}
        empty="No current advisory or teaching sections are connected."
      />
    </Card>
  );
}
