/*
 * Checks in a real browser what dialogs do with focus, scrolling, stray presses, Back and the
 * answers to a form. Small components hold the state of a page; the tests press, type or dispatch
 * events on them and then look at the focused element, the scroll position or a log of events.
 * Where a change may come a moment after the render, they wait with `expect.element` or
 * `expect.poll`; a plain `expect` demands that it is there already.
 */
import { useEffect, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Button } from './Button';
import { bringIntoView } from './bringIntoView';
import { FormDialog } from './FormDialog';
import { lockPageScroll } from './lockPageScroll';
import { MessageModal } from './MessageModal';
import { ModalDialog } from './ModalDialog';
import { Tabs } from './Tabs';
import { TextField } from './TextField';
import { useConfirmDialog } from './useConfirmDialog';
import { useRest } from './useRest';

// It runs also after a test that failed halfway, so that the next one doesn't start with a page
// that can't scroll.
afterEach(() => {
  document.body.style.overflow = '';
});

/**
 * The question stands before the record in the markup but opens over it, so the order of the
 * markup can't decide which dialog is on top. Each `onClose` clears its own flag and keeps the
 * other, so that a test can tell which of the two was closed.
 */
function TwoDialogs() {
  const [open, setOpen] = useState({ record: false, question: false });
  return (
    <>
      <button type="button" onClick={() => setOpen({ record: true, question: false })}>
        Open record
      </button>
      <ModalDialog
        open={open.question}
        title="Question"
        onClose={() => setOpen((was) => ({ ...was, question: false }))}
      />
      <ModalDialog
        open={open.record}
        title="Record"
        onClose={() => setOpen((was) => ({ ...was, record: false }))}
      >
        <button type="button" onClick={() => setOpen({ record: true, question: true })}>
          Ask
        </button>
      </ModalDialog>
    </>
  );
}

test('a dialog over something that fills the screen stands in it, where it can be seen', async () => {
  const chart = document.createElement('section');
  document.body.append(chart);
  // The getter is replaced, since a browser enters full screen only after a real gesture. The
  // section merely passes for the element that fills the screen.
  vi.spyOn(document, 'fullscreenElement', 'get').mockReturnValue(chart);
  const screen = await render(<ModalDialog open title="Details" onClose={() => {}} />);
  expect(chart.querySelector('[role="dialog"]')).not.toBeNull();
  vi.restoreAllMocks();
  await screen.unmount();
  chart.remove();
});

test('Escape closes the dialog on top, the page scrolls again after the last, and focus finds its way back', async () => {
  // A value other than the empty one shows that the former style is put back, and not just
  // cleared. While the record is still open under the question, the page must stay `hidden`;
  // `clip` returns with the last dialog.
  document.body.style.overflow = 'clip';
  const screen = await render(<TwoDialogs />);
  const record = screen.getByRole('dialog', { name: 'Record' });
  await screen.getByText('Open record').click();
  await expect.element(record).toHaveFocus();
  await screen.getByText('Ask').click();
  await expect.element(screen.getByRole('dialog', { name: 'Question' })).toHaveFocus();

  await userEvent.keyboard('{Escape}');
  expect(screen.getByRole('dialog', { name: 'Question' }).query()).toBeNull();
  await expect.element(screen.getByText('Ask')).toHaveFocus();
  expect(document.body.style.overflow).toBe('hidden');

  await userEvent.keyboard('{Escape}');
  expect(record.query()).toBeNull();
  await expect.element(screen.getByText('Open record')).toHaveFocus();
  expect(document.body.style.overflow).toBe('clip');
});

/**
 * React focuses an `autoFocus` field while it puts the dialog into the page, before effects run.
 * Whoever asks in an effect which element had the focus finds this field and no longer the button,
 * so the way back must be known earlier.
 */
function NewRecord() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        New record
      </button>
      <ModalDialog open={open} title="Record" onClose={() => setOpen(false)}>
        {/* biome-ignore lint/a11y/noAutofocus: what is tested */}
        <input aria-label="Title" autoFocus />
      </ModalDialog>
    </>
  );
}

// The second press of the double click falls on the layer that now covers the button. As a press
// beside the dialog it would close what the first one has just opened, so it must not count; the
// later press in the corner of the layer must.
test('a double click opens a dialog and leaves it open; a press beside it closes it', async () => {
  const screen = await render(<TwoDialogs />);
  const record = screen.getByRole('dialog', { name: 'Record' });
  await screen.getByText('Open record').dblClick();
  await expect.element(record).toHaveFocus();
  await userEvent.click(document.querySelector('.modal-dialog-layer') as Element, {
    position: { x: 2, y: 2 },
  });
  expect(record.query()).toBeNull();
});

