/*
 * Draws a square spinner that screen readers skip, sized in pixels.
 */
import './Spinner.css';

export function Spinner({ size = 16 }: { size?: number }) {
  return <span className="spinner" style={{ width: size, height: size }} aria-hidden />;
}
