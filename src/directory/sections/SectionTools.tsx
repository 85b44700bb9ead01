/*
 * Renders the buttons for work on a class list and hands each choice to the parent, which opens
 * the dialogs. The fixed tools report a mode through onLearners, while adding a subsection has its
 * own callback.
 */
import type { Section } from '../records';
import type { SectionLearnersMode } from '../roster/SectionLearnersDialog';
import './SectionTools.css';

type Props = {
  section: Section;
  base: string;
  isBase: boolean;
  onLearners: (mode: SectionLearnersMode) => void;
  onSubsection: () => void;
};

/**
 * The mode is both the React key and the value onLearners receives, so each may occur only once.
 */
const tools: [mode: SectionLearnersMode, title: string, note: string][] = [
  ['search', 'Add learner', 'Search existing learners'],
  ['manual', 'Enroll learner', 'Create a learner record'],
  ['roster', 'Manage roster', 'Remove an incorrect tag'],
];

/** What an adviser does with a class list. */
export function SectionTools({ section, base, isBase, onLearners, onSubsection }: Props) {
  // A subsection can be added only under a base section of grade 11 or higher. A missing grade
  // becomes NaN or 0 and fails that test.
  return (
    <section>
      <div className="section-tools__heading">
        <p className="eyebrow">Adviser tools</p>
        <h2>Manage this section</h2>
        <p>
          Search the registry, enroll a missing learner, correct the current roster, or add another subsection
          under the same base section.
        </p>
      </div>
      <div className="section-tools">
        {tools.map(([mode, title, note]) => (
          <button key={mode} type="button" onClick={() => onLearners(mode)}>
            <strong>{title}</strong>
            <small>{note}</small>
          </button>
        ))}
        {isBase && Number(section.grade_level) >= 11 && (
          <button type="button" onClick={onSubsection}>
            <strong>Add subsection</strong>
            <small>Under {base}</small>
          </button>
        )}
      </div>
    </section>
  );
}