/**
 * The button fills the window, so a press that no dialog takes lands on it and is logged. `note`
 * writes the type of each event in order, and `deleted` follows only after a yes. The log is an
 * array of the test's own: writing to it renders nothing anew.
 */
function Quizzes({ pressed }: { pressed: string[] }) {
  const { confirmAction, confirmationModal } = useConfirmDialog();
  const note = ({ type }: { type: string }) => pressed.push(type);
  return (
    <>
      <button
        type="button"
        style={{ position: 'fixed', inset: 0 }}
        onPointerDown={note}
        onMouseDown={note}
        onClick={async (event) => {
          note(event);
          if (await confirmAction({ text: 'Delete?', confirmLabel: 'Yes' })) pressed.push('deleted');
        }}
      >
        Delete quiz
      </button>
      {confirmationModal}
    </>
  );
}

// Three double clicks in turn. On Yes, the first press answers and the second would fall on the
// bin behind: one `deleted` and no further events. On the bin, the second press would fall on the
// layer. Last, on the bin where Yes is about to appear, the second press would fall on Yes: the
// question must stay open. That makes three sets of bin events in all, and a single `deleted`.
test('the second press of a double click neither answers a question nor falls on what lay behind it', async () => {
  const pressed: string[] = [];
  const screen = await render(<Quizzes pressed={pressed} />);
  const bin = screen.getByText('Delete quiz');
  const yes = screen.getByRole('button', { name: 'Yes' });
  const aPress = ['pointerdown', 'mousedown', 'click'];
  await bin.click({ position: { x: 5, y: 5 } });
  // It is measured while the question is open, since the button is gone later. The bin begins at
  // the window's corner, so the same numbers serve as a position within it.
  const { left, top } = yes.element().getBoundingClientRect();
  const position = { x: left + 5, y: top + 5 };
  await yes.dblClick({ position: { x: 5, y: 5 } });
  await expect.element(yes).not.toBeInTheDocument();
  expect(pressed).toEqual([...aPress, 'deleted']);

  await userEvent.dblClick(bin, { position: { x: 5, y: 5 } });
  await userEvent.keyboard('{Escape}');
  await userEvent.dblClick(bin, { position });
  await expect.element(yes).toBeVisible();
  expect(pressed).toEqual([...aPress, 'deleted', ...aPress, ...aPress]);
});

// The counterpart of the test before: a guard against second presses must not swallow those that
// are meant. Each way opens the question again right after Cancel, and the bin must hear of
// exactly one more click.
test('elsewhere, by key, by assistive technology and after a moment, a press counts at once', async () => {
  const pressed: string[] = [];
  const screen = await render(<Quizzes pressed={pressed} />);
  const bin = screen.getByText('Delete quiz');
  const cancel = screen.getByRole('button', { name: 'Cancel' });
  const clicks = () => pressed.filter((type) => type === 'click').length;
  // In turn: another spot, a key, a click by script as assistive technology makes it, and the very
  // spot of Cancel after a pause. Enter reaches the bin only if the focus has come back to it.
  const ways = [
    () => bin.click({ position: { x: 5, y: 5 } }),
    () => userEvent.keyboard('{Enter}'),
    () => (bin.element() as HTMLElement).click(),
    async () => {
      const { left, top } = place;
      await new Promise((resolve) => setTimeout(resolve, 650));
      await userEvent.click(bin, { position: { x: left + 5, y: top + 5 } });
    },
  ];
  await bin.click({ position: { x: 5, y: 5 } });
  // The last of the ways reads this, though it is written above: it runs in the loop, when the
  // value is there. Moving the loop up would make it throw.
  const place = cancel.element().getBoundingClientRect();
  for (const [index, press] of ways.entries()) {
    await cancel.click({ position: { x: 5, y: 5 } });
    await press();
    await expect.element(cancel).toBeVisible();
    // The click that opened the first question counts as well, so the first way brings the number
    // to 2 and the fourth to 5.
    expect(clicks()).toBe(index + 2);
  }
});

