import { officialLetterhead } from '@/papers/letterhead';
import { openOfficialPrint } from '@/papers/officialPrint';
import { DocumentTitle, MetaTable, Signature, Signatures } from '@/papers/pieces';
import { moneyText, pesoText } from '../money';
import type { PaymentNotice } from '../records';
import { dueDateText, groupLabel } from '../rules/labels';
import type { RegisterRow } from '../rules/register';
import { sortRowsBy } from '../rules/sortRows';

type Given = { school?: string | null; sections: string[] };

/** The signed register of one contribution, with the rows that the screen shows. */
export function printPaymentRegister(
  notice: PaymentNotice,
  rows: readonly RegisterRow[],
  { school, sections }: Given,
): void {
  const title = `${notice.title} — Payment Register`;
  const subtitle = `${sections.join(', ') || 'Authorized scope'} · ${dueDateText(notice.due_date)}`;
  const body = (
    <>
      {officialLetterhead(school)}
      <DocumentTitle title={title} subtitle={subtitle} />
      <MetaTable
        rows={[
          [
            ['Payment category', groupLabel(notice)],
            ['Amount per payer', pesoText(notice.amount)],
            ['Officially collected', pesoText(notice.collected_total)],
          ],
          [
            ['Prepared by', notice.created_by?.name ?? 'Authorized collector'],
            ['Approved by', notice.approved_by?.name ?? 'Pending approval'],
            ['Generated scope', `${rows.length} payer record(s)`],
          ],
        ]}
      />
      <table>
        <thead>
          <tr>
            {['Learner', 'LRN', 'Status', 'Paid', 'Balance', 'Receipt / date'].map((label) => (
              <th key={label}>{label}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {sortRowsBy(rows, ({ learner }) => learner.name, 'asc').map((row) => (
            <tr key={row.learner.id}>
              <td>{row.learner.name}</td>
              <td>{row.learner.lrn}</td>
              <td>{row.status}</td>
              <td>{moneyText(row.paid)}</td>
              <td>{moneyText(row.balance)}</td>
              <td>
                {row.payments
                  .map(({ receipt, date }) => `${receipt || '—'} · ${dueDateText(date)}`)
                  .join('; ') || 'No payment'}
              </td>
            </tr>
          ))}
        </tbody>
      </table>
      <h3>Certification and signatories</h3>
      <Signatures>
        <Signature
          name={notice.created_by?.name ?? 'Authorized collector'}
          position="Prepared by / Collector"
        />
        <Signature
          name={notice.approved_by?.name ?? 'School approving authority'}
          position="Reviewed and approved by"
        />
      </Signatures>
    </>
  );
  openOfficialPrint({ title, body, landscape: true });
}
