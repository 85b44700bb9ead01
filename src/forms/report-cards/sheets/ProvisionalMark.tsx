import './ProvisionalMark.css';

/** Lies across a page whose grades may still change. */
export function ProvisionalMark() {
  return (
    <div className="provisional-mark">
      <span>GRADES ARE NOT FINAL</span>
    </div>
  );
}