// The number is how far the clock of the presses lags, in milliseconds: none, or one hour. A guard
// that compares the time of an event with another clock could then take a late press for an early
// one, or never end its rest.
test.each([
  ['after Escape', 0, () => userEvent.keyboard('{Escape}')],
  [
    'after a moment, though the clock of the presses has fallen behind',
    3_600_000,
    () => new Promise((resolve) => setTimeout(resolve, 650)),
  ],
])('a press where the last one opened a dialog counts %s', async (_, behind, pass) => {
  const pressed: string[] = [];
  const screen = await render(<Quizzes pressed={pressed} />);
  const bin = screen.getByText('Delete quiz').element() as HTMLElement;
  const press = () => {
    const event = new PointerEvent('pointerdown', { bubbles: true, clientX: 5, clientY: 5 });
    // An event's `timeStamp` can't be assigned; a property on the event itself hides the one it
    // inherits.
    Object.defineProperty(event, 'timeStamp', { value: event.timeStamp - behind });
    bin.dispatchEvent(event);
  };
  press();
  // This fires a `click` alone, so the log has no `mousedown`. Both presses are dispatched on the
  // bin itself and would reach it even under an open dialog; if the second is missing from the
  // log, it was held back on purpose and not covered.
  bin.click();
  await expect.element(screen.getByRole('button', { name: 'Cancel' })).toBeVisible();
  await pass();
  press();
  expect(pressed).toEqual(['pointerdown', 'click', 'pointerdown']);
});

/**
 * It hands its text to `useRest` and shows it, so a test can change the text, or put the whole
 * component in or out, between the two halves of a press.
 */
function Outcome({ text }: { text: string }) {
  useRest(text);
  return text;
}

// The columns are the clicks that must arrive, then the text before and after. `null` means that
// the component isn't there, an empty text that it is there and says nothing. A click is lost when
// the text changes under a component that stays, as from 'Saved' to 'Deleted'; coming, going or
// staying the same leaves it alone.
test.each([
  ['opens', 1, null, ''],
  ['closes', 1, '', null],
  ['stays as it is', 1, 'Saved', 'Saved'],
  ['says something', 0, '', 'Saved'],
  ['says something else', 0, 'Saved', 'Deleted'],
  ['says nothing more', 0, 'Saved', ''],
])('during a press, a page %s: the button hears of it %i times', async (_, clicks, before, after) => {
  const onClick = vi.fn();
  const page = (text: string | null) => (
    <>
      <button type="button" onClick={onClick}>
        Menu
      </button>
      {text !== null && <Outcome text={text} />}
    </>
  );
  const screen = await render(page(before));
  const menu = screen.getByText('Menu').element();
  // With `detail: 1` the click passes for one by hand; clicks by key or by script carry 0. The
  // position is the same for both events, so that they form one press.
  const press = { bubbles: true, clientX: 5, clientY: 5, detail: 1 };
  // No press of a former test counts.
  await userEvent.keyboard('{Shift}');
  menu.dispatchEvent(new PointerEvent('pointerdown', press));
  // The render has to fall between pressing down and the click, as when an answer arrives while a
  // finger is on the button.
  await screen.rerender(page(after));
  menu.dispatchEvent(new MouseEvent('click', press));
  expect(onClick).toHaveBeenCalledTimes(clicks);
});

test('focus finds its way back from a field that took it by itself', async () => {
  const screen = await render(<NewRecord />);
  await screen.getByText('New record').click();
  await expect.element(screen.getByLabelText('Title')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByText('New record')).toHaveFocus();
});

/**
 * One `step` drives both, so the form goes and the message comes in the same render. When the
 * message closes, the Save button that had the focus before it no longer exists; the focus must go
 * back one more step, to the button that opened the form.
 */
function Saving() {
  const [step, setStep] = useState<'' | 'form' | 'told'>('');
  return (
    <>
      <button type="button" onClick={() => setStep('form')}>
        New payment
      </button>
      <ModalDialog open={step === 'form'} title="Payment" onClose={() => setStep('')}>
        <button type="button" onClick={() => setStep('told')}>
          Save
        </button>
      </ModalDialog>
      <MessageModal message={step === 'told' ? 'Saved.' : null} onClose={() => setStep('')} />
    </>
  );
}

test('a message that follows a dialog has the focus, and gives it back to what opened the dialog', async () => {
  const screen = await render(<Saving />);
  await screen.getByText('New payment').click();
  await screen.getByText('Save').click();
  await expect.element(screen.getByText('Okay')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('New payment')).toHaveFocus();
});

/**
 * The button goes in the same render in which its message comes, so there is nothing to give the
 * focus back to. `tabIndex={-1}` lets a script focus `main`, which is where the test expects the
 * reader to go on.
 */
