import './ListCount.css';

/** A figure in a list where most are zero: what is out stands out, and most of all what is late. */
export const ListCount = ({ of = 0, isLate }: { of?: number; isLate?: boolean }) =>
  of === 0 ? (
    <span className="list-count" data-none>
      0
    </span>
  ) : (
    <strong className="list-count" data-late={isLate || undefined}>
      {of}
    </strong>
  );
