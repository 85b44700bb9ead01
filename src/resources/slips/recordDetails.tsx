/*
 * Turns a record into a single slip section, with a table row for each plain field in the record's
 * own order.
 */
import { formatDetailValue } from '../inventory/recordDetails';
import { type SlipSection, valueText } from './slipDocument';

/**
 * A field that is undefined gets no row, while one that is null gets a row with a dash.
 */
const isPlain = (value: unknown) => value === null || ['string', 'number', 'boolean'].includes(typeof value);

/** Every field of a record in a table; records and lists within it are left out. */
export function recordDetailsSections(record: object): SlipSection[] {
  const fields = Object.entries(record).filter(([, value]) => isPlain(value));
  // Underscores in names become spaces, so return_due_date reads "return due date". Strings are
  // formatted with their field name at hand; numbers and booleans print as they are.
  const content = (
    <table className="slip-table slip-fields">
      <tbody>
        {fields.map(([name, value]) => (
          <tr key={name}>
            <th scope="row">{name.replaceAll('_', ' ')}</th>
            <td>{typeof value === 'string' ? formatDetailValue(name, value) : valueText(value)}</td>
          </tr>
        ))}
      </tbody>
    </table>
  );
  return [{ title: 'Record details', content }];
}
