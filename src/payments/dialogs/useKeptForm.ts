import { useState } from 'react';
import { digestOf } from '@/app/http/formerValues';
import { useUnfinishedText } from '@/app/ui/useUnfinishedText';

/** The fields of a form. Whatever differs from how it opened outlives the page, under the name `keepAs`. */
export function useKeptForm<Form extends object>(keepAs: string, blank: Form) {
  const [opened] = useState(blank);
  const [form, setForm] = useState(opened);
  const unfinished = useUnfinishedText({
    keepAs,
    text: digestOf(form) === digestOf(opened) ? null : form,
    goOn: setForm,
  });
  const set = (changes: Partial<Form>) => setForm((was) => ({ ...was, ...changes }));
  return { form, set, unfinished };
}
