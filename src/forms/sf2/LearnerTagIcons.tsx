/*
 * Draws an icon with its label for each tag set on a learner, in the order of sf2LearnerTags.
 */
import type { LearnerTags } from '../api';
import { sf2LearnerTags } from './learnerTags';
import './LearnerTagIcons.css';

export function LearnerTagIcons({ tags }: { tags: LearnerTags | null | undefined }) {
  // Null or missing tags fail every lookup, so nothing is drawn.
  const shown = sf2LearnerTags.filter(({ key }) => tags?.[key]);
  if (shown.length === 0) return null;
  return (
    <span className="learner-tags">
      {shown.map(({ key, label, title, icon: Icon }) => (
        <span key={key} className="learner-tags__tag" role="img" title={title} aria-label={title}>
          <Icon size={11} aria-hidden />
          {label}
        </span>
      ))}
    </span>
  );
}
