/*
 * Lets a user pick a class, fill its officer positions and save them as one roster. The chosen
 * section id drives the load; the loaded officers become the stored assignments, over which
 * useAssignments lays the unsaved choices. The board and the figures show that merged result, and
 * saving sends the same result with the version that was loaded. The server's reply to the save
 * then replaces the loaded roster.
 */
import { useState } from 'react';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { Button } from '@/app/ui/Button';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { CountStrip } from '@/app/ui/CountStrip';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { getClassOfficers, saveClassOfficers } from '../api';
import type { OfficerCandidate } from '../governanceRecords';
import { sectionBaseName, sectionFamilyKey } from '../recordRules';
import type { Section } from '../records';
import { baseSections } from './baseSections';
import { PositionAssignmentBoard } from './PositionAssignmentBoard';
import { useAssignments } from './useAssignments';

type Props = {
  /** The section to begin with; one without an id leaves the choice open. */
  initialSection?: Partial<Section>;
  /** Every section of the school, subsections included. */
  sections: readonly Section[];
  /**
   * The heading shows name, then label, then a general text; requests use just the id.
   */
  schoolYear?: { id?: number; name?: string; label?: string } | null;
  onClose: () => void;
  onSaved: () => unknown;
};

/**
 * An empty LRN gets the note as well as a missing one.
 */
const lrnOrNote = ({ lrn }: OfficerCandidate) => lrn || 'No LRN recorded';

/** Who leads a class: one position for each learner, shared by all subsections of a section. */
export function ClassOfficersDialog({ initialSection, sections, schoolYear, onClose, onSaved }: Props) {
  // Kept as text because the select field works with text; empty means that no section is chosen
  // and nothing is loaded.
  const [chosen, setChosen] = useState(String(initialSection?.id ?? ''));
  const choices = baseSections(sections);
  const listed = choices.find(({ id }) => String(id) === chosen);
  // Compares by family, so a subsection finds the entry that represents it. If the dialog opens
  // with 4 and the list holds only 5 for that family, the field shows 5 while loading and saving
  // go on using 4.
  const isFamily = (one: Section) => sectionFamilyKey(one) === sectionFamilyKey(initialSection ?? {});
  // The list may know the section by a subsection's id.
  const entry =
    listed ?? (chosen && String(initialSection?.id) === chosen ? choices.find(isFamily) : undefined);
  // Falls back to the section handed in when the list has no entry for it, so the heading can
  // still name the class.
  const section =
    entry ?? (initialSection?.id && String(initialSection.id) === chosen ? initialSection : null);

  // The empty choice must keep the load disabled, since Number('') would ask for section 0.
  const roster = useLoad((signal) => getClassOfficers(Number(chosen), schoolYear?.id, signal), [chosen], {
    enabled: chosen !== '',
    fallback: 'Classroom officer assignments could not be loaded.',
  });
  const { data } = roster;
  // Ids become text here because assignments are compared as text, both on the board and when
  // choices are checked against what is stored.
  const stored = (data?.officers ?? []).map(({ position, student_id }) => [position, String(student_id)]);
  const {
    assignments,
    isChanged,
    assign,
    forget,
    save: saveOver,
  } = useAssignments(roster, Object.fromEntries(stored));
  // Walks the positions of the roster, so the officers are sent in that order and an assignment to
  // a position not on the roster is left out. A vacated position ('' becomes 0) and one never
  // filled (undefined becomes NaN) are both falsy and are skipped.
  const officers = (data?.positions ?? []).flatMap((position) => {
    const student_id = Number(assignments[position]);
    return student_id ? [{ position, student_id }] : [];
  });
  const { busy, outcome, run, clear } = useOperation();

  const save = () =>
    run(
      'save',
      async () => {
        // On success the reply becomes the roster and the choices are dropped. On a 409 the roster
        // is reloaded first; every failure is thrown on to run, so the lines below are reached
        // only after a successful write.
        await saveOver(() =>
          saveClassOfficers(Number(chosen), {
            school_year_id: Number(schoolYear?.id),
            scope_type: data?.scope_type ?? 'section',
            officers,
            officers_version: data?.officers_version,
          }),
        );
        await onSaved();
        return 'Classroom governance saved. Officer authority is now active for this section.';
      },
      'Classroom governance could not be saved.',
    );

  const base = sectionBaseName(section?.section_name);
  // Counts unsaved choices too: with two positions, a stored president and a newly picked vice
  // president, this is 2 - 2 = 0 before anything is saved.
  const vacant = (data?.positions.length ?? 0) - officers.length;
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Sections · Student governance"
      title={base ? `Class Officers · ${base}` : 'Classroom officer governance'}
      dismissible={!busy}
      unsaved={isChanged}
      onClose={onClose}
      footer={
        <>
          <small>Changes are audit logged</small>
          <CloseButton disabled={busy !== null}>Close</CloseButton>
          <Button variant="primary" disabled={!data || busy !== null} onClick={() => void save()}>
            {busy ? 'Saving…' : 'Save officers'}
          </Button>
        </>
      }
    >
      <p>
        Leadership roster <strong>{base || 'Choose a section'}</strong> ·{' '}
        {section
          ? [
              section.grade_name || `Grade ${section.grade_level}`,
              section.adviser_name || 'No adviser assigned',
            ].join(' · ')
          : 'Select the class whose accountable student leaders you want to maintain.'}{' '}
        {section && '· '}School year {schoolYear?.name || schoolYear?.label || 'Current school year'}
      </p>
      <ChoiceField
        label="Base section"
        blank="Select a section"
        disabled={busy !== null}
        choices={choices.map(({ id, label }) => ({ value: String(id), label }))}
        value={entry ? String(entry.id) : chosen}
        onChange={(id) => {
          // Choices are keyed by position alone. Without forget, a vice president picked for one
          // class would carry over to the next class if that position is vacant there too.
          clear();
          forget();
          setChosen(id);
        }}
      />
      {outcome && <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>}
      {!chosen ? (
        <StatePanel
          type="empty"
          compact
          title="Select a section"
          message="Officer positions and eligible learners will appear here."
        />
      ) : roster.error ? (
        <StatePanel type="error" compact message={roster.error} onRetry={roster.reload} />
      ) : !data ? (
        <StatePanel compact title="Loading class officers" />
      ) : (
        <>
          <CountStrip
            label="Officer positions"
            counts={[
              { label: 'Eligible learners', value: data.students.length },
              { label: 'Positions filled', value: `${officers.length} of ${data.positions.length}` },
              { label: 'Linked SHS subsections', value: data.scope_section_ids.length || 1 },
            ]}
          />
          <p>
            <strong>Officer appointments</strong> Each learner may hold one position in this roster. Vacant
            roles can be assigned later. {vacant} vacant
          </p>
          <PositionAssignmentBoard
            positions={data.positions}
            candidates={data.students}
            assignments={assignments}
            onChange={(position, learner) => {
              // Removes the notice of the last save, which no longer describes the board once it
              // is edited.
              clear();
              assign(position, learner);
            }}
            getCandidateMeta={lrnOrNote}
          />
          {data.students.length === 0 && (
            <StatePanel
              type="empty"
              compact
              title="No eligible learners"
              message="Enroll learners in this section before assigning officers."
            />
          )}
          <Notice title="Section-based workflow authority">
            The president may post approved payments; the president and treasurer may collect. Every officer
            change and collection remains traceable in the audit log.
          </Notice>
        </>
      )}
    </ModalDialog>
  );
}
