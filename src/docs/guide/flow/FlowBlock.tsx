import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import './FlowBlock.css';

/** A start or an end, a task, a question, something entered or handed over, something read. */
export type FlowShapeName = 'terminal' | 'process' | 'decision' | 'input' | 'document';

export type FlowText = {
  icon?: LucideIcon;
  eyebrow: string;
  title: string;
  detail?: string;
  /** An address in the system. */
  meta?: string;
};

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

type Props = FlowText & Marks & { className: string; onClick?: () => void; children?: ReactNode };

/** One symbol of the chart; a button where it can be chosen. */
export function FlowBlock({
  className,
  shape = 'process',
  icon: Icon,
  eyebrow,
  title,
  detail,
  meta,
  onClick,
  children,
  ...marks
}: Props) {
  const shown = Object.entries(marks).filter(([, isMarked]) => isMarked);
  const classes = ['flow-block', `flow-block--${shape}`, ...shown.map(([name]) => `flow-block--${name}`)];
  const attributes = {
    className: `${classes.join(' ')} ${className}`,
    children: (
      <>
        {Icon && (
          <span className="flow-block__icon">
            <Icon size={18} aria-hidden />
          </span>
        )}
        <span className="flow-block__text">
          <small>{eyebrow}</small>
          <strong>{title}</strong>
          {detail && <span>{detail}</span>}
          {meta && <code>{meta}</code>}
        </span>
        {children}
      </>
    ),
  };
  if (!onClick) return <div {...attributes} />;
  return <button type="button" aria-pressed={marks.selected ?? false} onClick={onClick} {...attributes} />;
}
