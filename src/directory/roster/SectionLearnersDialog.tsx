/*
 * Shows the dialog for a section's class list and switches between its three tabs. A single
 * useSectionLearners call holds the state for all panels, so a choice or first day survives a
 * change of tab. The search and roster panels are mounted when shown, while the enrollment form
 * stays mounted and is merely hidden, since its draft lives inside it. Outcomes appear above the
 * panels, except a refusal on the manual tab.
 */
import { useState } from 'react';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { Tabs } from '@/app/ui/Tabs';
import type { Section } from '../records';
import { CurrentRoster } from './CurrentRoster';
import { ManualEnrollment } from './ManualEnrollment';
import { SearchLearners } from './SearchLearners';
import { useSectionLearners } from './useSectionLearners';
import './SectionLearnersDialog.css';

export type SectionLearnersMode = 'search' | 'manual' | 'roster';
type Props = {
  section: Section;
  initialMode?: SectionLearnersMode;
  onClose: () => void;
  /** After every change of the class list. */
  onSaved: () => void;
};

const modes = [
  { key: 'search', label: 'Search existing learners' },
  { key: 'manual', label: 'Manual enrollment' },
  { key: 'roster', label: 'Current roster' },
] as const;

/** Who belongs to a section: learners are looked up, enrolled anew, or taken off again. */
export function SectionLearnersDialog({ section, initialMode = 'search', onClose, onSaved }: Props) {
  // Stays undefined until a tab is picked; until then initialMode decides.
  const [chosen, setMode] = useState<SectionLearnersMode>();
  const mode = chosen ?? initialMode;
  const learners = useSectionLearners(section.id, onSaved);
  const { outcome } = learners;
  // The loaded registry goes first; the prop fills in until it arrives.
  const name = learners.section?.name ?? section.section_name ?? 'Section';
  const grade = learners.section?.grade_name ?? section.grade_name ?? '';
  // Autofocus is for the tab the dialog opens with. After a pick it is off, so a newly mounted
  // panel doesn't pull the focus away from the tabs.
  const panel = { section, learners, autoFocus: !chosen };

  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Adviser section roster"
      title={`Manage learners · ${name}`}
      dismissible={!learners.busy}
      onClose={onClose}
    >
      <div className="section-learners-dialog__band">
        <p>
          <strong>{[grade, name].filter(Boolean).join(' — ')}</strong>
          <small>School year roster</small>
        </p>
        <p>
          <strong>{learners.roster.length}</strong>
          <small>Currently tagged</small>
        </p>
      </div>
      <Tabs
        label="Manage section learners"
        items={modes}
        value={mode}
        onChange={(next) => {
          setMode(next);
          learners.clear();
        }}
      />
      {/* The form tells itself why it was refused. */}
      {outcome && !(outcome.failed && mode === 'manual') && (
        <div className="modal-dialog__outcome">
          <Notice tone={outcome.failed ? 'danger' : 'success'}>{outcome.text}</Notice>
        </div>
      )}
      {mode === 'search' && <SearchLearners {...panel} />}
      {/* What was typed stays while one looks at another tab. */}
      <ManualEnrollment {...panel} hidden={mode !== 'manual'} />
      {mode === 'roster' && <CurrentRoster {...panel} />}
    </ModalDialog>
  );
}
