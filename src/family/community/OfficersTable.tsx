/*
 * Shows the officers of the association as a paged table that can be searched, with a profile to
 * open and, for those who may manage, a button to remove someone. The parent owns the list and the
 * search text; this component filters the rows on each render and keeps only the page and the
 * opened profile. Removal runs through useOfficerRemoval, which also supplies the error text and
 * the confirmation dialog rendered at the end. The parent's onChanged is handed to that hook, as
 * the list itself is never altered here.
 */
import { useState } from 'react';
import { finderOf } from '@/app/textSearch';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { NameButton } from '@/app/ui/NameButton';
import { Notice } from '@/app/ui/Notice';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { codeWords } from '@/directory/recordRules';
import { OfficerProfile } from './OfficerProfile';
import type { PtaOfficer } from './records';
import { useOfficerRemoval } from './useOfficerRemoval';

type Props = {
  officers: readonly PtaOfficer[];
  search: string;
  canManage: boolean;
  onChanged: () => void;
};

export function OfficersTable({ officers, search, canManage, onChanged }: Props) {
  // Holds the officer object itself, so an open profile keeps showing what was clicked even if the
  // list is replaced meanwhile.
  const [opened, open] = useState<PtaOfficer | null>(null);
  const [page, setPage] = useState(1);
  // The value of busy is compared with an officer's id, so only the button of the row being
  // removed shows as busy.
  const { remove, busy, problem, confirmationModal } = useOfficerRemoval(onChanged);
  // Rows are matched on name, learner and the position as codeWords spells it, so people search
  // for the words they see in the table and not for the stored code. The count in the card's
  // corner ignores the search. The empty table uses that same full count to tell a search without
  // matches from a list without officers.
  const finds = finderOf(search);
  const columns: RecordColumn<PtaOfficer>[] = [
    {
      label: 'Officer',
      cell: (officer) => (
        <NameButton onClick={() => open(officer)}>
          <span>
            <strong>{officer.name}</strong>
            <small>View public officer profile</small>
          </span>
        </NameButton>
      ),
    },
    {
      label: 'Association',
      cell: ({ type }) => <Badge tone={type === 'gpta' ? 'success' : 'info'}>{type.toUpperCase()}</Badge>,
    },
    { label: 'Position', cell: ({ position }) => codeWords(position) },
    { label: 'Parent / teacher link', cell: ({ learner }) => learner || '—' },
    { label: 'Scope', cell: ({ section_name }) => section_name || 'School-wide' },
  ];
  return (
    <Card
      eyebrow="GPTA and HRPTA"
      title="Association officers"
      aside={<span>{`${officers.length} active`}</span>}
    >
      {problem && <Notice tone="danger">{problem}</Notice>}
      <RecordTable<PtaOfficer>
        className="pta-officers"
        label="Association officers"
        columns={columns}
        rows={officers.filter(({ name, learner, position }) => finds(name, learner, codeWords(position)))}
        keyOf={({ id }) => id}
        page={page}
        pageSize={10}
        onPage={setPage}
        onOpen={open}
        nameOpens
        actions={
          canManage
            ? (officer) => (
                <Button
                  size="sm"
                  variant="danger"
                  busy={busy === officer.id}
                  onClick={() => void remove(officer)}
                >
                  Remove
                </Button>
              )
            : undefined
        }
        empty={{
          title: officers.length ? 'Nobody found' : 'No officers yet',
          message: officers.length
            ? `None of the ${counted(officers.length, 'officer')} matches.`
            : undefined,
        }}
      />
      {opened && <OfficerProfile officer={opened} onClose={() => open(null)} />}
      {confirmationModal}
    </Card>
  );
}
