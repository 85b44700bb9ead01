import './Pictogram.css';

/** A pictogram of the device's own typeface, or of ours where it has none. */
export function Pictogram({ children }: { children: string }) {
  return (
    <span className="pictogram" aria-hidden>
      {children}
    </span>
  );
}