function Finalizing() {
  const [step, setStep] = useState<'open' | 'told' | 'done'>('open');
  return (
    <main tabIndex={-1}>
      {step === 'open' && (
        <button type="button" onClick={() => setStep('told')}>
          Finalize
        </button>
      )}
      <MessageModal message={step === 'told' ? 'Recorded.' : null} onClose={() => setStep('done')} />
    </main>
  );
}

test('Enter ends a message, and who has lost the button that led to it goes on in the page', async () => {
  const screen = await render(<Finalizing />);
  await screen.getByText('Finalize').click();
  await expect.element(screen.getByRole('button', { name: 'Okay' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(screen.getByRole('main')).toHaveFocus();
});

/**
 * The button is disabled from the press until all is done, also while the question is open. After
 * Cancel that ends at once; after Continue it lasts some 100 ms longer, so the focus can't simply
 * be given back at the moment the question closes.
 */
function Closing() {
  const { confirmAction, confirmationModal } = useConfirmDialog();
  const [busy, setBusy] = useState(false);
  const answer = () => new Promise((resolve) => setTimeout(resolve, 100));
  async function close() {
    setBusy(true);
    await answer();
    if (await confirmAction('Close the term?')) await answer();
    setBusy(false);
  }
  return (
    <main tabIndex={-1}>
      <Button disabled={busy} onClick={() => void close()}>
        Close term
      </Button>
      {confirmationModal}
    </main>
  );
}

test.each(['Continue', 'Cancel'])(
  'a button that rests while its question is open has the focus after “%s”',
  async (answer) => {
    const screen = await render(<Closing />);
    await screen.getByText('Close term').click();
    await screen.getByRole('button', { name: answer }).click();
    await expect.element(screen.getByText('Close term')).toHaveFocus();
  },
);

/**
 * Closing the dialog leads to `saved`, where the Return button is still there and gets the focus.
 * Only `returned` takes it out, as a list does that is read again later. So the focus is lost
 * after the dialog has already given it back.
 */
function Returning() {
  const [step, setStep] = useState<'lent' | 'asked' | 'saved' | 'returned'>('lent');
  return (
    <ul>
      <li>
        {step !== 'returned' && (
          <button type="button" onClick={() => setStep('asked')}>
            Return
          </button>
        )}
        <button type="button">Details</button>
        <button type="button" tabIndex={-1} onMouseEnter={() => setStep('returned')}>
          Read anew
        </button>
      </li>
      <ModalDialog open={step === 'asked'} title="Return" onClose={() => setStep('saved')} />
    </ul>
  );
}

test('who loses the button to a list that is read anew after the dialog goes on in its row', async () => {
  const screen = await render(<Returning />);
  await screen.getByText('Return').click();
  await expect.element(screen.getByRole('dialog')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByText('Return')).toHaveFocus();
  // Hovering changes the list without moving the focus, which a click would do.
  await screen.getByText('Read anew').hover();
  await expect.element(screen.getByText('Details')).toHaveFocus();
});

/**
 * Without `held`, reading anew drops the second book: from Algebra, Biology and Civics to Algebra
 * and Civics, then to Algebra alone. With `held`, all rows stay and Biology is marked by
 * `data-gone`. The tall page and the wide scroll margin are there to betray a focus that scrolls:
 * bringing a button into view would move the page.
 */
function BooksOut({ held = false }) {
  const [out, setOut] = useState(['Algebra', 'Biology', 'Civics']);
  const [gone, setGone] = useState('');
  const [isOpen, setOpen] = useState(false);
  return (
    <main tabIndex={-1} style={{ height: 3000 }}>
      <ul>
        {out.map((title) => (
          <li key={title}>
            <div data-gone={gone === title ? 'Returned' : undefined}>
              <button type="button" style={{ scrollMarginTop: 200 }} onClick={() => setOpen(true)}>
                {title}
              </button>
            </div>
          </li>
        ))}
      </ul>
      <ModalDialog open={isOpen} title="Return" onClose={() => setOpen(false)} />
      <p
        onMouseEnter={() =>
          held ? setGone('Biology') : setOut(([first = '', , ...others]) => [first, ...others])
        }
      >
        Read anew
      </p>
    </main>
  );
}

/** Without a hand that would scroll there. */
const readAnew = () =>
  page
    .getByText('Read anew')
    .element()
    .dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));

// Civics takes the place of Biology and gets its focus. When Civics goes too, no row has moved up,
// and Algebra, now the last, gets it. The page must stay at 10 throughout.
test('where a row leaves the list after its dialog, the one that has moved up has the focus, or the last', async () => {
  const screen = await render(<BooksOut />);
  scrollTo(0, 10);
  for (const [book = '', next = ''] of [
    ['Biology', 'Civics'],
    ['Civics', 'Algebra'],
  ]) {
    // A click by hand could scroll to the button first and spoil the 10 that is checked below, so
    // the book is focused without scrolling and opened by Enter.
    (screen.getByText(book).element() as HTMLElement).focus({ preventScroll: true });
    await userEvent.keyboard('{Enter}');
    await expect.element(screen.getByRole('dialog')).toHaveFocus();
    await userEvent.keyboard('{Escape}');
    await expect.element(screen.getByText(book)).toHaveFocus();
    // React derives `onMouseEnter` from `mouseover`, so the dispatched event is enough.
    readAnew();
    await expect.element(screen.getByText(next)).toHaveFocus();
    expect(scrollY).toBe(10);
  }
});

test('a row that keeps its place without its buttons hands the focus on, too, and the page stays', async () => {
  const screen = await render(<BooksOut held />);
  await screen.getByText('Biology').click();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByText('Biology')).toHaveFocus();
  // The list is now far above what is seen. Handing the focus to Civics must not pull the reader
  // back up to it.
  scrollTo(0, 1500);
  readAnew();
  await expect.element(screen.getByText('Civics')).toHaveFocus();
  expect(scrollY).toBe(1500);
});

