/*
 * Gives the roster its search box and its bulk marking buttons. The search keeps a draft of the
 * text beside the stored search and hands it to the list after a short pause. The bulk tools read
 * the ticked learners from the list's store and pass a mark or a day pattern, with its target, to
 * the page, which does the marking. The number of ticked learners is read once at the top and
 * handed down, so the summary and the disabled buttons agree.
 */
import { useRef, useState } from 'react';
import { useStored } from '@/app/store';
import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { SearchBox } from '@/app/ui/SearchBox';
import { dayPatterns } from '../../marks';
import type { DailyAttendance, Target } from '../dailyAttendance';
import { isMarkable } from '../rosterMarks';
import { useIsSaving } from '../saveStatus';
import type { RosterList } from '../useRosterList';
import './RosterTools.css';

/** Long enough for the letter to be drawn, too short to be noticed. */
const pause = 50;

const patternTargets: { target: Target; label: string }[] = [
  { target: 'all', label: 'Whole roster' },
  { target: 'selected', label: 'Selected learners' },
];

/** The letter appears first, and the list follows: typing never waits for it. */
export function RosterSearch({ list }: { list: RosterList }) {
  const search = useStored(list.shown, (shown) => shown.search);
  // Null means that nothing is pending and the box shows the stored search. An emptied box is ''
  // and not null, so `typed ?? search` keeps it empty instead of bringing the old search back.
  const [typed, setTyped] = useState<string | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  function type(text: string) {
    setTyped(text);
    // Each keystroke cancels the one before. Letters typed 20 ms apart cause a single `find`, 50
    // ms after the last of them.
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      list.find(text);
      // The page itself may empty the search.
      setTyped(null);
    }, pause);
  }
  return <SearchBox label="Search learner or LRN" value={typed ?? search} onChange={type} />;
}

/** Marks many learners at once. */
export function RosterTools({ page }: { page: DailyAttendance }) {
  const selected = useStored(page.list.ticked, ({ size }) => size);
  return (
    <>
      <Button variant="primary" onClick={() => page.markAll('present', 'all')}>
        P · Present all
      </Button>
      <Button onClick={() => page.markAll('absent', 'all')}>A · Absent all</Button>
      <details className="roster-more">
        <summary>
          Selected · Whole day
          {selected > 0 && ` · ${selected}`}
        </summary>
        <SelectionTools page={page} selected={selected} />
        {page.applyDayPattern && <DayPatterns page={page} selected={selected} />}
      </details>
    </>
  );
}

type Props = { page: DailyAttendance; selected: number };

function SelectionTools({ page, selected }: Props) {
  const { list, learners } = page;
  const found = useStored(list.shown, (shown) => shown.found);
  const ticked = useStored(list.ticked, (ids) => ids);
  // Only learners who are both markable and found by the current search. If the search finds 10
  // learners and 1 of them is locked, the box ticks or unticks 9. Without learners the list is
  // empty.
  const selectable = (learners?.get() ?? []).filter(
    (learner) => isMarkable(learner) && found.has(learner.id),
  );
  // `every` is true for an empty list, so the length check keeps the box unticked when there is
  // nobody to select.
  return (
    <div className="roster-more__group">
      <Checkbox
        label="Select all · whole roster"
        aria-label="Select all learners in the roster"
        value={selectable.length > 0 && selectable.every(({ id }) => ticked.has(id))}
        onChange={(checked) =>
          list.tick(
            selectable.map(({ id }) => id),
            checked,
          )
        }
      />
      <span>{selected} selected</span>
      <Button size="sm" disabled={selected === 0} onClick={() => page.markAll('present', 'selected')}>
        P selected
      </Button>
      <Button size="sm" disabled={selected === 0} onClick={() => page.markAll('absent', 'selected')}>
        A selected
      </Button>
    </div>
  );
}

/**
 * Draws one row of pattern buttons per target. The parent renders it only when the page offers
 * `applyDayPattern`.
 */
function DayPatterns({ page, selected }: Props) {
  // True while marks are being saved and also while a pattern is being prepared, so no second
  // pattern can be started from here in the meantime.
  const isSaving = useIsSaving(page.saving);
  return (
    <fieldset className="roster-more__patterns">
      <legend>Set attendance across the whole school day</legend>
      <p>
        Morning = present AM / absent PM. Afternoon = absent AM / present PM. Whole day = all present. Absent
        = all absent.
      </p>
      {patternTargets.map(({ target, label: group }) => (
        // biome-ignore lint/a11y/useSemanticElements: a group of buttons within the fieldset
        <div key={target} role="group" aria-label={group} className="roster-more__group">
          <strong>{group}</strong>
          {dayPatterns.map(({ key, label, description }) => (
            <Button
              key={key}
              size="sm"
              title={description}
              disabled={isSaving || (target === 'selected' && selected === 0)}
              onClick={() => void page.applyDayPattern?.(key, target)}
            >
              {label}
            </Button>
          ))}
        </div>
      ))}
    </fieldset>
  );
}
