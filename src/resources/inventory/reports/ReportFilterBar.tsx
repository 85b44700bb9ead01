/*
 * Draws the controls that narrow an inventory report and keeps no state of its own: values come in
 * through `filters`, and an edit leaves as a partial change through `onChange`. The report kind
 * decides which choices `filtersOf` yields, and switching kind sends the resets of `otherReport`
 * along with it. The two dates appear for transactions only, and each one bounds the other.
 */
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { withHeld } from '@/app/ui/heldChoice';
import { Toolbar } from '@/app/ui/Toolbar';
import type { InventoryOptions } from '../api';
import { inventoryReportKinds } from '../vocabulary';
import { type AddressedReport, filtersOf, otherReport } from './reportFilters';

type Props = {
  filters: AddressedReport;
  /**
   * May be null: `filtersOf` then falls back to empty locations, categories and types, so the bar
   * still draws.
   */
  options: InventoryOptions | null;
  onChange: (change: Partial<AddressedReport>) => void;
};

export function ReportFilterBar({ filters, options, onChange }: Props) {
  const { report, from, to } = filters;
  // `report` is a plain string, so a value outside the known kinds gives undefined here and the
  // toolbar gets no summary.
  const kind = inventoryReportKinds.find(({ value }) => value === report)?.label;
  return (
    <Toolbar summary={kind}>
      <ChoiceField<string>
        label="Report"
        choices={inventoryReportKinds}
        value={report}
        onChange={(next) => onChange(otherReport(next))}
      />
      {filtersOf(report, options).map(([name, label, blank, choices]) => (
        <ChoiceField
          key={name}
          label={label}
          blank={blank}
          choices={withHeld(choices, filters[name])}
          value={filters[name] || (blank ? '' : (choices[0]?.value ?? ''))}
          onChange={(value) => onChange({ [name]: value })}
        />
      ))}
      {report === 'transactions' && (
        <>
          <DateField
            type="date"
            label="From date"
            optional
            max={to}
            value={from}
            onChange={(date) => onChange({ from: date })}
          />
          <DateField
            type="date"
            label="To date"
            optional
            min={from}
            value={to}
            onChange={(date) => onChange({ to: date })}
          />
        </>
      )}
    </Toolbar>
  );
}