test('the page rests until the last of what covers it has gone, whichever that is', () => {
  // Each call returns the function that ends its own hold. The first hold ends first here, so its
  // end must not restore the page while the second one lasts.
  const [drawer, dialog] = [lockPageScroll(), lockPageScroll()];
  drawer();
  expect(document.body.style.overflow).toBe('hidden');
  dialog();
  expect(document.body.style.overflow).toBe('');
});

// The ring is Close, Name, Save; the hidden button is no stop in it. Going back from the dialog
// itself leads to the last stop, and on from Save to the first.
test('Tab stays inside the dialog', async () => {
  const screen = await render(
    <>
      <button type="button">Behind</button>
      <ModalDialog open title="Record" onClose={() => {}} footer={<button type="button">Save</button>}>
        <input aria-label="Name" />
        <button type="button" hidden>
          Hidden
        </button>
      </ModalDialog>
    </>,
  );
  const save = screen.getByText('Save');
  const close = screen.getByRole('button', { name: 'Close dialog' });
  await expect.element(screen.getByRole('dialog')).toHaveFocus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(save).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(close).toHaveFocus();
  await userEvent.keyboard('{Tab}');
  await expect.element(screen.getByLabelText('Name')).toHaveFocus();
  // Now nothing in the dialog has the focus. Without a guard, the next Tab could lead to the
  // button behind.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(save).toHaveFocus();
});

test('the keyboard reaches long text in which nothing can be pressed', async () => {
  const screen = await render(
    <ModalDialog open title="Guide" onClose={() => {}}>
      <div style={{ height: 3000 }}>Text</div>
    </ModalDialog>,
  );
  const dialog = screen.getByRole('dialog');
  // The dialog is made low, so that its text has to scroll. The first Tab reaches the close
  // button, the second must reach the scrolling part itself, or the arrow keys could not move the
  // text.
  (dialog.element() as HTMLElement).style.maxHeight = '300px';
  await expect.element(dialog).toHaveFocus();
  await userEvent.keyboard('{Tab}{Tab}');
  expect(document.activeElement?.className).toBe('modal-dialog__body');
});

/**
 * It renders nothing at first and its content after an effect, as a list does that waits for data.
 * The ref then scrolls to the line below a spacer of two screens, at the moment the line enters
 * the page.
 */
function LongList() {
  const [isHere, setIsHere] = useState(false);
  useEffect(() => setIsHere(true), []);
  return isHere ? (
    <>
      <div style={{ height: '200vh' }} />
      <p ref={bringIntoView}>This one waits</p>
    </>
  ) : null;
}

// Focusing an element normally scrolls it into view. If the dialog took the focus in that way
// after the list had scrolled, the line would be out of sight again.
test('what is brought into sight before the dialog has the focus stays there', async () => {
  const screen = await render(
    <ModalDialog open title="Measurements" onClose={() => {}}>
      <LongList />
    </ModalDialog>,
  );
  await expect.element(screen.getByRole('dialog')).toHaveFocus();
  await expect.element(screen.getByText('This one waits')).toBeInViewport();
});

