/** Forms into which something was typed that has not been sent. */
const typed = new WeakSet<Element>();

const formOf = ({ target }: Event) => (target instanceof Element ? target.closest('form') : null);

const onInput = (event: Event) => {
  const form = formOf(event);
  if (form) typed.add(form);
};
const onSubmit = (event: Event) => {
  const form = formOf(event);
  if (form) typed.delete(form);
};

/** Takes note of them from now on. Returns the function that stops it. */
export function watchForms(): () => void {
  document.addEventListener('input', onInput, { capture: true });
  document.addEventListener('submit', onSubmit, { capture: true });
  return () => {
    document.removeEventListener('input', onInput, { capture: true });
    document.removeEventListener('submit', onSubmit, { capture: true });
  };
}

/** It was sent, but refused, or its reply didn't come. */
export function takeBackSubmit(form: Element | null): void {
  if (form) typed.add(form);
}

export const hasTypedForm = () => [...document.forms].some((form) => typed.has(form));
