/*
 * Lets the user pick sections and single learners, and reports each change to its parent. The
 * roster, the choices and the search text all travel in one `value`, which the parent holds and
 * passes back, so only the page of the learner table is local state. The same dialog serves
 * courses and examinations; a `course_id` in the value adds the enrollment counts and the status
 * column. Submitting passes nothing, since the parent has the choices already.
 */
import { useState } from 'react';
import { directoryPersonName } from '@/app/personNames';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import type { RosterOptions } from '../records';
import { listedLearners, type RosterValue, sectionText, withId } from './rosterValue';
import './RosterSyncDialog.css';

type Props = {
  value: RosterValue;
  /**
   * While true, the dialog can't be dismissed and the sections, the learners and the submit button
   * are locked, so the choices on screen stay those being sent.
   */
  busy: boolean;
  /**
   * Takes the whole next value and not just what changed. A caller has to spread `value` first, or
   * the roster and the other choices would be lost.
   */
  onChange: (value: RosterValue) => void;
  onSubmit: () => void;
  onClose: () => void;
};

type Learner = RosterOptions['learners'][number];

/** Chooses whole sections or single learners to enroll. */
export function RosterSyncDialog({ value, busy, onChange, onSubmit, onClose }: Props) {
  // The two counts are optional in the server's answer, and the sentence for a course would
  // otherwise print "undefined".
  const { section_ids, student_ids, missing_accounts, course_id, already_enrolled = 0, eligible = 0 } = value;
  // One kind of choice is enough: a section without single learners, or the reverse. Learners
  // hidden by the search still count, as the ids are kept apart from the list shown.
  const isChosen = section_ids.length + student_ids.length > 0;
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Quillet course enrollment"
      title="Enroll sections and learners"
      dismissible={!busy}
      unsaved={false}
      onClose={onClose}
      footer={
        <>
          <CloseButton disabled={busy}>Cancel</CloseButton>
          <Button variant="primary" busy={busy} disabled={!isChosen} onClick={onSubmit}>
            {busy ? 'Checking Quillet…' : 'Verify and enroll selected'}
          </Button>
        </>
      }
    >
      <div className="roster-sync">
        <p>
          Selecting a section enrolls every active learner in that section. You may also select individual
          learners. Their LMS username and password remain synchronized with their Nimbra account.
        </p>
        {course_id !== undefined && (
          <p>
            Quillet confirms {already_enrolled} of {eligible} eligible learners in this course. Select already
            enrolled learners again to repair access.
          </p>
        )}
        {missing_accounts.length > 0 && (
          // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls the names from here
          <section className="roster-sync__missing" aria-label="Learners without a login" tabIndex={0}>
            <Notice tone="warning">
              {missing_accounts.length} learner(s) need an active Nimbra login before Quillet enrollment:{' '}
              {missing_accounts.map(directoryPersonName).join('; ')}.
            </Notice>
          </section>
        )}
        <fieldset className="roster-sync__sections" disabled={busy}>
          <legend>Sections</legend>
          {value.sections.map(({ id, section_name }) => (
            <Checkbox
              key={id}
              label={
                <>
                  <strong>{section_name}</strong>
                  <br />
                  {sectionText(value, id)}
                </>
              }
              value={section_ids.includes(id)}
              onChange={(chosen) => onChange({ ...value, section_ids: withId(section_ids, id, chosen) })}
            />
          ))}
        </fieldset>
        <LearnerChoice value={value} busy={busy} onChange={onChange} />
      </div>
    </ModalDialog>
  );
}

/**
 * Searching changes only `query`, so learners chosen before stay in `student_ids` even when the
 * search hides them.
 */
function LearnerChoice({ value, busy, onChange }: Pick<Props, 'value' | 'busy' | 'onChange'>) {
  const [page, setPage] = useState(1);
  // Learners carry only the id of their section. One whose section isn't in the list gets a dash
  // instead of a name.
  const sectionNames = new Map(value.sections.map(({ id, section_name }) => [id, section_name]));
  const columns: RecordColumn<Learner>[] = [
    { label: 'Learner', cell: directoryPersonName },
    { label: 'LRN', cell: ({ lrn }) => lrn },
    { label: 'Section', cell: ({ section_id }) => sectionNames.get(section_id) ?? '—' },
  ];
  // Only the roster of a course gets this column. The array is made anew on each render, so
  // pushing to it can't add the column twice.
  if (value.course_id !== undefined) {
    columns.push({
      label: 'Quillet status',
      // The flag is optional, and a learner without it reads as not enrolled.
      cell: ({ quillet_enrolled }) => (quillet_enrolled ? 'Enrolled' : 'Not enrolled'),
    });
  }
  return (
    <>
      <SearchBox
        label="Find an individual learner"
        placeholder="Name or LRN"
        value={value.query}
        onChange={(query) => {
          // A search can leave fewer pages than before: from page 3, a name that fits two learners
          // would leave no such page to show.
          setPage(1);
          onChange({ ...value, query });
        }}
      />
      <RecordTable<Learner>
        label="Learners"
        columns={columns}
        rows={listedLearners(value)}
        keyOf={({ id }) => id}
        page={page}
        onPage={setPage}
        selection={{
          selected: new Set(value.student_ids.map(String)),
          // The table works with string keys and the roster with numbers, so 1 goes in as '1' and
          // comes back as 1. The set given here replaces the whole list of ids.
          onChange: (ids) => onChange({ ...value, student_ids: [...ids].map(Number) }),
          nameOf: directoryPersonName,
          // The ids were read when the request began, so a choice made during it would not be part
          // of what is sent.
          canSelect: () => !busy,
        }}
        empty={{ title: 'No learner has this name or LRN' }}
      />
    </>
  );
}
