import { ChevronLeft, ChevronRight } from 'lucide-react';
import { Fragment } from 'react';
import { grouped } from './counted';
import { IconButton } from './IconButton';
import { pagerNumbers } from './paginateRows';
import './PaginationBar.css';

type Props = {
  page: number;
  pages: number;
  total: number;
  pageSize: number;
  onChange: (page: number) => void;
};

export function PaginationBar({ page, pages, total, pageSize, onChange }: Props) {
  if (total <= pageSize) return null;
  const last = Math.max(1, Number(pages) || 1);
  const current = Math.min(last, Math.max(1, Number(page) || 1));
  const numbers = pagerNumbers(current, last);
  return (
    <div className="pagination-bar" data-print="hide">
      <p className="pagination-bar__summary">
        <strong>
          {(current - 1) * pageSize + 1}–{Math.min(total, current * pageSize)}
        </strong>{' '}
        of {grouped(total)} records
      </p>
      <IconButton
        icon={ChevronLeft}
        label="Previous page"
        disabled={current <= 1}
        onClick={() => onChange(current - 1)}
      />
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form's fields */}
      <div className="pagination-bar__pages" role="group" aria-label={`Page ${current} of ${last}`}>
        {numbers.map((number, index) => (
          <Fragment key={number}>
            {number - (numbers[index - 1] ?? 0) > 1 && <span aria-hidden>…</span>}
            <button
              type="button"
              aria-current={number === current ? 'page' : undefined}
              onClick={() => onChange(number)}
            >
              {number}
            </button>
          </Fragment>
        ))}
      </div>
      <IconButton
        icon={ChevronRight}
        label="Next page"
        disabled={current >= last}
        onClick={() => onChange(current + 1)}
      />
    </div>
  );
}
