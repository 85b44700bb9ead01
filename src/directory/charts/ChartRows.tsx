/*
 * Arranges person cards into the rows, tiers and branches from which a chart is built. The number
 * of columns goes to the stylesheet as a custom property, and the stylesheet does the placing.
 * Groups and tiers without people draw nothing, so a caller can pass lists that are empty or
 * missing. Each card's key ends with its index, which keeps two vacant places of the same office
 * apart.
 */
import type { CSSProperties, ReactNode } from 'react';
import type { ChartPerson } from '../chartRecords';
import { ChartPersonCard } from './ChartPersonCard';
import type { CardTone } from './personColors';
import { rowEnds } from './posterLayout';
import './ChartRows.css';

type OnSelect = (person: ChartPerson) => void;

/** A place may be vacant, and one person may hold two. */
const keyOf = ({ id, parent_id, name, position, seat_key, section_id }: ChartPerson, index: number) =>
  [id ?? parent_id ?? name, position, seat_key, section_id, index].join(':');

type RowProps = {
  people: readonly ChartPerson[];
  /**
   * Taken as given by `ChartGrid`, even with fewer people than columns, so cards keep the same
   * width from row to row.
   */
  columns: number;
  tone: CardTone;
  subtitle?: string;
  onSelect?: OnSelect;
};

const columnStyle = (columns: number) => ({ '--chart-columns': columns }) as CSSProperties;

/** Rows of cards that share the width of the sheet. */
export function ChartGrid({ people, columns, className = '', ...card }: RowProps & { className?: string }) {
  return (
    <div className={`chart-row chart-grid ${className}`.trim()} style={columnStyle(columns)}>
      {people.map((person, index) => (
        <div key={keyOf(person, index)}>
          <ChartPersonCard person={person} {...card} />
        </div>
      ))}
    </div>
  );
}

type TierProps = {
  people?: readonly ChartPerson[] | null;
  tone?: CardTone;
  onSelect?: OnSelect;
  /**
   * An upper limit, not a fixed count: a short tier uses fewer columns.
   */
  maxColumns?: number;
};

/** People of one rank, hanging from a common line. */
export function ChartPeopleTier({ people, tone = 'officer', onSelect, maxColumns = 8 }: TierProps) {
  if (!people?.length) return null;
  // Three people get 3 columns and spread over the full width; eleven get 8, which leaves three
  // for a second row. `rowEnds` needs the same number to tell which cards stand at the end of a
  // row.
  const columns = Math.min(people.length, maxColumns);
  return (
    <div className="chart-row chart-tier" style={columnStyle(columns)}>
      {people.map((person, index) => (
        <div key={keyOf(person, index)} className={rowEnds(index, people.length, columns)}>
          <ChartPersonCard person={person} tone={tone} onSelect={onSelect} />
        </div>
      ))}
    </div>
  );
}

export const ChartConnector = () => <div className="chart-connector" />;

type BranchProps = {
  president?: ChartPerson | null;
  vicePresident?: ChartPerson | null;
  presidentTone?: CardTone;
  onSelect?: OnSelect;
};

/**
 * Puts the president in the middle with the vice president at the side. Without a vice president a
 * plain connector takes that place. Without a president the card is empty, but its box remains and
 * the vice president is still drawn.
 */
export function ChartLeadershipBranch({
  president,
  vicePresident,
  presidentTone = 'primary',
  onSelect,
}: BranchProps) {
  if (!president && !vicePresident) return null;
  return (
    <div className="chart-branch">
      <div className="chart-branch__president">
        <ChartPersonCard person={president} tone={presidentTone} onSelect={onSelect} />
      </div>
      {vicePresident ? (
        <div className="chart-branch__side">
          <ChartPersonCard person={vicePresident} tone="secondary" onSelect={onSelect} />
        </div>
      ) : (
        <ChartConnector />
      )}
    </div>
  );
}

export function ChartDivider({ children }: { children: ReactNode }) {
  return (
    <h3 className="chart-divider">
      <span>{children}</span>
    </h3>
  );
}

/**
 * A tier under a heading, with the tier's default limit of 8 columns.
 */
export function OrgPeopleGroup({
  people,
  label,
  tone = 'staff',
  onSelect,
}: Omit<TierProps, 'maxColumns'> & { label: string }) {
  // `ChartPeopleTier` makes the same check, but by itself that would leave the heading standing
  // over nothing.
  if (!people?.length) return null;
  return (
    <section className="chart-group">
      <ChartDivider>{label}</ChartDivider>
      <ChartPeopleTier people={people} tone={tone} onSelect={onSelect} />
    </section>
  );
}
