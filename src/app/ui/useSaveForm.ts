import { useId, useLayoutEffect, useRef, useState } from 'react';
import { changedNames, digestOf, formerValues } from '@/app/http/formerValues';
import { noteFailure, noteLostAnswer, noteSuccess } from '@/app/http/lostAnswers';
import type { Draft, SaveOptions } from '@/app/http/recordsAt';
import { changedText, conflictsOf, describeRequestError, fieldErrors, PartlySaved } from '@/app/http/reply';
import { isRefusal, mayPass } from '@/app/http/retryable';
import { withoutSecrets } from '@/app/saving/unfinishedTexts';
import { takeBackSubmit } from './unfinishedForms';
import { saidOfNoField } from './useRefusedFields';
import { useUnfinishedText } from './useUnfinishedText';

/** What a field of the form is given. */
export type FieldOf<Item> = <Name extends keyof Item & string>(
  name: Name,
) => {
  name: Name;
  value: Draft<Item>[Name];
  error: string | undefined;
  theirs: unknown;
  onChange: (value: Draft<Item>[Name]) => void;
};

export type SaveFormOptions<Item, Saved> = {
  /**
   * Names the form and the record that it is about, such as `medicine 12`. Under it, what is typed stays on the device
   * until it is saved; null where nothing may stay.
   */
  keepAs: string | null;
  /** What the form begins with. */
  record: Item;
  /** What is on record, where the form begins with other words for it. */
  stored?: object;
  /** Asks whether it is to be sent as it stands. */
  maySend?: (draft: Draft<Item>) => Promise<boolean>;
  /** Writes the record. The options belong to its request: by them the server notices what a colleague has changed. */
  save: (draft: Draft<Item>, options: SaveOptions) => Promise<Saved>;
  onSaved: (saved: Saved) => void;
  /** The server has refused it: what the page shows may be behind. */
  onRefused?: (failure: unknown) => unknown;
  /** The form's own text for a failure that the server doesn't explain. */
  fallback?: string;
};

const nothing = {
  /** Why fields were refused, by name. */
  errors: {} as Record<string, string>,
  /** What a colleague has saved in them meanwhile. */
  theirs: {} as Record<string, unknown>,
  /** What belongs to no field on the screen. */
  problem: '',
};

const without = <Values extends object>(values: Values, names: readonly string[]) =>
  Object.fromEntries(Object.entries(values).filter(([name]) => !names.includes(name))) as Values;

/** What it takes to go on with a form on another page. */
type Unfinished<Item> = {
  draft: Draft<Item>;
  shown: Record<string, unknown>;
  sent: Partial<Draft<Item>>[];
};

function refusalOf(failure: unknown, form: HTMLFormElement, fallback?: string): typeof nothing {
  const errors = fieldErrors(failure);
  const theirs = conflictsOf(failure);
  const texts = [
    saidOfNoField(form, errors, describeRequestError(failure, fallback)),
    ...Object.entries(theirs)
      .filter(([name]) => form.elements.namedItem(name) === null)
      .map(([name, value]) => changedText(name, value)),
  ];
  return { errors, theirs, problem: texts.join(' ').trim() };
}

/**
 * A form that saves one record: its draft, the press, and why it was refused. `SaveDialog` is made of it; a form of
 * another shape uses it as it is.
 */