// The `key` makes React put in a new element instead of stretching the old one, so the body has to
// notice that its content was replaced. Text that fits leaves it out of the Tab order with -1;
// text of 3000 pixels in a dialog of 300 must turn that into 0.
test('long text that arrives later can be reached too', async () => {
  const guide = (height: number) => (
    <ModalDialog open title="Guide" onClose={() => {}}>
      <div key={height} style={{ height }} />
    </ModalDialog>
  );
  const screen = await render(guide(10));
  const dialog = screen.getByRole('dialog').element() as HTMLElement;
  dialog.style.maxHeight = '300px';
  const body = dialog.querySelector<HTMLElement>('.modal-dialog__body');
  expect(body?.tabIndex).toBe(-1);
  await screen.rerender(guide(3000));
  await expect.poll(() => body?.tabIndex).toBe(0);
});

test.each([true, false])(
  'a press beside the dialog and Escape close it when dismissible is %s',
  async (dismissible) => {
    const onClose = vi.fn();
    const screen = await render(
      <ModalDialog open dismissible={dismissible} title="Notice" onClose={onClose}>
        Text
      </ModalDialog>,
    );
    await screen.getByText('Text').click();
    expect(onClose).not.toHaveBeenCalled();
    document
      .querySelector('.modal-dialog-layer')
      ?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    await userEvent.keyboard('{Escape}');
    // The mock closes nothing, so the dialog is still there for Escape: one call for the press
    // beside it and one for the key.
    expect(onClose).toHaveBeenCalledTimes(dismissible ? 2 : 0);
    expect(screen.getByRole('button', { name: 'Close dialog' }).elements()).toHaveLength(dismissible ? 1 : 0);
  },
);

// A plain text is judged by its words: 'could not be saved' makes an alert. The second message
// contains 'failed' too, but its type says success, so it must be a quiet status with the matching
// icon.
test('a message is announced by its tone, and its own type wins over its words', async () => {
  const screen = await render(
    <MessageModal message="Medicine details could not be saved." onClose={() => {}} />,
  );
  await expect.element(screen.getByRole('alert')).toHaveTextContent('could not be saved');
  await screen.rerender(
    <MessageModal message={{ text: '2 rows failed, 40 saved.', type: 'success' }} onClose={() => {}} />,
  );
  await expect.element(screen.getByRole('status')).toHaveTextContent('40 saved');
  expect(document.querySelector('.lucide-circle-check')).not.toBeNull();
});

type Ask = ReturnType<typeof useConfirmDialog>['confirmAction'];

/**
 * It passes the asking function out through an effect, so that a test can ask without a press, ask
 * twice in a row, and ask even when the page is gone.
 */
function AskingPage({ onReady }: { onReady: (ask: Ask) => void }) {
  const { confirmAction, confirmationModal } = useConfirmDialog();
  useEffect(() => onReady(confirmAction), [onReady, confirmAction]);
  return confirmationModal;
}

// No promise may stay open, or the code that awaits it would hang. A second question answers the
// first with no, Escape and leaving the page do the same, and a question after that gets its no at
// once. `ask` starts out as a yes, so a function that was never handed over fails the first check.
test('every question is answered once, by its own confirm button or with no', async () => {
  let ask: Ask = async () => true;
  const screen = await render(
    <AskingPage
      onReady={(confirmAction) => {
        ask = confirmAction;
      }}
    />,
  );

  const replaced = ask('Delete the first record?');
  const confirmed = ask('Delete the second record?');
  expect(await replaced).toBe(false);
  const dialog = screen.getByRole('dialog', { name: 'Confirm action' });
  await expect.element(dialog).toHaveTextContent('Delete the second record?');
  await screen.getByRole('button', { name: 'Continue' }).click();
  expect(await confirmed).toBe(true);
  expect(dialog.query()).toBeNull();

  const cancelled = ask({ text: 'Delete?', confirmLabel: 'Delete', danger: true });
  await expect.element(dialog).toHaveTextContent('Delete?');
  await userEvent.keyboard('{Escape}');
  expect(await cancelled).toBe(false);

  const abandoned = ask('Leave?');
  await screen.unmount();
  expect(await abandoned).toBe(false);
  expect(await ask('Too late?')).toBe(false);
});

