import { memo, startTransition, useState } from 'react';
import { GridCell } from '@/app/ui/grid/GridRow';
import { noScore, readyFields, ScoreField, type ScoreFieldProps } from './ScoreField';
import './ScoreCell.css';

type Props = ScoreFieldProps & {
  /** Why the score can't be changed; empty when it can. */
  lock: string;
  /** Why the server has not taken it. */
  refusal?: string;
};

/**
 * One score in a `Grid`. It becomes a field when it takes the focus, and is a plain text until then: the browser draws
 * every field as a layer of its own, and 1,800 of them would hold up each key.
 */
export const ScoreCell = memo(function ScoreCell({ lock, refusal, ...field }: Props) {
  const { column, value, max, label, isPassed, note } = field;
  const [state, setState] = useState<'closed' | 'ready' | 'open' | 'left'>('closed');
  const open = (state === 'open' || state === 'ready') && !lock;
  const isNoted = Boolean(note || refusal);
  const name = `${label}, ${value === '' ? 'no score' : value} of ${max}`;
  const place = open
    ? {}
    : {
        'data-cell': column,
        'data-field': lock ? undefined : true,
        'data-passed': isPassed || undefined,
        // The Tab key leads back to where it has left the grid.
        tabIndex: state === 'left' ? 0 : -1,
        title: lock || undefined,
        'aria-label': name,
        onFocus: () => setState(lock ? 'closed' : 'open'),
        onClick: () => setState(lock ? 'closed' : 'open'),
      };
  const getReady = (ready: boolean) =>
    startTransition(() =>
      setState((now) => (now === 'closed' && ready ? 'ready' : now === 'ready' && !ready ? 'closed' : now)),
    );
  return (
    <GridCell
      ref={(cell) => void (cell && readyFields.set(cell, getReady))}
      className={`score-cell ${lock && 'score-cell--locked'} ${open && !isNoted ? 'score-cell--open' : ''}`}
      {...place}
    >
      {open ? (
        <ScoreField
          {...field}
          name={name}
          isActive={state === 'open'}
          onEnter={() => setState('open')}
          // The next field opens first.
          onLeave={(grid) => startTransition(() => setState(grid ? 'closed' : 'left'))}
        />
      ) : value === '' ? (
        noScore
      ) : (
        value
      )}
      {note && (
        <small className="score-cell__note" role="alert" title={note.full}>
          {note.brief}
        </small>
      )}
      {refusal && (
        <small className="score-cell__note" title={refusal}>
          not saved
        </small>
      )}
    </GridCell>
  );
});