export function useSaveForm<Item extends object, Saved>({
  keepAs,
  record,
  stored = record,
  maySend,
  save,
  onSaved,
  onRefused,
  fallback,
}: SaveFormOptions<Item, Saved>) {
  const id = useId();
  const [{ draft, kept }, setFields] = useState({
    draft: record as Draft<Item>,
    /** As it was saved last, or begun. */
    kept: record as Draft<Item>,
  });
  const [shown, setShown] = useState(stored as Record<string, unknown>);
  const [busy, setBusy] = useState(false);
  /** What may be on record, though the reply was lost. */
  const [sent, setSent] = useState<Partial<Draft<Item>>[]>([]);
  const [refusal, setRefusal] = useState(nothing);
  const pressed = useRef<{ form: HTMLFormElement; from: Element | null } | null>(null);

  function change(fields: Partial<Draft<Item>>) {
    setFields((was) => ({ ...was, draft: { ...was.draft, ...fields } }));
    setRefusal((was) => ({ ...was, errors: without(was.errors, Object.keys(fields)) }));
  }

  function takeStored(stored: Partial<Draft<Item>>) {
    setFields((was) => ({
      draft: { ...was.draft, ...without(stored, changedNames(was.kept, was.draft)) },
      kept: { ...was.kept, ...stored },
    }));
    setShown((was) => ({ ...was, ...stored }));
  }

  const formerly = () => Object.fromEntries(Object.keys(draft).map((field) => [field, shown[field]]));

  async function submit(form: HTMLFormElement) {
    const from = document.activeElement;
    if (pressed.current) return;
    if (maySend && !(await maySend(draft))) return takeBackSubmit(form);
    pressed.current = { form, from };
    setBusy(true);
    setRefusal(nothing);
    // The page may end before the answer.
    setSent([...sent, withoutSecrets(draft)]);
    let saved: Saved;
    try {
      // Changed after a lost reply and sent again, it still adds one record.
      const about = unfinished.name();
      saved = await save(draft, { headers: formerValues(formerly(), sent), about, form: about });
      noteSuccess(id);
    } catch (failure) {
      noteFailure(id, failure);
      takeBackSubmit(form);
      if (!mayPass(failure)) setSent(sent);
      if (isRefusal(failure)) void onRefused?.(failure);
      const refused = refusalOf(failure, form, fallback);
      setRefusal(refused);
      // Whoever takes what the colleague wrote has nothing to save, and whoever saves again has seen it.
      setFields((was) => ({ ...was, kept: { ...was.kept, ...refused.theirs } }));
      const written = failure instanceof PartlySaved ? failure.written : {};
      setShown({ ...shown, ...written, ...refused.theirs });
      return;
    } finally {
      setBusy(false);
    }
    pressed.current = null;
    unfinished.end();
    // A form that stays open is changed from here on.
    setFields((was) => ({ ...was, kept: draft }));
    setSent([]);
    setShown((was) => ({ ...was, ...draft }));
    onSaved(saved);
  }

  // After a refusal one goes on at the first field to mend, or where one was. The next press counts from the moment that
  // the button is drawn ready for it.
  useLayoutEffect(() => {
    if (busy || !pressed.current) return;
    const { form, from } = pressed.current;
    pressed.current = null;
    const frame = requestAnimationFrame(() => {
      const field = form.querySelector<HTMLElement>('[aria-invalid="true"]');
      // As the browser does for what it refuses itself: a form with tabs brings the field into sight.
      field?.dispatchEvent(new Event('invalid', { cancelable: true }));
      const next = field ?? from;
      if (next instanceof HTMLElement) next.focus();
    });
    return () => cancelAnimationFrame(frame);
  }, [busy]);

  const field: FieldOf<Item> = (name) => ({
    name,
    value: draft[name],
    error: refusal.errors[name],
    theirs: digestOf(refusal.theirs[name]) === digestOf(draft[name]) ? undefined : refusal.theirs[name],
    onChange: (value) => change({ [name]: value } as unknown as Partial<Draft<Item>>),
  });
  const unsaved = changedNames(kept, draft).length > 0;
  const unfinished = useUnfinishedText<Unfinished<Item>>({
    keepAs,
    text: unsaved ? { draft, shown: formerly(), sent } : null,
    goOn(text) {
      change(text.draft);
      setShown((was) => ({ ...was, ...text.shown }));
      setSent(text.sent);
      if (text.sent.length > 0) noteLostAnswer(id);
    },
  });
  return {
    draft,
    field,
    change,
    /**
     * For a form that stays open after `onSaved`: what the server has stored, in the form's own words. It is shown, counts as
     * saved, and the next save is compared with it. A field that was changed since the press keeps its text.
     */
    takeStored,
    submit,
    busy,
    problem: refusal.problem,
    unsaved,
    /** A try got no answer. */
    maybeSaved: sent.length > 0,
    /** Offers what was typed here before and not saved. It stands above the fields. */
    offer: unfinished.offer,
    /** To call when the user lets go of what is typed. */
    discard: unfinished.end,
  };
}
