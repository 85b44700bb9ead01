/*
 * Chooses the teachers who collect for the whole school. Ticking changes a local list of ids, and
 * the search narrows only what is listed. On submit, the new list goes to designateCollectors
 * along with the list the dialog opened with. When the store holds somebody else's list, its names
 * appear in a warning above the choices and the ticks stay as they are.
 */
import { useState } from 'react';
import { changedText } from '@/app/http/reply';
import { finderOf } from '@/app/textSearch';
import { Checkbox } from '@/app/ui/Checkbox';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { designateCollectors } from '../operations/cash';
import { useLoadedWorkspace, usePayments, usePaymentsStore } from '../operations/store';
import { PaymentForm } from './PaymentForm';

/** Which teachers receive money from the whole school. */
export function CollectorsDialog({ onClose }: { onClose: () => void }) {
  const store = usePaymentsStore();
  const { collector_candidates, designated_collector_ids } = useLoadedWorkspace();
  // Kept from the first render, so a workspace that reloads meanwhile doesn't move the starting
  // point that is submitted with the choice. The ids become numbers because the checkboxes look
  // them up with includes, which is strict.
  const [opened] = useState(() => designated_collector_ids.map(Number));
  const [chosen, setChosen] = useState(opened);
  // Undefined means there is nothing to report. An empty list still brings up the warning, which
  // then says “nobody”.
  const theirs = usePayments((state) => state.theirs.user_ids) as number[] | undefined;
  // Names follow the order of the candidates, and an id that belongs to no candidate is left out.
  const named = collector_candidates.filter(({ id }) => theirs?.includes(id)).map(({ name }) => name);
  const [search, setSearch] = useState('');
  const matches = finderOf(search);
  // A teacher hidden by the search stays chosen: the count below and the submit both use the full
  // list of ids, not this one.
  const found = collector_candidates.filter(({ name, employee_id, designation }) =>
    matches(name, employee_id, designation),
  );
  return (
    <PaymentForm
      size="lg"
      eyebrow="Payment accountability"
      title="Manage designated teacher collectors"
      submitLabel="Save collectors"
      onSubmit={() => void designateCollectors(store, chosen, opened)}
      onClose={onClose}
    >
      <ol>
        <li>
          <strong>Designated teacher collector</strong> Receives and records authorized payments. This is a
          collection assignment—not the elected Treasurer position.
        </li>
        <li>
          <strong>GPTA Treasurer</strong> A parent officer who accepts the remittance and approves custody
          before GPTA cash becomes officially paid.
        </li>
      </ol>
      {theirs && <Notice tone="warning">{changedText('collectors', named.join('; ') || 'nobody')}</Notice>}
      <SearchBox
        label="Find teacher"
        placeholder="Name, employee number, or designation"
        value={search}
        onChange={setSearch}
      />
      <div className="payment-form__choices">
        {found.map(({ id, name, employee_id, designation }) => (
          <Checkbox
            key={id}
            value={chosen.includes(id)}
            onChange={() =>
              setChosen(chosen.includes(id) ? chosen.filter((other) => other !== id) : [...chosen, id])
            }
            label={
              <>
                {name} <small>{[employee_id, designation].filter(Boolean).join(' · ') || 'Teacher'}</small>
              </>
            }
          />
        ))}
      </div>
      <p role="status">
        {chosen.length} school-wide {chosen.length === 1 ? 'collector' : 'collectors'} selected. Advisers and
        subject teachers retain collection access within their assigned classes.
      </p>
    </PaymentForm>
  );
}
