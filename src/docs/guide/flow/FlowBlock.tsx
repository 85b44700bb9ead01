import type { ReactNode } from 'react';
import './FlowBlock.css';

/** A start or an end, a task, a question, something entered or handed over, something read. */
export type FlowShapeName = 'terminal' | 'process' | 'decision' | 'input' | 'document';

type Marks = {
  shape?: FlowShapeName;
  selected?: boolean;
  /** It was passed on the way to the selected one. */
  visited?: boolean;
  /** Another one was chosen. */
  dimmed?: boolean;
  /** It can be revealed next. */
  next?: boolean;
};

type Props = Marks & { className: string; onClick?: () => void; children: ReactNode };

/** One symbol of the chart; a button where it can be chosen. */
export function FlowBlock({ className, shape = 'process', onClick, children, ...marks }: Props) {
  const shown = Object.entries(marks).filter(([, isMarked]) => isMarked);
  const classes = ['flow-block', `flow-block--${shape}`, ...shown.map(([name]) => `flow-block--${name}`)];
  const attributes = { className: `${classes.join(' ')} ${className}`, children };
  if (!onClick) return <div {...attributes} />;
  return <button type="button" aria-pressed={marks.selected ?? false} onClick={onClick} {...attributes} />;
}
