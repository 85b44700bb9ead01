/*
 * Draws one program twice, as it stands and as it would stand after approval, so that the two can
 * be compared. The same list component renders both halves; entries are shown in the order in
 * which they are passed, with no sorting or comparison done here.
 */
import { Badge } from '@/app/ui/Badge';
import './ProgramPreviewColumn.css';

export type PreviewedClass = {
  id: number | string;
  start: string;
  end: string;
  subject: string;
  section: string;
  /**
   * Gives the entry its own class name and a badge; absent, null and false all leave it plain.
   */
  proposed?: boolean | null;
};

type Props = { title: string; before: readonly PreviewedClass[]; after: readonly PreviewedClass[] };

/** What a suggested change would make of one program. */
export function ProgramPreviewColumn({ title, before, after }: Props) {
  return (
    <section className="program-preview">
      <h3>{title}</h3>
      <PreviewList label="Current" classes={before} />
      <PreviewList label="If approved" classes={after} />
    </section>
  );
}

/**
 * Ids are the list keys, so they must be unique within one list. The same id may stand in both
 * halves, since each has its own list.
 */
function PreviewList({ label, classes }: { label: string; classes: readonly PreviewedClass[] }) {
  return (
    <div>
      <h4>{label}</h4>
      {classes.length === 0 ? (
        <p>No scheduled class</p>
      ) : (
        <ul>
          {classes.map(({ id, start, end, subject, section, proposed }) => (
            <li key={id} className={proposed ? 'program-preview__proposed' : undefined}>
              <strong>
                {start}–{end}
              </strong>{' '}
              {subject} · {section} {proposed && <Badge tone="info">Proposed</Badge>}
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
