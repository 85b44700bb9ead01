import './ProvisionalMark.css';

/** Lies across a page whose grades may still change. What is drawn is too faint to read by itself: it is said as well. */
export function ProvisionalMark() {
  return (
    <div className="provisional-mark">
      <span className="spoken-only">GRADES ARE NOT FINAL</span>
      <span className="provisional-mark__drawn" aria-hidden />
    </div>
  );
}
