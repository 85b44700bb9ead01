import { type FocusEvent, useRef } from 'react';

type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

const heldBy = (control: Control) =>
  control instanceof HTMLInputElement && ['checkbox', 'radio'].includes(control.type)
    ? control.checked
    : control.value;

/**
 * Whether the forms inside hold what was typed or chosen and not sent: a field that still shows something else than when
 * the user came to it. What only searches or filters stands in no form; `data-form` marks one that may stand in another.
 */
export function useTyped() {
  const before = useRef(new Map<Control, string | boolean>());
  return {
    onFocus({ target }: FocusEvent<HTMLElement>) {
      const isField = target.matches(
        ':is(form, [data-form]) :is(input:not([type="search"]), select, textarea)',
      );
      const control = target as Element as Control;
      if (isField && !before.current.has(control)) before.current.set(control, heldBy(control));
    },
    isTyped: () =>
      [...before.current].some(([control, value]) => control.isConnected && heldBy(control) !== value),
  };
}
