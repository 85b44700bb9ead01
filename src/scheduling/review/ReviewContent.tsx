/*
 * Shows a teacher's whole review: the timetable of one term, overlaps, entries to manage, the
 * proposal form and the change requests. The term and the search text decide what is listed, and
 * the timetable is loaded per term apart from the review itself. Writes from the form, the
 * requests and the confirmation share one operation, so one busy state and one outcome serve them
 * all. A write that succeeds is followed by a refresh of both the review and the timetable.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { Link } from 'react-router';
import { conflictsOf } from '@/app/http/reply';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { directoryPersonName } from '@/app/personNames';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { CountStrip } from '@/app/ui/CountStrip';
import { IconButton } from '@/app/ui/IconButton';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { termChoices } from '../calendarModel';
import { openOverlaps } from '../openOverlaps';
import { getTeacherProgram } from '../programApi';
import { blankReviewEntry, type ScheduleEntry } from '../programEntries';
import { type MyProgramReview, postConfirmation, postProposal } from './api';
import { ChangeRequests } from './ChangeRequests';
import { ManagedEntries } from './ManagedEntries';
import { OverlapNotice } from './OverlapNotice';
import { ProposalForm } from './ProposalForm';
import { RelatedRecords } from './RelatedRecords';
import { ReviewedProgram } from './ReviewedProgram';
import {
  bodyOf,
  entriesByDay,
  figuresOf,
  foundIn,
  managedEntries,
  type Proposed,
  proposalOf,
} from './reviewRules';
import './ReviewContent.css';

type Props = {
  review: MyProgramReview;
  refreshing: boolean;
  reload: () => Promise<void>;
  /** Why the review could not be read anew. */
  error: string;
  /** Closes the dialog around it when a link leads away. */
  onLeave?: () => void;
};

