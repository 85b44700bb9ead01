/*
 * Shows the latest screening result as a small draggable figure that opens a panel with the
 * measurements and advice. The outer component decides whether anything is shown at all; the dock
 * inside it owns the panel, the dragging and the focus; the panel's content only displays the
 * record and reports its close button. Dismissing unmounts the dock, and with it an open panel and
 * its key listener.
 */
import { X } from 'lucide-react';
import { useEffect, useId, useRef, useState } from 'react';
import { IconButton } from '@/app/ui/IconButton';
import { type Body, figureSex, healthFigureFor } from './figure';
import { panelPlace } from './guidePlaces';
import { HealthFigure } from './HealthFigure';
import { useIsNewest } from './onlyNewest';
import { useDraggedDock } from './useDraggedDock';
import './FloatingHealthGuide.css';

type Screened = Body & { bmi_category: string | null };

type Props = {
  /** Without one there is nothing to guide to. */
  record: Screened | null | undefined;
  audience?: 'learner' | 'teacher';
};

/**
 * Both audiences need the same two texts, as the dock takes its accessible name from the title and
 * the panel shows both.
 */
const wording = {
  learner: {
    title: 'BMI-for-age health guide',
    advice: 'Ask school health personnel to review this screening result and any follow-up needs.',
  },
  teacher: {
    title: 'Adult BMI health guide',
    advice: 'Ask a health professional about questions or concerns with this result.',
  },
};

/**
 * Keys are the values that `figureSex` returns, so a sex that is not known still has a wording.
 */
const learners = { female: 'Female learner', male: 'Male learner', unspecified: 'Learner' };

/** The latest result at hand in a corner of the window, wherever the page is scrolled to. */
export function FloatingHealthGuide({ record, audience = 'learner' }: Props) {
  // Lasts as long as this component stays mounted: another record does not bring a dismissed guide
  // back, a new mount does.
  const [dismissed, setDismissed] = useState(false);
  // Called before the early return, because hooks must run in the same order at each render. It is
  // told false once there is no record or the guide was dismissed.
  const isNewest = useIsNewest(Boolean(record) && !dismissed);
  if (!record || dismissed || !isNewest) return null;
  return <Dock record={record} audience={audience} onDismiss={() => setDismissed(true)} />;
}

type DockProps = { record: Screened; audience: 'learner' | 'teacher'; onDismiss: () => void };

function Dock({ record, audience, onDismiss }: DockProps) {
  const { title } = wording[audience];
  const panelId = useId();
  const button = useRef<HTMLButtonElement>(null);
  // Place and open state in one: null means closed, so there cannot be an open panel without a
  // place.
  const [panel, setPanel] = useState<{ left: number; top: number } | null>(null);
  // The panel's place is worked out once from where the button stood, so the dragging hook gets a
  // way to close it rather than leave it behind.
  const { place, isDragged, handlers } = useDraggedDock(() => setPanel(null));
  const category = record.bmi_category || 'BMI screening';

  function toggle() {
    const rect = button.current?.getBoundingClientRect();
    // Letting go after a drag can also arrive as a click, which must not open the panel.
    if (!rect || isDragged()) return;
    setPanel(panel ? null : panelPlace(rect, { width: window.innerWidth, height: window.innerHeight }));
  }

  const isOpen = panel !== null;
  // Depends on the boolean rather than on the place, so the listener is exchanged only when the
  // panel opens or closes.
  useEffect(() => {
    if (!isOpen) return;
    function closeOnEscape(event: KeyboardEvent) {
      if (event.key !== 'Escape') return;
      // Before the dialog below hears of it.
      event.preventDefault();
      setPanel(null);
      // The focused element may have been in the panel that now goes away; without this the
      // keyboard user would lose their place.
      button.current?.focus();
    }
    window.addEventListener('keydown', closeOnEscape, true);
    // The capture flag must be the same as when adding, or the listener would stay.
    return () => window.removeEventListener('keydown', closeOnEscape, true);
  }, [isOpen]);

  return (
    <aside className="health-guide" aria-label={title} style={place} data-print="hide">
      <button
        ref={button}
        type="button"
        className="health-guide__figure"
        aria-label={`Open health guide for ${category}. Drag to move.`}
        title={category}
        aria-expanded={isOpen}
        aria-controls={isOpen ? panelId : undefined}
        onClick={toggle}
        {...handlers}
      >
        <HealthFigure small figure={healthFigureFor(record.bmi_category)} record={record} />
      </button>
      <button
        type="button"
        className="health-guide__dismiss"
        aria-label="Dismiss floating health icon"
        onClick={onDismiss}
      >
        <X size={14} aria-hidden />
      </button>
      {panel && (
        <section id={panelId} className="health-guide__panel" style={panel}>
          <Guide
            record={record}
            audience={audience}
            onClose={() => {
              setPanel(null);
              button.current?.focus();
            }}
          />
        </section>
      )}
    </aside>
  );
}

type GuideProps = { record: Screened; audience: 'learner' | 'teacher'; onClose: () => void };

function Guide({ record, audience, onClose }: GuideProps) {
  const { title, advice } = wording[audience];
  // A teacher is named without regard to sex; only learners are told apart.
  const who = audience === 'teacher' ? 'Teacher' : learners[figureSex(record.sex)];
  return (
    <>
      <header>
        <div>
          <strong>{title}</strong>
          <small>Latest screening result</small>
        </div>
        <IconButton icon={X} size="sm" label="Close health guide" onClick={onClose} />
      </header>
      <div className="health-guide__result">
        <HealthFigure small figure={healthFigureFor(record.bmi_category)} record={record} />
        <div>
          <strong>{record.bmi_category || 'Review needed'}</strong>
          <p>
            {who} · {record.height_cm || '—'} cm · {record.weight_kg || '—'} kg
          </p>
          <p>{advice}</p>
        </div>
      </div>
      <small>
        Figure length follows recorded height; body width follows weight relative to height. This is a
        symbolic illustration, not a body scan or diagnosis.
      </small>
    </>
  );
}
