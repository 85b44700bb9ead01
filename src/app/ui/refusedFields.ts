import { createContext, type RefObject, useEffect, useState } from 'react';

type Refusals = Readonly<Record<string, string>>;

const none: Refusals = {};

/** Why the server has refused fields of the surrounding form, by their names. */
export const RefusedFields = createContext<Refusals>(none);

/** The reasons stand until their field is changed. After a refusal one goes on at the first field to mend. */
export function useRefusedFields(form: RefObject<HTMLFormElement | null>, refused = none) {
  const [mended, setMended] = useState({ of: refused, left: refused });
  const left = mended.of === refused ? mended.left : refused;
  useEffect(() => {
    if (Object.keys(refused).length === 0) return;
    const frame = requestAnimationFrame(() => {
      // A message about it may stand above the form.
      const top = [...document.querySelectorAll('.modal-dialog')].at(-1);
      if (!top?.contains(form.current)) return;
      form.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
    });
    return () => cancelAnimationFrame(frame);
  }, [form, refused]);
  return {
    left,
    mend(name: string) {
      if (!(name in left)) return;
      const { [name]: _mended, ...others } = left;
      setMended({ of: refused, left: others });
    },
  };
}
