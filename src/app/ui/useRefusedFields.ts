import { type FormEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { refusalLine } from '@/app/http/reply';
import type { Refusals } from './refusedFields';
import { takeBackSubmit } from './unfinishedForms';

const none: Refusals = {};

/** What a refusal says beside no field of the form: of values that it doesn't show, or of none at all. */
export function saidOfNoField(form: HTMLFormElement | null, refused: Refusals, problem = ''): string {
  const lines = new Map(Object.entries(refused).map(([name, text]) => [name, refusalLine(name, text)]));
  const isOfField = [...lines.values()].includes(problem);
  const elsewhere = [...lines].flatMap(([name, line]) => (form?.elements.namedItem(name) ? [] : [line]));
  return [...new Set([isOfField ? '' : problem, ...elsewhere])].filter(Boolean).join(' ');
}

/**
 * The reasons stand until their field is changed. After a refusal one goes on at the first field to mend. `problem` is
 * the refusal in one line; of that, `rest` is what has no field to stand beside.
 */
export function useRefusedFields(latest = none, problem = '') {
  const form = useRef<HTMLFormElement>(null);
  // What an earlier form was refused for is none of this one's matter.
  const [earlier] = useState(latest);
  const refused = latest === earlier ? none : latest;
  const [mended, setMended] = useState({ of: refused, left: refused });
  const [rest, setRest] = useState('');
  const left = mended.of === refused ? mended.left : refused;
  useLayoutEffect(() => {
    setRest(saidOfNoField(form.current, refused, problem));
    if (problem) takeBackSubmit(form.current);
  }, [refused, problem]);
  useEffect(() => {
    if (Object.keys(refused).length === 0) return;
    const frame = requestAnimationFrame(() => {
      // A message about it may stand above the form.
      const top = [...document.querySelectorAll('.modal-dialog')].at(-1);
      if (top && !top.contains(form.current)) return;
      form.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
    });
    return () => cancelAnimationFrame(frame);
  }, [refused]);

  function mend({ target }: FormEvent<HTMLFormElement>) {
    const { name = '' } = target as EventTarget & { name?: string };
    if (!(name in left)) return;
    const { [name]: _mended, ...others } = left;
    setMended({ of: refused, left: others });
  }
  return { form: { ref: form, onChange: mend }, left, rest };
}
