import { Grid2x2 } from 'lucide-react';
import './SectionLabel.css';

/** The name of a section, with the sign by which sections are known. */
export function SectionLabel({
  name,
  className = 'section-label',
}: {
  name?: string | null;
  className?: string;
}) {
  return (
    <span className={className}>
      <Grid2x2 size={14} aria-hidden /> {name || 'Unassigned section'}
    </span>
  );
}
