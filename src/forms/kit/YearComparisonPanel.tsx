/*
 * Draws two groups of bars from the same points, one for registered learners and one for
 * attendance, and puts the trend in words below them. The learners are measured against the
 * largest month, the attendance against a fixed 100 percent. A note, the loading line and an error
 * are added beneath, so the months already at hand stay in view.
 */
import { Card } from '@/app/ui/Card';
import { Notice } from '@/app/ui/Notice';
import { describeYearTrend, trendMonth, trendNumber, type YearPoint } from './describeYearTrend';
import './YearComparisonPanel.css';

type BarsProps = {
  title: string;
  /**
   * A missing value is drawn and written as zero. The month is also the key of its row, so it may
   * appear once only.
   */
  bars: { month: string; value: number | null | undefined }[];
  /** The value whose bar fills the track. */
  full: number;
  unit?: string;
};

/**
 * The width of a bar is held between 2 and 100 percent: 200 of a full 400 gives 50, while 0 still
 * shows a sliver of 2.
 */
function Bars({ title, bars, full, unit = '' }: BarsProps) {
  return (
    <div className="year-bars">
      <h3>{title}</h3>
      <ul>
        {bars.map(({ month, value }) => (
          <li key={month}>
            <span>{trendMonth(month)}</span>
            <span className="year-bars__track">
              <span style={{ width: `${Math.min(100, Math.max(2, ((value || 0) / full) * 100))}%` }} />
            </span>
            <strong>
              {trendNumber(value)}
              {unit}
            </strong>
          </li>
        ))}
      </ul>
    </div>
  );
}

type Props = {
  title: string;
  /** In the order of the months; a month without a report is left out. */
  points?: readonly YearPoint[];
  loading?: boolean;
  note?: string;
  error?: string;
};

/** Compares the months of a school year on the screen; it is no part of the official form. */
export function YearComparisonPanel({ title, points = [], loading = false, note = '', error = '' }: Props) {
  // The 1 keeps the divisor above zero when there are no points or no learners. With 400 and 410
  // registered, 410 fills its track and 400 takes about 97.6 percent.
  const most = Math.max(1, ...points.map(({ registered }) => registered || 0));
  return (
    <section aria-label={title} data-print="hide">
      <Card
        className="year-comparison"
        eyebrow="School-year comparison"
        title={title}
        aside={<small>On-screen analysis · excluded from official print and PDF</small>}
      >
        <div className="year-comparison__bars">
          <Bars
            title="Registered learners"
            bars={points.map(({ month, registered }) => ({ month, value: registered }))}
            full={most}
          />
          <Bars
            title="Attendance rate"
            bars={points.map(({ month, attendance }) => ({ month, value: attendance }))}
            full={100}
            unit="%"
          />
        </div>
        <p>
          <strong>Data summary</strong> {describeYearTrend(points)}
        </p>
        {note && <small>{note}</small>}
        {loading && <p role="status">Loading earlier monthly reports…</p>}
        {error && <Notice tone="warning">{error}</Notice>}
      </Card>
    </section>
  );
}
