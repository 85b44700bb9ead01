/*
 * Draws a score with a label, a bar and whatever details the caller adds, as a button or as a
 * plain box.
 */
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { percent } from './texts';
import './statuses.css';
import './QualityTile.css';

type Props = {
  icon?: LucideIcon;
  label: string;
  status: string;
  /**
   * The printed text uses the score as given, while the bar's width is held between 0 and 100.
   * That width goes through percent as well, so its output has to remain a valid CSS percentage.
   */
  score: number;
  onOpen?: () => void;
  children: ReactNode;
};

/** One part of the evidence with its score; where it opens something, a button. */
export function QualityTile({ icon: Icon, label, status, score, onOpen, children }: Props) {
  // Built from spans because it may end up inside a button, where block elements such as div or p
  // are not allowed. Children should keep to that too.
  const content = (
    <>
      <span className="quality-tile__head">
        {Icon && <Icon size={16} aria-hidden />}
        <span>{label}</span>
        <strong>{percent(score)}</strong>
      </span>
      <span className="quality-tile__bar" aria-hidden>
        <span style={{ inlineSize: percent(Math.min(100, Math.max(0, score))) }} />
      </span>
      {children}
    </>
  );
  const className = `quality-tile quality-status--${status}`;
  if (!onOpen) return <div className={className}>{content}</div>;
  return (
    <button type="button" className={className} onClick={onOpen}>
      {content}
    </button>
  );
}
