/*
 * Strokes are kept in refs as fractions, and the canvas is only a picture of them, repainted whole
 * after each change. A pointer's stroke begins in `start`, grows in `move` and closes in `end`;
 * `strokes` and `drawing` hold the same array, so a point pushed through one is drawn through the
 * other. `count` is React state because the buttons and the status line depend on it. Saving reads
 * the canvas, so the PNG has the pad's present pixel size.
 */
import { type PointerEvent, useCallback, useEffect, useRef, useState } from 'react';
import { Button } from './Button';
import './SignaturePad.css';

/** As fractions of the pad's width and height, so that a signature survives a turn of the phone. */
type Point = { x: number; y: number };

const ink = '#102f55';

function draw(canvas: HTMLCanvasElement, strokes: readonly Point[][]): void {
  const density = window.devicePixelRatio || 1;
  // Device pixels keep lines sharp: a pad 300 wide at density 2 gets 600 by 200. A hidden pad has
  // width 0, hence the minimum of 1.
  const width = Math.max(1, Math.round(canvas.clientWidth * density));
  const height = Math.max(1, Math.round((canvas.clientWidth / 3) * density));
  // Assigning a size, even the same one, resets a canvas, so it is done only when the size
  // differs.
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
  const surface = canvas.getContext('2d');
  if (!surface) return;
  surface.clearRect(0, 0, width, height);
  surface.strokeStyle = ink;
  surface.lineWidth = Math.max(2, 2.5 * density);
  surface.lineCap = 'round';
  surface.lineJoin = 'round';
  for (const [first, ...others] of strokes) {
    if (!first) continue;
    surface.beginPath();
    surface.moveTo(first.x * width, first.y * height);
    for (const { x, y } of others) surface.lineTo(x * width, y * height);
    // A tap leaves a dot.
    if (others.length === 0) surface.lineTo(first.x * width + 0.1, first.y * height + 0.1);
    surface.stroke();
  }
}

/**
 * A captured pointer may leave the pad: 150 pixels along a pad of 100 gives 1.5, kept as 1.
 */
const within = (fraction: number) => Math.min(1, Math.max(0, fraction));

function pointOf({ currentTarget, clientX, clientY }: PointerEvent<HTMLCanvasElement>): Point {
  const { left, top, width, height } = currentTarget.getBoundingClientRect();
  return { x: within((clientX - left) / width), y: within((clientY - top) / height) };
}

type Props = { disabled?: boolean; onSave: (signature: File) => void };

/** Takes a signature by finger, pen or mouse, and gives it as a PNG without background. */
export function SignaturePad({ disabled = false, onSave }: Props) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const strokes = useRef<Point[][]>([]);
  /** The line of each finger that is down: a palm that rests on the pad has its own. */
  const drawing = useRef(new Map<number, Point[]>());
  const [count, setCount] = useState(0);

  const redraw = useCallback(() => {
    if (canvas.current) draw(canvas.current, strokes.current);
  }, []);

  // The observer also reports once when it starts, which gives the first drawing; later reports
  // repaint at the new size.
  useEffect(() => {
    if (!canvas.current) return;
    const observer = new ResizeObserver(redraw);
    observer.observe(canvas.current);
    return () => observer.disconnect();
  }, [redraw]);

  // A changed ref renders nothing, so the count must be set with it, or the buttons and the status
  // would lag behind.
  function keep(next: Point[][]) {
    strokes.current = next;
    setCount(next.length);
    redraw();
  }

  function start(event: PointerEvent<HTMLCanvasElement>) {
    if (disabled || event.button !== 0) return;
    event.preventDefault();
    // Moves and the release still arrive here when the pointer has left the pad.
    event.currentTarget.setPointerCapture(event.pointerId);
    const stroke = [pointOf(event)];
    drawing.current.set(event.pointerId, stroke);
    strokes.current = [...strokes.current, stroke];
    redraw();
  }

  function move(event: PointerEvent<HTMLCanvasElement>) {
    const stroke = drawing.current.get(event.pointerId);
    if (!stroke) return;
    event.preventDefault();
    stroke.push(pointOf(event));
    redraw();
  }

  function end(event: PointerEvent<HTMLCanvasElement>) {
    // Pointers that began no stroke here, such as a hovering mouse, are ignored. A cancelled
    // stroke is kept like a finished one.
    if (!drawing.current.delete(event.pointerId)) return;
    event.preventDefault();
    keep(strokes.current);
  }

  function save() {
    // The browser gives null when it can't make the image; then `onSave` isn't called.
    canvas.current?.toBlob((image) => {
      if (image) onSave(new File([image], 'drawn-signature.png', { type: 'image/png' }));
    }, 'image/png');
  }

  const nothing = disabled || count === 0;
  return (
    <section className="signature-pad">
      <h3>Sign on screen</h3>
      <p>Use your finger, stylus, touchpad, or mouse inside the box.</p>
      <p role="status">{count > 0 ? 'Ready to save' : 'Signature pad empty'}</p>
      <div className="signature-pad__box">
        <canvas
          ref={canvas}
          role="img"
          aria-label="Draw your e-signature here"
          onPointerDown={start}
          onPointerMove={move}
          onPointerUp={end}
          onPointerCancel={end}
        />
        {count === 0 && <span aria-hidden>Sign here</span>}
      </div>
      <div className="signature-pad__actions">
        <Button disabled={nothing} onClick={() => keep(strokes.current.slice(0, -1))}>
          Undo
        </Button>
        <Button variant="danger" disabled={nothing} onClick={() => keep([])}>
          Clear
        </Button>
        <Button variant="primary" disabled={nothing} onClick={save}>
          {disabled ? 'Saving…' : 'Save drawn signature'}
        </Button>
      </div>
      <small>Only save your own signature. It may appear on authorized official documents.</small>
    </section>
  );
}