/** The browser's own, of which the test presses Back. */
function backPresses() {
  const { CloseWatcher } = window as unknown as { CloseWatcher: new () => { requestClose: () => void } };
  let newest: { requestClose: () => void } | undefined;
  // The stub has to be in place before a dialog opens, since `closeOnBack` looks up `CloseWatcher`
  // when it begins to watch. The subclass behaves as the browser's own and just notes the newest
  // instance.
  vi.stubGlobal(
    'CloseWatcher',
    class extends CloseWatcher {
      constructor() {
        super();
        newest = this;
      }
    },
  );
  // The newest watcher is looked up at each press, because every press uses one up and another
  // takes its place.
  return () => newest?.requestClose();
}

test('Back closes one dialog at a time, and none while it may not close', async () => {
  const pressBack = backPresses();
  const screen = await render(<TwoDialogs />);
  await screen.getByText('Open record').click();
  await screen.getByText('Ask').click();
  const question = screen.getByRole('dialog', { name: 'Question' });
  const record = screen.getByRole('dialog', { name: 'Record' });
  await expect.element(question).toBeVisible();
  pressBack();
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(record).toBeVisible();
  pressBack();
  await expect.element(record).not.toBeInTheDocument();

  // The dialog refuses to close, so the first press uses up a watcher while the dialog stays. The
  // second press checks that a new one was made and that it refuses as well.
  await screen.rerender(<ModalDialog open dismissible={false} title="Sending" onClose={vi.fn()} />);
  pressBack();
  pressBack();
  await expect.element(screen.getByRole('dialog', { name: 'Sending' })).toBeVisible();
  vi.unstubAllGlobals();
});

// The mock leaves the form open, so one form can be left many times. Text in the search field
// doesn't count as a change: the first Escape closes without a question. After the name is
// changed, Escape, a press beside it and the close button each ask; Keep editing calls nothing,
// Discard brings the count to 2. Cancel then needs no question and makes it 3.
test('what was typed is dropped by Cancel, and by any other way out only after a question', async () => {
  const onClose = vi.fn();
  const screen = await render(
    <FormDialog title="Record" submitLabel="Save" onClose={onClose} onSubmit={vi.fn()}>
      <input aria-label="Find" type="search" />
      <input aria-label="Name" defaultValue="Ana" />
    </FormDialog>,
  );
  const name = screen.getByLabelText('Name');
  const question = screen.getByRole('dialog', { name: 'Close without saving?' });
  await screen.getByLabelText('Find').fill('x');
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledTimes(1);

  await name.fill('Anna');
  const layer = document.querySelector('.modal-dialog-layer');
  const ways = [
    () => userEvent.keyboard('{Escape}'),
    () => layer?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true })),
    () => screen.getByRole('button', { name: 'Close dialog' }).click(),
  ];
  for (const leave of ways) {
    await leave();
    await question.getByText('Keep editing').click();
    await expect.element(question).not.toBeInTheDocument();
  }
  expect(onClose).toHaveBeenCalledTimes(1);
  await userEvent.keyboard('{Escape}');
  await question.getByText('Discard').click();
  expect(onClose).toHaveBeenCalledTimes(2);
  await screen.getByRole('button', { name: 'Cancel' }).click();
  expect(onClose).toHaveBeenCalledTimes(3);
});

test('the tabs of a dialog stay in sight, however long it is', async () => {
  const items = [{ key: 'one', label: 'One' }];
  const screen = await render(
    <ModalDialog open title="Record" onClose={() => undefined}>
      <Tabs label="Views" items={items} value="one" onChange={() => undefined} />
      <div style={{ height: 3000 }} />
    </ModalDialog>,
  );
  const tab = screen.getByRole('tab').element();
  const row = screen.getByRole('tablist').element();
  // The tall content must not squeeze the row of tabs: a row lower than its tab would cut the tab
  // off.
  expect(row.clientHeight).toBeGreaterThanOrEqual(tab.clientHeight);
});

/**
 * The inner form is a child of the outer one in React, and React passes events up that tree even
 * when the elements stand elsewhere in the page. Sending the measurement could thus also send the
 * learner.
 */
function FormOverForm({ onOuter, onInner }: Record<'onOuter' | 'onInner', () => void>) {
  const [open, setOpen] = useState(false);
  return (
    <FormDialog title="Learner" submitLabel="Save learner" onSubmit={onOuter} onClose={() => {}}>
      <button type="button" onClick={() => setOpen(true)}>
        Measure
      </button>
      {open && (
        <FormDialog title="Measurement" submitLabel="Save height" onSubmit={onInner} onClose={() => {}} />
      )}
    </FormDialog>
  );
}

