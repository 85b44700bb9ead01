import type { ComponentProps } from 'react';
import './DayButton.css';

/** A day that opens with a click, with what is known of it. */
export function DayButton(attributes: ComponentProps<'button'>) {
  return <button type="button" className="day-button" {...attributes} />;
}
