import { Button } from '@/app/ui/Button';
import { Checkbox } from '@/app/ui/Checkbox';
import { dayPatterns } from '../../marks';
import type { DailyAttendance, Target } from '../dailyAttendance';
import { isInScope } from '../rosterMarks';
import './RosterTools.css';

const patternTargets: { target: Target; label: string }[] = [
  { target: 'all', label: 'Whole roster' },
  { target: 'selected', label: 'Selected learners' },
];

/** Marks many learners at once. */
export function RosterTools({ page }: { page: DailyAttendance }) {
  const { learners, selected, busy, applyDayPattern } = page;
  const selectable = learners.filter(isInScope);
  return (
    <div className="roster-tools" data-print="hide">
      <div className="roster-tools__all">
        <Button variant="primary" onClick={() => page.markAll('present', 'all')}>
          P · Present all
        </Button>
        <Button onClick={() => page.markAll('absent', 'all')}>A · Absent all</Button>
      </div>
      <details className="roster-tools__more">
        <summary>
          Selected learners and whole day
          {selected.size > 0 && ` · ${selected.size} selected`}
        </summary>
        <div className="roster-tools__selected">
          <Checkbox
            label="Select all · whole roster"
            aria-label="Select all learners in the roster"
            checked={selectable.length > 0 && selectable.every(({ id }) => selected.has(id))}
            onChange={(event) => page.select(selectable, event.target.checked)}
          />
          <span>{selected.size} selected</span>
          <Button
            size="sm"
            disabled={selected.size === 0}
            onClick={() => page.markAll('present', 'selected')}
          >
            P selected
          </Button>
          <Button size="sm" disabled={selected.size === 0} onClick={() => page.markAll('absent', 'selected')}>
            A selected
          </Button>
        </div>
        {applyDayPattern && (
          <fieldset className="roster-tools__patterns">
            <legend>Set attendance across the whole school day</legend>
            <p>
              Morning = present AM / absent PM. Afternoon = absent AM / present PM. Whole day = all present.
              Absent = all absent. Beadles must first pass their own location check in every included period.
            </p>
            {patternTargets.map(({ target, label: group }) => (
              // biome-ignore lint/a11y/useSemanticElements: a group of buttons within the fieldset
              <div key={target} role="group" aria-label={group} className="roster-tools__pattern-group">
                <strong>{group}</strong>
                {dayPatterns.map(({ key, label, description }) => (
                  <Button
                    key={key}
                    size="sm"
                    title={description}
                    disabled={busy || (target === 'selected' && selected.size === 0)}
                    onClick={() => void applyDayPattern(key, target)}
                  >
                    {label}
                  </Button>
                ))}
              </div>
            ))}
          </fieldset>
        )}
      </details>
    </div>
  );
}