test('on a phone, buttons beside a title leave it its line, and the way out its place', async () => {
  await page.viewport(390, 844);
  const screen = await render(
    <ModalDialog
      open
      title="Certificate"
      headerActions={['Download PDF', 'Download JPEG'].map((label) => <Button key={label}>{label}</Button>)}
      onClose={() => {}}
    />,
  );
  const boxOf = (name: string) => screen.getByRole('button', { name }).element().getBoundingClientRect();
  const title = screen.getByRole('heading').element().getBoundingClientRect();
  const close = boxOf('Close dialog');
  // A title below 40 pixels has not wrapped. The close button must begin beside it, and the first
  // action below that button.
  expect(title.height).toBeLessThan(40);
  expect(close.right).toBeLessThanOrEqual(390);
  expect(close.top).toBeLessThan(title.bottom);
  expect(boxOf('Download PDF').top).toBeGreaterThanOrEqual(close.bottom);
});

test.each([
  [['View PDF', 'Download certificate', 'Revoke certificate', 'Close']],
  [['Print summary', 'Summary PDF', 'Print all borrowing slips', 'All dates · one PDF']],
])('four buttons stand in two lines on a phone, and in one when it lies on its side: %s', async (labels) => {
  const buttons = labels.map((label) => <Button key={label}>{label}</Button>);
  const screen = await render(
    <ModalDialog open dismissible={false} title="Certificate" onClose={() => {}} footer={buttons} />,
  );
  const placeOf = (name: string) => screen.getByRole('button', { name }).element().getBoundingClientRect();
  for (const [width, height, lines] of [
    [390, 844, 2],
    [844, 390, 1],
  ] as const) {
    await page.viewport(width, height);
    // Buttons in one line share their upper edge, so the number of different edges is the number
    // of lines: 2 at 390 pixels, 1 at 844.
    expect(new Set(labels.map((label) => placeOf(label).top)).size).toBe(lines);
    for (const label of labels) expect(placeOf(label).right).toBeLessThan(width);
  }
});

test('a form over another form is sent alone', async () => {
  const [outer, inner] = [vi.fn(), vi.fn()];
  const screen = await render(<FormOverForm onOuter={outer} onInner={inner} />);
  await screen.getByText('Measure', { exact: true }).click();
  await screen.getByRole('button', { name: 'Save height' }).click();
  expect(inner).toHaveBeenCalledOnce();
  expect(outer).not.toHaveBeenCalled();
});

/**
 * Every sending sets a new object, even when its words are the same, so a repeated refusal can be
 * told from the old one. The keys are the names of fields; `also` adds some for which this form
 * has no field.
 */
function RefusedForm({ also }: { also?: Record<string, string> }) {
  const [refused, setRefused] = useState<Record<string, string>>();
  return (
    <FormDialog
      title="Cash"
      submitLabel="Record"
      problem={refused && 'Only 20 remains.'}
      refused={refused}
      onSubmit={() => setRefused({ amount: 'Only 20 remains.', ...also })}
      onClose={() => {}}
    >
      <TextField label="Learner" name="learner" />
      <TextField label="Amount" name="amount" />
    </FormDialog>
  );
}

test('what the server refuses of a form stands by its field, until that is changed', async () => {
  const screen = await render(<RefusedForm />);
  const record = screen.getByRole('button', { name: 'Record' });
  // The second round gets the very same refusal. It must show again and take the focus again,
  // although typing has removed it in between.
  for (const _time of ['first', 'again']) {
    await record.click();
    await expect.element(screen.getByLabelText('Amount')).toHaveFocus();
    await expect.element(screen.getByLabelText('Amount')).toHaveAccessibleDescription('Only 20 remains.');
    // The key goes to whatever has the focus, so this relies on the refused field having got it.
    await userEvent.keyboard('2');
    await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  }
});

test('what is refused of a value that the form doesn’t show stands by its buttons', async () => {
  // Neither key is the name of a field here. The index in the second counts from 0, so 1 is shown
  // to people as 'Entry 2'.
  const also = { place: 'You are not at school.', 'lines.1.payer': 'Choose a payer.' };
  const screen = await render(<RefusedForm also={also} />);
  await screen.getByRole('button', { name: 'Record' }).click();
  await expect.element(screen.getByText('Only 20 remains.')).toBeVisible();
  await expect
    .element(screen.getByRole('alert').last())
    .toHaveTextContent('You are not at school. Entry 2: Choose a payer.');
});