export function ReviewContent({ review, refreshing, reload, error, onLeave }: Props) {
  const { teacher, school_year, entries, preview_entries, requests, sections } = review;
  // Only the starting value: a later reload of the review leaves the chosen term as it is. Term 1
  // stands in when the review names none.
  const [term, setTerm] = useState(review.current_term ?? 1);
  const [search, setSearch] = useState('');
  const [proposed, setProposed] = useState<Proposed>({ ...blankReviewEntry, semester: term });
  /** The class that is being changed as it was known, and what the office has changed in it since. */
  const [known, setKnown] = useState<{ shown?: Proposed; theirs?: Record<string, unknown> }>({});
  // Counted up only to make the timetable load again, as it is one of the values that load depends
  // on.
  const [reloads, setReloads] = useState(0);
  const operation = useOperation();
  /** What was done last was done with the form. */
  const [inForm, setInForm] = useState(false);
  const program = useLoad(
    (signal) => getTeacherProgram(teacher.id, term, signal),
    [teacher.id, term, reloads],
  );
  // Empty until the timetable has loaded. The overlaps are worked out from the unfiltered entries
  // instead, so a search can't hide a conflict.
  const shown = foundIn(program.data?.entries ?? [], search);

  // Two sources have to be read again: the counter starts the timetable's load, and reload fetches
  // the review. Only the second is awaited.
  async function refresh() {
    setReloads((count) => count + 1);
    await reload();
  }

  /** One write at a time; after it the program is read anew. */
  async function write(
    send: () => Promise<{ data: { message?: string } | null }>,
    done: string,
    fromForm = false,
  ) {
    // Set before the operation starts, so that its outcome appears where the user pressed: in the
    // form, or in the notice below the requests.
    setInForm(fromForm);
    // The server's message wins over done, also when done is given; an empty message counts as
    // none.
    const saved = await operation.run('write', async () => (await send()).data?.message || done);
    // A refused write skips the refresh, and the false result tells submit to leave the form as
    // filled in.
    if (saved) await refresh();
    return saved;
  }

  function manage(entry: ScheduleEntry) {
    // One that changed today is listed as it was this morning, and stands in the timetable as it is from now on.
    const known = [...managedEntries(review, term, ''), ...(program.data?.entries ?? [])];
    // Previews have no id, and without the first check two missing ids would count as equal. Where
    // both lists hold the class, the one from managedEntries is taken, as it comes first. The
    // empty search text above keeps the search box from hiding a class here.
    const stored = known.find(({ id }) => id && id === entry.id);
    if (!stored) return;
    const shown = proposalOf(stored, term);
    setProposed(shown);
    // Keeps the class as it was when editing began, apart from the edits in proposed, and drops
    // conflicts left from an earlier class.
    setKnown({ shown });
    setInForm(true);
    // Sends nothing; it runs as an operation so that the hint appears as the form's outcome.
    void operation.run('load', async () => 'Review the current entry, then save a conflict-free change.');
  }

  // Serves both "Cancel edit" and a successful save. The blank entry has to take the term of the
  // filter, and the known values must go, or the next new class would be posted with those of the
  // old one.
  function startAnew() {
    setProposed({ ...blankReviewEntry, semester: term });
    setKnown({});
  }

  async function propose() {
    try {
      // Sends the edited class together with the values it was known by; for a new class the
      // latter are undefined.
      return await postProposal(bodyOf(proposed, review), known.shown);
    } catch (failure) {
      // Whoever saves again has seen them.
      const theirs = conflictsOf(failure);
      // Moves the known values on to what others have saved. If the room was "101", someone saved
      // "102" and the user wants "103", the next attempt sends "103" with "102" as the known room.
      // For a new class shown stays undefined.
      setKnown(({ shown }) => ({ shown: shown && { ...shown, ...theirs }, theirs }));
      // Thrown again so that the operation sees the failure; otherwise write would report success
      // and submit would empty the form.
      throw failure;
    }
  }

  async function submit() {
    if (await write(propose, 'Schedule saved.', true)) startAnew();
  }

  const busy = operation.busy !== null;
  const { outcome } = operation;
  // The form holds ids as text, so the number is converted before comparing. With no section
  // chosen this is undefined and the curriculum link is left out.
  const chosenSection = sections.find(({ id }) => String(id) === proposed.section_id);
  return (
    <div className="program-review">
      <Notice title="Review your teacher program">
        This view is for teachers with a schedule change, a conflict to resolve, or no published schedule yet.
        Curriculum, sections, teacher pool, rooms, and the master class program are checked when you save.
      </Notice>
      {error && <Notice tone="danger">{error}</Notice>}
      <p className="program-review__status">
        <strong>{directoryPersonName(teacher)}</strong> {school_year.year_label} ·{' '}
        {teacher.program_pool?.toUpperCase() || 'Pool not assigned'} · {entries.length} published ·{' '}
        {preview_entries.length} workbook preview ·{' '}
        {requests.filter(({ status }) => status === 'pending').length} pending
      </p>
      {sections.length === 0 && (
        <Notice tone="warning">
          No JHS or SHS teaching pool is assigned to your teacher record. Ask an administrator to set it in
          the{' '}
          <Link to="/teachers" onClick={onLeave}>
            Teachers directory
          </Link>
          .
        </Notice>
      )}
      <div className="program-review__filters">
        <SearchBox
          label="Search teacher program"
          placeholder="Search section, subject, day or room"
          value={search}
          onChange={setSearch}
        />
        <ChoiceField
          label="Filter term"
          choices={termChoices}
          value={String(term)}
          onChange={(chosen) => {
            setTerm(Number(chosen));
            // A new class follows the filter, but one being edited keeps its own term, so that
            // looking at another term doesn't move it there.
            if (!proposed.schedule_id) setProposed({ ...proposed, semester: Number(chosen) });
          }}
        />
        <IconButton
          icon={RefreshCw}
          label="Refresh teacher program"
          disabled={refreshing}
          onClick={refresh}
        />
      </div>
      {program.error && <Notice tone="danger">{program.error}</Notice>}
      <OverlapNotice term={term} pairs={openOverlaps(program.data?.entries)} />
      <div className="figure-line">
        <CountStrip
          label="Teacher program summary"
          counts={figuresOf(shown).map(({ label, value }) => ({ label, value: value.toLocaleString() }))}
        />
        {shown.length > 0 && (
          <MiniBarChart beside title="Schedule entries by day" data={entriesByDay(shown)} />
        )}
      </div>
      <ReviewedProgram review={review} term={term} program={program} entries={shown} onSelect={manage} />
      <ManagedEntries entries={managedEntries(review, term, search)} onManage={manage} />
      <ProposalForm
        review={review}
        proposed={proposed}
        theirs={known.theirs}
        outcome={inForm ? outcome : null}
        busy={busy}
        onChange={setProposed}
        onCancel={startAnew}
        onSubmit={submit}
      />
      {requests.length > 0 && <ChangeRequests review={review} busy={busy} write={write} />}
      {!inForm && outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>}
      <footer className="program-review__footer">
        <Button disabled={busy} onClick={() => write(postConfirmation, 'Review saved.')}>
          {review.reviewed_at ? 'Reviewed · Confirm again' : 'I reviewed my program'}
        </Button>
        <RelatedRecords section={chosenSection} onLeave={onLeave} />
      </footer>
    </div>
  );
}
